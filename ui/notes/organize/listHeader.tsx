import type { ReactNode } from 'react';
import { View } from 'react-native';
import type { NavigationOptions, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import { defaultHeaderComponents, HeaderTitleAnimated } from '../../kit';

/**
 * The bar of a list that has its name in large letters above its first row. With the way back it stands over the list;
 * else it shares the line of that name, until the name has scrolled away.
 */
export function listHeader(
  { navigation, screenProps }: ScreenPropsAndNavigation,
  { title, buttons }: { title: string; buttons: ReactNode },
): NavigationOptions {
  if (navigation.getParam('isSearchBarFocus', false)) return { header: null };
  const hasBack = navigation.getParam('isBackButtonVisible', false);
  const isScrolled = navigation.getParam('showTopTitle', false);
  const theme = screenProps.halcyonTheme;
  const bar = defaultHeaderComponents(navigation, { theme, showDivider: isScrolled });
  return {
    ...bar,
    headerTitle: (
      <View style={{ flex: 1, flexDirection: 'row' }}>
        <HeaderTitleAnimated title={title} hasLeftButton={hasBack} />
      </View>
    ),
    headerRight: () => buttons,
    ...(!hasBack && {
      headerLeft: null,
      headerStyle: {
        ...bar.headerStyle,
        ...(!isScrolled && { backgroundColor: 'transparent' }),
        position: 'absolute',
        top: 0,
        left: 0,
        right: 0,
      },
      ...(!isScrolled && { headerBackground: null }),
    }),
  };
}
