export { ExpandableNotebookRow, ExpandableSpaceRow, ExpandableStackRow } from './ExpandableRows';
export { ExpandCollapseArrow } from './ExpandCollapseArrow';
export { LocationList, type LocationListProps, type LocationSelection } from './LocationList';
export type { Location } from './locationRows';
export { PlaceRow, usePlaceRowHeight } from './PlaceRow';
export { SelectableNoteRow, type SelectableNoteRowProps } from './SelectableNoteRow';
export { useExpandedIds } from './useExpandedIds';
