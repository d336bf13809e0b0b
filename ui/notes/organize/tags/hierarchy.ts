import { type Answered, type allTagsWithHierarchyQuery, standardCompare } from '../../../data';

export type TagHierarchyEntry = Answered<typeof allTagsWithHierarchyQuery>[number];

/** A tag and the ids of those above it, nearest first. */
export type DecoratedTag = TagHierarchyEntry & { parents: readonly string[] };

export interface TagRowItem {
  id: string;
  label: string;
  /** How many notes carry the tag. */
  refsCount?: number;
  nestingLevel: number;
  hasNestedTags: boolean;
  showDivider?: boolean;
}

const decorated = new WeakMap<readonly TagHierarchyEntry[], readonly DecoratedTag[]>();
/** The entries stand depth first, so those above a tag are known from the ones before it. */
export function decorateTagListWithParents(entries: readonly TagHierarchyEntry[]): readonly DecoratedTag[] {
  const known = decorated.get(entries);
  if (known) return known;
  let above: readonly string[] = [];
  const result = entries.map((entry, i): DecoratedTag => {
    const level = entry.indentationLevel;
    above = level > above.length ? [entries[i - 1]!.id, ...above] : above.slice(above.length - level);
    return { parents: above, ...entry };
  });
  decorated.set(entries, result);
  return result;
}

/**
 * A business's tags are shared by all its members. Those without notes are shown only if there are others below them, and in
 * searches.
 */
export function visibleTags(entries: readonly TagHierarchyEntry[]): readonly DecoratedTag[] {
  const parents = new Set<string>();
  return decorateTagListWithParents(entries)
    .toReversed()
    .filter((tag) => {
      const isVisible = tag.refsCount !== 0 || tag.isPersonal || tag.isShared || parents.has(tag.id);
      if (isVisible && tag.parents[0]) parents.add(tag.parents[0]);
      return isVisible;
    })
    .reverse();
}

/** The rows below a tag, or all from the top: children stand under their tag while it is expanded. */
export function tagListItemHierarchy(
  parentTag: string | undefined,
  tags: readonly DecoratedTag[],
  expanded: ReadonlySet<string>,
  keepOrder: boolean,
): TagRowItem[] {
  const children = new Map<string | undefined, DecoratedTag[]>();
  for (const tag of tags) {
    const parent = tag.parents[0];
    const siblings = children.get(parent);
    if (siblings) siblings.push(tag);
    else children.set(parent, [tag]);
  }
  const rowsBelow = (parent: string | undefined): TagRowItem[] => {
    const siblings = children.get(parent) ?? [];
    const ordered = keepOrder ? siblings : siblings.toSorted((a, b) => standardCompare(b.label, a.label));
    return ordered.flatMap(({ id, label, refsCount, indentationLevel }) => {
      const hasNestedTags = children.has(id);
      const row = { id, label, refsCount, nestingLevel: indentationLevel, hasNestedTags };
      return hasNestedTags && expanded.has(id) ? [row, ...rowsBelow(id)] : [row];
    });
  };
  return rowsBelow(parentTag);
}
