/*
 * Subscribes to what each open stack, space or notebook holds and passes it to the list through
 * `onChange`, under the path of the place. `FollowContents` picks the component for the type, and
 * that one runs the queries and reports. The list can then build its rows from the contents
 * without mounting a row for each.
 */
import { memo, useLayoutEffect } from 'react';
import { gql, useSubscription } from '../../data/client';
import { notesInNotebookQuery } from '../../data/documents/notes';
import { notebooksInSpaceQuery, notesInSpaceQuery } from '../../data/documents/spaces';
import { byLabel } from '../../data/labels';
import { NotesInParentOrderBy } from '../../data/schemaEnums.generated';
import type { ContainerType, Contents } from './locationRows';

const notebooksInStackQuery = gql(
  'query ($id: String!) { Stack(id: $id) { children: notebooks { ... on Notebook { id label childrenCount } } } }',
  (notebooks) => notebooks.toSorted(byLabel),
);

interface FollowerProps {
  id: string;
  path: string;
  /** Called with what the place holds, and with nothing once it is closed. */
  onChange: (path: string, contents?: Contents) => void;
}
function useReport({ path, onChange }: FollowerProps, { notebooks, notes }: Contents) {
  // The parts are the dependencies, not the object around them, which is new at each render.
  useLayoutEffect(() => onChange(path, { notebooks, notes }), [path, onChange, notebooks, notes]);
  // The cleanup has an effect of its own. In the one above, it would report the place as closed
  // whenever its contents change.
  useLayoutEffect(() => () => onChange(path), [path, onChange]);
}

/**
 * One for each open place. They draw nothing: the rows of what they find belong to the list, which mounts only those
 * on the screen.
 */
const followers: Record<ContainerType, (props: FollowerProps) => null> = {
  Stack: function StackContents(props) {
    const { data: notebooks } = useSubscription(notebooksInStackQuery, { id: props.id });
    useReport(props, { notebooks });
    return null;
  },
  Workspace: function SpaceContents(props) {
    const { data: notebooks } = useSubscription(notebooksInSpaceQuery, { spaceId: props.id });
    const { data: notes } = useSubscription(notesInSpaceQuery, { spaceId: props.id });
    useReport(props, { notebooks, notes });
    return null;
  },
  Notebook: function NotebookContents(props) {
    const order = { notebookId: props.id, orderBy: NotesInParentOrderBy.Label };
    const { data: notes } = useSubscription(notesInNotebookQuery, order);
    useReport(props, { notes });
    return null;
  },
};

export const FollowContents = memo(function FollowContents({
  type,
  ...props
}: FollowerProps & { type: ContainerType }) {
  // Another type is another component, so React unmounts the old one, which reports its path as
  // closed.
  const Follower = followers[type];
  return <Follower {...props} />;
});
