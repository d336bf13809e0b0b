/*
 * Puts three sources into one context value: overlay state changed through `dispatch`, a goal set
 * with `updateGoal`, and the template and use that people have chosen. The last two come from a
 * late-loaded follower, which reports them through `setSelection` once the first screen is shown.
 * Until then both are `NONE`, so readers must expect the selection to arrive later.
 */
import { type ReactNode, useMemo, useReducer, useState } from 'react';
import { isFirstScreenShown } from '../../base/firstScreen';
import { lateComponent } from '../../base/lateComponent';
import { GoalPickers, TemplatePickers, UserPickers } from './choices';
import {
  initialState,
  type OnboardingAction,
  OnboardingActionTypes,
  type OverlayState,
  PersonalizationOnboardingContext,
} from './personalization';

/**
 * Each known action replaces one field and keeps the others. An unknown action returns the same
 * object, so React sees no change and the context value stays as it is.
 */
function reduceOverlays(state: OverlayState, { type, data }: OnboardingAction): OverlayState {
  switch (type) {
    case OnboardingActionTypes.ToggleInsertOverlay:
      return { ...state, showInsertOverlay: data };
    case OnboardingActionTypes.TogglePanelOverlay:
      return { ...state, showPanelOverlay: data };
    case OnboardingActionTypes.SetWindowOverlay:
      return { ...state, windowOverlay: data };
    default:
      return state;
  }
}

export interface Selection {
  templateType: TemplatePickers;
  userType: UserPickers;
}
const SelectionFollower = lateComponent('SelectionFollower', () =>
  import('./SelectionFollower').then((file) => file.SelectionFollower),
);

/** Holds what people have told about themselves, and what tours dim. The goal is forgotten at the end. */
export function PersonalizationOnboardingProvider({ children }: { children: ReactNode }) {
  const [overlays, dispatch] = useReducer(reduceOverlays, initialState);
  // Starts with a real goal and not with `NONE`, so a reader has one to show even before
  // `updateGoal` is called.
  const [currentGoal, updateGoal] = useState<GoalPickers>(GoalPickers.NOTE_TAKER);
  const [selection, setSelection] = useState<Selection>({
    templateType: TemplatePickers.NONE,
    userType: UserPickers.NONE,
  });
  // React never changes `updateGoal` and `dispatch`, so they can be left out of the dependencies.
  // Without the memo, each render of this provider would render all readers of the context again.
  const value = useMemo(
    () => ({ ...overlays, ...selection, currentGoal, updateGoal, dispatch }),
    [overlays, selection, currentGoal],
  );
  return (
    <PersonalizationOnboardingContext.Provider value={value}>
      {children}
      {isFirstScreenShown.use() && <SelectionFollower onChange={setSelection} />}
    </PersonalizationOnboardingContext.Provider>
  );
}
