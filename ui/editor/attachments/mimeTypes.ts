/*
 * Settles which MIME type a file gets and which ending suits a type. One table serves both
 * directions: read forwards it gives the ending for a type, and inverted it gives the type for an
 * ending. A type that was stated wins if it is valid and specific; otherwise the file's name
 * decides.
 */
import { QDRS_MIME_REGEX } from '../../../protocol/service/limits';

/** The usual ending of a file's name first. */
const endings: Record<string, string> = {
  'application/epub+zip': 'epub',
  'application/gzip': 'gz',
  'application/json': 'json',
  'application/msword': 'doc',
  'application/pdf': 'pdf',
  'application/rtf': 'rtf',
  'application/vnd.ms-excel': 'xls',
  'application/vnd.ms-powerpoint': 'ppt',
  'application/vnd.oasis.opendocument.spreadsheet': 'ods',
  'application/vnd.oasis.opendocument.text': 'odt',
  'application/vnd.openxmlformats-officedocument.presentationml.presentation': 'pptx',
  'application/vnd.openxmlformats-officedocument.spreadsheetml.sheet': 'xlsx',
  'application/vnd.openxmlformats-officedocument.wordprocessingml.document': 'docx',
  'application/zip': 'zip',
  'audio/amr': 'amr',
  'audio/mp4': 'm4a',
  'audio/mpeg': 'mp3',
  'audio/ogg': 'ogg oga',
  'audio/wav': 'wav',
  'audio/webm': 'weba',
  'image/avif': 'avif',
  'image/bmp': 'bmp',
  'image/gif': 'gif',
  'image/heic': 'heic',
  'image/jpeg': 'jpg jpeg',
  'image/png': 'png',
  'image/svg+xml': 'svg',
  'image/tiff': 'tiff tif',
  'image/webp': 'webp',
  'text/calendar': 'ics',
  'text/csv': 'csv',
  'text/html': 'html htm',
  'text/markdown': 'md',
  'text/plain': 'txt log',
  'text/vcard': 'vcf',
  'video/mp4': 'mp4',
  'video/quicktime': 'mov',
  'video/webm': 'webm',
};
/**
 * Each ending gets its own entry, so 'jpg jpeg' yields both jpg and jpeg for image/jpeg. An ending
 * listed under two types would keep only the later one.
 */
const types = new Map(
  Object.entries(endings).flatMap(([mime, list]) => list.split(' ').map((ending) => [ending, mime] as const)),
);

export const OTHER_MIME = 'application/octet-stream';

/**
 * Only the last ending counts, in any case: 'a.tar.GZ' gives application/gzip. A name without an
 * ending looks up '' and falls back to OTHER_MIME.
 */
const mimeOfName = (filename: string): string =>
  types.get(/\.(\w+)$/.exec(filename)?.[1]?.toLowerCase() ?? '') ?? OTHER_MIME;
export const extensionOfMime = (mime: string): string => endings[mime]?.split(' ')[0] ?? 'bin';
export const validateMime = (mime: string): boolean => new RegExp(QDRS_MIME_REGEX).test(mime);

/**
 * Some apps and browsers say nothing, or only that it is a file or a picture of any kind. Others add parameters to the type.
 */
export function mimeOfFile(filename = '', said = ''): string {
  // 'text/plain; charset=utf-8' becomes 'text/plain'.
  const type = said.split(';')[0]!.trim();
  return validateMime(type) && type !== OTHER_MIME ? type : mimeOfName(filename);
}
