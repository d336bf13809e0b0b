/**
 * What the service allows, by the names of its interface. The app and the service both read the numbers here. Those that
 * nobody reads belong to parts of the interface that this service doesn't have.
 *
 * `values.ts` keeps texts within them. Counts and sizes are checked twice: by the mutator, which throws `limitReached` before
 * anything is changed, and by the service, which throws `overLimit`. The app then tells whoever has pressed something
 * (`ui/app/StorageNotices.tsx`); a screen that has more to say knows both by `isLimitReached`.
 *
 * What the service alone limits, such as the pins of a space, is written where it counts.
 * Some limits may differ between accounts. The service has them in `accountLimits.ts`, and mutators read them with `needLimits`.
 */

// Texts: shortest, longest, form.
const printable = (min: number, max: number): string => String.raw`^[^\p{Cc}]{${min},${max}}$`;
/**
 * Refuses control characters, among them tab and line feed, and the Unicode line and paragraph
 * separators. Blanks may stand anywhere, so a text of blanks alone passes. These helpers return
 * source text, and `\p{...}` works only if the expression is built with the `u` or `v` flag;
 * lengths then count code points, so an emoji of two UTF-16 units can count as one.
 */
const line = (min: number, max: number): string => String.raw`^[^\p{Cc}\p{Zl}\p{Zp}]{${min},${max}}$`;
/** A line of at least one character without blanks at its ends. */
const label = (max: number, refused = ''): string =>
  String.raw`^[^\p{Cc}\p{Z}${refused}]([^\p{Cc}\p{Zl}\p{Zp}${refused}]{0,${max - 2}}[^\p{Cc}\p{Z}${refused}])?$`;
/**
 * Plain ASCII, and no backslash, so `String.raw` isn't needed. The hyphen stands last in the
 * brackets, where it means itself and not a range.
 */
const key = (min: number, max: number): string => `^[A-Za-z0-9_.-]{${min},${max}}$`;
export const QDRS_ATTRIBUTE_LEN_MIN = 1;
export const QDRS_ATTRIBUTE_LEN_MAX = 4096;
export const QDRS_ATTRIBUTE_REGEX = line(QDRS_ATTRIBUTE_LEN_MIN, QDRS_ATTRIBUTE_LEN_MAX);
export const QDRS_ATTRIBUTE_LIST_MAX = 100;
export const QDRS_ATTRIBUTE_MAP_MAX = 100;
export const QDRS_GUID_LEN_MIN = 36;
export const QDRS_GUID_LEN_MAX = 36;
/**
 * The groups make 8 + 4 + 4 + 4 + 12 = 32 digits, and four hyphens bring them to the 36 above.
 * Capital hex digits don't match.
 */
export const QDRS_GUID_REGEX = '^[0-9a-f]{8}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{4}-[0-9a-f]{12}$';
export const QDRS_EMAIL_LEN_MIN = 6;
export const QDRS_EMAIL_LEN_MAX = 255;
/**
 * Runs of characters joined by single dots: `a.b` passes, while `.a`, `a.` and `a..b` fail. The
 * set contains an apostrophe and a backtick, hence the double quotes, and in such a string the
 * backslash before the dot has to be doubled.
 */
export const QDRS_EMAIL_LOCAL_REGEX =
  "^[A-Za-z0-9!#$%&'*+/=?^_`{|}~-]+(\\.[A-Za-z0-9!#$%&'*+/=?^_`{|}~-]+)*$";
/**
 * Wants at least one dot and at least two letters after the last: `mail.example.org` passes,
 * `example` and `example.c` don't.
 */
export const QDRS_EMAIL_DOMAIN_REGEX = String.raw`^[A-Za-z0-9-]+(\.[A-Za-z0-9-]+)*\.[A-Za-z]{2,}$`;
/** What stands around addresses in a list is no part of them. */
export const QDRS_EMAIL_REGEX = String.raw`^[^@\s,;<>]+@[^@\s,;<>]+\.[^@\s,;<>]+$`;
export const QDRS_TIMEZONE_LEN_MIN = 1;
export const QDRS_TIMEZONE_LEN_MAX = 32;
/**
 * Either names joined by slashes, such as `Europe/Berlin`, or an offset such as `GMT+5:30`. The
 * first form has no digits. The pattern checks neither that a zone exists nor that an offset is
 * real, as `GMT+99` matches too, and it leaves the length to the limits above.
 */
