/** The accounts that are there at the first start, the same on every machine; only their days count from today. */
import { createHash } from 'node:crypto';
import {
  MILLIS_IN_ONE_DAY as DAY,
  MILLIS_IN_ONE_HOUR as HOUR,
  MILLIS_IN_ONE_MINUTE as MINUTE,
} from '../../core/time';
import type { TNote } from '../../protocol/service';
import { features } from '../features';
import type { Service } from '../service';
import type { DemoAccount, DemoFile } from './account';
import { type Attached, toQdml } from './markup';
import { robin } from './robin';
import { sam } from './sam';

export const demoAccount = { email: robin.email, password: robin.password, name: robin.name };
export const secondAccount = { email: sam.email, password: sam.password, name: sam.name };

const made = new Map<DemoFile, { data: Uint8Array; hash: string }>();
function fileOf(file: DemoFile): { data: Uint8Array; hash: string } {
  let kept = made.get(file);
  if (!kept) {
    const data = file.make();
    made.set(file, (kept = { data, hash: createHash('md5').update(data).digest('hex') }));
  }
  return kept;
}

/** Makes the accounts that aren't there yet, each whole or not at all. */
export function seedDemo(service: Service): void {
  for (const account of [robin, sam])
    if (!service.accounts.find(account.email)) service.journal.commit(() => seed(service, account));
}

function seed(service: Service, account: DemoAccount): void {
  const today = new Date(service.now()).setHours(0, 0, 0, 0);
  const at = ([days, time]: readonly [number, string], direction: 1 | -1) => {
    const [hours, minutes] = time.split(':').map(Number);
    return today + direction * days * DAY + hours! * HOUR + minutes! * MINUTE;
  };
  const past = (when: readonly [number, string]) => Math.min(at(when, -1), service.now());

  const user = service.accounts.create(account);
  const library = service.library(user.id);
  const notebooks = new Map<string, string>();
  const tags = new Map<string, string>();
  const notes = new Map<string, string>();
  for (const { name, stack } of account.notebooks) {
    const guid = notebooks.size
      ? library.createNotebook({ seed: name, name, ...(stack && { stack }) }).guid!
      : library.updateNotebook({ guid: library.defaultNotebook.guid!, name }).guid!;
    notebooks.set(name, guid);
  }
  for (const [name, parent] of account.tags) {
    const parentGuid = parent && tags.get(parent);
    tags.set(name, library.createTag({ seed: name, name, ...(parentGuid && { parentGuid }) }).guid!);
  }
  for (const [name, query] of account.searches) library.createSearch({ seed: name, name, query });

  const inOrder = [...account.notes].sort(
    (a, b) => past(a.touched ?? a.written) - past(b.touched ?? b.written),
  );
  for (const note of inOrder) {
    const names = [...note.text.matchAll(/^!\[(.+)\]$/gm)].map((match) => match[1]!);
    const attached: Record<string, Attached> = {};
    for (const name of names)
      attached[name] = { hash: fileOf(account.files[name]!).hash, mime: account.files[name]!.mime };
    const reminderTime = note.reminder && at(note.reminder, 1);
    let content = toQdml(note.text, attached);
    if (note.clippedFrom)
      content = content.replace(
        /^<qd-note>(.*)<\/qd-note>$/s,
        `<qd-note><div style="--qd-clipped-content:fullPage;--qd-clipped-source-url:${note.clippedFrom};">$1</div></qd-note>`,
      );
    const given: TNote = {
      seed: note.title,
      title: note.title,
      content,
      notebookGuid: notebooks.get(note.notebook)!,
      tagGuids: (note.tags ?? []).map((name) => tags.get(name)!),
      created: past(note.written),
      updated: past(note.touched ?? note.written),
      ...(note.inTrash && { active: false, deleted: past(note.touched ?? note.written) }),
      attributes: {
        author: account.name,
        ...(note.clippedFrom && { source: 'web.clip', sourceURL: note.clippedFrom }),
        ...(reminderTime && { reminderTime, reminderOrder: past(note.written) }),
        ...(note.reminderDone && { reminderDoneTime: reminderTime! }),
      },
    };
    const { guid } = library.createNote(given);
    notes.set(note.title, guid);
    for (const name of names) {
      const { mime, width = 0, height = 0 } = account.files[name]!;
      const { data } = fileOf(account.files[name]!);
      service.files.write(data);
      library.addResource({
        noteGuid: guid,
        seed: `${note.title}/${name}`,
        data,
        mime,
        width,
        height,
        attributes: { fileName: name },
      });
    }
  }
  const places = { Note: notes, Notebook: notebooks, Tag: tags, Stack: new Map<string, string>() };
  library.updatePreferences({
    'quilldex.shortcuts': account.shortcuts.map(([kind, name]) =>
      JSON.stringify([kind, kind === 'Stack' ? name : places[kind].get(name)!]),
    ),
  });
  for (const feature of features()) feature.seedDemo?.(service, { user, notes, notebooks, tags });
}
