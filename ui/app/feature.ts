/*
 * Adds the `ActionSheet` route, whose parameters are declared in `Routes` for the type check and
 * whose screen `defineFeature` places transparently over the others.
 */
import type { ActionSheetSection } from '../kit';
import { ActionSheetScreen } from './ActionSheetScreen';
import { defineFeature } from './shell/defineFeature';

declare module '../base/navigation' {
  interface Routes {
    ActionSheet: {
      sections: readonly ActionSheetSection[];
      rowHeight?: number;
      onDismiss?: () => void;
    };
  }
}

export default defineFeature({
  routes: {
    ActionSheet: {
      level: 'over',
      transition: 'transparent',
      sample: { sections: [] },
      getScreen: () => ActionSheetScreen,
    },
  },
});
