/*
 * Rewrites a library's records so that the account `to` stands where `from` stood, all within one
 * commit. Tables hold the id in different ways: as a field, as a key of a map, in a list or inside
 * the record's own key, so the steps differ. Only records that mention `from` are written again.
 * The loops run over copies of the tables, because they write to those same tables as they go.
 */
import type { TNotebookRecipientSettings } from '../../protocol/service';
import type { NoteShareRecord, ShareRecord, SpaceRecord } from '../desk';
import type { Library, NotebookRecord, NoteRecord } from '../library';

/**
 * Gives what a member of a business has there to another account of the same person: places in spaces, notebooks, public
 * addresses, tags and settings. Those with whom something is shared are known by their addresses.
 */
export function handOver(library: Library, from: number, to: number): void {
  const toNew = (id: number) => (id === from ? to : id);
  // Object keys are strings, so they become numbers before they are compared. With `from` 5 and
  // `to` 9, { 3: a, 5: b } becomes { 3: a, 9: b }.
  const renamed = <T>(record: Readonly<Record<number, T>>): Record<number, T> =>
    Object.fromEntries(Object.entries(record).map(([id, value]) => [toNew(Number(id)), value]));
  library.commit(() => {
    for (const [guid, space] of [...library.table<SpaceRecord>('workspace')]) {
      if (!(from in space.members) && !(from in space.requests)) continue;
      // One number goes into both the record and its inner workspace, so that the two agree.
      const usn = library.next('workspace', guid);
      library.put('workspace', guid, {
        ...space,
        usn,
        workspace: {
          ...space.workspace,
          updateSequenceNum: usn,
          contactId: toNew(space.workspace.contactId ?? 0),
        },
        members: renamed(space.members),
        requests: renamed(space.requests),
        viewed: space.viewed.map(toNew),
      } satisfies SpaceRecord);
    }
    for (const notebook of [...library.table<NotebookRecord>('notebook').values()])
      if (notebook.creator === from || notebook.keeper === from)
        library.putNotebook({
          ...notebook,
          ...(notebook.creator === from && { creator: to }),
          ...(notebook.keeper === from && { keeper: to }),
        });
    for (const note of [...library.table<NoteRecord>('note').values()])
      if (note.publishedBy === from) library.putNote({ ...note, publishedBy: to });
    for (const table of ['share', 'noteShare'])
      for (const [key, share] of [...library.table<ShareRecord | NoteShareRecord>(table)])
        if (share.sharer === from) library.put(table, key, { ...share, sharer: to });
    for (const [tag, maker] of [...library.table<number>('tagMaker')])
      if (maker === from) library.put('tagMaker', tag, to);
    for (const [tag, readers] of [...library.table<number[]>('tagReaders')])
      if (readers.includes(from)) library.put('tagReaders', tag, readers.map(toNew));
    for (const [key, settings] of [...library.table<TNotebookRecipientSettings>('settings')]) {
      const [owner, notebook] = key.split('/');
      if (Number(owner) !== from) continue;
      // The owner is part of the key, so a move takes two writes: `5/n` is set to null, then `9/n`
      // gets the settings.
      library.put('settings', key, null);
      library.put('settings', `${to}/${notebook}`, settings);
    }
  });
}
