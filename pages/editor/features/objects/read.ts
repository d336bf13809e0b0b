/*
 * Decides which blocks become locked nodes with their markup as source: task groups for which
 * `readTasks` gives nothing, contact cards and hidden blocks.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { type QdmlElement, serializeQdml } from '../../../../qdml';
import type { BlockReader } from '../../core/reader';
import { N } from '../../schema';

export const locked = (element: QdmlElement, kind: string): PMNode =>
  N.locked.create({ source: serializeQdml([element]), kind });

/** Blocks that mean more than their text says are drawn and never changed. */
export const readLocked: BlockReader = ({ foreign, readTasks }, element, { style }) => {
  const marker = (property: string) => style.find(([key]) => key === property)?.[1];
  if (!foreign) {
    if (marker('--qd-task-group')) {
      const tasks = readTasks(marker('--qd-id') ?? '', element, marker('--qd-tasks'));
      return [tasks ?? locked(element, 'task')];
    }
    if (marker('x-quilldex') === 'contact') return [locked(element, 'contact')];
  }
  if (marker('display') !== 'none') return null;
  // Hidden blocks of foreign markup are dropped, while others are kept as locked nodes, so that
  // their markup isn't lost.
  return foreign ? [] : [locked(element, 'hidden')];
};
