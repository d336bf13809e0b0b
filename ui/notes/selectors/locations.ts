/** The tree of places that a location selector offers, narrowed down and laid out in rows. */
export interface LocatedNote {
  id: string;
  type: string;
  label: string;
}
interface LocatedNotebook extends LocatedNote {
  children: readonly LocatedNote[];
}
interface LocatedStack extends LocatedNote {
  notebooks: readonly LocatedNotebook[];
}
interface LocatedSpace extends LocatedNote {
  /** Notebooks and loose notes. */
  children: readonly (LocatedNote | LocatedNotebook)[];
}

/** Whether to keep what is offered; without a condition everything of its kind stays. */
export interface FilterConditions {
  /**
   * Also judges children of a space that are neither notebook nor note.
   */
  noteCallback?: (note: LocatedNote) => boolean;
  /** Gets the notebook with only those notes that have passed the filter. The same holds for the next two. */
  notebookCallback?: (notebook: LocatedNotebook) => boolean;
  stackCallback?: (stack: LocatedStack) => boolean;
  workspaceCallback?: (space: LocatedSpace) => boolean;
}

/**
 * Gives a new array even without a condition, so callers never share the one passed in.
 */
const keep = <T>(items: readonly T[], condition: ((item: T) => boolean) | undefined): T[] =>
  condition ? items.filter(condition) : [...items];
/**
 * Goes by `type` alone, so whatever carries this type must also have `children`.
 */
const isNotebook = (child: LocatedNote | LocatedNotebook): child is LocatedNotebook =>
  child.type === 'Notebook';
const withNotes = <T extends LocatedNotebook>(notebook: T, { noteCallback }: FilterConditions): T => ({
  ...notebook,
  children: keep(notebook.children, noteCallback),
});

/**
 * Notes are sifted first and the notebook is judged afterwards, by what is left of it. The search
 * depends on this order: only then does a notebook with children mean one with a hit. Searching
 * "hotel", a notebook HOTELS with the note Prices loses the note but stays for its own name.
 */
const filterNotebooks = (
  notebooks: readonly LocatedNotebook[],
  conditions: FilterConditions,
): LocatedNotebook[] =>
  keep(
    notebooks.map((notebook) => withNotes(notebook, conditions)),
    conditions.notebookCallback,
  );

/**
 * Works from the inside out as well: notes, then notebooks, then the stack itself.
 */
const filterStacks = (stacks: readonly LocatedStack[], conditions: FilterConditions): LocatedStack[] =>
  keep(
    stacks.map((stack) => ({ ...stack, notebooks: filterNotebooks(stack.notebooks, conditions) })),
    conditions.stackCallback,
  );

export function filterWorkspaces(
  spaces: readonly LocatedSpace[],
  conditions: FilterConditions,
): LocatedSpace[] {
  const { noteCallback, notebookCallback, workspaceCallback } = conditions;
  // Children are mixed here, so each one is narrowed and judged by its own kind before the space
  // is judged. Spaces and notebooks are copied, and the lists passed in stay as they were.
  const filtered = spaces.map((space) => ({
    ...space,
    children: space.children
      .map((child) => (isNotebook(child) ? withNotes(child, conditions) : child))
      .filter((child) =>
        isNotebook(child) ? (notebookCallback?.(child) ?? true) : (noteCallback?.(child) ?? true),
      ),
  }));
  return keep(filtered, workspaceCallback);
}

/** A place stays when its own name or anything in it matches. */
export function getSearchConditions(text: string): Required<FilterConditions> {
  // Both sides are put in capitals, so case does not matter. An empty text would match every
  // label.
  const wanted = text.toLocaleUpperCase();
  const matches = ({ label }: LocatedNote) => label.toLocaleUpperCase().includes(wanted);
  return {
    noteCallback: matches,
    // Holds only for a notebook that was already narrowed; for an untouched one, any note at all
    // would keep it. The same goes for the two conditions below.
    notebookCallback: (notebook) => notebook.children.length > 0 || matches(notebook),
    stackCallback: (stack) => stack.notebooks.length > 0 || matches(stack),
    workspaceCallback: (space) => space.children.length > 0 || matches(space),
  };
}

