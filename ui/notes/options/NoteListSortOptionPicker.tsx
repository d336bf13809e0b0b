/*
 * Lists the sort options for one kind of note list and stores the choice as two preferences, the
 * option and its direction. The choices and the keys come from noteSortings, by the type of the
 * list. A press on another option stores it with the direction that it begins with, and a press on
 * the selected one flips the direction. The stored values come back through useStored and place
 * the mark and its arrow.
 */
import { LayoutAnimation } from 'react-native';
import { NoteListSortOption, noteOrderOf, recordClientEvent, type UserPreferences } from '../../data';
import {
  ActionSheetSublist,
  ActionSheetSublistRow,
  AscendingIcon,
  CheckIcon,
  DescendingIcon,
} from '../../kit';
import { NoteListSortOptionType, noteSortings, titleOfNoteSort } from './noteSorting';
import { useStored, useStoredEvent } from './useStored';

/**
 * Holds for the next layout change only, so the listener calls it anew for each change of a
 * preference.
 */
const animateChoices = () =>
  LayoutAnimation.configureNext({
    duration: 200,
    create: { type: 'easeInEaseOut', property: 'scaleXY' },
    update: { type: 'easeInEaseOut' },
    delete: { type: 'easeInEaseOut', property: 'opacity' },
  });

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
  // Relevance in search results has no direction: it is marked with a check instead of an arrow,
  // and a second press doesn't turn the order.
  const isByRelevance =
    sortOptionType === NoteListSortOptionType.SearchResults && selected === NoteListSortOption.Relevance;

  const choose = (option: number) => {
    const order = noteOrderOf(option);
    if (option !== selected) {
      // The direction goes in before the option, so the new option is never stored beside a
      // direction left over from the old one.
      userPrefs.setValue(order.beginsAscending, orderKey);
      userPrefs.setValue(option, optionKey);
    } else if (!isByRelevance) userPrefs.setValue(!isAscending, orderKey);
    // Sent for each press in the trash, also for one that only turns the direction.
    if (sortOptionType === NoteListSortOptionType.Trash)
      recordClientEvent({ category: 'trash', action: order.event, label: 'trash>header' });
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
/**
 * One row height for each choice, so the heights below follow when choices are added; four choices
 * at a row height of 50 would need 200.
 */
const heightOf = (type: NoteListSortOptionType) => noteSortings[type].choices.length * rowHeight;
/** How high the area is that a sheet opens for it. */
NoteListSortOptionPicker.rowHeight = rowHeight;
NoteListSortOptionPicker.height = heightOf(NoteListSortOptionType.Default);
NoteListSortOptionPicker.heightTrash = heightOf(NoteListSortOptionType.Trash);
NoteListSortOptionPicker.heightSearch = heightOf(NoteListSortOptionType.SearchResults);
