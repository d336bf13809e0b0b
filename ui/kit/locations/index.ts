export { ExpandableNotebookRow, ExpandableSpaceRow, ExpandableStackRow } from './ExpandableRows';
export { ExpandCollapseArrow, nestedExpandCollapseArrowMarginRight } from './ExpandCollapseArrow';
export { SelectableNoteRow, type SelectableNoteRowProps } from './SelectableNoteRow';
