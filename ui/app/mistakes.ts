/** Mistakes that must not compile. The type check reports each line here that does. */
import { type Navigation, type NavigationOf, useNavigation } from '../base/navigation';
import { defineFeature } from './shell/defineFeature';

const getScreen = () => () => null;

export function useRoutesWithMistakes(
  { push, navigate }: Navigation,
  screen: NavigationOf<'NoteEditor'>,
): void {
  // @ts-expect-error There is no such route.
  push('Mistake');
  // @ts-expect-error The sheet needs something to show.
  push('ActionSheet');
  // @ts-expect-error It takes no such parameter.
  navigate('ActionSheet', { sections: [], noteID: '7' });
  // @ts-expect-error An id is a text.
  navigate('NoteEditor', { noteID: 7 });
  // @ts-expect-error The screen has no such parameter.
  screen.getParam('label');
  // @ts-expect-error Without its name the screen's parameters aren't known.
  useNavigation();
  // @ts-expect-error A screen of the main stack is restored after a restart, which no function is.
  defineFeature({ routes: { ActionSheet: { level: 'main', getScreen } } });
  // @ts-expect-error Its parameters aren't declared.
  defineFeature({ routes: { Mistake: { level: 'over', getScreen } } });
  // @ts-expect-error No layer has this name, so it would have no place.
  defineFeature({ layers: { MistakenProvider: getScreen() } });
}
