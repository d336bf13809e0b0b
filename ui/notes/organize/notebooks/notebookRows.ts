import { type Answered, includeCompare, type StackedNotebookListQuery } from '../../../data';

export type StackedNotebook = Answered<typeof StackedNotebookListQuery>[number];

/** A notebook, or a stack that may be open. */
export interface NotebookListItem {
  id: string;
  type: string;
  label?: string;
  nestingLevel?: number;
  isExpanded?: boolean;
}

interface Shown {
  search: string;
  isExpanded: (stackID: string) => boolean;
}
/** Each stack is followed by its notebooks. What is searched for is found in closed stacks, too, and stands alone then. */
export function notebookRows(entries: readonly StackedNotebook[], { search, isExpanded }: Shown) {
  const isFound = ({ label }: StackedNotebook) => !search || includeCompare(label, search);
  const openStacks = new Set<string>();
  return entries.flatMap((entry): NotebookListItem[] => {
    const { id, type, label, stackID } = entry;
    if (stackID && openStacks.has(stackID)) return [{ id, type, label, nestingLevel: 1 }];
    if (!isFound(entry) || (stackID && !search)) return [];
    if (type === 'Notebook') return [{ id, type, label }];
    const isOpen = isExpanded(id);
    if (isOpen) openStacks.add(id);
    return [{ id, type, label, isExpanded: isOpen }];
  });
}
