/** The places that a note can go to, as the rows of the container picker. */
import { byLabel, includeCompare } from '../../../data';

export type ContainerType = 'Workspace' | 'Stack' | 'Notebook';
export interface ContainerItem {
  key: string;
  id: string;
  label: string;
  type: ContainerType;
  isCurrent: boolean;
  isExpanded: boolean;
  nestedValue: number;
  canExpand: boolean;
  isCreateNewNotebook?: boolean;
  isCreateNewSpace?: boolean;
  /** What a row that makes a new place does, instead of being chosen. */
  onPress?: () => void;
  showDivider?: boolean;
}
export interface ContainerSection {
  key: string;
  data: readonly ContainerItem[];
}
export const spaceSectionKey = 'spaceSection';

interface Labeled {
  id: string;
  label: string;
}
interface Containers {
  spaces: readonly (Labeled & { childNotebooks: { list: readonly Labeled[] } })[];
  /** Each stack is followed by its notebooks. */
  stackedNotebooks: readonly (Labeled & { type: string; stackID?: string | null })[];
}
interface Place extends Labeled {
  type: ContainerType;
  notebooks: readonly Labeled[];
}

/** Notebooks that lie in a space stand there alone, even if they also belong to a stack. */
export function placesOf({ spaces, stackedNotebooks }: Containers): { spaces: Place[]; others: Place[] } {
  const inSpaces = new Set(spaces.flatMap(({ childNotebooks }) => childNotebooks.list.map(({ id }) => id)));
  const stacks = new Map<string, Labeled[]>();
  const others: Place[] = [];
  for (const { id, label, type, stackID } of stackedNotebooks) {
    if (type === 'Stack') {
      const notebooks: Labeled[] = [];
      stacks.set(id, notebooks);
      others.push({ id, label, type, notebooks });
    } else if (!inSpaces.has(id)) {
      const stack = stackID && stacks.get(stackID);
      if (stack) stack.push({ id, label });
      else others.push({ id, label, type: 'Notebook', notebooks: [] });
    }
  }
  return {
    spaces: spaces.map(({ id, label, childNotebooks }) => ({
      id,
      label,
      type: 'Workspace',
      notebooks: childNotebooks.list.toSorted(byLabel),
    })),
    others: others.filter(({ type, notebooks }) => type !== 'Stack' || notebooks.length > 0),
  };
}

interface Shown {
  searchText: string;
  selectedID: string | undefined;
  isExpanded: (id: string, startsOpen: boolean) => boolean;
}
/** A place stays when it or a notebook in it matches; in the second case it shows those that do. */
export function rowsOf(
  places: readonly Place[],
  { searchText, selectedID, isExpanded }: Shown,
): ContainerItem[] {
  const matches = ({ label }: Labeled) => includeCompare(label, searchText);
  return places.flatMap((place): ContainerItem[] => {
    const { id, label, type, notebooks } = place;
    const found = searchText ? notebooks.filter(matches) : [];
    if (searchText && !found.length && !matches(place)) return [];
    const row = { key: id, id, label, type, isCurrent: id === selectedID, nestedValue: 0 };
    if (!notebooks.length) return [{ ...row, isExpanded: false, canExpand: false }];
    const isOpen = isExpanded(id, found.length > 0);
    const shown = isOpen ? (found.length ? found : notebooks) : [];
    return [
      { ...row, isExpanded: isOpen, canExpand: true },
      ...shown.map(
        (notebook): ContainerItem => ({
          ...notebook,
          key: `${id}/${notebook.id}`,
          type: 'Notebook',
          isCurrent: notebook.id === selectedID,
          isExpanded: false,
          nestedValue: 1,
          canExpand: false,
        }),
      ),
    ];
  });
}
