import type { Node as PMNode } from 'prosemirror-model';
import { Plugin, type Transaction } from 'prosemirror-state';
import { RemoveMarkStep } from 'prosemirror-transform';
import { M } from '../../core/schema';

/** What one change has exchanged: its place in the text before, and where the new one ends. */
function exchanged({ steps, mapping }: Transaction): { from: number; to: number; end: number } | undefined {
  const [step] = steps;
  if (steps.length !== 1) return undefined;
  if (step instanceof RemoveMarkStep) return { from: step.from, to: step.to, end: step.to };
  let range: ReturnType<typeof exchanged>;
  mapping.maps[0]!.forEach((from, to, _, end) => {
    range = { from, to, end };
  });
  return range;
}

/** The link in which all of these words of a line are. */
function linkOver(doc: PMNode, from: number, to: number) {
  const link = M.link.isInSet(doc.nodeAt(from)?.marks ?? []);
  let isWhole = from < to && link !== undefined && doc.resolve(from).sameParent(doc.resolve(to));
  doc.nodesBetween(from, to, (node) => {
    isWhole &&= !node.isText || link!.isInSet(node.marks);
  });
  return isWhole ? link : undefined;
}

/** A keyboard that corrects a word writes it anew, and browsers drop the link that was on the old one. */
export const keepLinks = new Plugin({
  props: {
    // Some keyboards select the word and write over it.
    handleTextInput({ state, dispatch }, from, to, text, write) {
      const link = linkOver(state.doc, from, to);
      if (link)
        dispatch(
          write()
            .addMark(from, from + text.trimEnd().length, link)
            .removeStoredMark(M.link),
        );
      return link !== undefined;
    },
  },
  appendTransaction(transactions, { doc: old }, { doc, tr }) {
    for (const one of transactions) {
      const change = one.getMeta('composition') === undefined ? undefined : exchanged(one);
      const link = change && linkOver(old, change.from, change.to);
      if (!link) continue;
      const { from, end } = change;
      const { length } = doc.textBetween(from, end).trimEnd();
      if (length && !doc.rangeHasMark(from, from + length, M.link)) tr.addMark(from, from + length, link);
    }
    return tr.docChanged ? tr : null;
  },
});
