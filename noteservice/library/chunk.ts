/** The changes of a library as a caller may see them, forwards or backwards from a number. */
import type { TLinkedNotebook, TSyncChunk, TSyncChunkFilter, TTag } from '../../protocol/service';
import { type Desk, Level, type SpaceRecord } from '../desk';
import { showSpace } from '../sharing/spaces';
import type { NoteRecord } from '.';
import type { Entry, Kind } from './changeLog';

/**
 * Files and preferences have no list, so their removal isn't reported.
 */
const EXPUNGED: Partial<Record<Kind, keyof TSyncChunk>> = {
  note: 'expungedNotes',
  notebook: 'expungedNotebooks',
  workspace: 'expungedWorkspaces',
  tag: 'expungedTags',
  search: 'expungedSearches',
  linked: 'expungedLinkedNotebooks',
};

/**
 * Forwards, after is the last number that the caller already has; in reverse order it is the
 * highest that it wants. most limits the entries that count, not the tags that come along with
 * notes.
 */
export function syncChunk(desk: Desk, after: number, most: number, filter: TSyncChunkFilter): TSyncChunk {
  const { library } = desk;
  const { usn: updateCount } = library.meta;
  const chunk: TSyncChunk = { currentTime: library.now(), updateCount };
  // Makes a list when its first item comes, so kinds without changes are absent from the chunk. It
  // returns true so that take can pass that on as "counted".
  const add = (key: keyof TSyncChunk, item: unknown): true => {
    ((chunk[key] ??= [] as never) as unknown[]).push(item);
    return true;
  };
  const notebooks = filter.notebookGuids?.length ? new Set(filter.notebookGuids) : null;
  const spaces = filter.workspaceGuids?.length ? new Set(filter.workspaceGuids) : null;
  // Without filters everything lies inside. With both, being in one of the notebooks or in one of
  // the spaces is enough.
  const lies = (notebookGuid: string, workspaceGuid: string | null | undefined) =>
    (!notebooks && !spaces) || notebooks?.has(notebookGuid) || spaces?.has(workspaceGuid ?? '') || false;

  // Also used for things that still exist but that the caller may no longer see. To the client
  // both are removals.
  const gone = ({ kind, guid }: Entry): boolean => {
    const list = EXPUNGED[kind];
    if (!filter.includeExpunged || !list) return false;
    if (desk.guest && kind !== 'note' && kind !== 'notebook') return false;
    return add(list, guid);
  };
  const isWanted = (note: NoteRecord): boolean => {
    if (!filter.includeNotes) return false;
    const { backs, workspaceGuid } = library.notebook(note.notebookGuid);
    if (backs && !filter.includeWorkspacesContent) return false;
    return lies(note.notebookGuid, workspaceGuid) && desk.levelOfNote(note) > Level.NONE;
  };

  /**
   * Others than the owner get the tags of the notes that they can see, together with these notes. A singly shared note comes
   * without tags.
   */
  const shownTags = new Set<string>();
  // Sends each tag once per chunk, and its parents with it as far as the caller may see them.
  const addTags = (guids: readonly string[]) => {
    if (desk.isOwner || desk.guest?.note || !filter.includeTags) return;
    for (const guid of guids) {
      // Thousands may lie below each other.
      const upwards: TTag[] = [];
      for (let at: string | null | undefined = guid; at && !shownTags.has(at); ) {
        shownTags.add(at);
        const { parentGuid, ...tag } = library.tag(at);
        // Where the climb ends because a parent may not be seen, the tag is sent as a top tag and
        // doesn't betray the parent's guid. Guests get no parents at all.
        at = parentGuid && !desk.guest && desk.seesTag(parentGuid) ? parentGuid : null;
        upwards.push({ ...tag, ...(at && { parentGuid: at }) });
      }
      // Parents go before children: Trains, Travel, Work on the way up is sent as Work, Travel,
      // Trains.
      for (const tag of upwards.reverse()) add('tags', tag);
    }
  };

  // Says whether the entry counts towards most. Entries that are filtered out or hidden return
  // false and cost nothing.
  const take = (entry: Entry): boolean => {
    const { kind, guid } = entry;
    if (entry.isGone) return gone(entry);
    switch (kind) {
      case 'note': {
        const note = library.note(guid);
        if (isWanted(note)) {
          addTags(note.tagGuids);
          return add('notes', desk.showNote(note));
        }
        // The note exists, but the caller has lost sight of it and has to drop it. If only the
        // filter excludes it, nothing is reported.
        const isLost = !desk.isOwner && desk.levelOfNote(note) === Level.NONE && desk.wasNoteSeen(note);
        // A tag that came with the note would only be refused from now on.
        if (isLost && desk.isBusiness)
          for (const tag of note.tagGuids) if (!desk.seesTag(tag)) gone({ ...entry, kind: 'tag', guid: tag });
        return isLost && gone(entry);
      }
      case 'notebook': {
        const notebook = library.notebook(guid);
        if (notebook.backs) return false;
        if (desk.levelOfNotebook(notebook) === Level.NONE) return desk.wasSeen(guid) && gone(entry);
        if (!filter.includeNotebooks || !lies(guid, notebook.workspaceGuid)) return false;
        return add('notebooks', desk.showNotebook(notebook));
      }
      case 'workspace': {
        const space = library.table<SpaceRecord>('workspace').get(guid)!;
        if (desk.levelOfSpace(guid) === Level.NONE) return desk.wasSeen(guid) && gone(entry);
        // A filter that names only notebooks leaves out all spaces.
        if (!filter.includeWorkspaces || (notebooks && !spaces) || (spaces && !spaces.has(guid)))
          return false;
        return add('workspaces', showSpace(desk, space));
      }
      case 'tag':
        if (notebooks || spaces || !filter.includeTags) return false;
        if (desk.isOwner) return add('tags', library.tag(guid));
        // The tag is still there, but for this caller it is reported as removed.
        if (!desk.seesTag(guid)) return gone(entry);
        // Through addTags rather than add, so that hidden parents are cut off and a tag that came
        // with a note isn't sent twice.
        addTags([guid]);
        return true;
      case 'search':
        return desk.isOwner && filter.includeSearches ? add('searches', library.search(guid)) : false;
      case 'linked':
        return desk.isOwner && filter.includeLinkedNotebooks
          ? add('linkedNotebooks', library.table<TLinkedNotebook>('linked').get(guid))
          : false;
      case 'preferences':
        if (!desk.isOwner || !filter.includePreferences) return false;
        chunk.preferences = { updateSequenceNum: entry.usn, preferences: library.preferences() };
        return true;
      default:
        return false;
    }
  };

  let count = 0;
  // Going backwards yields notes only, no removals and no other kinds.
  if (filter.reverseOrder) {
    let lowest = 0;
    let isMore = false;
    for (const entry of library.log.downFrom(after)) {
      if (entry.kind !== 'note' || entry.isGone) continue;
      const note = library.note(entry.guid);
      if (!isWanted(note)) continue;
      // Asked only once a further wanted note has turned up, so isMore is never true for a rest
      // that the caller couldn't see.
      if (count === most) {
        isMore = true;
        break;
      }
      addTags(note.tagGuids);
      add('notes', desk.showNote(note));
      lowest = entry.usn;
      count++;
    }
    chunk.chunkHighUSN = after;
    // One below the lowest note sent, because downFrom includes its start. With notes 9, 7 and 4
    // and most at 2, this sends 9 and 7 and gives 6; 0 means that nothing is left.
    chunk.prevChunkHighUSN = isMore ? lowest - 1 : 0;
    return chunk;
  }
  chunk.chunkHighUSN = after;
  for (const entry of library.log.after(after)) {
    // Looks before taking, so chunkHighUSN still names the last entry dealt with and the next call
    // goes on right behind it.
    if (count === most) return chunk;
    if (take(entry)) count++;
    // Moves on for skipped entries too, or the caller would go through them again each time.
    chunk.chunkHighUSN = entry.usn;
  }
  // The log is read to its end, so the caller is up to date. The maximum keeps the number from
  // falling below the one that was asked for.
  chunk.chunkHighUSN = Math.max(after, updateCount);
  return chunk;
}
