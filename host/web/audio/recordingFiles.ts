import { uuid } from '../../../core/ids';
import { sleep, Turns } from '../../../core/promises';
import type { AudioEvents, Files } from '../../types';

export type Recorded = AudioEvents['AudioManagerRecorderEventDidStop'];

/** Most programs play the first; the others are what some browsers write instead. */
export const FORMATS = [
  ['audio/mp4', 'm4a'],
  ['audio/webm', 'webm'],
  ['audio/ogg', 'ogg'],
] as const;

/** What comes before the sound in a file. */
const SOUND: Record<string, string> = { m4a: 'mdat', webm: '\x1fC\xb6u' };
/** The first piece may be the head of the file alone. */
async function hasSound(piece: Blob, extension: string): Promise<boolean> {
  const text = new TextDecoder('latin1').decode(await piece.arrayBuffer());
  return text.includes(SOUND[extension] ?? '');
}

/** How long to wait for room on a full disk before the next try. */
const FULL_MS = 2000;

const isFile = (entry: string): boolean => entry.split('.').length > 2;
const two = (value: number) => String(value).padStart(2, '0');
/** Local, and the same in every language. */
function timeForName(time: Date): string {
  const day = `${time.getFullYear()}-${two(time.getMonth() + 1)}-${two(time.getDate())}`;
  return `${day} ${two(time.getHours())}.${two(time.getMinutes())}`;
}

/**
 * What is recorded goes to the disk piece by piece, so that it outlives the app. A recording has a folder for its pieces,
 * "identifier.key", and in the end a file, "identifier.key.m4a".
 */
export function recordingFiles(files: Files) {
  const folder = `${files.documentsDir}/recordings`;
  /** Those of this run: they are still waited for. */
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
    // The app ended while it was writing the last one.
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
      /** Those that found no room are written with the next one. */
      let written = 0;
      /** One that is written later than its folder is deleted would bring that back. */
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
        /** Takes as long as there is no room for it. */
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
      // A file that the app was writing when it ended has nothing in it; its pieces are still there.
      for (const entry of await files.list(folder).catch(() => []))
        if (!isFile(entry) || (await files.size(`${folder}/${entry}`)) > 0) entries.push(entry);
      for (const entry of entries)
        if (!entries.some((other) => other.startsWith(`${entry}.`))) found.push(...(await mend(entry)));
        // Its file is there already, and once that is taken in the pieces would bring it back.
        else await files.unlink(`${folder}/${entry}`).catch(() => {});
      return found;
    },
    forget: (path: string) => files.unlink(path),
  };
}
