import type { ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { defaultHeaderComponents, type HeaderOptions, HeaderTitle, isAndroid, space } from '../../kit';

/** The bar of a settings screen: the way back and the area's name. */
export const settingsHeader =
  (title: string) =>
  ({ navigation, screenProps }: ScreenPropsAndNavigation): HeaderOptions => ({
    ...defaultHeaderComponents(navigation, { theme: screenProps.halcyonTheme }),
    // It begins where the names of the rows do.
    headerTitle: (
      <HeaderTitle
        title={title}
        hasLeftButton
        containerStyle={isAndroid() && { marginStart: 0, marginEnd: space.sm }}
      />
    ),
  });
