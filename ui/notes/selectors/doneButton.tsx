import { type BarOptions, useBar } from '../../app/shell/useBar';
import { DoneButton, useNavigation } from '../../kit';

interface DoneBar extends Pick<BarOptions, 'leading'> {
  isDoneDisabled: boolean;
  onDone(): void;
}
/** The bar of a screen that hands back what was chosen there. */
export function useDoneBar({ leading, isDoneDisabled, onDone }: DoneBar): void {
  const navigation = useNavigation<'SelectLocation'>();
  const finish = () => {
    navigation.pop();
    onDone();
  };
  useBar({
    title: navigation.getParam('title'),
    leading,
    buttons: <DoneButton disabled={isDoneDisabled} onPress={finish} />,
    isList: true,
  });
}

interface Chosen {
  id: string;
}
/** Done can be pressed when the choice is another one than at the start. */
export const useDoneButton = <T extends Chosen>(
  chosen: T | undefined,
  initial: T | undefined,
  onSubmit: (chosen: T | undefined) => void,
): void => useDoneBar({ isDoneDisabled: chosen?.id === initial?.id, onDone: () => onSubmit(chosen) });
