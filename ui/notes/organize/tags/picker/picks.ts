/** Tags by their ids, with their names, in the order in which they were chosen. */
export type TagLabels = ReadonlyMap<string, string>;
export interface TagRef {
  id: string;
  label: string;
}

/**
 * What the note is to carry, beside what it carried when the picker opened. What is still to be written is the difference
 * of the two, so a tag that was taken away and chosen again costs nothing.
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

/** The choice as it looks with what others have changed at the note since; the choice itself stays. */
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
