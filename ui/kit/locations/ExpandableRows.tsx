import { useMemo } from 'react';
import { StyleSheet, useWindowDimensions } from 'react-native';
import { LocationList, type LocationSelection } from './LocationList';
import type { ContainerType, Location } from './locationRows';

type RowProps = Omit<Location, 'type' | 'expandedNotebookId' | 'nestingLevel'> & LocationSelection;
type ContainerProps = RowProps & Pick<Location, 'expandedNotebookId'>;

/** A list of one: as high as what it shows, and scrolling by itself only when that is more than a screen. */
function SingleLocation({ type, ...props }: { type: ContainerType } & RowProps & Partial<Location>) {
  const { id, label, isExpanded, canExpand, showDivider, expandedNotebookId, nestingLevel, ...selection } =
    props;
  const { height } = useWindowDimensions();
  const locations = useMemo(
    () => [{ type, id, label, isExpanded, canExpand, showDivider, expandedNotebookId, nestingLevel }],
    [type, id, label, isExpanded, canExpand, showDivider, expandedNotebookId, nestingLevel],
  );
  return <LocationList {...selection} locations={locations} style={[styles.single, { maxHeight: height }]} />;
}

// For a place that stands alone on a screen. Several belong into one `LocationList`.
export const ExpandableStackRow = (row: ContainerProps) => <SingleLocation type="Stack" {...row} />;
export const ExpandableSpaceRow = (row: ContainerProps) => <SingleLocation type="Workspace" {...row} />;
export const ExpandableNotebookRow = (row: RowProps & Pick<Location, 'nestingLevel'>) => (
  <SingleLocation type="Notebook" {...row} />
);

const styles = StyleSheet.create({ single: { flexGrow: 0, flexShrink: 1, flexBasis: 'auto' } });
