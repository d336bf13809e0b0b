import type { ReactNode } from 'react';
import type { NavigationOptions, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { CancelButton, defaultHeaderComponents, HeaderButtonsContainer, HeaderTitle } from '../../kit';

/** The bar of a screen on which one thing is chosen or named: left without a change, or with the button at the right. */
export function formHeader(
  { navigation, screenProps }: ScreenPropsAndNavigation,
  { title, button, onCancel }: { title?: string; button: ReactNode; onCancel?: () => void },
): NavigationOptions {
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
