/*
 * Registers four introduction routes as cards that take the same callback and load their screens
 * on demand.
 */
import { defineFeature } from '../../app/shell/defineFeature';

interface Params {
  /** What the person wanted to do. */
  onDismissCallback(): void;
}
/**
 * Merges the routes into the shared interface, so their names and parameters are type-checked. The
 * names have to match the keys registered below.
 */
declare module '../../base/navigation' {
  interface Routes {
    AudioInterstitialStack: Params;
    CameraInterstitialStack: Params;
    ReminderInterstitialStack: Params;
    SketchInterstitialStack: Params;
  }
}

const card = (name: 'AudioNoteModal' | 'CameraNoteModal' | 'ReminderNoteModal' | 'SketchNoteModal') => ({
  level: 'card' as const,
  sample: { onDismissCallback() {} },
  // The import starts when a screen is first asked for, and all four share one module.
  getScreen: () => import('./modals').then((file) => file[name]),
});
export default defineFeature({
  routes: {
    AudioInterstitialStack: card('AudioNoteModal'),
    CameraInterstitialStack: card('CameraNoteModal'),
    ReminderInterstitialStack: card('ReminderNoteModal'),
    SketchInterstitialStack: card('SketchNoteModal'),
  },
});
