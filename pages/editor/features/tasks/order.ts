/*
 * After a change that touches a task group, goes through all groups and appends a transaction that
 * repairs ids and weights. Groups and tasks share one set of seen ids, so the first holder in the
 * document keeps an id and later ones get a new one.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { Plugin, type Transaction } from 'prosemirror-state';
import { uuid } from '../../../../core/ids';
import { taskGroupBlock } from '../../../../qdml';
import { N } from '../../schema';
import { groupsIn, risingWeights } from './groups';

/** Whether one of the steps has changed a group. */
function isConcerned(transactions: readonly Transaction[], doc: PMNode): boolean {
  let found = false;
  for (const { mapping } of transactions)
    for (const map of mapping.maps)
      map.forEach((_from, _to, from, to) => {
        // The positions are those after a single step, and later steps may have shortened the
        // document, hence the limit. The extra position on each side lets a plain deletion, where
        // `from` equals `to`, still reach its neighbours.
        const end = Math.min(to + 1, doc.content.size);
        if (from <= end)
          doc.nodesBetween(Math.max(0, from - 1), end, (node) => {
            found ||= node.type === N.task_group;
            return !found;
          });
      });
  return found;
}

/** Gives tasks that were copied, split or moved new ids and weights. */
export const orderOfTasks = new Plugin({
  appendTransaction(transactions, _before, { doc, tr }) {
    if (!transactions.some(({ docChanged }) => docChanged) || !isConcerned(transactions, doc)) return null;
    const seen = new Set<string>();
    const own = (id: string) => {
      const result = !id || seen.has(id) ? uuid() : id;
      seen.add(result);
      return result;
    };
    for (const { node: group, pos } of groupsIn(doc)) {
      const id = own(group.attrs.id);
      if (id !== group.attrs.id) tr.setNodeMarkup(pos, null, { id, source: taskGroupBlock(id) });
      // The ids must be settled before the weights, since risingWeights lets equal weights stand
      // only if their ids ascend.
      const ids = group.content.content.map(({ attrs }) => own(attrs.id));
      const weights = risingWeights(
        group.content.content.map(({ attrs }, i) => ({ id: ids[i]!, weight: attrs.data.sortWeight })),
      );
      group.forEach((task, offset, i) => {
        const taskID = ids[i];
        const { id: _, ...unknown } = task.attrs.data;
        const isNew = taskID !== task.attrs.id;
        if (!isNew && weights[i] === task.attrs.data.sortWeight) return;
        const data = { ...(isNew ? unknown : task.attrs.data), sortWeight: weights[i] };
        if (isNew && data.reminders)
          data.reminders = data.reminders.map((reminder: object) => ({ ...reminder, noteLevelID: uuid() }));
        // `pos + 1` is the start of the group's content. New markup doesn't change a node's size,
        // so positions taken from `doc` stay right throughout the loop.
        tr.setNodeMarkup(pos + 1 + offset, null, { id: taskID, data });
      });
    }
    return tr.docChanged ? tr : null;
  },
});