export const QDRS_TIMEZONE_REGEX = String.raw`^([A-Za-z_-]+(/[A-Za-z_-]+)*)$|^(GMT[+-]\d{1,2}(:\d{2})?)$`;
export const QDRS_MIME_LEN_MIN = 3;
export const QDRS_MIME_LEN_MAX = 255;
/**
 * The shortest match, such as `a/b`, has the 3 characters of the minimum, but the maximum isn't
 * part of the pattern. Parameters are refused: `text/plain; charset=utf-8` fails at the semicolon.
 */
export const QDRS_MIME_REGEX = '^[A-Za-z]+/[A-Za-z0-9._+-]+$';
export const QDRS_SEARCH_QUERY_LEN_MIN = 0;
export const QDRS_SEARCH_QUERY_LEN_MAX = 1024;
/**
 * The minimum is 0, so an empty query matches.
 */
export const QDRS_SEARCH_QUERY_REGEX = line(QDRS_SEARCH_QUERY_LEN_MIN, QDRS_SEARCH_QUERY_LEN_MAX);
export const QDRS_HASH_LEN = 16;
export const QDRS_USER_USERNAME_LEN_MIN = 1;
export const QDRS_USER_USERNAME_LEN_MAX = 64;
/**
 * First and last character take one place each, which leaves 64 - 2 = 62 for the middle. The group
 * is optional so that a single character passes; `a-b` passes, `-a` and `a_` don't.
 */
export const QDRS_USER_USERNAME_REGEX = `^[a-z0-9]([a-z0-9_-]{0,${QDRS_USER_USERNAME_LEN_MAX - 2}}[a-z0-9])?$`;
export const QDRS_USER_NAME_LEN_MIN = 1;
export const QDRS_USER_NAME_LEN_MAX = 255;
export const QDRS_USER_NAME_REGEX = line(QDRS_USER_NAME_LEN_MIN, QDRS_USER_NAME_LEN_MAX);
export const QDRS_TAG_NAME_LEN_MIN = 1;
export const QDRS_TAG_NAME_LEN_MAX = 100;
/**
 * The comma is put into all three character sets of `label`, so it is refused at the ends and in
 * between: `red wine` passes, `red,wine` doesn't. The length works out as 1 + 98 + 1 = 100 at
 * most.
 */
export const QDRS_TAG_NAME_REGEX = label(QDRS_TAG_NAME_LEN_MAX, ',');
export const QDRS_NOTE_TITLE_LEN_MIN = 1;
export const QDRS_NOTE_TITLE_LEN_MAX = 255;
/**
 * No further character is refused, so a title may hold commas. A blank at either end fails, and so
 * does the empty string: an untitled note can't be stored as a title of length 0 that passes this
 * pattern.
 */
export const QDRS_NOTE_TITLE_REGEX = label(QDRS_NOTE_TITLE_LEN_MAX);
export const QDRS_NOTE_CONTENT_LEN_MIN = 0;
/**
 * This is 5 × 1024 × 1024. There is no pattern beside it, so the length needs a check of its own.
 */
export const QDRS_NOTE_CONTENT_LEN_MAX = 5_242_880;
export const QDRS_APPLICATIONDATA_NAME_LEN_MIN = 3;
export const QDRS_APPLICATIONDATA_NAME_LEN_MAX = 32;
export const QDRS_APPLICATIONDATA_VALUE_LEN_MIN = 0;
export const QDRS_APPLICATIONDATA_VALUE_LEN_MAX = 4092;
/**
 * Equals 3 + 4092, the shortest name with the longest value. Where both are counted together, a
 * name of 32 leaves 4063 for the value, so passing the two single limits isn't enough.
 */
export const QDRS_APPLICATIONDATA_ENTRY_LEN_MAX = 4095;
export const QDRS_APPLICATIONDATA_NAME_REGEX = key(
  QDRS_APPLICATIONDATA_NAME_LEN_MIN,
  QDRS_APPLICATIONDATA_NAME_LEN_MAX,
);
/**
 * `printable` refuses control characters but, unlike `line`, lets the Unicode line and paragraph
 * separators through.
 */
