/*
 * Turns suggestion items into rows, both kinds of which end in a SuggestionLine. The general row
 * works out the label to show and the picture for the item's type, and hands a press to
 * selectSuggestion. The saved-search row loads the stored search by its id, because the item lacks
 * the query, and gives the complete search to performSavedSearch.
 */
import { useEffect, useState } from 'react';
import { createLogger } from '../../../../core/logger';
import { useShowNoteEditor } from '../../../app/shell/accessors';
import { noteNameQuery, otherUsersProfileQuery, savedSearchQuery, useSubscription } from '../../../data';
import { useNoteName } from '../../../data/noteNames';
import {
  AttachmentIcon,
  CalendarIcon,
  FilterProfileImage,
  HistoryIcon,
  type IconComponent,
  type Navigation,
  NotebookIcon,
  NoteIcon,
  SearchIcon,
  SpaceIcon,
  TagIcon,
  useKeptPress,
} from '../../../kit';
import { SuggestionLine } from './SuggestionLine';
import type { SearchSuggestionItemType, SuggestionItem } from './sections';
import { type AddFilter, selectSuggestion } from './selectSuggestion';

const logger = createLogger('search');

/**
 * Partial, because some types have no entry: an author shows a profile picture, a saved search has
 * a row of its own, and a type without an icon gets no picture.
 */
const icons: Readonly<Partial<Record<SearchSuggestionItemType, IconComponent>>> = {
  note: NoteIcon,
  notebook: NotebookIcon,
  notebookFilter: NotebookIcon,
  workspace: SpaceIcon,
  workspaceFilter: SpaceIcon,
  recentSearch: HistoryIcon,
  tag: TagIcon,
  calendar: CalendarIcon,
  contains: AttachmentIcon,
};

/** People go by the name that they have now, and notes without a title by what they hold. */
function useShownLabel({ itemType, objectGuid, title }: SuggestionItem): string {
  const isPerson = itemType === 'author';
  const isNote = itemType === 'note';
  // Hooks can't be called conditionally, so the subscription is set up for each type of item and
  // skipped unless it is a note.
  const { data: note } = useSubscription(
    noteNameQuery,
    { id: objectGuid },
    { skip: !isNote, isOneOfMany: true },
  );
  // Also runs for other types, but its result is returned for notes alone.
  const noteName = useNoteName(objectGuid, note, title);
  const [name, setName] = useState('');
  useEffect(() => {
    if (!isPerson) return;
    // Rows can be given another person before an answer arrives. The cleanup clears this flag, so
    // a late answer for the former id can't overwrite the new name.
    let isWanted = true;
    // Empties the label first, so that the former person's name doesn't stand beside the new
    // picture. If the request fails, the label stays empty.
    setName('');
    otherUsersProfileQuery.execute({ id: objectGuid }).then(
      (profile) => isWanted && setName(profile?.label ?? ''),
      (error) => logger.error('Cannot get profile label: ', error),
    );
    return () => {
      isWanted = false;
    };
  }, [isPerson, objectGuid]);
  if (isNote) return noteName;
  return isPerson ? name : title;
}

interface RowProps {
  item: SuggestionItem;
  highlighted: string;
  showDivider: boolean;
  addFilter: AddFilter;
  navigation: Navigation;
  searchText: string;
  searchSessionID: string;
}
export function SearchSuggestionRow({
  item,
  highlighted,
  showDivider,
  addFilter,
  navigation,
  searchText,
  searchSessionID,
}: RowProps) {
  const showNoteEditor = useShowNoteEditor();
  // A press passes this label on as the title, so a filter for an author carries the loaded name.
  // The row's id still uses the title that came with the suggestion.
  const label = useShownLabel(item);
  const Icon = icons[item.itemType];
  return (
    <SuggestionLine
      id={`${item.itemType}_${item.title}`}
      picture={
        item.itemType === 'author' ? (
          <FilterProfileImage id={item.objectGuid} style={{ width: 24 }} />
        ) : Icon ? (
          <Icon />
        ) : null
      }
      label={label}
      highlighted={highlighted}
      showDivider={showDivider}
      onPress={() =>
        selectSuggestion({ ...item, title: label }, showNoteEditor, navigation, addFilter, {
          searchSessionID,
          searchText,
        })
      }
    />
  );
}

export interface SavedSearch {
  id: string;
  label: string;
  query: string;
}
interface SavedRowProps {
  item: SuggestionItem;
  highlighted: string;
  showDivider: boolean;
  performSavedSearch(search: SavedSearch): void;
}
export function SavedSearchSuggestionRow({
  item,
  highlighted,
  showDivider,
  performSavedSearch,
}: SavedRowProps) {
  const { data } = useSubscription(savedSearchQuery, { id: item.objectGuid });
  // Until the search has loaded there is no query to run, and the check inside makes a null result
  // do nothing.
  const [perform] = useKeptPress(data !== undefined, () => {
    if (data) performSavedSearch({ id: item.objectGuid, ...data });
  });
  return (
    <SuggestionLine
      picture={<SearchIcon />}
      label={item.title}
      highlighted={highlighted}
      showDivider={showDivider}
      onPress={perform}
    />
  );
}
