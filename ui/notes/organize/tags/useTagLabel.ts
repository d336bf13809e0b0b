import { allTagsWithHierarchyQuery, tagLabelQuery, useSubscription } from '../../../data';
import type { TagHierarchyEntry } from './hierarchy';

const labels = new WeakMap<readonly TagHierarchyEntry[], ReadonlyMap<string, string>>();
function labelsOf(tags: readonly TagHierarchyEntry[]): ReadonlyMap<string, string> {
  let known = labels.get(tags);
  if (!known) {
    known = new Map(tags.map(({ id, label }) => [id, label]));
    labels.set(tags, known);
  }
  return known;
}

/** The tag's present name. All rows read it from the one list of tags; only a tag that isn't in there is asked for. */
export function useTagLabel(id: string): string | undefined {
  const { data: tags, loading } = useSubscription(allTagsWithHierarchyQuery);
  const listed = tags && labelsOf(tags).get(id);
  const { data: asked } = useSubscription(tagLabelQuery, { id }, { skip: loading || listed !== undefined });
  return listed ?? asked;
}
