/**
 * What an account should look like after any change, in plain maps. It shares no code with the engine that it checks:
 * a change to what a mutation does must be made here as well.
 */
import { md5 } from '../../../core/md5';
import { serviceGuid } from '../../../protocol/ids';

export interface Note {
  label: string;
  text: string;
  isTrashed: boolean;
  parent: string;
  tags: string[];
  reminder: number | null;
}
export interface Attachment {
  note: string;
  hash: string;
  size: number;
  isActive: boolean;
}
export interface Account {
  notes: Record<string, Note>;
  notebooks: Record<string, { label: string; stack: string | null }>;
  tags: Record<string, { label: string; parent: string | null }>;
  attachments: Record<string, Attachment>;
  searches: Record<string, string>;
  /** By the id of the node that they lead to. */
  shortcuts: Record<string, string>;
  home: string;
  uploaded: number;
}
export const emptyAccount = (home: string): Account => ({
  notes: {},
  notebooks: { [home]: { label: 'Home', stack: null } },
  tags: {},
  attachments: {},
  searches: {},
  shortcuts: {},
  home,
  uploaded: 0,
});

export class Refused extends Error {}
const refuse = (why: string): never => {
  throw new Refused(why);
};

export interface Change {
  name: string;
  params: Record<string, unknown>;
  /** The id of the node that it creates. */
  id?: string;
  /** What `note` looked up when the user made the change. Later runs keep to it. */
  noted?: unknown;
}

const stacksOf = (account: Account) =>
  new Set(Object.values(account.notebooks).flatMap(({ stack }) => (stack === null ? [] : [stack])));
const stackName = (id: string) => id.slice('Stack:'.length);

function dropEmptyStacks(account: Account, before: Set<string>): void {
  const left = stacksOf(account);
  for (const name of before) if (!left.has(name)) delete account.shortcuts[`Stack:${name}`];
}
function expunge(account: Account, id: string): void {
  delete account.notes[id];
  delete account.shortcuts[id];
  for (const [key, { note }] of Object.entries(account.attachments))
    if (note === id) delete account.attachments[key];
}
function exists(account: Account, id: string): boolean {
  return (
    id in account.notes ||
    id in account.notebooks ||
    id in account.tags ||
    id in account.searches ||
    (id.startsWith('Stack:') && stacksOf(account).has(stackName(id)))
  );
}
function freeLabel(account: Account, wanted: string): string {
  const taken = new Set(Object.values(account.tags).map(({ label }) => label));
  if (!taken.has(wanted)) return wanted;
  let n = 1;
  while (taken.has(`${wanted}_${n}`)) n++;
  return `${wanted}_${n}`;
}

/** What a change looks up at the moment the user makes it. */
export function note(
  { home, notes, notebooks, shortcuts, tags }: Account,
  { name, params }: Change,
): unknown {
  const id = params.note as string;
  if (name === 'stackDelete')
    return Object.keys(notebooks).filter(
      (each) => notebooks[each]!.stack === stackName(params.stack as string),
    );
  if (name === 'tagDelete') {
    const found = new Set<string>([params.tag as string]);
    if (params.removeChildren)
      for (let size = 0; size !== found.size; ) {
        size = found.size;
        for (const [each, { parent }] of Object.entries(tags))
          if (parent !== null && found.has(parent)) found.add(each);
      }
    return [...found];
  }
  if (name === 'stackRename') return shortcuts[params.stack as string] ?? null;
  if (name === 'stackRemoveNotebook') return notebooks[params.notebook as string]?.stack ?? null;
  if (name === 'noteCreate') return home;
  if (name === 'noteSetContent') return notes[id]?.label ?? null;
  if (name === 'attachmentCreateInternal') return notes[params.noteID as string]?.label ?? null;
  if (name === 'noteRestore') return notes[id] ?? null;
  if (name === 'noteDelete') return { [id]: notes[id]?.text };
  if (name === 'noteExpunge' || name === 'notesExpunge') {
    const ids = name === 'noteExpunge' ? [id] : (params.notes as string[]);
    const trashed = ids.filter((each) => notes[each]?.isTrashed);
    return { ...Object.fromEntries(ids.map((each) => [each, notes[each]?.text])), trashed: trashed.join() };
  }
  if (name === 'notebookDelete')
    return Object.fromEntries(
      Object.entries(notes).flatMap(([each, { parent, isTrashed, text }]) =>
        parent === params.notebook && !isTrashed ? [[each, text]] : [],
      ),
    );
  return null;
}
/** The id of the note that takes the text written for a note that had been deleted for good. */
const heirOf = (id: string) => serviceGuid(md5(`after ${id}`), 7, 'Note');
/** The note that a change concerns: if that is gone, its heir or the heir's heir. */
const standInFor = ({ notes }: Account, id: string, isApart = false): string | undefined =>
  [...(isApart ? [] : [id]), heirOf(id), heirOf(heirOf(id))].find((one) => one in notes);

