import { useContext } from 'react';
import { MainStackContext } from '../app/shell/MainStackContext';
import {
  ButtonAction,
  type NoteEventCreationButtonLabels as Label,
  useCreateButtonSelectedActions,
} from '../data';
import { I18NTable, type TextKey, translate } from '../i18n';
import { actionIcons } from './actionIcons';
import { isButtonActionDisabled, isButtonActionHere, useCreateButtonActions } from './actions';

interface Item {
  label: TextKey<'MainNavigation'>;
  accessibilityLabel: TextKey<'MainNavigation'>;
  /** Highlights the two actions that people need most. */
  colour?: 'green' | 'purple';
}
export type ItemName = keyof typeof items;
/** What the buttons call the things that can be created. */
export const items = {
  NewNote: { label: 'note', accessibilityLabel: 'newNoteMenuItemTitle_NewBlankNote', colour: 'green' },
  Task: { label: 'task', accessibilityLabel: 'newNoteMenuItemTitle_NewTask', colour: 'purple' },
  TaskNote: { label: 'taskNote', accessibilityLabel: 'newNoteMenuItemTitle_NewTaskNote' },
  Camera: { label: 'camera', accessibilityLabel: 'newNoteMenuItemTitle_NewCameraNote' },
  Scan: { label: 'scan', accessibilityLabel: 'newNoteMenuItemTitle_NewScannedNote' },
  Audio: { label: 'newAudioNoteTitle', accessibilityLabel: 'newNoteMenuItemTitle_NewAudioNote' },
  // This opens the choice of a time, like a reminder.
  Calendar: { label: 'calendar', accessibilityLabel: 'newNoteMenuItemTitle_NewReminderNote' },
  Template: { label: 'template', accessibilityLabel: 'newNoteMenuItemTitle_Template' },
  Sketch: { label: 'sketch', accessibilityLabel: 'newNoteMenuItemTitle_NewInkNote' },
  Attachment: { label: 'attach', accessibilityLabel: 'newNoteMenuItemTitle_NewNoteWithAttachment' },
} satisfies Record<string, Item>;

const nameOf = new Map(
  (Object.keys(items) as ItemName[]).map((name) => [ButtonAction[name] as ButtonAction, name]),
);

/**
 * Everything that a button needs for an action. The action first closes the button's menu. `from` tells which button was
 * used.
 */
export function useItem(action: ButtonAction, from: Label) {
  const { label, accessibilityLabel, colour }: Item = items[nameOf.get(action)!];
  const { closeCreationButtonMenu } = useContext(MainStackContext);
  const { getActionInefficient } = useCreateButtonActions(from);
  return {
    icon: actionIcons[action as (typeof ButtonAction)[ItemName]],
    label: translate(I18NTable.MainNavigation, label),
    accessibilityLabel: translate(I18NTable.MainNavigation, accessibilityLabel),
    colour,
    onPress() {
      closeCreationButtonMenu();
      getActionInefficient(action)();
    },
  };
}

export const isOffered = (action: ButtonAction): boolean =>
  nameOf.has(action) && isButtonActionHere(action) && !isButtonActionDisabled(action);

/** The actions that the user has chosen, or those of the style. Leaves out everything that can't be created here. */
export function useOfferedActions(usual: readonly ButtonAction[]): readonly ButtonAction[] {
  const [chosen] = useCreateButtonSelectedActions();
  return (chosen.length ? chosen : usual).filter(isOffered);
}
