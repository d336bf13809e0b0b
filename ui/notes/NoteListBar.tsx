import { useContext } from 'react';
import { StyleSheet, View } from 'react-native';
import { type NoteListQuery, NoteListQueryType } from '../data/NoteListQuery';
import { I18NTable, translate } from '../i18n';
import {
  BackButton,
  DevicePerformanceContext,
  HeaderButtonsContainer,
  HeaderTitle,
  HeaderTitleAnimated,
  type IconComponent,
  isAndroid,
  NotebookIcon,
  navBarHeightDefaultAndroid,
  StackIcon,
  space,
  useHasLargeTitle,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../kit';
import { queryInNavigation } from './listQuery';
import { NoteListNavigationButtons } from './options/NoteListNavigationButtons';

const icons: Partial<Record<NoteListQueryType, IconComponent>> = {
  [NoteListQueryType.Notebook]: NotebookIcon,
  [NoteListQueryType.Stack]: StackIcon,
};

interface TitleProps {
  query: NoteListQuery;
  title?: string;
  noteCount?: number;
}
/** Slower Android devices have no large title in the list: its icon and count stand here. */
function NoteListHeaderTitle({ query: { type }, title = '', noteCount }: TitleProps) {
  const { largeHeaderIconTintColor } = useTheme().largeHeader;
  const { isHighPerformingDevice } = useContext(DevicePerformanceContext);
  const isPlain = isAndroid() && !isHighPerformingDevice;
  const Icon = icons[type];
  if (type === NoteListQueryType.Tag) return <HeaderTitle title={title} />;
  if (!Icon) return <HeaderTitleAnimated title={isPlain && noteCount ? `${title} (${noteCount})` : title} />;
  return (
    <>
      {isPlain && <Icon color={largeHeaderIconTintColor} style={styles.icon} />}
      <HeaderTitleAnimated title={title} hasLeftButton />
    </>
  );
}

/** The name of the list, as the bar has it once the list's own title has scrolled away. */
function useBarTitle({ type }: NoteListQuery): string | undefined {
  const { getParam } = useNavigation<'NoteList'>();
  switch (type) {
    case NoteListQueryType.AllNotes:
      return translate(I18NTable.Collections, 'allNotes');
    case NoteListQueryType.Trash:
      return translate(I18NTable.Collections, 'trash');
    case NoteListQueryType.Notebook:
      return getParam('notebookLabel');
    case NoteListQueryType.Stack:
      return getParam('stackLabel');
    default:
      return undefined;
  }
}

interface BarProps {
  noteCount?: number;
  /** Its reminders are shown, not its notes. */
  inTabReminder?: boolean;
}
/**
 * The way back, a title once the list's own has scrolled away, and what can be done with the list. Without a way back it
 * lies beside the list's own title, over the list.
 */
export function NoteListBar({ noteCount, inTabReminder = false }: BarProps) {
  const navigation = useNavigation<'NoteList'>();
  const { navbar, list, notelist } = useTheme();
  const { top } = useSafeAreaInsets();
  const query = queryInNavigation(navigation);
  const title = useBarTitle(query);
  const hasBack = navigation.getParam('isBackButtonVisible', false);
  // Where the list has no large title of its own, the bar names it from the start.
  const isOnlyTitle = !useHasLargeTitle();
  const isOver = !hasBack && !isOnlyTitle;
  // The screen itself keeps clear of the status bar; only what lies over it has to.
  const covered = isOver ? top : 0;
  const isScrolled = isOnlyTitle || navigation.getParam('showTopTitle', false);
  if (navigation.getParam('isSearchBarFocus', false)) return null;
  const isBare = !hasBack && !(isScrolled && title);
  return (
    <View
      style={[
        styles.bar,
        {
          paddingTop: covered,
          height: navBarHeightDefaultAndroid + covered,
          borderBottomColor: list.headerDividerColor,
          borderBottomWidth: isScrolled && !isBare && !navigation.getParam('hasReminders', false) ? 1 : 0,
        },
        !isBare && { backgroundColor: isScrolled ? navbar.backgroundColor : notelist.backgroundColor },
        isOver && styles.over,
      ]}
    >
      {hasBack && <BackButton onPress={() => navigation.pop()} />}
      <View style={styles.title}>
        {!isBare && (
          <NoteListHeaderTitle query={query} title={isScrolled ? title : ''} noteCount={noteCount} />
        )}
      </View>
      <HeaderButtonsContainer extraStyles={{ flexGrow: 0 }}>
        <NoteListNavigationButtons
          query={query}
          inTabReminder={inTabReminder}
          navigation={navigation}
          // A stack that got another name has another id with it.
          onModalReturned={(query) => navigation.setParams({ query })}
        />
      </HeaderButtonsContainer>
    </View>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    zIndex: 1,
    pointerEvents: 'box-none',
  },
  title: { flex: 1, flexDirection: 'row', alignItems: 'center', pointerEvents: 'box-none' },
  over: { position: 'absolute', top: 0, start: 0, end: 0 },
  icon: { marginStart: space.lg, marginEnd: space.sm },
});
