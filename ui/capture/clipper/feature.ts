/*
 * Registers the clip screen as a card and types the parameters it is opened with; getScreen
 * imports the screen's module on demand, so registering the route doesn't load it.
 */
import { defineFeature } from '../../app/shell/defineFeature';

export type WebClipResult = 'clipped' | 'error' | 'cancel';

declare module '../../base/navigation' {
  interface Routes {
    SnarferStack: {
      url: string;
      /** Told the outcome once; a step back tells nothing. */
      clipResult(result: WebClipResult, noteID?: string): void;
    };
  }
}

export default defineFeature({
  routes: {
    SnarferStack: {
      level: 'card',
      sample: { url: 'https://slow-travel.example/', clipResult() {} },
      getScreen: () => import('./SnarferScreen').then((file) => file.SnarferScreen),
    },
  },
});
