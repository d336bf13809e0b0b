import { createContext } from 'react';
import type { CollectionListSectionKey } from '../../notes/sidenav/sections';
import { GoalPickers, type TemplatePickers, type UserPickers } from './choices';

/** What tours dim while they point at something. */
export interface OverlayState {
  /** Null counts as false. */
  showInsertOverlay: boolean | null;
  showPanelOverlay: boolean;
  /** The one section of the drawer that stays bright. */
  windowOverlay: CollectionListSectionKey | null;
}
export const initialState: OverlayState = {
  showInsertOverlay: false,
  showPanelOverlay: false,
  windowOverlay: null,
};

export const OnboardingActionTypes = {
  ToggleInsertOverlay: 0,
  TogglePanelOverlay: 1,
  SetWindowOverlay: 2,
} as const;
export type OnboardingAction =
  | { type: typeof OnboardingActionTypes.ToggleInsertOverlay; data: OverlayState['showInsertOverlay'] }
  | { type: typeof OnboardingActionTypes.TogglePanelOverlay; data: OverlayState['showPanelOverlay'] }
  | { type: typeof OnboardingActionTypes.SetWindowOverlay; data: OverlayState['windowOverlay'] };

export interface PersonalizationOnboarding extends OverlayState {
  /** What the first note was for. Absent outside the provider. */
  templateType?: TemplatePickers;
  /** What the app is used for. */
  userType?: UserPickers;
  currentGoal: GoalPickers;
  updateGoal(goal: GoalPickers): void;
  dispatch(action: OnboardingAction): void;
}
/** What new people have chosen, and what tours dim. */
export const PersonalizationOnboardingContext = createContext<PersonalizationOnboarding>({
  ...initialState,
  currentGoal: GoalPickers.NONE,
  updateGoal() {},
  dispatch() {},
});
