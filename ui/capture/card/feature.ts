import { defineFeature } from '../../app/shell/defineFeature';
import type { PageCameraResultType, WrittenCard } from '../../app/shell/pageCamera';

export interface BusinessCardParams {
  /** The address of the card that was cut out, and of the camera's whole picture. */
  imageUrl: string;
  orinalUrl?: string;
  /** The picture before the user has turned it. The service reads this one, since each turn makes the picture worse. */
  unturnedUrl?: string;
  imageMime: string;
  /** The picture shows a card, so the service may read it. */
  shouldDoImageScan: boolean;
  /** Called when the card has become a note and the user doesn't want to take another picture. */
  onDone(): void;
  /** Called when the user goes back to the camera. The card isn't among the pages any more, unless it got another type. */
  onReturnToCamera(reason: 'Saved' | 'Deleted' | 'ChangedType'): void;
  onChangeCurrentImageContentType(type: PageCameraResultType, done: () => void): void;
  /** Called with each change. After the first change, this screen creates the note, even if something else closes it. */
  onWrite(card: WrittenCard): void;
}
declare module '../../base/navigation' {
  interface Routes {
    BusinessCardScreenStack: BusinessCardParams;
  }
}

export default defineFeature({
  routes: {
    BusinessCardScreenStack: {
      level: 'card',
      sample: {
        imageUrl: '/icon-192.png',
        imageMime: 'image/png',
        shouldDoImageScan: false,
        onDone() {},
        onReturnToCamera() {},
        onChangeCurrentImageContentType() {},
        onWrite() {},
      },
      getScreen: () => import('./BusinessCardScreen').then((file) => file.BusinessCardScreen),
    },
  },
});
