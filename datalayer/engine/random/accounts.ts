/**
 * Translates between the graph and the plain model: reads an account from the graph, and writes into it what another
 * device has changed.
 */
import { md5 } from '../../../core/md5';
import { firstStashEntry } from '../../../core/stash';
import { createTraceContext } from '../../../core/trace';
import { ACCOUNT_LIMITS_REF, PERSONAL_USER_CONTEXT, PERSONAL_USER_REF } from '../../contracts/constants';
import type {
  EdgeEntry,
  GraphReader,
  GraphTransaction,
  NodeRecord,
  NodeRef,
  Stash,
} from '../../contracts/graph';
import { link } from '../../model/mutators/common';
import { coreTypes } from '../../model/types';
import { createEntity } from '../graph/nodes';
import type { Account } from './model';

const trc = createTraceContext('random');
const typeDefs = Object.fromEntries(coreTypes.map(({ typeDef }) => [typeDef.name, typeDef]));
/**
 * The types that `readAccount` loads whole. An edge to a node of a type that isn't listed counts
 * as hanging, except for the user, which is added by hand.
 */
const TYPES = ['Note', 'Notebook', 'Tag', 'Stack', 'Attachment', 'Shortcut', 'SavedSearch'] as const;

/**
 * The same text for equal accounts. Stacks and counts aren't part of the model: they are worked out from it unless they
 * are given.
 */
export function textOf(
  account: Account,
  stacks?: readonly string[],
  counts?: ReadonlyMap<string, unknown>,
): string {
  // Worked out from the notebooks, a stack without any can't appear. A list that is given may name
  // one, and then the texts differ.
  const names =
    stacks ??
    new Set(Object.values(account.notebooks).flatMap(({ stack }) => (stack === null ? [] : [stack])));
  // Only the ids are sorted. The fields inside a value keep the order in which they were set, so
  // accounts that are to compare as equal must build their values in the same field order.
  const sorted = (record: object) =>
    Object.entries(record)
      .sort(([a], [b]) => (a < b ? -1 : 1))
      .map(([id, value]) => `  ${id}: ${JSON.stringify(value)}`);
  // The tags are copied before they are sorted, so the account that was passed in keeps its own
  // order.
  const notes = Object.fromEntries(
    Object.entries(account.notes).map(([id, each]) => [id, { ...each, tags: [...each.tags].sort() }]),
  );
  const { notebooks, tags, attachments, searches, shortcuts, home, uploaded } = account;
  const lists = { notes, notebooks, tags, attachments, searches, shortcuts };
  // One entry for each notebook, such as `n1 2` for two notes outside the trash. A notebook that
  // has no entry in `counts` gets the number worked out from the notes.
  const counted = Object.keys(notebooks).map(
    (id) =>
      `${id} ${counts?.get(id) ?? Object.values(account.notes).filter((each) => each.parent === id && !each.isTrashed).length}`,
  );
  return [
    `counts ${counted.sort()}`,
    ...Object.entries(lists).flatMap(([name, record]) => [name, ...sorted(record)]),
    `stacks ${[...names].sort()}`,
    `home ${home}`,
    `uploaded ${uploaded}`,
  ].join('\n');
}

export class Broken extends Error {}

/**
 * The account that `reader` shows, as `textOf` writes it. Throws `Broken` for an edge that leads nowhere or is at the
 * wrong port.
 */