const BLANK = '<qd-note></qd-note>';
/** Like every other first text of an heir, it doesn't count as uploaded. */
const makeHeir = ({ notes, home }: Account, id: string, label: string, text = BLANK): void => {
  notes[id] = { label, text, isTrashed: false, parent: home, tags: [], reminder: null };
};

/** What is done with a note goes on in its heir, too. */
const meantNote = (account: Account, id: string, isLater: boolean): string =>
  (isLater && standInFor(account, id)) || id;

/** All parameters that rules read. Each change has those that its own rule names. */
type Params = Record<
  | 'child'
  | 'container'
  | 'hash'
  | 'id'
  | 'label'
  | 'name'
  | 'nextActiveAttachments'
  | 'note'
  | 'noteContent'
  | 'noteID'
  | 'notebook'
  | 'notes'
  | 'ownTitle'
  | 'parent'
  | 'reminderTime'
  | 'removeChildren'
  | 'search'
  | 'size'
  | 'source'
  | 'stack'
  | 'tag'
  | 'tags'
  | 'targetContainer'
  | 'weight',
  string
>;
type Rule = (account: Account, params: Params, change: Change, isLater: boolean) => void;
const list = (value: unknown): string[] => (value ?? []) as string[];
const noteOf = (account: Account, id: string) => account.notes[id] ?? refuse('no such note');
const liveNoteOf = (account: Account, id: string) => {
  const found = noteOf(account, id);
  return found.isTrashed ? refuse('the note lies in the trash') : found;
};
const notebookOf = (account: Account, id: string) => account.notebooks[id] ?? refuse('no such notebook');
const tagOf = (account: Account, id: string) => account.tags[id] ?? refuse('no such tag');
const needStack = (account: Account, id: string) => {
  if (!stacksOf(account).has(stackName(id))) refuse('no such stack');
};

const wasSeen = (account: Account, id: string, { noted }: Change, meant = id) =>
  noted === undefined || account.notes[meant]?.text === (noted as Record<string, string>)[id];

/** Whether another user has taken the note out of the trash since the user deleted it for good. */
const isBack = (account: Account, id: string, { noted }: Change) =>
  Boolean((noted as Record<string, string> | undefined)?.trashed?.split(',').includes(id)) &&
  account.notes[id]?.isTrashed === false;

