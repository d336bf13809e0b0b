import { isHistoryTransaction } from 'prosemirror-history';
import type { Node as PMNode } from 'prosemirror-model';
import { type EditorState, Plugin, type Transaction } from 'prosemirror-state';
import { Mapping } from 'prosemirror-transform';
import { N } from '../../schema';
import { listKind } from './commands';

/** The lists on both sides of a position. */
function listsAt(doc: PMNode, pos: number): [PMNode, PMNode] | null {
  const { nodeBefore: one, nodeAfter: two } = doc.resolve(pos);
  return one?.type === N.list && two?.type === N.list ? [one, two] : null;
}

/** Whether two lists can be joined. The second one can't if it begins with a number of its own. */
const goOn = ([one, two]: [PMNode, PMNode]): boolean =>
  listKind(one) === listKind(two) && !/\bstart=/.test(two.attrs.rest);

/** The edges of blocks that a change has touched. */
function changedEdges(transactions: readonly Transaction[], doc: PMNode): Set<number> {
  const edges = new Set<number>();
  const all = new Mapping(transactions.flatMap(({ mapping }) => mapping.maps));
  all.maps.forEach((map, i) => {
    const later = all.slice(i + 1);
    map.forEach((_from, _to, from, to) => {
      const [start, end] = [later.map(from, -1), later.map(to)];
      doc.nodesBetween(Math.max(start - 1, 0), Math.min(end + 1, doc.content.size), (node, pos) => {
        if (node.type === N.list) for (const edge of [pos, pos + node.nodeSize]) edges.add(edge);
        return !node.isTextblock;
      });
    });
  });
  return edges;
}

/**
 * If the text between two lists of the same kind is deleted, they become one list with continuous numbers. Lists that were
 * written or pasted as separate ones stay separate.
 */
export const joinTouchingLists = new Plugin({
  appendTransaction(transactions, before: EditorState, { doc, tr }) {
    const isOwn = transactions.every(
      (one) => one.getMeta('addToHistory') !== false && !isHistoryTransaction(one),
    );
    if (!isOwn || !transactions.some(({ docChanged }) => docChanged)) return null;
    const back = new Mapping(transactions.flatMap(({ mapping }) => mapping.maps)).invert();
    const apart = [...changedEdges(transactions, doc)].filter((pos) => {
      const lists = listsAt(doc, pos);
      if (!lists || !goOn(lists)) return false;
      const { pos: old, deletedAcross } = back.mapResult(pos);
      return !deletedAcross && !listsAt(before.doc, old);
    });
    for (const pos of apart.sort((a, b) => b - a)) tr.join(pos);
    return tr.docChanged ? tr : null;
  },
});
