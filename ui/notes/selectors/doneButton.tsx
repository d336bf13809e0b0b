import type { NavigationOptions, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { useBarParams } from '../../data';
import {
  DoneButton,
  defaultHeaderComponents,
  HeaderButtonsContainer,
  HeaderTitle,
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

interface Chosen {
  id: string;
}
/** Done can be pressed when the choice is another one than at the start. */
export function useDoneButton<T extends Chosen>(
  chosen: T | undefined,
  initial: T | undefined,
  onSubmit: (chosen: T | undefined) => void,
): void {
  useBarParams(useNavigation(), {
    isDoneDisabled: chosen?.id === initial?.id,
    onPressDone: () => onSubmit(chosen),
  });
}
