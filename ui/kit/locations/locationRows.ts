export interface Note {
  id: string;
  label: string;
}
export interface Notebook extends Note {
  childrenCount: number;
}
/** What an open stack, space or notebook holds, as far as it is known. */
export interface Contents {
  notebooks?: readonly Notebook[];
  notes?: readonly Note[];
}

export type ContainerType = 'Stack' | 'Workspace' | 'Notebook';
/** A place in the tree of locations, as its owner lists it. */
export interface Location extends Note {
  type: ContainerType | 'Note';
  /** Whether its row starts open; later changes are not followed. */
  isExpanded?: boolean;
  canExpand?: boolean;
  showDivider?: boolean;
  /** The notebook inside it that starts open. */
  expandedNotebookId?: string | null;
  nestingLevel?: number;
}
/** Joins the parts of a path; no name holds it. */
const below = '\n';

export interface LocationRow extends Location {
  /** The way to it from the top: a notebook that is listed twice opens twice. */
  path: string;
  isOpen?: boolean;
  hasExtraPadding?: boolean;
  /** Of a note inside a notebook. */
  notebookId?: string;
}

/** The rows of the tree one after the other, each open place with what it holds right behind it. */
export function locationRows(
  locations: readonly Location[],
  contentsOf: (path: string) => Contents | undefined,
  isOpen: (path: string, startsOpen: boolean) => boolean,
): LocationRow[] {
  const rows: LocationRow[] = [];
  const add = (
    location: Location,
    parent = '',
    look?: Pick<LocationRow, 'hasExtraPadding' | 'notebookId'>,
  ) => {
    const { type, id, nestingLevel, expandedNotebookId } = location;
    const path = `${parent}${below}${id}`;
    if (type === 'Note') {
      rows.push({ ...location, ...look, path });
      return;
    }
    const row = { ...location, path, isOpen: isOpen(path, location.isExpanded ?? false) };
    rows.push(row);
    if (!row.isOpen || !row.canExpand) return;
    const { notebooks = [], notes = [] } = contentsOf(path) ?? {};
    for (const { childrenCount, ...notebook } of notebooks) {
      // An empty notebook holds nothing to choose.
      if (childrenCount === 0) continue;
      const isExpanded = notebook.id === expandedNotebookId;
      const nested = { nestingLevel: 1, canExpand: true, showDivider: true, isExpanded };
      add({ type: 'Notebook', ...notebook, ...nested }, path);
    }
    const isNotebook = type === 'Notebook';
    const noteLevel = isNotebook ? nestingLevel && nestingLevel + 1 : 1;
    for (const { id: noteId, label } of notes)
      add(
        { type: 'Note', id: noteId, label, nestingLevel: noteLevel, showDivider: true },
        path,
        isNotebook ? { hasExtraPadding: true, notebookId: id } : undefined,
      );
  };
  for (const location of locations) add(location);
  return rows;
}
