/*
 * Turns decorated tags into the rows of the list. A search always gives a flat list by label;
 * without one, an order that has no `compare` gives the tree.
 */
import { byLabel, includeCompare, type tagOrderOf } from '../../../../data';
import { type DecoratedTag, type TagRowItem, tagListItemHierarchy } from '../hierarchy';

export type TagOrder = ReturnType<typeof tagOrderOf>;
interface Listed {
  search: string;
  expanded: ReadonlySet<string>;
  order: TagOrder;
  isAscending: boolean;
}
/** The tree by name, or a flat list in another order or of what was found. */
export function tagListRows(
  tags: readonly DecoratedTag[],
  { search, expanded, order, isAscending }: Listed,
): TagRowItem[] {
  const compare = search ? byLabel : order.compare;
  if (!compare) return tagListItemHierarchy(undefined, tags, expanded, isAscending);
  // `filter` makes a new array, so sorting and reversing in place leave the caller's tags alone.
  const rows = tags
    .filter(({ label }) => !search || includeCompare(label, search))
    .sort(compare)
    .map(({ id, label, refsCount }) => ({
      id,
      label,
      ...(!search && { refsCount }),
      nestingLevel: 0,
      hasNestedTags: false,
    }));
  // Equals are turned round too: "cooking, works", both with 0 notes, becomes "works, cooking".
  return isAscending ? rows : rows.reverse();
}