export async function readAccount(reader: GraphReader): Promise<string> {
  // Keyed by type and id together, in the same form as the ends of an edge are looked up below.
  const nodes = new Map<string, NodeRecord>();
  const all = async (type: string) => {
    const found = await reader.getGraphNodesByType(trc, null, type);
    for (const node of found) nodes.set(`${type}/${node.id}`, node);
    return found;
  };
  // All types must be loaded before the edges are checked, or an edge to a node not yet read would
  // seem to hang.
  const lists = Object.fromEntries(await Promise.all(TYPES.map(async (type) => [type, await all(type)])));
  const of = <T extends (typeof TYPES)[number]>(type: T) => lists[type] as NodeRecord<T>[];
  const user = await reader.getNode(trc, null, PERSONAL_USER_REF);
  const limits = await reader.getNode(trc, null, ACCOUNT_LIMITS_REF);
  nodes.set(`User/${PERSONAL_USER_REF.id}`, user!);

  const edgesOf = ({ inputs, outputs }: NodeRecord) =>
    [inputs, outputs].flatMap((ports) => Object.values(ports).flatMap((stash) => Object.values(stash)));
  for (const node of nodes.values())
    for (const edge of edgesOf(node))
      for (const end of [`${edge.srcType}/${edge.srcID}`, `${edge.dstType}/${edge.dstID}`])
        if (!nodes.has(end)) throw new Broken(`An edge hangs: ${JSON.stringify(edge)}`);
  // Passes the edge through if its port is right. No edge is no error here: the callers write
  // 'none' or null for it, so that it shows up as a difference in the text.
  const at = (edge: EdgeEntry | null, port: string | null, expected: string) => {
    if (edge && port !== expected) throw new Broken(`${JSON.stringify(edge)} should be at ${expected}`);
    return edge;
  };

  /** The edge at a port that may hold one. */
  const single = (stash: Stash | undefined) => {
    if (Object.keys(stash ?? {}).length > 1)
      throw new Broken(`Two edges at one port: ${JSON.stringify(stash)}`);
    return firstStashEntry(stash);
  };

  // `home` is normally one id. Two default notebooks would give both ids with a comma between
  // them, which shows in the text instead of throwing.
  const account: Account = {
    notes: {},
    notebooks: {},
    tags: {},
    attachments: {},
    searches: {},
    shortcuts: {},
    home: Object.values(user!.outputs.defaultNotebook ?? {})
      .map((edge) => edge.dstID)
      .join(),
    uploaded: limits!.NodeFields.Counts.userUploadedAmount,
  };
  for (const note of of('Note')) {
    const isTrashed = Boolean(note.NodeFields.deleted);
    const parent = single(note.inputs.parent);
    // If there is no text, the field stays undefined and `JSON.stringify` leaves it out, so the
    // note's line differs from that of a note with a text.
    const text = await reader.getNodeCachedField(trc, null, note, 'content.content');
    const { Reminder } = note.NodeFields.Attributes as { Reminder: { reminderTime: number | null } };
    // Whether a note is in the trash also decides the ports of its edges: its notebook must hold
    // it at `childrenInTrash`, and its tags at `refsInTrash`. A note that was trashed without
    // moving these edges is reported as `Broken`.
    account.notes[note.id] = {
      label: note.label,
      text: text?.values['content.content'] as string,
      isTrashed,
      parent:
        at(parent, parent?.srcPort ?? null, isTrashed ? 'childrenInTrash' : 'children')?.srcID ?? 'none',
      tags: Object.values(note.outputs.tags ?? {}).map(
        (edge) => at(edge, edge.dstPort, isTrashed ? 'refsInTrash' : 'refs')!.dstID,
      ),
      reminder: Reminder.reminderTime,
    };
  }
  // The id of a stack is its name behind a prefix, so `Stack:Work` is read as `Work`.
  // `writeDifference` builds the ids in the same way.
  for (const { id, label, inputs } of of('Notebook'))
    account.notebooks[id] = {
      label,
      stack: single(inputs.stack)?.srcID.slice('Stack:'.length) ?? null,
    };
  for (const { id, label, inputs } of of('Tag'))
    account.tags[id] = { label, parent: single(inputs.parent)?.srcID ?? null };
  for (const { id, NodeFields, inputs } of of('Attachment')) {
    const { hash, size } = NodeFields.data;
    const { isActive } = NodeFields;
    const parent = single(inputs.parent);
    // Called for its check alone. The port on the note's side must agree with the attachment's own
    // `isActive`.
    at(parent, parent?.srcPort ?? null, isActive ? 'attachments' : 'inactiveAttachments');
    account.attachments[id] = { note: parent?.srcID ?? 'none', hash, size, isActive };
  }
  for (const { id, label } of of('SavedSearch')) account.searches[id] = label;
  // The model keys shortcuts by what they lead to, not by their own id.
  for (const { id, NodeFields, inputs } of of('Shortcut'))
    account.shortcuts[single(inputs.source)?.srcID ?? `none ${id}`] = NodeFields.sortOrder;
  // The counts come from the query rather than from the notes read above. A count that has drifted
  // from the notes thus shows when the text is compared with one that `textOf` worked out.
  const notebooks = await reader.queryGraph(trc, null, 'Notebook', 'Notebooks', {});
  return textOf(
    account,
    of('Stack').map(({ label }) => label),
    new Map(notebooks.map(({ id, childrenCount }) => [id, childrenCount])),
  );
}

/**
 * What is found nowhere else is taken for a saved search. The account must be the new one, since a
 * shortcut may lead to something that was created together with it.
 */
const typeOfSource = (account: Account, id: string): string => {
  if (id.startsWith('Stack:')) return 'Stack';
  if (id in account.notes) return 'Note';
  if (id in account.notebooks) return 'Notebook';
  return id in account.tags ? 'Tag' : 'SavedSearch';
};

