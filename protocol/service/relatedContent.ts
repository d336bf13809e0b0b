/** What the service finds on the web beside a note. */
import { define, list, struct } from '../thrift/types';
import { Contact } from './people';

/**
 * Width and height are i32 here, not i16 as in Resource, so sizes above 32767 fit.
 */
export const RelatedContentImage = define({
  url: [1, 'string'],
  width: [2, 'i32'],
  height: [3, 'i32'],
  pixelRatio: [4, 'double'],
  fileSize: [5, 'i32'],
});
/**
 * Thumbnails is a list that can be empty, so code that shows the first one must allow for none.
 */
export const RelatedContent = define({
  contentId: [1, 'string'],
  title: [2, 'string'],
  url: [3, 'string'],
  sourceId: [4, 'string'],
  sourceUrl: [5, 'string'],
  sourceFaviconUrl: [6, 'string'],
  sourceName: [7, 'string'],
  date: [8, 'i64'],
  teaser: [9, 'string'],
  thumbnails: [10, list(struct(RelatedContentImage))],
  contentType: [11, 'i32'],
  accessType: [12, 'i32'],
  visibleUrl: [13, 'string'],
  clipUrl: [14, 'string'],
  contact: [15, struct(Contact)],
  authors: [16, list('string')],
});
export const TRelatedContentType = {
  NEWS_ARTICLE: 1,
  PROFILE_PERSON: 2,
  PROFILE_ORGANIZATION: 3,
  REFERENCE_MATERIAL: 4,
} as const;
/**
 * Only NOT_ACCESSIBLE is 0. A truth test lets DIRECT_LINK_LOGIN_REQUIRED (2) through along with
 * the open links.
 */
export const TRelatedContentAccess = {
  NOT_ACCESSIBLE: 0,
  DIRECT_LINK_ACCESS_OK: 1,
  DIRECT_LINK_LOGIN_REQUIRED: 2,
  DIRECT_LINK_EMBEDDED_VIEW: 3,
} as const;
