/*
 * Keeps the set of open ids for a tree and hands out a test and a toggle for it; `initial` counts
 * only at the first render.
 */
import { useCallback, useState } from 'react';

/** Which rows of a tree are open. */
export function useExpandedIds(initial: Iterable<string> = []) {
  const [expanded, setExpanded] = useState<ReadonlySet<string>>(() => new Set(initial));
  return {
    expanded,
    isExpanded: useCallback((id: string) => expanded.has(id), [expanded]),
    toggleExpanded: useCallback((id: string) => {
      setExpanded((old) => {
        // A copy, since React skips the update if it gets the same set back.
        const next = new Set(old);
        // `delete` tells whether the id was there, so an open row closes and a closed one opens.
        if (!next.delete(id)) next.add(id);
        return next;
      });
    }, []),
  };
}
