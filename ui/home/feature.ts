/*
 * Declares Home's screens to the app: their parameters as types, and how each is loaded and
 * layered. The types are merged into the shared Routes, while the definition below provides the
 * state of Home as a layer and the screens under the same names.
 */
import { defineFeature } from '../app/shell/defineFeature';
import type { BackgroundChoice } from './background/choice';
import type { PictureAddress } from './background/HomePicture';
import { HomeStateProvider } from './HomeContext';
import type { WidgetRecord } from './widgets';

type Nothing = Record<never, never>;
/**
 * Everything is optional, since the screen can be opened without a choice. The pinned id, its
 * label and the widget's id belong together.
 */
interface CustomizeParams {
  /** A note that was chosen, and the widget that will show it. */
  selectedPinnedId?: string;
  selectedPinnedLabel?: string;
  pinnedWidgetId?: string;
  /** A background that was chosen. */
  background?: BackgroundChoice;
}
/**
 * These are types alone and register nothing. A new screen needs an entry here and one in the
 * definition below.
 */
declare module '../base/navigation' {
  interface Routes {
    Home: { didNavigateToHome?: boolean };
    HomeCustomizeStack: Nothing;
    HomeCustomizeScreen: CustomizeParams;
    ChangeBackgroundScreen: Nothing;
    HomeIntroductionStack: Nothing;
    PreviewHomeStack: { widgets?: readonly WidgetRecord[]; background?: PictureAddress | null };
    PreviewHomeScreen: Nothing;
  }
}

export default defineFeature({
  layers: { HomeProvider: HomeStateProvider },
  routes: {
    Home: {
      level: 'main',
      path: 'home',
      // The import runs when getScreen is called, so this module doesn't load the screen itself.
      getScreen: () => import('./HomeScreen').then((file) => file.HomeScreen),
    },
    HomeCustomizeStack: {
      level: 'card',
      screens: {
        HomeCustomizeScreen: () =>
          import('./customize/HomeCustomizeScreen').then((file) => file.HomeCustomizeScreen),
        ChangeBackgroundScreen: () =>
          import('./background/ChangeBackgroundScreen').then((file) => file.ChangeBackgroundScreen),
      },
    },
    PreviewHomeStack: {
      level: 'card',
      screens: {
        PreviewHomeScreen: () => import('./preview/PreviewHomeScreen').then((file) => file.PreviewHomeScreen),
      },
    },
    HomeIntroductionStack: {
      level: 'card',
      transition: 'none',
      getScreen: () =>
        import('./introduction/HomeIntroductionScreen').then((file) => file.HomeIntroductionScreen),
    },
  },
});
