import { useEffect } from 'react';
import type { NavigationOptions, Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import {
  DoneButton,
  defaultHeaderComponents,
  HeaderButtonsContainer,
  HeaderTitle,
  useLatest,
  useNavigation,
} from '../../kit';

/** The bar of a screen that hands back what was chosen there. */
export function selectorNavigationOptions({
  navigation,
  screenProps,
}: ScreenPropsAndNavigation): NavigationOptions {
  const press = () => {
    navigation.pop();
    navigation.getParam<() => void>('onPressDone')?.();
  };
  return {
    ...defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme }),
    headerTitle: <HeaderTitle hasLeftButton title={navigation.getParam<string>('title')} />,
    headerRight: () => (
      <HeaderButtonsContainer>
        <DoneButton disabled={navigation.getParam('isDoneDisabled', false)} onPress={press} />
      </HeaderButtonsContainer>
    ),
  };
}
export type SelectorScreen = Screen;

interface Chosen {
  id: string;
}
/** Done can be pressed when the choice is another one than at the start. */
export function useDoneButton<T extends Chosen>(
  chosen: T | undefined,
  initial: T | undefined,
  onSubmit: (chosen: T | undefined) => void,
): void {
  const { setParams } = useNavigation();
  const latest = useLatest({ chosen, onSubmit, setParams });
  const isDoneDisabled = chosen?.id === initial?.id;
  useEffect(() => {
    latest.current.setParams({
      isDoneDisabled,
      onPressDone: () => latest.current.onSubmit(latest.current.chosen),
    });
  }, [isDoneDisabled, latest]);
}
