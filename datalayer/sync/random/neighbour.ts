/** Somebody to whom a notebook is shared, and whose program sends whatever can be written on the wire. */
import { Note, TContactType, TSharedNotebookPrivilegeLevel } from '../../../protocol/service';
import type { StructDef, ThriftType } from '../../../protocol/thrift/types';
import type { Deeds } from './deeds';
import { notesOf, type ServiceNote, type StormService, titleOf } from './service';
import type { Chance, Tally } from './trouble';

const NUMBERS: Readonly<Record<string, readonly number[]>> = {
  byte: [0, 1, -1, 127],
  i16: [0, 1, -1, 32_767, -32_768],
  i32: [0, 1, -1, 2 ** 31 - 1, -(2 ** 31)],
  i64: [0, 1, -1, 8.7e15, -8.7e15, 1_700_000_000_000, Number.MAX_SAFE_INTEGER],
  double: [0, -1, 1e-300, 1e300, Number.NaN, Number.POSITIVE_INFINITY, 48.2],
};
const TEXTS = [
  '',
  ' ',
  'x',
  'Plans',
  'a\nb',
  '\0',
  '\ud83d',
  '\u202eabc',
  '<b>&amp;',
  'null',
  'ä'.repeat(300),
];

function anyValue(type: ThriftType, chance: Chance): unknown {
  const { next, below, of } = chance;
  if (type === 'bool') return next() < 0.5;
  if (type === 'string') return next() < 0.02 ? 'long '.repeat(100_000) : of(TEXTS);
  if (type === 'binary') return new Uint8Array(below(20)).fill(below(256));
  if (typeof type === 'string') return of(NUMBERS[type]!);
  const some = <T>(make: () => T) => Array.from({ length: below(3) }, make);
  if ('list' in type) return some(() => anyValue(type.list, chance));
  if ('set' in type) return [...new Set(some(() => anyValue(type.set, chance)))];
  if ('struct' in type) return anyFields(type.struct, chance);
  const [key, value] = type.map;
  return Object.fromEntries(some(() => [String(anyValue(key, chance)), anyValue(value, chance)]));
}
/** These say which note it is, or would throw away what others have written. */
const KEPT = new Set([
  'guid',
  'seed',
  'notebookGuid',
  'content',
  'contentHash',
  'contentLength',
  'resources',
]);
const anyFields = (def: StructDef, chance: Chance): Record<string, unknown> =>
  Object.fromEntries(
    Object.entries(def)
      .filter(([name]) => !KEPT.has(name) && chance.next() < 0.15)
      .map(([name, [, type]]) => [name, anyValue(type, chance)]),
  );

/** Shares a notebook with somebody; answers what that person does each time. */
export async function shareNotebook(
  running: StormService,
  owner: number,
  name: string,
  { chance, deeds, tally }: { chance: Chance; deeds: Deeds; tally: Tally },
): Promise<(word: string) => Promise<void>> {
  const library = running.service.library(owner);
  const email = `${name}@example.com`;
  const notebookGuid = library.createNotebook({ seed: name, name })!.guid!;
  const self = await running.signIn(email);
  const { newToken } = running.service.accounts;
  const host = running.withToken(newToken.call(running.service.accounts, owner, 'storm'));
  const recipientContacts = [{ type: TContactType.EMAIL, id: email }];
  const shareTemplate = {
    notebookGuid,
    recipientContacts,
    privilege: TSharedNotebookPrivilegeLevel.FULL_ACCESS,
  };
  const { matchingShares } = await host.note('createOrUpdateNotebookShares', { shareTemplate });
  const shareKeyOrGlobalId = matchingShares![0]!.globalId;

  const note = (guid: string) => library.table<ServiceNote>('note').get(guid);
  const write = async (word: string) => {
    const key = await self.note('authenticateToSharedNotebook', { shareKeyOrGlobalId });
    const guest = running.withToken(key.authenticationToken!);
    const fields = anyFields(Note, chance);
    const old = chance.of(notesOf(library).filter((each) => each.notebookGuid === notebookGuid));
    if (!old || chance.next() < 0.4) {
      const content = `<qd-note><div>${word}</div></qd-note>`;
      const made = await guest.note('createNote', { note: { ...fields, seed: word, notebookGuid, content } });
      deeds.write(content);
      if (note(made.guid!)?.deleted) deeds.deleted.add(word);
      return;
    }
    const before = { ...old };
    await guest.note('updateNote', { note: { ...fields, guid: old.guid } });
    const after = note(old.guid);
    if (!after) return;
    if (after.title !== before.title)
      deeds.change(old.guid, 'title', 'neighbour', titleOf(after), titleOf(before));
    if (after.deleted && !before.deleted) deeds.throwAway(after.hash);
    for (const tag of new Set([...before.tagGuids, ...after.tagGuids])) {
      const [has, had] = [after, before].map(({ tagGuids }) => String(tagGuids.includes(tag)));
      if (has !== had) deeds.change(old.guid, `tag ${tag}`, 'neighbour', has!, had!);
    }
  };
  return async (word) => {
    tally.neighbours++;
    await write(word).catch((error) => {
      tally.refusedNeighbours++;
      throw error;
    });
  };
}
