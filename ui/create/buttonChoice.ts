import { useContext } from 'react';
import { AppConfigContext } from '../app/shell/AppConfig';
import { CadenzoContext, featuresEnabled, useCreationButtonSelectionPreference } from '../data';

/** Stored as the user's choice, so the numbers stay. */
export const CreationButton = {
  Default: 0,
  SplitNote: 1,
  Crescent: 2,
  Pancake: 3,
  BottomsUp: 4,
  Orbs: 5,
  AndroidFab: 6,
} as const;
export type CreationButton = (typeof CreationButton)[keyof typeof CreationButton];

/** The button of somebody who has chosen none. */
export function useGetDefaultButton(): CreationButton {
  const { create_button_default_v10_6: experiment } = useContext(CadenzoContext).cadenzoProps;
  const { testEnvironment } = useContext(AppConfigContext);
  const isNew =
    featuresEnabled.tasks &&
    featuresEnabled.creationButtonCustomization &&
    !testEnvironment &&
    (experiment as { show_new_default_button?: boolean } | undefined)?.show_new_default_button;
  return isNew ? CreationButton.Default : CreationButton.SplitNote;
}

/** A stored choice that this app doesn't know is the split button. */
const buttonFor = (choice: number): CreationButton =>
  (Object.values(CreationButton) as number[]).includes(choice)
    ? (choice as CreationButton)
    : CreationButton.SplitNote;

export function useCreationButton(): CreationButton {
  const [chosen] = useCreationButtonSelectionPreference();
  const usual = useGetDefaultButton();
  return buttonFor(chosen ?? usual);
}
