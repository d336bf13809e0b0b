import { uuid } from '../../../core/ids';
import { sleep, Turns } from '../../../core/promises';
import type { AudioEvents, Files } from '../../types';

export type Recorded = AudioEvents['AudioManagerRecorderEventDidStop'];

/** Most programs can play the first format. Firefox only writes the others, and nobody can move within its "webm". */
export const FORMATS = [
  ['audio/mp4', 'm4a'],
  ['audio/ogg', 'ogg'],
  ['audio/webm', 'webm'],
] as const;

/** The bytes that come before the sound in a file. */
const SOUND: Record<string, string> = { m4a: 'mdat', webm: '\x1fC\xb6u' };
/** The first piece may consist of the file's header alone. */
async function hasSound(piece: Blob, extension: string): Promise<boolean> {
  const text = new TextDecoder('latin1').decode(await piece.arrayBuffer());
  return text.includes(SOUND[extension] ?? '');
}

/** How long to wait for room on a full disk before the next try. */
const FULL_MS = 2000;

const isFile = (entry: string): boolean => entry.split('.').length > 2;
const two = (value: number) => String(value).padStart(2, '0');
/** In the local time zone, and the same in every language. */
function timeForName(time: Date): string {
  const day = `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())}`;
  return `${day} ${two(time.getHours())}.${two(time.getMinutes())}`;
}

/**
 * Saves a recording piece by piece, so that it is kept if the app ends. Its pieces are in a folder, "identifier.key". In the
 * end they become one file, "identifier.key.m4a".
 */
export function recordingFiles(files: Files) {
  const folder = `${files.documentsDir}/recordings`;
  /** Recordings of this run of the app, which aren't unfinished ones. */
  const begun = new Set<string>();

  const join = async (name: string, extension: string, pieces: Blob[], time: Date): Promise<Recorded> => {
    const path = `${folder}/${name}.${extension}`;
    await files.write(path, new Uint8Array(await new Blob(pieces).arrayBuffer()));
    await files.unlink(`${folder}/${name}`).catch(() => {});
    return about(name, extension, time);
  };
  const about = (name: string, extension: string, time: Date): Recorded => ({
    identifier: name.split('.')[0]!,
    filename: `${timeForName(time)}.${extension}`,
    mime: FORMATS.find(([, one]) => one === extension)?.[0] ?? 'audio/mp4',
    path: `${folder}/${name}.${extension}`,
  });
  const mend = async (entry: string): Promise<Recorded[]> => {
    const [identifier, key, extension] = entry.split('.');
    const name = `${identifier}.${key}`;
    if (begun.has(name)) return [];
    if (extension) {
      const { lastModified } = await files.getFile(`${folder}/${entry}`);
      return [about(name, extension, new Date(lastModified))];
    }
    const names = (await files.list(`${folder}/${name}`)).sort();
    const all = await Promise.all(names.map((piece) => files.getFile(`${folder}/${name}/${piece}`)));
    // The last piece is empty if the app ended while it was being written.
    const pieces = all.filter(({ size }) => size > 0);
    const last = pieces.at(-1);
    const format = names[0]?.split('.')[1] ?? '';
    if (last && (pieces.length > 1 || (await hasSound(last, format))))
      return [await join(name, format, pieces, new Date(last.lastModified))];
    await files.unlink(`${folder}/${name}`);
    return [];
  };

  return {
    begin(identifier: string, extension: string) {
      const name = `${identifier}.${uuid()}`;
      begun.add(name);
      const pieces: Blob[] = [];
      /** How many pieces are on disk. If there was no room, they are written with the next one. */
      let written = 0;
      /**
       * Writing and deleting wait for each other: a piece that is written after its folder was deleted would create it
       * again.
       */
      const writes = new Turns();
      return {
        add(piece: Blob): Promise<void> {
          pieces.push(piece);
          return writes.take(async () => {
            for (let next = pieces[written]; next; next = pieces[++written]) {
              const place = `${folder}/${name}/${String(written + 1).padStart(6, '0')}.${extension}`;
              await files.write(place, new Uint8Array(await next.arrayBuffer()));
            }
          });
        },
        /** Waits until there is room for the file. */
        async finish(onFull: (error: unknown) => void): Promise<Recorded> {
          await writes.ended;
          const time = new Date();
          while (true)
            try {
              return await join(name, extension, pieces, time);
            } catch (error) {
              onFull(error);
              await sleep(FULL_MS);
            }
        },
        async drop(): Promise<void> {
          await writes.ended;
          await files.unlink(`${folder}/${name}`).catch(() => {});
        },
      };
    },
    async getUnfinished(): Promise<Recorded[]> {
      const found: Recorded[] = [];
      const entries: string[] = [];
      // A file that was being written when the app ended is empty, but its pieces are still there.
      for (const entry of await files.list(folder).catch(() => []))
        if (!isFile(entry) || (await files.size(`${folder}/${entry}`)) > 0) entries.push(entry);
      for (const entry of entries)
        if (!entries.some((other) => other.startsWith(`${entry}.`))) found.push(...(await mend(entry)));
        // The file is complete. If the pieces stayed, they would bring the recording back once the file has been taken into
        // a note.
        else await files.unlink(`${folder}/${entry}`).catch(() => {});
      return found;
    },
    forget: (path: string) => files.unlink(path),
  };
}
