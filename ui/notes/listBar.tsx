import type { ReactElement } from 'react';
import { View } from 'react-native';
import type { ScreenPropsAndNavigation } from '../app/navigation/routes';
import { defaultHeaderComponents, HeaderTitleAnimated } from '../kit';

/**
 * The bar of a screen that has its name above its first row. Without a way back it lies over the list, whose own name
 * stands in it until that has scrolled away.
 */
export function listBar(
  { navigation, screenProps }: ScreenPropsAndNavigation,
  { title, right }: { title: string; right: ReactElement },
) {
  if (navigation.getParam('isSearchBarFocus', false)) return { header: null };
  const hasBack = navigation.getParam('isBackButtonVisible', false);
  const isScrolled = navigation.getParam('showTopTitle', false);
  const bar = defaultHeaderComponents(navigation, {
    theme: screenProps.halcyonTheme,
    showDivider: isScrolled,
  });
  const over = { position: 'absolute', top: 0, start: 0, end: 0 } as const;
  return {
    ...bar,
    headerTitle: (
      <View style={{ flex: 1, flexDirection: 'row' }}>
        <HeaderTitleAnimated title={title} hasLeftButton={hasBack} />
      </View>
    ),
    headerRight: () => right,
    ...(!hasBack && { headerLeft: null }),
    ...(!isScrolled && { headerBackground: null }),
    headerStyle: {
      ...bar.headerStyle,
      ...(!isScrolled && { backgroundColor: 'transparent' }),
      ...(!hasBack && over),
    },
  };
}
