import { includeCompare, standardCompare } from '../../../../data';
import { type DecoratedTag, type TagRowItem, tagListItemHierarchy } from '../hierarchy';

export const TagListSortOption = { Default: 0, Title: 0, Count: 1 } as const;

interface Order {
  search: string;
  expanded: ReadonlySet<string>;
  isByTitle: boolean;
  isAscending: boolean;
}
/** The tree by name, or a flat list by use or of what was found. */
export function tagListRows(
  tags: readonly DecoratedTag[],
  { search, expanded, isByTitle, isAscending }: Order,
): TagRowItem[] {
  if (!search && isByTitle) return tagListItemHierarchy(undefined, tags, expanded, isAscending);
  const rows = tags
    .filter(({ label }) => !search || includeCompare(label, search))
    .map(({ id, label, refsCount }) => ({
      id,
      label,
      ...(!search && { refsCount }),
      nestingLevel: 0,
      hasNestedTags: false,
    }))
    .sort((a, b) => (search ? standardCompare(a.label, b.label) : (a.refsCount ?? 0) - (b.refsCount ?? 0)));
  return isAscending ? rows : rows.reverse();
}
