/*
 * Turns a title into a function that builds header options; its headerTitle comes after the spread
 * so that it wins over a default one.
 */
import type { ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { defaultHeaderComponents, HeaderTitle } from '../../kit';

export const debugHeader =
  (title: string) =>
  ({ navigation, screenProps }: ScreenPropsAndNavigation) => ({
    ...defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme }),
    headerTitle: <HeaderTitle title={title} hasLeftButton />,
  });
