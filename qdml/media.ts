import { getAttribute } from './attributes';
import { escapeAttribute } from './entities';
import { SNARFER_NOTE_HEAD, SNARFER_NOTE_TAIL } from './QDMLUtil';
import { Scanner } from './scanner';

export const ResourceClassification = { Image: 0, PDF: 1, Audio: 2, Video: 3, Generic: 4 } as const;
export type ResourceClassification = (typeof ResourceClassification)[keyof typeof ResourceClassification];

/** What kind of file a MIME type stands for. */
export function mimeClassification(mime?: string | null): ResourceClassification {
  if (mime === 'application/pdf') return ResourceClassification.PDF;
  if (mime?.startsWith('image/')) return ResourceClassification.Image;
  if (mime?.startsWith('audio/')) return ResourceClassification.Audio;
  if (mime?.startsWith('video/')) return ResourceClassification.Video;
  return ResourceClassification.Generic;
}

export const isImage = (mime?: string | null): boolean =>
  mimeClassification(mime) === ResourceClassification.Image;

/** The hashes of the attachments that a note's text shows. */
export function extractResourceHashes(qdml: string): Set<string> {
  const hashes = new Set<string>();
  const scanner = new Scanner(qdml);
  while (scanner.next())
    if (scanner.kind === 'open' && scanner.name === 'qd-media') {
      const hash = getAttribute(scanner.attributes, 'hash');
      if (hash) hashes.add(hash);
    }
  return hashes;
}

export function addAtEnd(qdml: string, markup: string): string {
  const end = qdml.lastIndexOf('</qd-note>');
  // Other apps may write an empty note as nothing at all, or as a single tag.
  if (!qdml && markup) return SNARFER_NOTE_HEAD + markup + SNARFER_NOTE_TAIL;
  if (end < 0) return qdml.replace(/(<qd-note\b[^<>]*)\/>\s*$/, (_, root) => `${root}>${markup}</qd-note>`);
  return qdml.slice(0, end) + markup + qdml.slice(end);
}

/** The last added line is joined to the first line of the text, as if it had been typed there. */
export function addAtStart(qdml: string, lines: string): string {
  const root = /<qd-note\b[^<>]*[^/<>]>|<qd-note>/.exec(qdml);
  if (!root) return addAtEnd(qdml, lines);
  const start = root.index + root[0].length;
  const first = '<div>';
  const isJoined = qdml.startsWith(first, start) && lines.endsWith('</div>');
  if (!isJoined) return qdml.slice(0, start) + lines + qdml.slice(start);
  return qdml.slice(0, start) + lines.replace(/(<br\/>)?<\/div>$/, '') + qdml.slice(start + first.length);
}

interface Media {
  hash: string;
  mime: string;
}
export const mediaElement = ({ hash, mime }: Media): string =>
  `<qd-media type="${escapeAttribute(mime)}" hash="${hash}" />`;

/** Attachments that the text doesn't show get their place at its end. */
export function showAllMedia(qdml: string, media: readonly Media[]): string {
  const shown = extractResourceHashes(qdml);
  const missing = media.filter(({ hash }) => !shown.has(hash) && shown.add(hash));
  return addAtEnd(qdml, missing.map(mediaElement).join(''));
}

/**
 * Which attachments a new text takes in (true) and which it drops (false); those that stay as they are aren't listed.
 * `next` is the new text or the hashes that it shows.
 */
export function extractResourceHashDiff(
  active: ReadonlySet<string>,
  next: ReadonlySet<string> | string,
): Map<string, boolean> {
  const nextHashes = typeof next === 'string' ? extractResourceHashes(next) : next;
  const diff = new Map<string, boolean>();
  for (const hash of active) if (!nextHashes.has(hash)) diff.set(hash, false);
  for (const hash of nextHashes) if (!active.has(hash)) diff.set(hash, true);
  return diff;
}
