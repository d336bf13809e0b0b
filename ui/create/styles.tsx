/*
 * Maps the styles that a user can choose to components whose code is imported separately through
 * lateComponent. Default and SplitNote have no entry here, so whoever looks up a style must handle
 * a missing one.
 */
import { lateComponent } from '../base/lateComponent';
import { UserPreferenceKeys, usePreference } from '../data';
import { CreationButton } from './buttonChoice';

const FloatingActionButton = lateComponent('FloatingActionButton', () =>
  import('./floating/FloatingActionButton').then((file) => file.FloatingActionButton),
);

/** The styles that only come with the user's choice. */
export const chosenStyles = {
  [CreationButton.Crescent]: lateComponent('CrescentButton', () =>
    import('./crescent/CrescentButton').then((file) => file.CrescentButton),
  ),
  [CreationButton.Pancake]: lateComponent('PancakeButton', () =>
    import('./pancake/PancakeButton').then((file) => file.PancakeButton),
  ),
  [CreationButton.BottomsUp]: lateComponent('BottomsUp', () =>
    import('./bottomsUp/BottomsUp').then((file) => file.BottomsUp),
  ),
  [CreationButton.Orbs]: lateComponent('Orbs', () => import('./orbs/Orbs').then((file) => file.Orbs)),
  // A component and not just a reference, because the hand preference has to be read by a hook
  // during rendering.
  [CreationButton.AndroidFab]: () => (
    <FloatingActionButton
      leftHandMode={usePreference(UserPreferenceKeys.LeftHandMode, Boolean)}
      animationScale={0.6}
    />
  ),
};