export const QDRS_APPLICATIONDATA_VALUE_REGEX = printable(
  QDRS_APPLICATIONDATA_VALUE_LEN_MIN,
  QDRS_APPLICATIONDATA_VALUE_LEN_MAX,
);
export const QDRS_NOTEBOOK_NAME_LEN_MIN = 1;
export const QDRS_NOTEBOOK_NAME_LEN_MAX = 100;
export const QDRS_NOTEBOOK_NAME_REGEX = label(QDRS_NOTEBOOK_NAME_LEN_MAX);
export const QDRS_NOTEBOOK_STACK_LEN_MIN = 1;
export const QDRS_NOTEBOOK_STACK_LEN_MAX = 100;
export const QDRS_NOTEBOOK_STACK_REGEX = label(QDRS_NOTEBOOK_STACK_LEN_MAX);
export const QDRS_WORKSPACE_NAME_LEN_MIN = 1;
export const QDRS_WORKSPACE_NAME_LEN_MAX = 100;
export const QDRS_WORKSPACE_DESCRIPTION_LEN_MAX = 600;
export const QDRS_WORKSPACE_NAME_REGEX = label(QDRS_WORKSPACE_NAME_LEN_MAX);
export const QDRS_PUBLISHING_URI_LEN_MIN = 1;
export const QDRS_PUBLISHING_URI_LEN_MAX = 255;
/**
 * The length is written into the pattern from 1 up. Slash, question mark and percent sign aren't
 * in the set, so the text stays one segment of a path.
 */
export const QDRS_PUBLISHING_URI_REGEX = `^[A-Za-z0-9.~_+-]{1,${QDRS_PUBLISHING_URI_LEN_MAX}}$`;
/**
 * Two dots match the pattern above, yet in a path they mean the parent folder; a check by the
 * pattern alone would let them through.
 */
export const QDRS_PUBLISHING_URI_PROHIBITED = ['..'];
export const QDRS_PUBLISHING_DESCRIPTION_LEN_MIN = 1;
export const QDRS_PUBLISHING_DESCRIPTION_LEN_MAX = 200;
export const QDRS_PUBLISHING_DESCRIPTION_REGEX = label(QDRS_PUBLISHING_DESCRIPTION_LEN_MAX);
export const QDRS_SAVED_SEARCH_NAME_LEN_MIN = 1;
export const QDRS_SAVED_SEARCH_NAME_LEN_MAX = 100;
export const QDRS_SAVED_SEARCH_NAME_REGEX = label(QDRS_SAVED_SEARCH_NAME_LEN_MAX);
export const QDRS_USER_PASSWORD_LEN_MIN = 6;
export const QDRS_USER_PASSWORD_LEN_MAX = 64;
/**
 * The range runs from `!` to `~`, which is printable ASCII without the blank. `pass word` and
 * letters with accents fail.
 */
export const QDRS_USER_PASSWORD_REGEX = String.raw`^[\x21-\x7e]{${QDRS_USER_PASSWORD_LEN_MIN},${QDRS_USER_PASSWORD_LEN_MAX}}$`;
export const QDRS_BUSINESS_URI_LEN_MAX = 32;
export const QDRS_NOTE_CONTENT_CLASS_LEN_MIN = 3;
export const QDRS_NOTE_CONTENT_CLASS_LEN_MAX = 32;
export const QDRS_NOTE_CONTENT_CLASS_REGEX = key(
  QDRS_NOTE_CONTENT_CLASS_LEN_MIN,
  QDRS_NOTE_CONTENT_CLASS_LEN_MAX,
);
export const QDRS_BUSINESS_NOTEBOOK_DESCRIPTION_LEN_MIN = 1;
export const QDRS_BUSINESS_NOTEBOOK_DESCRIPTION_LEN_MAX = 200;
export const QDRS_BUSINESS_NOTEBOOK_DESCRIPTION_REGEX = label(QDRS_BUSINESS_NOTEBOOK_DESCRIPTION_LEN_MAX);
export const QDRS_BUSINESS_PHONE_NUMBER_LEN_MAX = 20;
export const QDRS_DEVICE_ID_LEN_MAX = 32;
export const QDRS_DEVICE_ID_REGEX = printable(1, QDRS_DEVICE_ID_LEN_MAX);
export const QDRS_DEVICE_DESCRIPTION_LEN_MAX = 64;
export const QDRS_DEVICE_DESCRIPTION_REGEX = printable(1, QDRS_DEVICE_DESCRIPTION_LEN_MAX);
export const QDRS_MESSAGE_BODY_LEN_MAX = 2048;
/**
 * An empty body matches, but a line feed doesn't, so this pattern fits a body of one line.
 */
