import { byLabel, gql, includeCompare, standardCompare } from '../../data';

const notebooksQuery = gql(`{
  NotebookList(sorts: [{ field: label, order: ASC }, { field: created, order: DESC }]) {
    list { id label CommandPolicy { canCreateNote } stack { label } parent { id label CommandPolicy { canCreateNote } } }
  }
}`);
const spacesQuery = gql('{ WorkspaceList { list { id label CommandPolicy { canCreateNote } } } }');

/** A notebook or a space for new notes. */
export interface Container {
  id: string;
  label: string;
  /** Absent when it wasn’t said. */
  isWorkspace?: boolean | undefined;
}
interface Writable {
  id: string;
  label: string;
  canWrite: boolean;
}
export interface Notebook extends Writable {
  stack?: string | undefined;
  space?: Writable | undefined;
}
export interface Places {
  notebooks: readonly Notebook[];
  spaces: readonly Writable[];
}
export interface PlaceRow extends Writable {
  kind: 'notebook' | 'stack' | 'space';
  /** Under the heading of its stack or space. */
  isInside?: boolean;
}

export async function readPlaces(): Promise<Places> {
  const [notebooks, spaces] = await Promise.all([notebooksQuery.execute(), spacesQuery.execute()]);
  const writable = ({
    id,
    label,
    CommandPolicy,
  }: {
    id: string;
    label: string;
    CommandPolicy: { canCreateNote: boolean };
  }): Writable => ({ id, label, canWrite: CommandPolicy.canCreateNote });
  return {
    notebooks: notebooks.map((notebook) => ({
      ...writable(notebook),
      ...(notebook.parent
        ? { space: writable(notebook.parent) }
        : notebook.stack && { stack: notebook.stack.label }),
    })),
    spaces: spaces.map(writable),
  };
}

/**
 * The places that can be chosen, below the stacks and spaces that contain them. The current choice always stays in the list,
 * whatever the user searches for.
 */
export function placeRows({ notebooks, spaces }: Places, query: string, selected?: string): PlaceRow[] {
  const isWanted = ({ id, label }: Pick<Writable, 'id' | 'label'>) =>
    id === selected || includeCompare(label, query);
  const items = new Map<string, { head: PlaceRow; inside: PlaceRow[] }>();
  const headings = new Map<string, { head: PlaceRow; inside: PlaceRow[] }>();
  for (const { id, label, canWrite, stack, space } of notebooks) {
    if (!canWrite) continue;
    // Contents of the chosen space are only listed if they match the search themselves.
    const heading = space?.label ?? stack;
    if (!isWanted({ id, label }) && !(heading && includeCompare(heading, query))) continue;
    const row: PlaceRow = { id, label, canWrite, kind: 'notebook' };
    if (!space && !stack) {
      items.set(id, { head: row, inside: [] });
      continue;
    }
    const key = space?.id ?? `stack ${stack}`;
    const head: PlaceRow = space
      ? { ...space, kind: 'space' }
      : { id: key, label: stack!, canWrite: false, kind: 'stack' };
    const group = headings.get(key) ?? { head, inside: [] };
    headings.set(key, group);
    group.inside.push({ ...row, isInside: true });
  }
  for (const space of spaces)
    if (space.canWrite && isWanted(space) && !headings.has(space.id))
      headings.set(space.id, { head: { ...space, kind: 'space' }, inside: [] });
  // Of places with the same name a notebook comes first.
  return [...items.values(), ...headings.values()]
    .sort((a, b) => standardCompare(a.head.label, b.head.label))
    .flatMap(({ head, inside }) => [head, ...inside.sort(byLabel)]);
}
