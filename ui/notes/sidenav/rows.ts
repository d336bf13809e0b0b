/** What the sections of the side navigation hold. */
import { type Answered, type allTagsWithHierarchyQuery, byLabel, type shortcutsQuery } from '../../data';
import { tagListItemHierarchy, visibleTags } from '../organize/tags/hierarchy';
import { shortcutStackKey, stackedNotebookKey } from './keys';

export interface CollectionListEntry {
  /** Its key in the list; see `idFromCollectionListKey`. */
  id: string;
  type: string;
  nestingLevel: number;
  /** Of a row that can be opened. */
  children?: readonly CollectionListEntry[];
  /** What the list knows of its name, which the row itself follows. */
  label?: string;
  /** How many notes carry the tag. */
  refsCount?: number;
}
/** What is open; anything but 1 means closed. */
export type ExpansionMap = Readonly<Record<string, unknown>>;

export const flattenWithExpandedChildren = (
  rows: readonly CollectionListEntry[],
  expanded: ExpansionMap,
): CollectionListEntry[] =>
  rows.flatMap((row) => (row.children && expanded[row.id] === 1 ? [row, ...row.children] : [row]));

type Shortcuts = NonNullable<Answered<typeof shortcutsQuery>>['list'];
/** One whose source is gone leads nowhere. */
export const shortcutRows = (shortcuts: Shortcuts): CollectionListEntry[] =>
  shortcuts.flatMap(({ source }): CollectionListEntry[] => {
    if (!source) return [];
    const { id, type, notebooks } = source;
    if (type !== 'Stack') return [{ id, type, nestingLevel: 0 }];
    // As in the section of the notebooks.
    const inOrder = (notebooks ?? []).toSorted(byLabel);
    const children = inOrder.map((notebook) => ({
      id: stackedNotebookKey(id, notebook.id),
      type: notebook.type,
      label: notebook.label,
      nestingLevel: 2,
    }));
    return [{ id: shortcutStackKey(id), type, nestingLevel: 1, ...(children.length > 0 && { children }) }];
  });

/** Each stack is followed by as many notebooks as it says. Only loose notebooks can be left out. */
export function notebookRows(
  entries: readonly { id: string; type: string; label: string; notebooksCount?: number }[],
  isLeftOut: (notebookID: string) => boolean,
): CollectionListEntry[] {
  const top: CollectionListEntry[] = [];
  for (let i = 0; i < entries.length; i++) {
    const { id, type, label, notebooksCount } = entries[i]!;
    if (!notebooksCount) {
      if (type !== 'Notebook' || !isLeftOut(id)) top.push({ id, type, label, nestingLevel: 0 });
      continue;
    }
    const inside = entries.slice(i + 1, i + 1 + notebooksCount);
    const children = inside.map((notebook) => ({
      id: notebook.id,
      type: notebook.type,
      label: notebook.label,
      nestingLevel: 1,
    }));
    top.push({ id, type, label, nestingLevel: 0, children });
    i += notebooksCount;
  }
  return top;
}

export const tagRows = (
  tags: Answered<typeof allTagsWithHierarchyQuery>,
  expanded: ReadonlySet<string>,
): CollectionListEntry[] =>
  tagListItemHierarchy(undefined, visibleTags(tags), expanded, true).map(
    ({ id, label, nestingLevel, hasNestedTags, refsCount }) => ({
      id,
      type: 'Tag',
      label,
      nestingLevel,
      refsCount,
      ...(hasNestedTags && { children: [] }),
    }),
  );