export const QDRS_MESSAGE_BODY_REGEX = line(0, QDRS_MESSAGE_BODY_LEN_MAX);
export const QDRS_MESSAGE_ATTACHMENT_TITLE_LEN_MAX = 255;
export const QDRS_MESSAGE_ATTACHMENT_TITLE_REGEX = line(1, QDRS_MESSAGE_ATTACHMENT_TITLE_LEN_MAX);
export const QDRS_MESSAGE_ATTACHMENT_SNIPPET_LEN_MAX = 2048;
export const QDRS_MESSAGE_ATTACHMENT_SNIPPET_REGEX = line(1, QDRS_MESSAGE_ATTACHMENT_SNIPPET_LEN_MAX);
/** For one call, and for an account. */
export const QDRS_REQUEST_PROMOTIONS_MAX = 100;
/**
 * Ten times the limit for one call, so several calls that each keep theirs can still exceed this
 * one together.
 */
export const QDRS_USER_PROMOTIONS_MAX = 1000;
export const QDRS_PROMOTION_ID_LEN_MAX = 32;
export const QDRS_PROMOTION_ID_REGEX = key(1, QDRS_PROMOTION_ID_LEN_MAX);
export const QDRS_OPEN_ID_ACCESS_TOKEN_MAX = 1000;

// Counts per note, per account and per request.
export const QDRS_NOTE_TAGS_MAX = 100;
export const QDRS_NOTE_RESOURCES_MAX = 1000;
export const QDRS_USER_TAGS_MAX = 100_000;
export const QDRS_BUSINESS_TAGS_MAX = 100_000;
export const QDRS_USER_SAVED_SEARCHES_MAX = 100;
export const QDRS_USER_NOTES_MAX = 100_000;
export const QDRS_BUSINESS_NOTES_MAX = 500_000;
export const QDRS_USER_NOTEBOOKS_MAX = 250;
/**
 * Stands beside the 250 of the line above and doesn't add to it. Code that knows just one of the
 * two gives a wrong answer for the other kind of account.
 */
export const QDRS_PREMIUM_USER_NOTEBOOKS_MAX = 1000;
export const QDRS_USER_WORKSPACES_MAX = 25;
export const QDRS_BUSINESS_NOTEBOOKS_MAX = 10_000;
export const QDRS_BUSINESS_WORKSPACES_MAX = 10_000;
export const QDRS_USER_RECENT_MAILED_ADDRESSES_MAX = 10;
export const QDRS_USER_MAIL_LIMIT_DAILY_FREE = 50;
export const QDRS_USER_MAIL_LIMIT_DAILY_PREMIUM = 200;
export const QDRS_USER_LINKED_NOTEBOOK_MAX = 100;
export const QDRS_USER_LINKED_NOTEBOOK_MAX_PREMIUM = 500;
export const QDRS_NOTEBOOK_BUSINESS_SHARED_NOTEBOOK_MAX = 5000;
export const QDRS_NOTEBOOK_PERSONAL_SHARED_NOTEBOOK_MAX = 500;
export const QDRS_NOTE_BUSINESS_SHARED_NOTE_MAX = 1000;
export const QDRS_NOTE_PERSONAL_SHARED_NOTE_MAX = 100;
export const QDRS_RELATED_PLAINTEXT_LEN_MIN = 1;
/**
 * This is 128 × 1024.
 */
export const QDRS_RELATED_PLAINTEXT_LEN_MAX = 131_072;
export const QDRS_RELATED_MAX_NOTES = 25;
export const QDRS_RELATED_MAX_NOTEBOOKS = 1;
export const QDRS_RELATED_MAX_TAGS = 25;
export const QDRS_RELATED_MAX_EXPERTS = 10;
export const QDRS_RELATED_MAX_RELATED_CONTENT = 10;
export const QDRS_SEARCH_SUGGESTIONS_MAX = 10;
export const QDRS_SEARCH_SUGGESTIONS_PREFIX_LEN_MAX = 1024;
/**
 * One typed character is still below the minimum; suggestions start with the second.
 */
