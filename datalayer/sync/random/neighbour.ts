/** Somebody with whom a notebook is shared, and whose program sends any values that the protocol allows. */
import type { Chance } from '../../../core/chance';
import { Note, TContactType, TSharedNotebookPrivilegeLevel } from '../../../protocol/service';
import { anyFields } from '../../../protocol/thrift/anyValue';
import type { Deeds } from './deeds';
import { notesOf, type ServiceNote, type StormService, stormsOf, titleOf } from './service';
import type { Tally } from './trouble';

/** Fields that identify the note, or that would overwrite what others have written. */
const KEPT = new Set([
  'guid',
  'seed',
  'notebookGuid',
  'content',
  'contentHash',
  'contentLength',
  'resources',
]);
/** Shares the notebook with somebody. Returns a function that makes that person change something. */
export async function shareNotebook(
  running: StormService,
  owner: number,
  notebookGuid: string,
  name: string,
  { chance, deeds, tally }: { chance: Chance; deeds: Deeds; tally: Tally },
): Promise<(word: string) => Promise<void>> {
  // Sets up the share once, as the owner, and leaves `shareKeyOrGlobalId` for the returned
  // function, which signs in to the notebook with it on each call.
  const library = running.service.library(owner);
  const email = `${name}@example.com`;
  const self = await running.signIn(email);
  const { newToken } = running.service.accounts;
  // `newToken` was taken off its object, so `call` gives it back its `this`.
  const host = running.withToken(newToken.call(running.service.accounts, owner, 'storm'));
  const recipientContacts = [{ type: TContactType.EMAIL, id: email }];
  const shareTemplate = {
    notebookGuid,
    recipientContacts,
    privilege: TSharedNotebookPrivilegeLevel.FULL_ACCESS,
  };
  const { matchingShares } = await host.note('createOrUpdateNotebookShares', { shareTemplate });
  const shareKeyOrGlobalId = matchingShares![0]!.globalId;

  // Looks the note up anew each time in the owner's library, so the result shows what the service
  // holds at that moment.
  const note = (guid: string) => library.table<ServiceNote>('note').get(guid);
  const write = async (word: string) => {
    const key = await self.note('authenticateToSharedNotebook', { shareKeyOrGlobalId });
    const guest = running.withToken(key.authenticationToken!);
    const fields = anyFields(Note, chance, { share: 0.15, without: KEPT });
    const old = chance.of(notesOf(library).filter((each) => each.notebookGuid === notebookGuid));
    // An empty notebook leaves `old` undefined, so a note is created. Otherwise that happens in 40
    // of 100 cases, and the rest update `old`.
    if (!old || chance.next() < 0.4) {
      const content = `<qd-note><div>${word}</div></qd-note>`;
      // The fixed fields come after the random ones and win over them.
      const made = await guest.note('createNote', { note: { ...fields, seed: word, notebookGuid, content } });
      deeds.write(content);
      // The random fields may include a deletion, so the stored note tells whether the word went
      // straight to the trash.
      if (note(made.guid!)?.deleted) deeds.deleted.add(word);
      return;
    }
    let before: ServiceNote | undefined;
    let after: ServiceNote | undefined;
    // A copy, so that `before` keeps its title and deletion mark even if the stored object is
    // given new ones.
    const copy = () => ({ ...note(old.guid)! });
    // The devices go on writing while the request and its answer are on their way.
    stormsOf(running.service).set(self.id, (method) => {
      if (method !== 'updateNote' || !note(old.guid)) return undefined;
      before = copy();
      // Runs once the current synchronous stretch ends. `after` shows the change only if the
      // update is applied within that stretch, and a later copy could include what the devices
      // wrote.
      queueMicrotask(() => (after = copy()));
      return undefined;
    });
    await guest.note('updateNote', { note: { ...fields, guid: old.guid } });
    // Without both copies there is nothing to compare, for instance if the note had vanished
    // before the request was handled.
    if (!before || !after) throw new Error('Nobody saw what the neighbour changed');
    if (after.title !== before.title)
      deeds.change(old.guid, 'title', 'neighbour', titleOf(after), titleOf(before));
    if (after.deleted && !before.deleted) deeds.throwAway(after.hash);
    // Goes through the tags of both copies. With a and b before, and b and c after, a is recorded
    // as going from true to false, c from false to true, and b is skipped.
    for (const tag of new Set([...before.tagGuids, ...after.tagGuids])) {
      const [has, had] = [after, before].map(({ tagGuids }) => String(tagGuids.includes(tag)));
      if (has !== had) deeds.change(old.guid, `tag ${tag}`, 'neighbour', has!, had!);
    }
  };
  return async (word) => {
    // Counts attempts. A refused one is in both tallies, and its error is passed on to the caller.
    tally.neighbours++;
    await write(word).catch((error) => {
      tally.refusedNeighbours++;
      throw error;
    });
  };
}
