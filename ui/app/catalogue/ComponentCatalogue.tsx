import { lazy, Suspense } from 'react';
import { BuildType, getBuildType } from '../../data';
import { DoneButton, defaultHeaderComponents, HeaderButtonsContainer } from '../../kit';
import type { Screen, ScreenPropsAndNavigation } from '../navigation/routes';

/** Loaded with its stories when it is first drawn. */
const Catalogue = lazy(() => import('./Catalogue'));

/** For those who build the app; other builds draw nothing and load nothing of it. */
export const ComponentCatalogue: Screen = () =>
  getBuildType() === BuildType.Internal ? (
    <Suspense>
      <Catalogue />
    </Suspense>
  ) : null;
ComponentCatalogue.navigationOptions = ({ navigation, screenProps }: ScreenPropsAndNavigation) => ({
  ...defaultHeaderComponents(navigation, { title: 'Component catalogue', theme: screenProps.halcyonTheme }),
  headerRight: () => (
    <HeaderButtonsContainer>
      <DoneButton onPress={() => navigation.dismiss()} />
    </HeaderButtonsContainer>
  ),
});
