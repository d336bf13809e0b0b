import { type Answered, type allTagsWithHierarchyQuery, standardCompare } from '../../../data';

export type TagHierarchyEntry = Answered<typeof allTagsWithHierarchyQuery>[number];

/** A tag and the id of the one above it. */
export type DecoratedTag = TagHierarchyEntry & { parent?: string };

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
/** The entries stand depth first, so the one above a tag is the last of the level above. */
export function decorateTagListWithParents(entries: readonly TagHierarchyEntry[]): readonly DecoratedTag[] {
  const known = decorated.get(entries);
  if (known) return known;
  const lastAt: string[] = [];
  const result = entries.map((entry): DecoratedTag => {
    lastAt[entry.indentationLevel] = entry.id;
    return { ...entry, parent: lastAt[entry.indentationLevel - 1] };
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
      if (isVisible && tag.parent) parents.add(tag.parent);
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
    const siblings = children.get(tag.parent);
    if (siblings) siblings.push(tag);
    else children.set(tag.parent, [tag]);
  }
  const rows: TagRowItem[] = [];
  /** Those still to be listed, the next one last. */
  const waiting: DecoratedTag[] = [];
  const addBelow = (parent: string | undefined): void => {
    const siblings = children.get(parent) ?? [];
    const ordered = keepOrder ? siblings : siblings.toSorted((a, b) => standardCompare(b.label, a.label));
    for (const tag of ordered.toReversed()) waiting.push(tag);
  };
  addBelow(parentTag);
  for (let tag = waiting.pop(); tag; tag = waiting.pop()) {
    const { id, label, refsCount, indentationLevel } = tag;
    const hasNestedTags = children.has(id);
    rows.push({ id, label, refsCount, nestingLevel: indentationLevel, hasNestedTags });
    if (hasNestedTags && expanded.has(id)) addBelow(id);
  }
  return rows;
}
