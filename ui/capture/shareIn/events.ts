import { getUrlOrigin, recordClientEvent } from '../../data';

/** What the events say of something that was shared. */
export interface SharedEventInfo {
  /** The id of the shared thing, before it becomes a note. */
  id: string;
  container?: string | undefined;
  isSpace?: boolean | undefined;
  tags: readonly string[];
  /** An address, the type of a file, or what kind of text it is. */
  details: readonly string[];
}

/** Leaves out the address of a page, which is private. */
const detailOf = (detail: string) => (/^https?:/i.test(detail) ? (getUrlOrigin(detail) ?? 'url') : detail);
const placeOf = ({ container, isSpace }: SharedEventInfo) => ({
  ...(container && { [isSpace ? 'space-guid' : 'notebook-guid']: container }),
});
const record = (action: string, fields: object) =>
  recordClientEvent({ category: 'share-extension', action, label: '', ...fields });
const about = (info: SharedEventInfo) => ({
  'clip-source-detail': info.details.map(detailOf),
  'pre-note-guid': info.id,
  'tag-guid': info.tags,
  ...placeOf(info),
});

export const recordDialogOpened = (elapsed: number): void => record('open', { 'elapsed-time': elapsed });
export const recordClipKept = (info: SharedEventInfo, elapsed: number): void =>
  record('save-intent-to-localdb', { ...about(info), 'elapsed-time': elapsed });

export function recordClipImported(info: SharedEventInfo, note: string, elapsed: number): void {
  for (const detail of info.details)
    record('create-note', {
      'tag-guid': [],
      'note-guid': note,
      'pre-note-guid': info.id,
      ...placeOf(info),
      'clip-source-detail': detailOf(detail),
    });
  record('convert-intent-to-note', { ...about(info), 'note-guid': note, 'elapsed-time': elapsed });
}
export const recordClipRefused = (info: SharedEventInfo): void =>
  record('create-note-error>invalid-note', about(info));
/** Call it when a note only got the address, or lacks a file. */
export const recordPartRefused = (
  info: SharedEventInfo,
  note: string,
  detail: string,
  isPage: boolean,
): void =>
  record(`create-note-error>${isPage ? 'error-clipping-url' : 'invalid-attachment'}`, {
    ...about(info),
    'note-guid': note,
    'clip-source-detail': detailOf(detail),
  });
