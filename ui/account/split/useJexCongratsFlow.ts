/*
 * Turns the context's state into a flow that activates while `jexVisible` is set. It opens the
 * congratulations, replaces them by the screen about switching accounts if `isSSO`, and then
 * closes that. Completing it clears `jexVisible`, so that it doesn't activate again.
 */
import { useContext } from 'react';
import type { UseFlow } from '../../onboarding/flows/flow';
import { JexContext } from './JexContext';

/** Follows the first sign-in after an account was separated in two. */
export const useJexCongratsFlow: UseFlow = () => {
  const { jexVisible, isSSO, setJexVisible } = useContext(JexContext);
  return {
    shouldActivate: jexVisible,
    series: ({ navigator: { root } }) => [
      () => root.navigate('JexMigrationCongrats'),
      () => {
        root.pop();
        if (!isSSO) return 'continue';
        root.navigate('JexMigrationSwitchAccountsModal');
      },
      () => {
        // Without SSO the flow has no screen left open, and a pop would remove one that isn't its
        // own.
        if (isSSO) root.pop();
        return 'continue';
      },
    ],
    onComplete: () => setJexVisible(false),
  };
};
