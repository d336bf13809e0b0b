import { afterEach, expect, test, vi } from 'vitest';
import { writeDueDate } from '../../core/dueDates';
import { MultiError, ServiceError, StorageError } from '../../core/errors';
import { i18n } from '../i18n/I18N';
import { loadTranslations } from '../i18n/translations';
import {
  addDaysToDate,
  adjustUtcTimestampForCurrentTimezone,
  getUTCDateWithoutTimezoneOffset,
  secondsToHHMMSS,
} from './dates';
import {
  firstWeekday,
  formatDateNumeric,
  formatDateToNoteListStyleRelative,
  formatDateToRelative,
  formatDayName,
  formatMonthName,
  formatYear,
  getReminderDate,
  getShortReminderDate,
} from './dateTexts';
import { failureText, getErrorInfo, getErrorMessage, getServiceErrorCode } from './failures';
import { filetypeExtension, prettyLiarBytes, sanitizedFilePath } from './files';
import { includeCompare, isRTLText } from './labels';
import { addEncodedUrlParams, getUrlHost, getUrlOrigin, HELP_LINK } from './links';
import { formatProfileName, formatProfileNames, NameType } from './people';

afterEach(() => void vi.useRealTimers().unstubAllEnvs());

test('people are named, shortened and counted', () => {
  expect(formatProfileName('Ann Maria Lee', NameType.Last)).toBe('Maria Lee');
  expect(formatProfileName('Ann', NameType.Last)).toBe('');
  expect(formatProfileName('Ann', NameType.First)).toBe('Ann');
  expect(formatProfileName('  ')).toBe('Unknown user');
  expect(formatProfileNames([])).toBe('');
  expect(formatProfileNames(['Ann Lee', 'Bo Ek'])).toBe('Ann Lee and Bo Ek');
  expect(formatProfileNames(['Ann Lee', null, 'Bo Ek'])).toBe('Ann, Bo and an unknown user');
  expect(formatProfileNames(['A a', 'B b', 'C c', 'D d', 'E e'])).toBe('A, B, C, D + 1');
});

const now = new Date(2026, 2, 11, 15, 0).getTime(); // a Wednesday
const at = (day: number, hour = 9, year = 2026) => new Date(year, 2, day, hour, 30).getTime();
test.each([
  [at(11), '9:30 AM', '5 hr ago', 'Today, 9:30 AM', '9:30 AM'],
  [at(10), 'Yesterday', 'Yesterday', 'Yesterday, 9:30 AM', 'Yesterday'],
  [at(9), 'Monday', 'Mar 9', 'Mar 9, 9:30 AM', 'Mar 9'],
  [at(12), 'Mar 12', 'Tomorrow', 'Tomorrow, 9:30 AM', 'Tomorrow'],
  [at(1, 9, 2025), 'Mar 1, 2025', 'Mar 1, 2025', 'Mar 1, 2025, 9:30 AM', 'Mar 1, 2025'],
])('%s', (time, inList, relative, reminder, shortReminder) => {
  const plain = (text: string) => text.replaceAll('\u202f', ' ');
  expect(plain(formatDateToNoteListStyleRelative(time, now))).toBe(inList);
  expect(formatDateToRelative(time, now)).toBe(relative);
  expect(plain(getReminderDate(time, now))).toBe(reminder);
  expect(plain(getShortReminderDate(time, now))).toBe(shortReminder);
});

test.each([
  ['en-US', 0],
  ['de', 1],
  ['ar-EG', 6],
])('where people speak %s, the week begins with day %i', (locale, day) => {
  expect(firstWeekday(locale)).toBe(day);
});

test.each([
  ['ru', 'Понедельник', 'Среда, 11 марта', 'Март 2026 г.', '2026'],
  ['tr', 'Pazartesi', '11 Mart Çarşamba', 'Mart 2026', '2026'],
  ['th', 'วันจันทร์', 'วันพุธที่ 11 มีนาคม', 'มีนาคม 2569', '2569'],
])('in "%s" the names of days and months begin a line with a capital', (locale, monday, day, month, year) => {
  i18n.setPreferredLocales([locale]);
  expect(formatDateToNoteListStyleRelative(at(9), now)).toBe(monday);
  expect([formatDayName(now), formatMonthName(now), formatYear(now)]).toEqual([day, month, year]);
  const due = { dueDate: at(16), dueDateUIOption: 'date_only' };
  expect(writeDueDate(due, {} as never, { locale, now })).toBe(monday);
  i18n.setPreferredLocales(['en-US']);
});

test('a day and its time are joined as the language does it', async () => {
  await loadTranslations('ja');
  i18n.setPreferredLocales(['ja']);
  expect(getReminderDate(at(16), now)).toBe('3月16日 9:30');
  i18n.setPreferredLocales(['en-US']);
});

test('whoever travels reads the clocks of the place', () => {
  // In winter, the first two have the same time.
  vi.useFakeTimers({ now: Date.UTC(2026, 0, 5), toFake: ['Date'] });
  const takeOff = Date.UTC(2026, 6, 1, 12);
  const times = ['Europe/Berlin', 'Africa/Lagos', 'America/New_York'].map((zone) => {
    vi.stubEnv('TZ', zone);
    return formatDateToNoteListStyleRelative(takeOff, takeOff).replace('\u202f', ' ');
  });
  expect(times).toEqual(['2:00 PM', '1:00 PM', '8:00 AM']);
});

