/*
 * Builds two maps from an action to a component that needs no props, one for circles and one for
 * pills. Each component gets its content from useItem and exchanges the colour's name for a colour
 * of the theme.
 */
import type { ComponentType } from 'react';
import { ButtonAction, NoteEventCreationButtonLabels } from '../../data';
import { useTheme } from '../../kit';
import { type ItemName, items, useItem } from '../items';
import { ActionItemCircle } from './ActionItemCircle';
import { ActionItemPill } from './ActionItemPill';

interface ItemProps {
  action: ButtonAction;
  /** Tells which button it was begun from. */
  from?: NoteEventCreationButtonLabels;
}
export function Circle({ action, from = NoteEventCreationButtonLabels.Default }: ItemProps) {
  const { greenIconColor: green, purpleIconColor: purple } = useTheme().creationButtons;
  const { colour, ...item } = useItem(action, from);
  // An item without a colour passes undefined on.
  const color = colour && { green, purple }[colour];
  return <ActionItemCircle {...item} borderColor={color} iconColor={color} />;
}
function Pill({ action }: ItemProps) {
  const { greenButtonColor: green, purpleButtonColor: purple } = useTheme().creationButtons.defaultButton;
  const { colour, ...item } = useItem(action, NoteEventCreationButtonLabels.Default);
  return <ActionItemPill {...item} backgroundColor={colour && { green, purple }[colour]} />;
}

/**
 * Partial, so a lookup can give undefined; the panel uses that to drop actions without an item.
 */
type ItemMap = Partial<Record<ButtonAction, ComponentType>>;
/**
 * Runs once, when the module loads. Components made during rendering would be new types each time,
 * and React would remount the items.
 */
const mapOf = (Drawn: ComponentType<ItemProps>): ItemMap =>
  Object.fromEntries(
    (Object.keys(items) as ItemName[]).map((name) => {
      const action = ButtonAction[name];
      return [action, () => <Drawn action={action} />];
    }),
  );
/** What can be created, each as an item of the panel that is complete in itself. */
export const buttonItemsCircle = mapOf(Circle);
export const buttonItemsPill = mapOf(Pill);
