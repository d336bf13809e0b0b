/*
 * Declares the camera and its crop screen as routes of the app, both at the level "over". The
 * merged Routes interface types the params that a caller passes and the screen reads, and
 * defineFeature gets a sample of these params and a loader for either route.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import type { CameraCaptureMode } from '../../app/shell/NewNoteNavigation';
import type { CameraCallback, CapturedPage } from '../../app/shell/pageCamera';
import type { CropPosition, CropResult } from './pages/cropping';

declare module '../../base/navigation' {
  interface Routes {
    Camera: { cameraMode: CameraCaptureMode; callback?: CameraCallback };
    CameraCropImageStack: {
      /** The page as it was before it was cropped. */
      pictureResponse: CapturedPage & { width: number; height: number };
      /** Where the frame was left the last time. */
      cropPosition: CropPosition;
      /**
       * Degrees clockwise; it turns the picture on the screen, while cropPosition stays relative
       * to the unturned one.
       */
      rotation: number;
      /**
       * Runs after the cropped file was written, and not when somebody cancels.
       */
      onSaveCrop(result: CropResult): void;
    };
  }
}

export default defineFeature({
  routes: {
    Camera: {
      level: 'over',
      sample: { cameraMode: 'cameraCaptureModePhoto' },
      // The dynamic import keeps the screen's code unloaded until getScreen is called.
      getScreen: () => import('./CameraScreen').then((file) => file.CameraScreen),
    },
    CameraCropImageStack: {
      level: 'over',
      sample: {
        pictureResponse: {
          type: 0,
          url: '/icon-192.png',
          originalUrl: '/icon-192.png',
          mime: 'image/png',
          width: 192,
          height: 192,
          dateTaken: 0,
        },
        cropPosition: { position: 'absolute', top: 0, bottom: 0, left: 0, right: 0 },
        rotation: 0,
        onSaveCrop() {},
      },
      getScreen: () => import('./pages/CameraCropImage').then((file) => file.CameraCropImage),
    },
  },
});
