/*
 * Feeds TagList from a live query of all tags and opens the notes of the tag that is pressed. Its
 * navigation options are worked out apart from the component, from navigation parameters alone, so
 * the bar follows the search, the way back and the scrolling without any state here.
 */
import type { Screen, ScreenPropsAndNavigation } from '../../../app/navigation/routes';
import { useShowNoteList } from '../../../app/shell/accessors';
import { allTagsWithHierarchyQuery, NoteListQuery, useSubscription } from '../../../data';
import { I18NTable, translate } from '../../../i18n';
import { defaultHeaderComponents, HeaderTitleAnimated } from '../../../kit';
import { TagList } from './TagList';

export const TagListScreen: Screen = () => {
  const { data: tags } = useSubscription(allTagsWithHierarchyQuery);
  const showNoteList = useShowNoteList();
  return <TagList tags={tags} onPress={(tagID) => showNoteList(NoteListQuery.notesInTagQuery(tagID))} />;
};
/** The list names itself: a bar is there for the way back, and over the list once that name has scrolled away. */
TagListScreen.navigationOptions = ({ navigation, screenProps }: ScreenPropsAndNavigation) => {
  const hasBack = navigation.getParam('isBackButtonVisible', false);
  const isScrolled = navigation.getParam('showTopTitle', false);
  // An open search removes the bar even if there is a way back or the list is scrolled.
  if (navigation.getParam('isSearchBarFocus', false) || !(hasBack || isScrolled)) return { header: null };
  const theme = screenProps.halcyonTheme;
  // Spread first below, so that without a way back its left button and position can be overridden.
  const bar = defaultHeaderComponents(navigation, { theme, showDivider: isScrolled });
  return {
    ...bar,
    headerTitle: (
      <HeaderTitleAnimated title={translate(I18NTable.Collections, 'tags')} hasLeftButton={hasBack} />
    ),
    ...(!hasBack && {
      headerLeft: null,
      headerStyle: { ...bar.headerStyle, position: 'absolute', top: 0, left: 0, right: 0 },
    }),
  };
};
