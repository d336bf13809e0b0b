import type { ReactNode } from 'react';
import type { Navigation } from '../../base/navigation';
import type { Theme } from '../theme';
import { CancelButton, HeaderButtonsContainer } from './buttons';
import { defaultHeaderComponents, type HeaderOptions, HeaderTitle } from './header';

/** The bar of a screen on which one thing is chosen or named: left without a change, or with the button at the right. */
export function formHeader(
  { navigation, screenProps }: { navigation: Navigation; screenProps: { halcyonTheme: Theme } },
  { title, button, onCancel }: { title?: string; button: ReactNode; onCancel?: () => void },
): HeaderOptions {
  return {
    ...defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme }),
    headerTitle: <HeaderTitle hasLeftButton title={title} />,
    headerLeft: () => (
      <HeaderButtonsContainer>
        <CancelButton onPress={onCancel ?? (() => navigation.pop())} />
      </HeaderButtonsContainer>
    ),
    headerRight: () => <HeaderButtonsContainer>{button}</HeaderButtonsContainer>,
  };
}
