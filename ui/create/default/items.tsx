import type { ComponentType } from 'react';
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import { I18NTable, type TextKey, translate } from '../../i18n';
import { useTheme } from '../../kit';
import { actionIcons } from '../actionIcons';
import { useCreateButtonActions } from '../actions';
import { ActionItemCircle } from './ActionItemCircle';
import { ActionItemPill } from './ActionItemPill';

interface Item {
  label: TextKey<'MainNavigation'>;
  accessibilityLabel: TextKey<'MainNavigation'>;
  colour?: 'green' | 'purple';
}
const items = {
  NewNote: { label: 'note', accessibilityLabel: 'newNoteMenuItemTitle_NewBlankNote', colour: 'green' },
  Task: { label: 'task', accessibilityLabel: 'newNoteMenuItemTitle_NewTask', colour: 'purple' },
  TaskNote: { label: 'taskNote', accessibilityLabel: 'newNoteMenuItemTitle_NewTaskNote' },
  Camera: { label: 'camera', accessibilityLabel: 'newNoteMenuItemTitle_NewCameraNote' },
  Scan: { label: 'scan', accessibilityLabel: 'newNoteMenuItemTitle_NewScannedNote' },
  Audio: { label: 'newAudioNoteTitle', accessibilityLabel: 'newNoteMenuItemTitle_NewAudioNote' },
  // Opens with a time to choose, as a reminder does.
  Calendar: { label: 'calendar', accessibilityLabel: 'newNoteMenuItemTitle_NewReminderNote' },
  Template: { label: 'template', accessibilityLabel: 'newNoteMenuItemTitle_Template' },
  Sketch: { label: 'sketch', accessibilityLabel: 'newNoteMenuItemTitle_NewInkNote' },
  Attachment: { label: 'attach', accessibilityLabel: 'newNoteMenuItemTitle_NewNoteWithAttachment' },
} satisfies Record<string, Item>;
type Name = keyof typeof items;

function useItem(name: Name) {
  const action = ButtonAction[name];
  const { label, accessibilityLabel }: Item = items[name];
  const { getActionInefficient } = useCreateButtonActions(NoteEventCreationButtonLabels.Default);
  return {
    icon: actionIcons[action],
    label: translate(I18NTable.MainNavigation, label),
    accessibilityLabel: translate(I18NTable.MainNavigation, accessibilityLabel),
    onPress: getActionInefficient(action),
  };
}

function Circle({ name }: { name: Name }) {
  const { greenIconColor: green, purpleIconColor: purple } = useTheme().creationButtons;
  const { colour }: Item = items[name];
  const color = colour && { green, purple }[colour];
  return <ActionItemCircle {...useItem(name)} borderColor={color} iconColor={color} />;
}
function Pill({ name }: { name: Name }) {
  const { greenButtonColor: green, purpleButtonColor: purple } = useTheme().creationButtons.defaultButton;
  const { colour }: Item = items[name];
  return <ActionItemPill {...useItem(name)} backgroundColor={colour && { green, purple }[colour]} />;
}

type ItemMap = Partial<Record<ButtonAction, ComponentType>>;
const mapOf = (Drawn: ComponentType<{ name: Name }>): ItemMap =>
  Object.fromEntries(
    (Object.keys(items) as Name[]).map((name) => [ButtonAction[name], () => <Drawn name={name} />]),
  );
/** What can be created, each as an item of the panel that is complete in itself. */
export const buttonItemsCircle = mapOf(Circle);
export const buttonItemsPill = mapOf(Pill);
