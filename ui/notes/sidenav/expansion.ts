/*
 * Keeps four separate records of what is open and gives each a function that toggles one key.
 * Sections and both kinds of stacks go through user storage, while tags live in component state
 * and start closed on each mount.
 */
import { useState } from 'react';
import { createUserStorage, UserPreferenceKeys } from '../../data';
import type { ExpansionMap } from './rows';

const useSections = createUserStorage(UserPreferenceKeys.CollectionListExpandedSections);
const useNotebookStacks = createUserStorage(UserPreferenceKeys.CollectionListExpandedNotebookStacks);
const useShortcutStacks = createUserStorage(UserPreferenceKeys.CollectionListExpandedShortcutStacks);

/**
 * A key that is missing or holds anything but 1 counts as closed, so its first toggle stores 1 and
 * the next 0. The other keys are carried over.
 */
const toggling =
  ([expanded, store]: readonly [ExpansionMap, (next: ExpansionMap) => void]) =>
  (key: string) =>
    store({ ...expanded, [key]: expanded[key] === 1 ? 0 : 1 });

/** What is open in the side navigation. All but the tags is remembered. */
export function useExpansion() {
  const sections = useSections();
  const notebookStacks = useNotebookStacks();
  const shortcutStacks = useShortcutStacks();
  const [tags, setTags] = useState<ReadonlySet<string>>(new Set());
  return {
    sections: sections[0],
    toggleSection: toggling(sections),
    notebookStacks: notebookStacks[0],
    toggleNotebookStack: toggling(notebookStacks),
    shortcutStacks: shortcutStacks[0],
    toggleShortcutStack: toggling(shortcutStacks),
    tags,
    toggleTag: (id: string) =>
      setTags((before) => {
        // Copied, because React skips the update when it gets the same set back.
        const after = new Set(before);
        // `delete` tells whether the id was there; if not, it is added.
        if (!after.delete(id)) after.add(id);
        return after;
      }),
  };
}
