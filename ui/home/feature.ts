import { defineFeature } from '../app/shell/defineFeature';
import { HomeStateProvider } from './HomeContext';

declare module '../base/navigation' {
  interface Routes {
    Home: Record<never, never>;
  }
}

export default defineFeature({
  layers: { HomeProvider: HomeStateProvider },
  routes: {
    Home: {
      level: 'main',
      path: 'home',
      getScreen: () => import('./HomeScreen').then((file) => file.HomeScreen),
    },
  },
});