export interface FlattenedLocation {
  id: string;
  /**
   * 0 for a top place, up to 2 for a note in a notebook of a stack or space.
   */
  indentation: number;
  type: string;
  label: string;
  /** Absent for a note. */
  childrenCount?: number;
}
export interface LocationLists {
  notebooks: readonly LocatedNotebook[];
  stacks: readonly LocatedStack[];
  workspaces: readonly LocatedSpace[];
}
/** Stacks, notebooks and spaces in this order, each with what is in it as far as it is open. */
export function flattenLocations(
  { notebooks, stacks, workspaces }: LocationLists,
  isExpanded: (id: string) => boolean,
): FlattenedLocation[] {
  const rows: FlattenedLocation[] = [];
  // Compares with undefined, so that a count of 0 is kept, while a note gets no such key at all.
  const put = ({ id, type, label }: LocatedNote, indentation: number, childrenCount?: number) =>
    rows.push({ id, indentation, type, label, ...(childrenCount !== undefined && { childrenCount }) });
  const putNotebook = (notebook: LocatedNotebook, indentation: number) => {
    // The count is set whether the notebook is open or not, so a closed row can show it too.
    put(notebook, indentation, notebook.children.length);
    if (isExpanded(notebook.id)) for (const note of notebook.children) put(note, indentation + 1);
  };
  for (const stack of stacks) {
    put(stack, 0, stack.notebooks.length);
    // A notebook of a closed stack gets no row, even if the notebook itself is open.
    if (isExpanded(stack.id)) for (const notebook of stack.notebooks) putNotebook(notebook, 1);
  }
  for (const notebook of notebooks) putNotebook(notebook, 0);
  for (const space of workspaces) {
    // Counts all children, including kinds that get no row below.
    put(space, 0, space.children.length);
    if (!isExpanded(space.id)) continue;
    // Two passes put the notebooks before the loose notes, whatever order the children come in;
    // within each group that order is kept.
    for (const child of space.children) if (isNotebook(child)) putNotebook(child, 1);
    for (const child of space.children) if (child.type === 'Note') put(child, 1);
  }
  return rows;
}

/**
 * A notebook yields its notes, a loose note yields itself and any other kind nothing.
 */
const notesIn = (places: readonly (LocatedNote | LocatedNotebook)[]): readonly LocatedNote[] =>
  places.flatMap((place) => (isNotebook(place) ? place.children : place.type === 'Note' ? place : []));
/**
 * Does not look at what is open, and does not remove duplicates: a note that is in two of the
 * lists comes twice.
 */
export const allNotesIn = ({ notebooks, stacks, workspaces }: LocationLists): readonly LocatedNote[] => [
  ...notesIn(notebooks),
  ...stacks.flatMap((stack) => notesIn(stack.notebooks)),
  ...workspaces.flatMap((space) => notesIn(space.children)),
];
/** The same places, with other labels for some of the notes in them. */
export function withNames(lists: LocationLists, names: ReadonlyMap<string, string>): LocationLists {
  // Hands back the same object, so a caller that compares by identity sees no change.
  if (names.size === 0) return lists;
  // Only what lies inside places is renamed; stacks, notebooks and spaces keep their own labels,
  // and an id without an entry keeps its old one.
  const note = <T extends LocatedNote>(one: T): T => ({ ...one, label: names.get(one.id) ?? one.label });
  const notebook = <T extends LocatedNotebook>(one: T): T => ({ ...one, children: one.children.map(note) });
  return {
    notebooks: lists.notebooks.map(notebook),
    stacks: lists.stacks.map((stack) => ({ ...stack, notebooks: stack.notebooks.map(notebook) })),
    workspaces: lists.workspaces.map((space) => ({
      ...space,
      children: space.children.map((child) => (isNotebook(child) ? notebook(child) : note(child))),
    })),
  };
}

/** What the opening screen offers, and of that what the search finds. */
export function narrowed(
  lists: LocationLists,
  offered: FilterConditions | undefined,
  search: string,
): LocationLists {
  // The search works on what the opener's conditions have left. If those reject all notes, "hotel"
  // no longer finds a stack through a note called Hotel, but still finds a notebook HOTELS by its
  // name. With neither step, `reduce` returns `lists` itself.
  const steps = [...(offered ? [offered] : []), ...(search ? [getSearchConditions(search)] : [])];
  return steps.reduce<LocationLists>(
    ({ notebooks, stacks, workspaces }, conditions) => ({
      notebooks: filterNotebooks(notebooks, conditions),
      stacks: filterStacks(stacks, conditions),
      workspaces: filterWorkspaces(workspaces, conditions),
    }),
    lists,
  );
}
