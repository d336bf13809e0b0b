/**
 * The accounts that exist at the first start. They are the same on every machine, except that their dates are relative
 * to today.
 */
import { features } from '../features';
import type { Service } from '../service';
import type { DemoAccount } from './account';
import { hanne, harbourLibrary } from './harbourLibrary';
import { withToDosForTasks } from './markup';
import { seedNeighbours } from './neighbours';
import { givePortrait } from './portraits';
import { robin } from './robin';
import { sam } from './sam';
import { seedTasks } from './tasks';
import { past, writing } from './writing';

export const demoAccount = { email: robin.email, password: robin.password, name: robin.name };
export const secondAccount = { email: sam.email, password: sam.password, name: sam.name };
/** A colleague of the first account's, in the same business. */
export const colleagueAccount = hanne;

/** Creates the demo accounts that don't exist yet, each completely or not at all. */
export function seedDemo(service: Service): void {
  for (const account of [robin, sam]) {
    if (service.accounts.find(account.email)) continue;
    service.journal.commit(() => {
      seedAccount(service, account);
      // Shared things are created with the second account. Existing demo accounts of older versions stay as they are.
      if (account === sam) seedNeighbours(service);
    });
  }
  const colleague = service.accounts.find(hanne.email);
  // Older versions made this account without a password.
  if (colleague?.password === null) service.accounts.setPassword(colleague.id, hanne.password);
  for (const { email } of [robin, sam, ...harbourLibrary.people]) givePortrait(service, email);
}

/** Introductions that people with so many notes have long seen. */
const SEEN = ['Audio', 'Camera', 'Reminder', 'Sketch'].map((kind) => `obe${kind}InterstitialShown`);

function seedAccount(service: Service, account: DemoAccount): void {
  const oldest = Math.max(...account.notes.map(({ written: [days] }) => days));
  const user = service.accounts.create({
    ...account,
    created: account.since ? Date.parse(account.since) : past(service, [oldest + 1, '12:00']),
  });
  for (const id of SEEN)
    service.setPromotion(user.id, {
      ...service.promotion(user.id, id),
      shownCount: 1,
      timeLastShown: user.created,
    });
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

  const { write, inOrder } = writing(service, account.files, tags);
  // The app that is built with the service has tasks only if this variable says so.
  const hasTasks = process.env.VITE_FEATURES?.split(',').includes('tasks');
  const toWrite = hasTasks
    ? account.notes
    : account.notes.map((note) => ({ ...note, text: withToDosForTasks(note.text) }));
  for (const note of inOrder(toWrite)) {
    const notebookGuid = notebooks.get(note.notebook)!;
    const guid = write(library, note, (text) =>
      library.createNote({ ...text, notebookGuid, attributes: { ...text.attributes, author: account.name } }),
    );
    notes.set(note.title, guid);
    if (hasTasks) seedTasks(service, user, note, guid);
  }
  const places = { Note: notes, Notebook: notebooks, Tag: tags, Stack: new Map<string, string>() };
  library.updatePreferences({
    'quilldex.shortcuts': account.shortcuts.map(([kind, name]) =>
      JSON.stringify([kind, kind === 'Stack' ? name : places[kind].get(name)!]),
    ),
  });
  for (const feature of features()) feature.seedDemo?.(service, { user, notes, notebooks, tags });
}
