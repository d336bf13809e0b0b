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

interface ButtonProperties {
  show_new_default_button?: boolean;
  show_create_button_settings?: boolean;
  experiment_info?: { experiment_name: string; arm_name: string };
}
/** What the service lets the user do with the button. Without the feature, nothing. */
export function useCreationButtonCustomization() {
  const group = useContext(CadenzoContext).cadenzoProps.create_button_default_v10_6;
  const properties = (group ?? {}) as ButtonProperties;
  const { creationButtonCustomization: isHere, tasks } = featuresEnabled;
  return {
    showNewDefaultButton: isHere && tasks && properties.show_new_default_button === true,
    showSettings: isHere && properties.show_create_button_settings === true,
    experimentInfo: (isHere && properties.experiment_info) || null,
  };
}
/** Whether the user may be introduced to the button that can be arranged. */
export function useIsCreationButtonObeEligible(): boolean {
  const { testEnvironment } = useContext(AppConfigContext);
  return useCreationButtonCustomization().showNewDefaultButton && !testEnvironment;
}
/** The button of a user who has chosen none. */
export const useGetDefaultButton = (): CreationButton =>
  useIsCreationButtonObeEligible() ? CreationButton.Default : CreationButton.SplitNote;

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