export const QDRS_SEARCH_SUGGESTIONS_PREFIX_LEN_MIN = 2;
export const QDRS_FIND_CONTACT_DEFAULT_MAX_RESULTS = 100;
/**
 * The upper bound; the 100 above it is the default, so a request may ask for more than it gets
 * unasked.
 */
export const QDRS_FIND_CONTACT_MAX_RESULTS = 256;
export const QDRS_NOTE_LOCK_VIEWERS_NOTES_MAX = 150;
export const QDRS_MESSAGE_RECIPIENTS_MAX = 50;
/** People whom one request may name. */
export const QDRS_REQUEST_RECIPIENTS_MAX = 100;
export const QDRS_MESSAGE_ATTACHMENTS_MAX = 100;
export const QDRS_APP_RATING_MIN = 1;
/**
 * Both ends belong to the range, which gives five ratings.
 */
export const QDRS_APP_RATING_MAX = 5;
/** Note ids for one call of `getNoteSnippetsV2`. */
export const QDRS_SNIPPETS_NOTES_MAX = 24;
/** Note ids for one call of `expungeNotes`. */
export const QDRS_EXPUNGE_NOTES_MAX = 100;
/** Identity ids for one call of `getConnectedIdentities`. */
export const QDRS_CONNECTED_IDENTITY_REQUEST_MAX = 100;

// Sizes in bytes.
export const QDRS_USER_UPLOAD_LIMIT_FREE = 1_073_741_824;
/**
 * Counted in units of 1024 × 1024 × 1024 bytes, the limits are 1 for free, 5 for plus, 10 for
 * premium and 20 for business.
 */
export const QDRS_USER_UPLOAD_LIMIT_PLUS = 5_368_709_120;
export const QDRS_USER_UPLOAD_LIMIT_PREMIUM = 10_737_418_240;
export const QDRS_USER_UPLOAD_LIMIT_BUSINESS = 21_474_836_480;
export const QDRS_USER_UPLOAD_LIMIT_BUSINESS_FIRST_MONTH = 21_474_836_480;
export const QDRS_USER_UPLOAD_LIMIT_BUSINESS_NEXT_MONTH = 21_474_836_480;
/**
 * Two of those units, or 2^31, which is one more than an i32 holds. The larger uploads need i64 on
 * the wire too, and in JavaScript bitwise operators would cut them to 32 bits.
 */
export const QDRS_USER_UPLOAD_LIMIT_BUSINESS_PER_USER = 2_147_483_648;
export const QDRS_USER_UPLOAD_SURVEY_THRESHOLD = 5_368_709_120;
/**
 * 25 × 1024 × 1024; the premium value below is 200 × 1024 × 1024. The limits for one resource are
 * the same numbers, so a resource of full size leaves no room for others if a note's size includes
 * its resources.
 */
export const QDRS_NOTE_SIZE_MAX_FREE = 26_214_400;
export const QDRS_NOTE_SIZE_MAX_PREMIUM = 209_715_200;
export const QDRS_RESOURCE_SIZE_MAX_FREE = 26_214_400;
export const QDRS_RESOURCE_SIZE_MAX_PREMIUM = 209_715_200;
/**
 * 700 × 1024.
 */
export const QDRS_USER_PROFILE_PHOTO_MAX_BYTES = 716_800;

// Kinds of files.
export const QDRS_MIME_TYPE_GIF = 'image/gif';
export const QDRS_MIME_TYPE_JPEG = 'image/jpeg';
export const QDRS_MIME_TYPE_PNG = 'image/png';
export const QDRS_MIME_TYPE_TIFF = 'image/tiff';
export const QDRS_MIME_TYPE_BMP = 'image/bmp';
export const QDRS_MIME_TYPE_WAV = 'audio/wav';
export const QDRS_MIME_TYPE_MP3 = 'audio/mpeg';
export const QDRS_MIME_TYPE_AMR = 'audio/amr';
export const QDRS_MIME_TYPE_AAC = 'audio/aac';
export const QDRS_MIME_TYPE_M4A = 'audio/mp4';
export const QDRS_MIME_TYPE_MP4_VIDEO = 'video/mp4';
export const QDRS_MIME_TYPE_INK = 'application/vnd.quilldex.ink';
export const QDRS_MIME_TYPE_PDF = 'application/pdf';
/**
 * Says only that there are bytes, and isn't in the list below: a file of unknown kind fails a test
 * against `QDRS_MIME_TYPES`.
 */
