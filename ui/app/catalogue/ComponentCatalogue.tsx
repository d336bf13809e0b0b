import { lazy, Suspense } from 'react';
import { BuildType, getBuildType } from '../../data';
import { DoneButton, useNavigation } from '../../kit';
import type { Screen } from '../navigation/routes';
import { useBar } from '../shell/useBar';

/** Loaded with its stories when it is first drawn. */
const Catalogue = lazy(() => import('./Catalogue'));

/** For those who build the app; other builds draw nothing and load nothing of it. */
export const ComponentCatalogue: Screen = () => {
  const { dismiss } = useNavigation<'ComponentCatalogue'>();
  useBar({ title: 'Component catalogue', buttons: <DoneButton onPress={() => dismiss()} /> });
  return getBuildType() === BuildType.Internal ? (
    <Suspense>
      <Catalogue />
    </Suspense>
  ) : null;
};
