import { defineFeature } from '../../app/shell/defineFeature';
import type { CameraCaptureMode } from '../../app/shell/NewNoteNavigation';
import type { CameraCallback } from './pageCamera';

declare module '../../base/navigation' {
  interface Routes {
    Camera: { cameraMode: CameraCaptureMode; callback?: CameraCallback };
  }
}

export default defineFeature({
  routes: {
    Camera: {
      level: 'over',
      sample: { cameraMode: 'cameraCaptureModePhoto' },
      getScreen: () => import('./CameraScreen').then((file) => file.CameraScreen),
    },
  },
});
