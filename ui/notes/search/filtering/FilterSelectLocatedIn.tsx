/*
 * Lets one notebook or space be picked as the single filter held by useOneFilter, and clears it
 * when the same row is pressed again or the filter is deleted.
 */
import type { Screen } from '../../../app/navigation/routes';
import { NotebookAndSpaceSelection } from '../../organize/notebooks/NotebookAndSpaceSelection';
import { AnimatedFilterArea } from './AnimatedFilterArea';
import { FilterMainRowType } from './kinds';
import { useOneFilter } from './selecting';

/** One notebook or space. */
export const FilterSelectLocatedIn: Screen = () => {
  const [filter, choose] = useOneFilter(FilterMainRowType.LocatedIn);
  // Fits both prefixes, as `nbGuid:` and `spaceGuid:` end alike: `nbGuid:"n1"` gives n1.
  const selectedID = filter?.query.split('Guid:')[1]?.replaceAll('"', '');
  return (
    <AnimatedFilterArea filters={filter && [filter]} onPressDeleteFilter={() => choose(undefined)}>
      <NotebookAndSpaceSelection
        selectedOptionID={selectedID}
        onPressRow={(id, label, kind) =>
          choose(
            id === selectedID
              ? undefined
              : { label, icon: kind, query: `${kind === 'notebook' ? 'nbGuid' : 'spaceGuid'}:${id}` },
          )
        }
      />
    </AnimatedFilterArea>
  );
};
