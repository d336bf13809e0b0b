/*
 * Decides from plain values which date a note's row shows, which actions a swipe offers and how
 * the button of each looks. The actions are single bits, so one number carries a set of them. A
 * look is found by one bit at a time, not by the combined number.
 */
import { NoteListSortOption } from '../data/preferences/sortOrders';
import { I18NTable, type TextKey, translate } from '../i18n';
import { Colors, type IconComponent, OverflowIcon, TrashIcon } from '../kit';

/** Which of its dates a row shows. */
export const NoteListRowDateType = { DateCreated: 0, DateUpdated: 1, DateDeleted: 2 } as const;
export type NoteListRowDateType = (typeof NoteListRowDateType)[keyof typeof NoteListRowDateType];

/** The date that the list is sorted by; in lists sorted otherwise the last change, and in the trash the deletion. */
export function rowDateTypeOf(sortOption: number, isTrash: boolean): NoteListRowDateType {
  switch (sortOption) {
    case NoteListSortOption.DateCreated:
      return NoteListRowDateType.DateCreated;
    case NoteListSortOption.DateUpdated:
      return NoteListRowDateType.DateUpdated;
    case NoteListSortOption.DateDeleted:
      return NoteListRowDateType.DateDeleted;
    default:
      // Only here does the trash matter: a trash sorted by the last change still shows that
      // change, since its case above comes first.
      return isTrash ? NoteListRowDateType.DateDeleted : NoteListRowDateType.DateUpdated;
  }
}

/** What a row offers when it is swiped, as bits. */
export const NoteListSwipeOption = {
  None: 0,
  Overflow: 1,
  MoveToTrash: 2,
  DeleteFromTrash: 4,
  RestoreFromTrash: 8,
  Last: 8,
} as const;

interface Rights {
  canEditLabel: boolean;
  canExpunge: boolean;
}
export function noteListRowSwipeOptions(inTrash: boolean, rights: Rights): number {
  const { None, Overflow, MoveToTrash, DeleteFromTrash } = NoteListSwipeOption;
  // Gives 4 or 0. The overflow menu isn't offered in the trash, and canEditLabel has no say there.
  if (inTrash) return rights.canExpunge ? DeleteFromTrash : None;
  // With the right to edit the label this is 1 | 2 = 3, without it 1.
  return Overflow | (rights.canEditLabel ? MoveToTrash : None);
}

export interface SwipeButtonLook {
  Icon?: IconComponent;
  color?: string;
  accessibilityLabel?: string;
}
const looks: Record<number, [IconComponent, string, TextKey<'Actions'>]> = {
  [NoteListSwipeOption.MoveToTrash]: [TrashIcon, Colors.Tomato, 'moveToTrashAccessibilityLabel'],
  [NoteListSwipeOption.RestoreFromTrash]: [TrashIcon, Colors.Apricot, 'restoreFromTrashAccessibilityLabel'],
  [NoteListSwipeOption.DeleteFromTrash]: [TrashIcon, Colors.Tomato, 'deleteFromTrashAccessibilityLabel'],
  [NoteListSwipeOption.Overflow]: [
    OverflowIcon,
    Colors.Gray65,
    'swipeOptionsOverflowMenuButtonAccessibilityLabel',
  ],
};
export function lookOfSwipeOption(option: number): SwipeButtonLook | undefined {
  const look = looks[option];
  // None and combined values such as 3 have no entry in the table.
  if (!look) return undefined;
  const [Icon, color, key] = look;
  return { Icon, color, accessibilityLabel: translate(I18NTable.Actions, key) };
}
