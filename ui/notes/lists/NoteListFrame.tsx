import type { ComponentProps } from 'react';
import { View } from 'react-native';
import { useShowFirstItemInSplitViewDetailEffect } from '../../app/split/SplitView';
import { useLeaveWhen } from '../../base/back';
import { isGone, type Live } from '../../data';
import {
  HeaderLarge,
  type IconComponent,
  space,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { NotelistTabs } from '../listQuery';
import { NoteList } from '../NoteList';
import { NoteListBar } from '../NoteListBar';
import { isLoaded, type ListItem } from '../usePaginatedNoteListSubscription';
import { GoneList } from './EmptyNotes';

export interface ContainerListProps {
  containerId: string;
  onOpen(noteID: string): void;
  /** Shows a note beside the list before the user has chosen one. */
  onShow?(noteID: string): void;
  /** The note stands beside the list. */
  isSplitMounted?: boolean;
}

/** Beside the list there is always a note: its first one, until another is chosen. */
function FirstNoteBeside({ notes, onShow }: { notes?: readonly ListItem[]; onShow(noteID: string): void }) {
  const { getParam } = useNavigation<'NoteList'>();
  useShowFirstItemInSplitViewDetailEffect(
    notes,
    (note) => isLoaded(note) && onShow(note.id),
    getParam('noteID') ?? getParam('newNoteParams'),
  );
  return null;
}

type Props = Omit<ContainerListProps, 'containerId'> &
  ComponentProps<typeof NoteList> & {
    /** The notebook, stack or tag whose notes are listed, if it can be deleted. */
    container?: Live<unknown>;
  };
/** When the user deletes a notebook here, its list closes anyway. This leaves time for that. */
const LEAVES_AFTER_MS = 300;
/** Closes a list whose notebook, stack or tag is deleted while it is open. Returns whether it closes. */
function useLeaveWhenDeleted(isDeleted: boolean): boolean {
  const { getParam, getParent, pop } = useNavigation<'NoteList'>();
  const isLeaving = () => {
    // If it was gone from the start, the list stays open and says so.
    const wasShown = getParam('notebookLabel') ?? getParam('stackLabel') ?? getParam('tagLabel');
    const hasBack = getParam('isBackButtonVisible', false) || (getParent()?.state.index ?? 0) > 0;
    return wasShown !== undefined && hasBack;
  };
  useLeaveWhen(isDeleted, () => isLeaving() && pop(), LEAVES_AFTER_MS);
  return isDeleted && isLeaving();
}

const nothing = { loading: false, data: [] };
/** What every list of notes stands in: under its bar and, on wide windows, beside a note. */
export function NoteListFrame({ onShow, container, ...given }: Props) {
  const { notelist } = useTheme();
  const { top } = useSafeAreaInsets();
  const isDeleted = !!container && isGone(container);
  const isLeaving = useLeaveWhenDeleted(isDeleted);
  const list = isDeleted
    ? { ...given, noteSubscription: nothing, EmptyState: isLeaving ? null : <GoneList />, ListHeader: null }
    : given;
  const { data } = list.noteSubscription;
  return (
    <View style={{ flex: 1, backgroundColor: notelist.backgroundColor, paddingTop: top }}>
      {list.isSplitMounted && onShow && <FirstNoteBeside notes={data} onShow={onShow} />}
      <NoteListBar noteCount={data?.length} inTabReminder={list.tabId === NotelistTabs.RemindersTab} />
      <NoteList {...list} />
    </View>
  );
}

interface TitleProps {
  title?: string;
  count?: number;
  icon?: IconComponent;
  isShortcut?: boolean;
}
/** The list's name above its first row. A low window has no room to spare for it. */
export function NoteListTitle({ title = '', count, icon, isShortcut }: TitleProps) {
  const hasBack = useNavigation<'NoteList'>().getParam('isBackButtonVisible', false);
  if (useTraitCollection().isVerticalSizeCompact) return null;
  return (
    <HeaderLarge
      title={title}
      itemCount={count}
      icon={icon}
      isShortcut={isShortcut}
      isBesideButtons={!hasBack}
      style={[hasBack && { paddingTop: space.xs }, { paddingBottom: space.md }]}
    />
  );
}