const rules: Record<string, Rule> = {
  noteCreate(account, { container, label, noteContent, tags }, { id, noted }) {
    const place = container ?? noted;
    account.uploaded += noteContent.length;
    account.notes[id!] = {
      label: label ?? '',
      text: noteContent,
      isTrashed: false,
      parent: place in account.notebooks ? place : account.home,
      tags: list(tags).filter((tag) => tag in account.tags),
      reminder: null,
    };
  },
  noteDelete(account, { note: given }, change, isLater) {
    const id = meantNote(account, given, isLater);
    const isOther = id in account.notes && !wasSeen(account, given, change, id);
    // Another device may have been faster or gone on writing: text that the user hasn't seen may not be deleted.
    if (isLater && (account.notes[id]?.isTrashed || isOther)) return;
    liveNoteOf(account, id).isTrashed = true;
    delete account.shortcuts[id];
  },
  noteRestore(account, { note: given }, { noted }, isLater) {
    const id = meantNote(account, given, isLater);
    if (isLater && noted && !(id in account.notes)) {
      // It has been deleted for good elsewhere, and its text is still on this device.
      const { label, text } = noted as Note;
      return makeHeir(account, heirOf(id), label, text);
    }
    const found = noteOf(account, id);
    // Another device may have been faster.
    if (!found.isTrashed && !isLater) refuse('the note is not in the trash');
    found.isTrashed = false;
  },
  noteSetLabel(account, { note: id, label, ownTitle }, _change, isLater) {
    const isApart = ownTitle !== undefined;
    // If the note's text has gone into a new note, the title follows it.
    const found = (isLater || isApart) && standInFor(account, id, isApart);
    if (isApart && !found) return makeHeir(account, heirOf(id), label);
    const named = found || id;
    if (isLater && account.notes[named]?.label === label) return;
    // It brings the note back, like a text.
    const note = isLater ? noteOf(account, named) : liveNoteOf(account, named);
    note.isTrashed = false;
    note.label = label;
  },
  noteExpunge(account, { note: id }, change, isLater) {
    if (!isLater) noteOf(account, id);
    if (wasSeen(account, id, change) && !isBack(account, id, change)) expunge(account, id);
  },
  notesExpunge(account, { notes }, change, isLater) {
    if (!isLater) for (const id of list(notes)) noteOf(account, id);
    for (const id of list(notes))
      if (wasSeen(account, id, change) && !isBack(account, id, change)) expunge(account, id);
  },
  noteMoveInternal(account, { note, targetContainer }, _change, isLater) {
    const found = noteOf(account, meantNote(account, note, isLater));
    notebookOf(account, targetContainer);
    found.parent = targetContainer;
  },
  noteSetContent(account, { note: given, noteContent, nextActiveAttachments, ownTitle }, { noted }, isLater) {
    const isApart = ownTitle !== undefined;
    const id = isApart || isLater ? (standInFor(account, given, isApart) ?? heirOf(given)) : given;
    if (id !== given && !(id in account.notes)) {
      return makeHeir(account, id, (noted as string | null) ?? '', noteContent);
    }
    // Text that was written after another device had put the note in the trash brings it back.
    const found = isLater ? noteOf(account, id) : liveNoteOf(account, id);
    found.isTrashed = false;
    account.uploaded += noteContent.length - found.text.length;
    found.text = noteContent;
    const active = new Set(list(nextActiveAttachments));
    for (const each of Object.values(account.attachments))
      if (each.note === id) each.isActive = active.has(each.hash);
  },
  noteSetReminder(account, { note, reminderTime }, _change, isLater) {
    noteOf(account, meantNote(account, note, isLater)).reminder = Number(reminderTime);
  },
  noteClearReminder(account, { note }, _change, isLater) {
    noteOf(account, meantNote(account, note, isLater)).reminder = null;
  },
  attachmentCreateInternal(account, { noteID, hash, size, ownTitle }, { id, noted }, isLater) {
    const isApart = ownTitle !== undefined;
    const note = isApart || isLater ? (standInFor(account, noteID, isApart) ?? heirOf(noteID)) : noteID;
    if (note !== noteID && !(note in account.notes)) makeHeir(account, note, (noted as string | null) ?? '');
    noteOf(account, note);
    account.uploaded += Number(size);
    account.attachments[id!] = { note, hash, size: Number(size), isActive: false };
  },
  notebookCreate(account, { label }, { id }) {
    account.notebooks[id!] = { label, stack: null };
  },
  notebookRename(account, { notebook, label }) {
    notebookOf(account, notebook).label = label;
  },
  notebookDelete(account, { notebook }, change, isLater) {
    notebookOf(account, notebook);
    if (notebook === account.home) refuse('the default notebook stays');
    for (const [id, each] of Object.entries(account.notes)) {
      if (each.parent !== notebook) continue;
      each.parent = account.home;
      // Notes that were changed or added since the user looked don't go to the trash with the rest.
      if (each.isTrashed || (isLater && !wasSeen(account, id, change))) continue;
      delete account.shortcuts[id];
      each.isTrashed = true;
    }
    delete account.notebooks[notebook];
    delete account.shortcuts[notebook];
  },
  notebookSetAsDefault(account, { notebook }, _change, isLater) {
    notebookOf(account, notebook);
    if (notebook === account.home && !isLater) refuse('it is the default one already');
    account.home = notebook;
  },
  stackCreate(account, { name, notebook }) {
    notebookOf(account, notebook).stack = name;
  },
  stackAddNotebook(account, { stack, notebook }) {
    needStack(account, stack);
    notebookOf(account, notebook).stack = stackName(stack);
  },
  stackRemoveNotebook(account, { notebook }, { noted }) {
    const found = account.notebooks[notebook];
    if (found && noted !== null && found.stack === noted) found.stack = null;
  },
  stackDelete(account, { stack }, { noted }) {
    needStack(account, stack);
    // Notebooks that others have added since then stay in it.
    for (const [id, each] of Object.entries(account.notebooks))
      if (each.stack === stackName(stack) && list(noted).includes(id)) each.stack = null;
  },
  stackRename(account, { stack, name }, { noted }) {
    needStack(account, stack);
    if (stackName(stack) === name) return;
    for (const each of Object.values(account.notebooks))
      if (each.stack === stackName(stack)) each.stack = name;
    if (noted) account.shortcuts[`Stack:${name}`] ??= noted as string;
  },
  tagCreate(account, { name, note: id }, { id: tag }) {
    const found = id ? noteOf(account, id) : null;
    account.tags[tag!] = { label: freeLabel(account, name), parent: null };
    found?.tags.push(tag!);
  },
  tagSetName(account, { tag, name }) {
    tagOf(account, tag).label = name;
  },
  tagDelete(account, _params, { noted }) {
    const gone = new Set(list(noted).filter((id) => id in account.tags));
    if (gone.size === 0) refuse('no such tag');
    for (const id of gone) {
      delete account.tags[id];
      delete account.shortcuts[id];
    }
    for (const each of Object.values(account.tags))
      if (each.parent !== null && gone.has(each.parent)) each.parent = null;
    for (const each of Object.values(account.notes)) each.tags = each.tags.filter((id) => !gone.has(id));
  },
  tagAddNote(account, { tag, note }, _change, isLater) {
    const id = meantNote(account, note, isLater);
    tagOf(account, tag);
    if (isLater && account.notes[id]?.tags.includes(tag)) return;
    const { tags } = liveNoteOf(account, id);
    if (!tags.includes(tag)) tags.push(tag);
  },
  tagRemoveNote(account, { tag, note }, _change, isLater) {
    tagOf(account, tag);
    const found = noteOf(account, meantNote(account, note, isLater));
    found.tags = found.tags.filter((each) => each !== tag);
  },
  tagAddChildTag(account, { parent, child }) {
    tagOf(account, parent);
    const found = tagOf(account, child);
    for (let at: string | null = parent; at !== null; at = account.tags[at]?.parent ?? null)
      if (at === child) refuse('a circle');
    found.parent = parent;
  },
  tagRemoveParent(account, { tag }) {
    tagOf(account, tag).parent = null;
  },
  savedSearchCreate(account, { label }, { id }) {
    account.searches[id!] = label;
  },
  savedSearchSetLabel(account, { search, label }) {
    if (!(search in account.searches)) refuse('no such search');
    account.searches[search] = label;
  },
  savedSearchDelete(account, { search }) {
    if (!(search in account.searches)) refuse('no such search');
    delete account.searches[search];
    delete account.shortcuts[search];
  },
  shortcutCreate(account, { source: given, weight }, _change, isLater) {
    const source = meantNote(account, given, isLater);
    if (!exists(account, source)) refuse('nothing to lead to');
    account.shortcuts[source] = weight;
  },
  shortcutRemove(account, { id }) {
    const source = id.slice('Shortcut:'.length);
    if (!(source in account.shortcuts)) refuse('no such shortcut');
    delete account.shortcuts[source];
  },
};

/**
 * The account after the change. Throws `Refused` if the change isn't allowed. With `isLater`, when it runs again over
 * changes from elsewhere, some rules are less strict than at the moment the user makes it.
 */
export function after(account: Account, change: Change, isLater: boolean): Account {
  const next = structuredClone(account);
  const stacks = stacksOf(next);
  rules[change.name]!(next, change.params as Params, change, isLater);
  dropEmptyStacks(next, stacks);
  return next;
}
/** What the user sees while these changes are pending. Those that aren't possible any more have no effect. */
export function replayed(account: Account, changes: readonly Change[]): Account {
  return changes.reduce((at, change) => {
    try {
      return after(at, change, true);
    } catch (error) {
      if (error instanceof Refused) return at;
      throw error;
    }
  }, account);
}
