import { LayoutAnimation } from 'react-native';
import { createLogger } from '../../../core/logger';
import { NoteListSortOption, recordClientEvent, type UserPreferences } from '../../data';
import {
  ActionSheetSublist,
  ActionSheetSublistRow,
  AscendingIcon,
  CheckIcon,
  DescendingIcon,
} from '../../kit';
import {
  isOrderAscendingForKey,
  NoteListSortOptionType,
  noteSortEventActions,
  noteSortings,
  titleOfNoteSort,
} from './noteSorting';
import { useStored, useStoredEvent } from './useStored';

const logger = createLogger('ui');

const animateChoices = () =>
  LayoutAnimation.configureNext({
    duration: 200,
    create: { type: 'easeInEaseOut', property: 'scaleXY' },
    update: { type: 'easeInEaseOut' },
    delete: { type: 'easeInEaseOut', property: 'opacity' },
  });

function recordTrashSort(option: number): void {
  const action = noteSortEventActions[option];
  if (action) recordClientEvent({ category: 'trash', action, label: 'trash>header' });
  else logger.warn(`${option} is not an expected action for this GA event`);
}

interface Props {
  userPrefs: UserPreferences;
  sortOptionType: NoteListSortOptionType;
}
/** By what a list of notes is sorted; a second press on the chosen row turns the order round. */
export function NoteListSortOptionPicker({ userPrefs, sortOptionType }: Props) {
  const { choices, optionKey, orderKey } = noteSortings[sortOptionType];
  const selected = useStored({ userPrefs, key: optionKey }, () => userPrefs.numberFor(optionKey));
  const isAscending = useStored({ userPrefs, key: orderKey }, () => userPrefs.booleanFor(orderKey));
  useStoredEvent(userPrefs, [optionKey, orderKey], animateChoices);
  const isByRelevance =
    sortOptionType === NoteListSortOptionType.SearchResults && selected === NoteListSortOption.Relevance;

  const choose = (option: number) => {
    if (option !== selected) {
      userPrefs.setValue(isOrderAscendingForKey(choices, option), orderKey);
      userPrefs.setValue(option, optionKey);
    } else if (!isByRelevance) userPrefs.setValue(!isAscending, orderKey);
    if (sortOptionType === NoteListSortOptionType.Trash) recordTrashSort(option);
  };
  return (
    <ActionSheetSublist
      items={choices}
      titleForRow={(_, option) => titleOfNoteSort(option)}
      selectedOptions={[selected]}
      selectedRowIcon={isByRelevance ? CheckIcon : isAscending ? AscendingIcon : DescendingIcon}
      onPressRow={(_, option) => choose(option)}
    />
  );
}
const rowHeight = ActionSheetSublistRow.defaultHeight;
/** How high the area is that a sheet opens for it. */
NoteListSortOptionPicker.rowHeight = rowHeight;
NoteListSortOptionPicker.height = 3 * rowHeight;
NoteListSortOptionPicker.heightTrash = 4 * rowHeight;
NoteListSortOptionPicker.heightSearch = 4 * rowHeight;
