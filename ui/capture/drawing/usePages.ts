import { useMemo, useState } from 'react';
import { changed, type History, redone, startingWith, undone } from './history';
import type { Drawn } from './pictureView';

type Histories = Readonly<Record<number, History<Drawn>>>;

/** The drawing of each page, with an undo history for each. Pages that weren't opened yet begin with `blankOf`. */
export function usePages(first: ReadonlyMap<number, Drawn>, blankOf: (page: number) => Drawn) {
  const [page, setPage] = useState(0);
  const [histories, setHistories] = useState<Histories>(() =>
    Object.fromEntries([...first].map(([at, drawn]) => [at, startingWith(drawn)])),
  );
  // biome-ignore lint/correctness/useExhaustiveDependencies: a blank page stays the same
  const blank = useMemo(() => startingWith(blankOf(page)), [page]);
  const current = histories[page] ?? blank;
  const put = (next: History<Drawn>) => setHistories((all) => ({ ...all, [page]: next }));
  const drawnOn = Object.entries(histories).map(([at, { now }]) => [Number(at), now] as const);
  return {
    page,
    setPage,
    drawn: current.now,
    canUndo: current.past.length > 0,
    canRedo: current.future.length > 0,
    undo: () => put(undone(current)),
    redo: () => put(redone(current)),
    change: (next: Partial<Drawn>) => put(changed(current, { ...current.now, ...next })),
    /** All pages that were changed, or that were there from the start. */
    drawnOn: new Map(drawnOn),
    isChanged: drawnOn.some(
      ([at, now]) => now !== first.get(at) && (now.marks.length > 0 || now.view || first.has(at)),
    ),
    /** Something can be undone on any of the pages. */
    hasPast: Object.values(histories).some(({ past }) => past.length > 0),
    hasHistory: Object.values(histories).some(({ past, future }) => past.length + future.length > 0),
  };
}
