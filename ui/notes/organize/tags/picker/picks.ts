/** Tags by their ids, with their names, in the order in which they were chosen. */
export type TagLabels = ReadonlyMap<string, string>;
export interface TagRef {
  id: string;
  label: string;
}

/**
 * The tags that the note should have, and those that it had when the picker opened. Only the difference is stored, so a tag
 * that is removed and chosen again costs nothing.
 */
export interface Picks {
  selectedTags: TagLabels;
  remoteTags: TagLabels;
}

export function selectTag(picks: Picks, id: string, label: string): Picks {
  return { ...picks, selectedTags: new Map(picks.selectedTags).set(id, label) };
}
export function unselectTag(picks: Picks, id: string): Picks {
  const selectedTags = new Map(picks.selectedTags);
  selectedTags.delete(id);
  return { ...picks, selectedTags };
}

const idsOnlyIn = (tags: TagLabels, others: TagLabels) => [...tags.keys()].filter((id) => !others.has(id));
export const tagsToAdd = ({ selectedTags, remoteTags }: Picks): string[] =>
  idsOnlyIn(selectedTags, remoteTags);
export const tagsToRemove = ({ selectedTags, remoteTags }: Picks): string[] =>
  idsOnlyIn(remoteTags, selectedTags);

/** The choice together with what others have changed on the note since. The choice itself isn't changed. */
export function checkTagsWithRemote(
  { selectedTags, remoteTags }: Picks,
  noteTags: readonly TagRef[],
): TagLabels {
  const merged = new Map(selectedTags);
  for (const { id, label } of noteTags)
    if (!selectedTags.has(id) && !remoteTags.has(id)) merged.set(id, label);
  const present = new Set(noteTags.map(({ id }) => id));
  for (const id of remoteTags.keys()) if (!present.has(id)) merged.delete(id);
  return merged;
}