export const QDRS_MIME_TYPE_DEFAULT = 'application/octet-stream';
/**
 * Typed as strings and not as literals, so `includes` accepts whatever type a file brings.
 * `readonly` lets the compiler refuse changes to the shared array.
 */
export const QDRS_MIME_TYPES: readonly string[] = [
  QDRS_MIME_TYPE_GIF,
  QDRS_MIME_TYPE_JPEG,
  QDRS_MIME_TYPE_PNG,
  QDRS_MIME_TYPE_TIFF,
  QDRS_MIME_TYPE_BMP,
  QDRS_MIME_TYPE_WAV,
  QDRS_MIME_TYPE_MP3,
  QDRS_MIME_TYPE_AMR,
  QDRS_MIME_TYPE_AAC,
  QDRS_MIME_TYPE_M4A,
  QDRS_MIME_TYPE_MP4_VIDEO,
  QDRS_MIME_TYPE_INK,
  QDRS_MIME_TYPE_PDF,
];
/**
 * Separate from `QDRS_MIME_TYPES`, which has none of these four; a kind added to one list doesn't
 * appear in the other.
 */
export const QDRS_INDEXABLE_RESOURCE_MIME_TYPES: readonly string[] = [
  'application/msword',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation',
];
/**
 * Text under types that begin with `application/`; a test for `text/` would miss them.
 */
export const QDRS_INDEXABLE_PLAINTEXT_MIME_TYPES: readonly string[] = [
  'application/x-sh',
  'application/x-bsh',
  'application/sql',
  'application/x-sql',
];

// Preferences.
export const QDRS_PREFERENCE_NAME_LEN_MIN = 3;
export const QDRS_PREFERENCE_NAME_LEN_MAX = 32;
export const QDRS_PREFERENCE_VALUE_LEN_MIN = 1;
export const QDRS_PREFERENCE_VALUE_LEN_MAX = 1024;
/**
 * Sixteen times the usual 1024. A value of 2000 characters passes here and fails
 * `QDRS_PREFERENCE_VALUE_REGEX`, so the caller has to know which of the two applies before
 * checking.
 */
export const QDRS_PREFERENCE_ONLY_ONE_VALUE_LEN_MAX = 16_384;
export const QDRS_PREFERENCE_NAME_REGEX = key(QDRS_PREFERENCE_NAME_LEN_MIN, QDRS_PREFERENCE_NAME_LEN_MAX);
export const QDRS_PREFERENCE_VALUE_REGEX = printable(
  QDRS_PREFERENCE_VALUE_LEN_MIN,
  QDRS_PREFERENCE_VALUE_LEN_MAX,
);
export const QDRS_PREFERENCE_ONLY_ONE_VALUE_REGEX = printable(1, QDRS_PREFERENCE_ONLY_ONE_VALUE_LEN_MAX);
export const QDRS_PREFERENCE_SHORTCUTS = 'quilldex.shortcuts';
/**
 * Lower than the general 256 values per preference, so shortcuts need this check in place of the
 * general one.
 */
export const QDRS_PREFERENCE_SHORTCUTS_MAX_VALUES = 250;
export const QDRS_PREFERENCE_BUSINESS_DEFAULT_NOTEBOOK = 'quilldex.business.notebook';
export const QDRS_PREFERENCE_BUSINESS_QUICKNOTE = 'quilldex.business.quicknote';
export const QDRS_PREFERENCE_WORKCHATACTIVE = 'quilldex.workchatactive';
/** How far back messages count when the preference says nothing: a year, in milliseconds. */
export const QDRS_PREFERENCE_WORKCHATACTIVE_TIMESPAN = 31_556_952_000;
export const QDRS_MAX_PREFERENCES = 100;
export const QDRS_MAX_VALUES_PER_PREFERENCE = 256;

// How good a note's title is.
/** The note has no title of its own; an absent quality says nothing. */
export const QDRS_NOTE_TITLE_QUALITY_UNTITLED = 0;
/**
 * The numbers rise with the quality and can be compared by size. Untitled is 0, so test for
 * `undefined` instead of truthiness, or it looks like an absent quality.
 */
export const QDRS_NOTE_TITLE_QUALITY_LOW = 1;
export const QDRS_NOTE_TITLE_QUALITY_MEDIUM = 2;
export const QDRS_NOTE_TITLE_QUALITY_HIGH = 3;
