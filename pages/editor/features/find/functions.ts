/*
 * Answers the page's search requests and reports the counts and the current match. The search is
 * kept in the plugin state behind `findKey`, and the methods change it only by dispatching
 * transactions. They read the state again after each dispatch, because matches and index from
 * before it are outdated.
 */
import type { Editor } from '../../editor';
import type { PageFunctions } from '../../protocol';
import { findKey, replaceMatches, setFind } from './matches';

function resultsIn(editor: Editor) {
  const { matches, index, accent } = findKey.getState(editor.view.state)!;
  const total = accent ? 0 : matches.length;
  const locked = matches.filter(({ isLocked }) => isLocked).length;
  // Of 5 matches with 2 in cards, 3 can be replaced, or none if the note isn't editable. The check
  // of `total` keeps the count from going below zero when marks of the earlier search lie in
  // cards.
  const readwrite = editor.isEditable ? total && total - locked : 0;
  return { total, readwrite, readonly: total - readwrite, index };
}
export const reportFound = (editor: Editor): void => editor.notify('find', resultsIn(editor));

export function findFunctions(editor: Editor) {
  /** After every step: reports the search, and shows the current match. */
  function report(show = true) {
    reportFound(editor);
    const { matches, index, accent } = findKey.getState(editor.view.state)!;
    const match = show && !accent ? matches[index] : undefined;
    if (!match) return;
    // A card is marked as a whole, so its own element is used. For text, `domAtPos` may give a
    // text node, which can't be scrolled to, hence the parent.
    const card = match.isLocked && editor.view.nodeDOM(match.from);
    const { node } = card ? { node: card } : editor.view.domAtPos(match.from);
    const element = node instanceof Element ? node : node.parentElement;
    (element?.querySelector('.found.current') ?? element)?.scrollIntoView({ block: 'center' });
  }

  function step(by: number) {
    const { matches, index } = findKey.getState(editor.view.state)!;
    if (!matches.length) return;
    // Adding the length keeps the remainder from being negative: from index 0 of 3 matches, a step
    // of -1 gives 2.
    const next = (index + by + matches.length) % matches.length;
    editor.view.dispatch(setFind(editor.view.state.tr, { index: next }));
    report();
  }

  return {
    findText(text, { matchCase = false, forceFind = false } = {}) {
      const { words, matchCase: before, accent } = findKey.getState(editor.view.state)!;
      // Repeating the same search would move the current match to the caret, so it is skipped
      // unless forced.
      if (forceFind || accent || text !== (words[0] ?? '') || matchCase !== before)
        editor.view.dispatch(setFind(editor.view.state.tr, { words: [text], matchCase }));
      report();
    },
    replace(replacement, all) {
      if (!editor.isEditable) return;
      const { matches, index } = findKey.getState(editor.view.state)!;
      const match = matches[index];
      // If "a" at 10 becomes "aa", the search goes on at 12. A card isn't changed, so its end
      // counts.
      const behind = match?.isLocked ? match.to : (match?.from ?? 0) + replacement.length;
      editor.view.dispatch(replaceMatches(editor.view.state, replacement, all));
      if (!all) {
        // Go on behind the new text, which may contain the searched word as well.
        const next = findKey.getState(editor.view.state)!.matches.findIndex(({ from }) => from >= behind);
        editor.view.dispatch(setFind(editor.view.state.tr, { index: Math.max(next, 0) }));
      }
      report(!all);
    },
    findNext: () => step(1),
    findPrev: () => step(-1),
    endFind() {
      // Mark the words of the search that led to the note again.
      const words = editor.config.accentuate?.values ?? [];
      editor.view.dispatch(setFind(editor.view.state.tr, { words, matchCase: false, accent: true }));
    },
    getFindResults: () => resultsIn(editor),
  } satisfies Partial<PageFunctions>;
}
