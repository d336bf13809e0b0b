import { useCallback, useMemo, useReducer, useRef, useState } from 'react';
import { LayoutAnimation, Pressable, StyleSheet } from 'react-native';
import { useLatest } from '../../base/timing';
import { ExpandableRowLayoutAnimation } from '../animation';
import { useIsTypeLarge } from '../environment';
import { ArrowDownIcon, type IconComponent, NotebookIcon, SpaceIcon, StackIcon } from '../icons';
import { VirtualList, type VirtualListProps } from '../lists/VirtualList';
import { HalcyonText } from '../text';
import { looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { FollowContents } from './contents';
import {
  type ContainerType,
  type Contents,
  type Location,
  type LocationRow,
  locationRows,
} from './locationRows';
import { usePlaceRowHeight } from './PlaceRow';
import { indentation, SelectableNoteRow } from './SelectableNoteRow';

const icons: Record<ContainerType, IconComponent> = {
  Stack: StackIcon,
  Workspace: SpaceIcon,
  Notebook: NotebookIcon,
};

/** The row of a stack, space or notebook, which opens and closes it. */
function ContainerRow({ row, onPress }: { row: LocationRow; onPress: () => void }) {
  const { list, iconTintColor } = useTheme();
  const height = usePlaceRowHeight();
  const isLarge = useIsTypeLarge();
  const hasDivider = row.showDivider && !row.isOpen;
  const Icon = icons[row.type as ContainerType];
  return (
    <Pressable
      role="button"
      aria-expanded={row.canExpand ? row.isOpen : undefined}
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { height, paddingStart: indentation(row.nestingLevel) },
        hasDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
        pressed && { backgroundColor: list.highlightColor },
      ]}
    >
      <Icon color={iconTintColor} />
      <HalcyonText numberOfLines={isLarge ? 2 : 1} style={{ flex: 1, ...looks.name, color: list.titleColor }}>
        {row.label}
      </HalcyonText>
      {row.canExpand && <ArrowDownIcon color={iconTintColor} style={row.isOpen && styles.up} />}
    </Pressable>
  );
}

export interface LocationSelection {
  /** Notes that the user may not edit can't be chosen. */
  disableViewOnlyNotes?: boolean;
  selectedNoteId?: string | null;
  /** The note that was pinned before this choice. */
  pinnedNoteId?: string | null;
  /** The notebook is named only when the note lies in one. */
  onSelectNote: (id: string, label: string, notebookId?: string) => void;
}
type ListProps = Omit<
  VirtualListProps<LocationRow>,
  'data' | 'keyOf' | 'renderItem' | 'rowHeight' | 'stickyIndices'
>;
export interface LocationListProps extends LocationSelection, ListProps {
  locations: readonly Location[];
  /** What was searched for stands out in the notes. */
  noteSearchStr?: string;
}

/**
 * Stacks, spaces and notebooks that open to their notes, one of which is chosen. However much is open, it is one list:
 * only the rows near the screen exist, and only they ask what the user may do with their note.
 */
export function LocationList({
  locations,
  disableViewOnlyNotes,
  selectedNoteId,
  pinnedNoteId,
  onSelectNote,
  noteSearchStr,
  ...list
}: LocationListProps) {
  const [contents, setContents] = useState<ReadonlyMap<string, Contents>>(new Map());
  const known = useLatest(contents);
  const takeContents = useCallback(
    (path: string, next?: Contents) => {
      // Contents arrive after the row has opened. Their rows slide in as well, rather than jump.
      if (countOf(next) > 0 && countOf(known.current.get(path)) === 0)
        LayoutAnimation.configureNext(ExpandableRowLayoutAnimation);
      setContents((old) => {
        const changed = new Map(old);
        if (next) changed.set(path, next);
        else changed.delete(path);
        return changed;
      });
    },
    [known],
  );

  /**
   * Whether each place is open, also for those that the user hasn't touched: a later `isExpanded` changes nothing. A place
   * that leaves the list and comes back starts anew.
   */
  const open = useRef<ReadonlyMap<string, boolean>>(new Map());
  const [turn, redraw] = useReducer((count: number) => count + 1, 0);
  // biome-ignore lint/correctness/useExhaustiveDependencies: `turn` stands for what `open` holds
  const rows = useMemo(() => {
    const listed = new Map<string, boolean>();
    const rows = locationRows(
      locations,
      (path) => contents.get(path),
      (path, startsOpen) => {
        const isOpen = open.current.get(path) ?? startsOpen;
        listed.set(path, isOpen);
        return isOpen;
      },
    );
    open.current = listed;
    return rows;
  }, [locations, contents, turn]);
  const toggle = useCallback(({ path, isOpen }: LocationRow) => {
    LayoutAnimation.configureNext(ExpandableRowLayoutAnimation);
    open.current = new Map(open.current).set(path, !isOpen);
    redraw();
  }, []);

  const select = useLatest(onSelectNote);
  const renderItem = useCallback(
    (row: LocationRow) => {
      const { type, id, label, notebookId } = row;
      if (type !== 'Note') return <ContainerRow row={row} onPress={() => toggle(row)} />;
      const isPinned = id === pinnedNoteId;
      return (
        <SelectableNoteRow
          id={id}
          label={label}
          nestingLevel={row.nestingLevel}
          hasExtraPadding={row.hasExtraPadding}
          showDivider={row.showDivider}
          isSelected={id === selectedNoteId}
          isPinned={isPinned}
          isPinnedSelected={isPinned && !selectedNoteId}
          disableViewOnlyNotes={disableViewOnlyNotes}
          noteSearchStr={noteSearchStr}
          onPress={() => (notebookId ? select.current(id, label, notebookId) : select.current(id, label))}
        />
      );
    },
    [selectedNoteId, pinnedNoteId, disableViewOnlyNotes, noteSearchStr, toggle, select],
  );
  const rowHeight = usePlaceRowHeight();
  return (
    <>
      {rows.filter(isLookedInto).map(({ type, id, path }) => (
        <FollowContents key={path} type={type as ContainerType} id={id} path={path} onChange={takeContents} />
      ))}
      <VirtualList {...list} data={rows} keyOf={keyOf} rowHeight={rowHeight} renderItem={renderItem} />
    </>
  );
}
const countOf = ({ notebooks, notes }: Contents = {}) => (notebooks?.length ?? 0) + (notes?.length ?? 0);
const keyOf = ({ path }: LocationRow) => path;
const isLookedInto = ({ isOpen, canExpand }: LocationRow) => isOpen && canExpand;

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingEnd: space.lg },
  up: { transform: [{ rotate: '180deg' }] },
});
