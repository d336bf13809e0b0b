import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { gql, useSubscription } from '../../data/client';
import { notesInNotebookQuery } from '../../data/documents/notes';
import { notebooksInSpaceQuery, notesInSpaceQuery } from '../../data/documents/spaces';
import { NotesInParentOrderBy } from '../../data/schemaEnums.generated';
import { animateNextLayout } from '../animation';
import { ArrowDownIcon, ArrowUpIcon, type IconComponent, NotebookIcon, SpaceIcon, StackIcon } from '../icons';
import { HalcyonText } from '../text';
import { useTheme } from '../theme/ThemeProvider';
import { indentation, SelectableNoteRow } from './SelectableNoteRow';

interface Notebook {
  id: string;
  label: string;
  childrenCount: number;
}
const notebooksInStackQuery = gql<Notebook[]>(
  'query ($id: String!) { Stack(id: $id) { children: notebooks { ... on Notebook { id label childrenCount } } } }',
);

interface Selection {
  /** Notes that the user may not edit can't be chosen. */
  disableViewOnlyNotes?: boolean;
  selectedNoteId?: string | null;
  /** Pinned before this selection. */
  pinnedNoteId?: string | null;
  onSelectNote: (id: string, label: string, notebookId?: string) => void;
}
interface RowProps extends Selection {
  id: string;
  label: string;
  /** Whether the row starts open; later changes are not followed. */
  isExpanded?: boolean;
  canExpand?: boolean;
  showDivider?: boolean;
}
type ContainerProps = RowProps & { expandedNotebookId?: string | null };

const noteState = ({ selectedNoteId, pinnedNoteId, disableViewOnlyNotes }: Selection, id: string) => ({
  isSelected: id === selectedNoteId,
  isPinned: id === pinnedNoteId,
  isPinnedSelected: id === pinnedNoteId && !selectedNoteId,
  disableViewOnlyNotes,
});

function useExpansion({ isExpanded = false, canExpand = false }: RowProps) {
  const [isOpen, setIsOpen] = useState(isExpanded);
  const toggle = () => {
    animateNextLayout(250);
    setIsOpen(!isOpen);
  };
  return { isOpen, toggle, showsChildren: isOpen && canExpand };
}

interface ExpandableRowProps {
  Icon: IconComponent;
  row: RowProps;
  isOpen: boolean;
  toggle: () => void;
  nestingLevel?: number;
  children: ReactNode;
}
function ExpandableRow({ Icon, row, isOpen, toggle, nestingLevel, children }: ExpandableRowProps) {
  const { list, iconTintColor } = useTheme();
  const hasDivider = row.showDivider && !isOpen;
  const Arrow = isOpen ? ArrowUpIcon : ArrowDownIcon;
  return (
    <View>
      <Pressable
        role="button"
        aria-expanded={isOpen}
        onPress={toggle}
        style={({ pressed }) => [
          styles.row,
          { paddingLeft: indentation(nestingLevel) },
          hasDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
          pressed && { backgroundColor: list.highlightColor },
        ]}
      >
        <Icon color={iconTintColor} />
        <HalcyonText numberOfLines={1} style={{ flex: 1, fontSize: 18, color: list.titleColor }}>
          {row.label}
        </HalcyonText>
        {row.canExpand && <Arrow color={iconTintColor} />}
      </Pressable>
      {children}
    </View>
  );
}

export function ExpandableNotebookRow({ nestingLevel, ...row }: RowProps & { nestingLevel?: number }) {
  const { isOpen, toggle, showsChildren } = useExpansion(row);
  const { data: notes } = useSubscription(
    notesInNotebookQuery,
    { notebookId: row.id, orderBy: NotesInParentOrderBy.Label },
    undefined,
    !showsChildren,
  );
  return (
    <ExpandableRow Icon={NotebookIcon} row={row} isOpen={isOpen} toggle={toggle} nestingLevel={nestingLevel}>
      {showsChildren &&
        noteRows(
          notes,
          row,
          { nestingLevel: nestingLevel && nestingLevel + 1, hasExtraPadding: true },
          row.id,
        )}
    </ExpandableRow>
  );
}

const noteRows = (
  notes: { id: string; label: string }[] | undefined,
  row: RowProps,
  look: { nestingLevel?: number; hasExtraPadding?: boolean },
  notebookId?: string,
) =>
  notes?.map(({ id, label }) => (
    <SelectableNoteRow
      key={id}
      id={id}
      label={label}
      showDivider
      onPress={() => (notebookId ? row.onSelectNote(id, label, notebookId) : row.onSelectNote(id, label))}
      {...look}
      {...noteState(row, id)}
    />
  ));

/** Empty notebooks hold nothing to choose. */
const notebookRows = (notebooks: readonly Notebook[] | undefined, row: ContainerProps) =>
  notebooks
    ?.filter(({ childrenCount }) => childrenCount > 0)
    .map(({ id, label }) => (
      <ExpandableNotebookRow
        key={id}
        id={id}
        label={label}
        nestingLevel={1}
        canExpand
        showDivider
        isExpanded={id === row.expandedNotebookId}
        disableViewOnlyNotes={row.disableViewOnlyNotes}
        selectedNoteId={row.selectedNoteId}
        pinnedNoteId={row.pinnedNoteId}
        onSelectNote={row.onSelectNote}
      />
    ));

export function ExpandableStackRow(row: ContainerProps) {
  const { isOpen, toggle, showsChildren } = useExpansion(row);
  const { data: notebooks } = useSubscription(
    notebooksInStackQuery,
    { id: row.id },
    undefined,
    !showsChildren,
  );
  return (
    <ExpandableRow Icon={StackIcon} row={row} isOpen={isOpen} toggle={toggle}>
      {showsChildren && notebookRows(notebooks, row)}
    </ExpandableRow>
  );
}

export function ExpandableSpaceRow(row: ContainerProps) {
  const { isOpen, toggle, showsChildren } = useExpansion(row);
  const space = { spaceId: row.id };
  const { data: notebooks } = useSubscription(notebooksInSpaceQuery, space, undefined, !showsChildren);
  const { data: notes } = useSubscription(notesInSpaceQuery, space, undefined, !showsChildren);
  return (
    <ExpandableRow Icon={SpaceIcon} row={row} isOpen={isOpen} toggle={toggle}>
      {showsChildren && notebookRows(notebooks, row)}
      {showsChildren && noteRows(notes, row, { nestingLevel: 1 })}
    </ExpandableRow>
  );
}

const styles = StyleSheet.create({
  row: { height: 49, flexDirection: 'row', alignItems: 'center', gap: 12, paddingRight: 16 },
});
