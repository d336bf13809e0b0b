import { defineFeature } from '../../app/shell/defineFeature';

declare module '../../base/navigation' {
  interface Routes {
    PDFViewerStack: {
      /** Of the file on this device, or where it will be. */
      path: string;
      /** The download that may still go on. */
      arrival?: { url: string; end: Promise<void> };
      filename: string;
      share?: () => void;
    };
  }
}

export default defineFeature({
  routes: {
    PDFViewerStack: {
      level: 'card',
      sample: { path: 'cache/plan.pdf', filename: 'plan.pdf' },
      getScreen: () => import('./PDFViewerScreen').then((file) => file.PDFViewerScreen),
    },
  },
});