test.each([
  [['en-US'], '3/11/2026'],
  [['en-GB'], '11/03/2026'],
  [['de-AT'], '11.3.2026'],
])('%s writes %s', (locales, text) => {
  i18n.setPreferredLocales(locales);
  expect(formatDateNumeric(at(11))).toBe(text);
  i18n.setPreferredLocales(['en-US']);
});

test("an event's clock is read in its own time zone", () => {
  const nine = Date.UTC(2026, 6, 1, 9);
  expect(adjustUtcTimestampForCurrentTimezone(nine, 'America/New_York')).toBe(Date.UTC(2026, 6, 1, 13));
  // Two hours after the clocks of Berlin went forward.
  const early = Date.UTC(2026, 2, 29, 4);
  expect(adjustUtcTimestampForCurrentTimezone(early, 'Europe/Berlin')).toBe(Date.UTC(2026, 2, 29, 2));
});
test('dates move in the time zone of the device', () => {
  vi.stubEnv('TZ', 'Europe/Berlin');
  const before = new Date(2026, 2, 28, 8);
  expect(addDaysToDate(before, 1).getHours()).toBe(8);
  expect(addDaysToDate(before, 0.5).getTime() - before.getTime()).toBe(12 * 3_600_000);
  expect(getUTCDateWithoutTimezoneOffset(before).toISOString()).toBe('2026-03-28T08:00:00.000Z');
  expect(secondsToHHMMSS(3725)).toEqual({ hoursString: '01', minutesString: '02', secondsString: '05' });
});

test('a failure tells its message, its parts and the last code of the service', () => {
  const errorList = [
    { name: 'ServiceError', message: 'type=A limit=3', errorCode: 4 },
    { name: 'ServiceError', message: 'b', errorCode: 23 },
    { name: 'NotFoundError', message: 'c' },
  ];
  expect(getErrorMessage({ errorList })).toBe('type=A limit=3\nb\nc\n');
  expect(getErrorInfo({ errorList }).get('limit')).toBe('3');
  expect([getServiceErrorCode({ errorList }), getServiceErrorCode(new Error('x'))]).toEqual([23, -1]);
  expect(getErrorMessage(undefined)).toBe('unable to parse error');
});

test.each([
  [{ errorList: [{ name: 'RetryError', message: 'NetworkException: gone' }] }, /didn’t answer/],
  [
    { errorList: [{ name: 'ServiceError', message: 'type=LIMIT_REACHED limit=noteSizeMax' }] },
    /can’t be done/,
  ],
  [new MultiError([new StorageError('full', 'SQLITE_FULL: disk is full')]), /Free up some space/],
  [new MultiError([new ServiceError('LIMIT_REACHED', 'SavedSearch')]), /account’s limit/],
  [new Error(''), /can’t be done/],
  [{ errorList: [{ name: 'PermissionError', message: 'Nobody may move this note' }] }, /^Nobody may move/],
])('people read a sentence, never %o', (error, sentence) => {
  expect(failureText(error)).toMatch(sentence);
});

test.each([
  ['Café Crème', 'creme '],
  ['Straße', 'strasse'],
  ['Łódź', 'lodz'],
  ['ışık', 'Işık'],
  ['ＡＢＣ', 'abc'],
  ['ΟΔΟΣ', 'οδοσ'],
  ['한국', '하'],
])('the label %s is found by "%s"', (label, query) => {
  expect(includeCompare(label, query)).toBe(true);
  expect(includeCompare(label, `${query}x`)).toBe(false);
});

test('files, sizes, labels and links', () => {
  expect([filetypeExtension('image/jpeg'), filetypeExtension('image/gif')]).toEqual(['.jpg', '.bin']);
  const paths = ['file:///a%20b', '/a%20b', 'file:///100%.pdf'];
  expect(paths.map(sanitizedFilePath)).toEqual(['/a b', '/a%20b', '/100%.pdf']);
  expect([prettyLiarBytes(62_914_560, 'en'), prettyLiarBytes(900, 'en')]).toEqual(['60 MB', '900 bytes']);
  expect(['1. שלום', 'a שלום', '🇮🇱 שלום'].map(isRTLText)).toEqual([true, false, false]);
  expect(addEncodedUrlParams('https://x.example/a?b=1', { 'c d': 'é&' })).toBe(
    'https://x.example/a?b=1&c%20d=%C3%A9%26',
  );
  const addresses = [
    'https://me:secret@x.example:8080/a?b#c',
    'quilldex://open/1',
    'no address',
    'mailto:a@x.example',
  ];
  expect(addresses.map(getUrlOrigin)).toEqual([
    'https://x.example:8080',
    'quilldex://open',
    undefined,
    undefined,
  ]);
  expect(addresses.map(getUrlHost)).toEqual(['x.example', 'open', '', '']);
  expect(HELP_LINK.SUPPORT).toMatch(/\/hc\/en\?layout=inapp$/);
});
