/*
 * Keeps the panel mounted all the time and the button only while the menu is closed. The button
 * therefore starts afresh, with its width unmeasured, after each closing, whereas the layout state
 * in the provider around the panel survives.
 */
import { useContext } from 'react';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { ButtonKeyboardHider } from '../ButtonKeyboardHider';
import { BaseButton } from './BaseButton';
import { DefaultButtonProvider } from './DefaultButtonContext';
import { OnboardingSliders } from './OnboardingSliders';
import { Panel } from './Panel';

/** One button for everything: its panel slides in while it is away. */
export function DefaultButton() {
  const { isNewNoteButtonMenuOpen } = useContext(MainStackContext);
  return (
    <>
      <DefaultButtonProvider>
        <Panel />
      </DefaultButtonProvider>
      {!isNewNoteButtonMenuOpen && (
        <ButtonKeyboardHider bottomOffset={-2}>
          <OnboardingSliders>
            <BaseButton />
          </OnboardingSliders>
        </ButtonKeyboardHider>
      )}
    </>
  );
}
