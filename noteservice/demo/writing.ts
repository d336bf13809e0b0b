/** Writes the demo notes into a library, with their dates and files. */
import { createHash } from 'node:crypto';
import {
  MILLIS_IN_ONE_DAY as DAY,
  MILLIS_IN_ONE_HOUR as HOUR,
  MILLIS_IN_ONE_MINUTE as MINUTE,
} from '../../core/time';
import { serviceGuid } from '../../protocol/ids';
import type { TNote } from '../../protocol/service';
import type { Library, NoteRecord } from '../library';
import type { Service } from '../service';
import type { DemoFile, DemoText, DemoTime } from './account';
import { type Attached, toQdml } from './markup';

/**
 * Keyed by the file object itself, not by its name, and kept as long as the module is loaded, so
 * several libraries share the same bytes and hash.
 */
const made = new Map<DemoFile, { data: Uint8Array; hash: string }>();
/**
 * Runs `make` only at the first request. `write` asks twice for a file, first for the hash and
 * then for the data, and both must come from the same bytes.
 */
function fileOf(file: DemoFile): { data: Uint8Array; hash: string } {
  let kept = made.get(file);
  if (!kept) {
    const data = file.make();
    made.set(file, (kept = { data, hash: createHash('md5').update(data).digest('hex') }));
  }
  return kept;
}

/** Each demo note has one task group at most. */
export const taskGroupOf = ({ title }: DemoText): string => serviceGuid(title, 0, 'TaskGroup');

/**
 * Counts from local midnight of the service's present day. The time of day is added in both
 * directions: `[2, '09:30']` with -1 is midnight less 48 hours plus 9.5 hours, so 09:30 two days
 * ago.
 */
const at = (service: Service, [days, time]: DemoTime, direction: 1 | -1): number => {
  const [hours, minutes] = time.split(':').map(Number);
  const today = new Date(service.now()).setHours(0, 0, 0, 0);
  return today + direction * days * DAY + hours! * HOUR + minutes! * MINUTE;
};
/** Times later today are replaced by the present. */
export const past = (service: Service, when: DemoTime): number =>
  Math.min(at(service, when, -1), service.now());
/**
 * Unlike `past`, this has no limit: with 0 days and a time that has already gone by, the result
 * lies before the present.
 */
export const future = (service: Service, when: DemoTime): number => at(service, when, 1);

export function writing(
  service: Service,
  files: Readonly<Record<string, DemoFile>>,
  tags: ReadonlyMap<string, string>,
) {
  // A note without a later change counts as last changed when it was written. The same time orders
  // the notes and dates their move to the trash.
  const touched = (note: DemoText) => past(service, note.touched ?? note.written);
  return {
    /** Sorts notes so that the last changed one gets the newest number. */
    inOrder: <T extends DemoText>(notes: readonly T[]): T[] =>
      [...notes].sort((a, b) => touched(a) - touched(b)),
    /** Writes a note and returns its guid. `create` decides to whom it belongs and where it goes. */
    write(library: Library, note: DemoText, create: (text: TNote) => NoteRecord): string {
      // Only a line that consists entirely of `![name]` attaches a file, and `files` must have an
      // entry under that name, or writing throws.
      const names = [...note.text.matchAll(/^!\[(.+)\]$/gm)].map((match) => match[1]!);
      const attached: Record<string, Attached> = {};
      for (const name of names) attached[name] = { hash: fileOf(files[name]!).hash, mime: files[name]!.mime };
      const reminderTime = note.reminder && future(service, note.reminder);
      let content = toQdml(note.text, attached, taskGroupOf(note));
      if (note.clippedFrom)
        content = content.replace(
          /^<qd-note>(.*)<\/qd-note>$/s,
          `<qd-note><div style="--qd-clipped-content:fullPage;--qd-clipped-source-url:${note.clippedFrom};">$1</div></qd-note>`,
        );
      // The note comes before its files because each resource needs the guid that `create`
      // returns.
      const { guid } = create({
        seed: note.title,
        title: note.title,
        content,
        tagGuids: (note.tags ?? []).map((name) => tags.get(name)!),
        created: past(service, note.written),
        updated: touched(note),
        ...(note.inTrash && { active: false, deleted: touched(note) }),
        attributes: {
          ...(note.clippedFrom && { source: 'web.clip', sourceURL: note.clippedFrom }),
          ...(reminderTime && { reminderTime, reminderOrder: past(service, note.written) }),
          ...(note.reminderDone && { reminderDoneTime: reminderTime! }),
        },
      });
      // The title in the seed keeps a file used by two notes apart: `A/x.png` and `B/x.png`.
      for (const name of names) {
        const { mime, width = 0, height = 0 } = files[name]!;
        const { data } = fileOf(files[name]!);
        service.files.write(data);
        const seed = `${note.title}/${name}`;
        const attributes = { fileName: name };
        library.addResource({ noteGuid: guid, seed, data, mime, width, height, attributes });
      }
      return guid;
    },
  };
}