/** Stores what the service has now, as synchronization does: whole nodes with the edges they own, and deletions. */
export async function writeDifference(
  tx: GraphTransaction,
  old: Account,
  next: Account,
  version: number,
): Promise<void> {
  const context = PERSONAL_USER_CONTEXT;
  // Builds a node and lays each edge at its outputs or inputs, depending on which end the node is.
  // Both id and type are compared to tell. The key within a port is the edge itself as text, so a
  // note's several tags don't overwrite each other.
  const put = async (ref: NodeRef, fields: Record<string, unknown>, edges: readonly EdgeEntry[] = []) => {
    const node = createEntity(typeDefs[ref.type], ref, { ...fields, version });
    for (const each of edges) {
      const isSource = each.srcID === ref.id && each.srcType === ref.type;
      const [ports, port] = isSource ? [node.outputs, each.srcPort] : [node.inputs, each.dstPort];
      ports[port!] = { ...ports[port!], [JSON.stringify(each)]: each };
    }
    await tx.replaceNodeAndEdges(trc, context, node);
  };
  // Entries that are new or differ. A new one has nothing before it, and undefined never equals a
  // text. Deleted ones aren't in `after`, so they are left to the loop at the end.
  const changed = <T>(before: Record<string, T>, after: Record<string, T>) =>
    Object.entries(after).filter(([id, value]) => JSON.stringify(before[id]) !== JSON.stringify(value));

  for (const [id, { label, parent }] of changed(old.tags, next.tags))
    await put(
      { id, type: 'Tag' },
      { label },
      parent ? [link({ id: parent, type: 'Tag' }, 'children', { id, type: 'Tag' }, 'parent')] : [],
    );
  // In the model a stack is only a name on notebooks. Its node is therefore written when a
  // notebook names a stack that the graph doesn't have yet.
  for (const [id, { label, stack }] of changed(old.notebooks, next.notebooks)) {
    const ref = { id, type: 'Notebook' };
    const group = { id: `Stack:${stack}`, type: 'Stack' };
    if (stack !== null && !(await tx.getNode(trc, null, group))) await put(group, { label: stack });
    await put(ref, { label }, stack === null ? [] : [link(group, 'notebooks', ref, 'stack')]);
  }
  for (const [id, note] of changed(old.notes, next.notes)) {
    const ref = { id, type: 'Note' };
    const content = { hash: md5(note.text), size: note.text.length };
    const reminder = note.reminder === null ? {} : { 'Attributes.Reminder.reminderTime': note.reminder };
    // Any value that isn't empty or zero would do for `deleted`, as `readAccount` asks only
    // whether there is one.
    const fields = { label: note.label, content, deleted: note.isTrashed ? 1 : null, ...reminder };
    const parent = { id: note.parent, type: 'Notebook' };
    // Inside the `map`, `id` is that of the tag and hides the note's. `ref` still means the note.
    await put(ref, fields, [
      link(parent, note.isTrashed ? 'childrenInTrash' : 'children', ref, 'parent'),
      ...note.tags.map((id) =>
        link(ref, 'tags', { id, type: 'Tag' }, note.isTrashed ? 'refsInTrash' : 'refs'),
      ),
    ]);
    // The same hash and size as in the node that has just been written, so text and node agree.
    const bound = { 'content.hash': content.hash, 'content.size': content.size };
    await tx.setNodeCachedField(trc, ref, 'content.content', note.text, bound);
  }
  for (const [id, { note, hash, size, isActive }] of changed(old.attachments, next.attachments)) {
    const ref = { id, type: 'Attachment' };
    const port = isActive ? 'attachments' : 'inactiveAttachments';
    await put(ref, { isActive, data: { hash, size } }, [
      link({ id: note, type: 'Note' }, port, ref, 'parent'),
    ]);
  }
  for (const [id, label] of changed(old.searches, next.searches))
    await put({ id, type: 'SavedSearch' }, { label, query: 'x' });
  for (const [source, sortOrder] of changed(old.shortcuts, next.shortcuts)) {
    // The id follows from the source, so a changed sort order replaces the same shortcut and
    // doesn't add a second one.
    const ref = { id: `Shortcut:${source}`, type: 'Shortcut' };
    const from = { id: source, type: typeOfSource(next, source) };
    await put(ref, { sortOrder }, [link(from, 'shortcut', ref, 'source')]);
  }
  if (old.home !== next.home) {
    const { id: srcID, type: srcType } = PERSONAL_USER_REF;
    const home = { id: next.home, type: 'Notebook' };
    const here = link(PERSONAL_USER_REF, 'defaultNotebook', home, 'userForDefaultNotebook');
    // What is to go is named by its port alone, without the old notebook, so the new edge takes
    // the place of whatever is there.
    await tx.replaceEdges(trc, [{ srcID, srcType, srcPort: 'defaultNotebook' }], [here]);
  }
  if (old.uploaded !== next.uploaded)
    await tx.updateNode(trc, context, ACCOUNT_LIMITS_REF, {
      NodeFields: { Counts: { userUploadedAmount: next.uploaded } },
    });
  // The last value turns a key of the model into the id of a node. Only shortcuts need it: the key
  // `n1` belongs to the node `Shortcut:n1`. Shortcuts and attachments come before the notes and
  // notebooks they hang on.
  const gone: [string, object, object, string][] = [
    ['Shortcut', old.shortcuts, next.shortcuts, 'Shortcut:'],
    ['Attachment', old.attachments, next.attachments, ''],
    ['Note', old.notes, next.notes, ''],
    ['Notebook', old.notebooks, next.notebooks, ''],
    ['Tag', old.tags, next.tags, ''],
    ['SavedSearch', old.searches, next.searches, ''],
  ];
  // Deletions come after all the writes above, so a note that has moved already has its new parent
  // when its old notebook goes.
  for (const [type, before, after, prefix] of gone)
    for (const id of Object.keys(before))
      if (!(id in after)) await tx.deleteNode(trc, context, { id: prefix + id, type });
}
