import { defineFeature } from '../../app/shell/defineFeature';
import type { PageCameraResultType, WrittenCard } from '../../app/shell/pageCamera';

export interface BusinessCardParams {
  /** Of the card as it was cut out, and of what the camera saw. */
  imageUrl: string;
  orinalUrl?: string;
  /** Of the card before somebody turned it. The service reads this one, since each turn makes the picture worse. */
  unturnedUrl?: string;
  imageMime: string;
  /** The picture shows a card, so the service may read it. */
  shouldDoImageScan: boolean;
  /** The card has become a note, and nobody wants to take another picture. */
  onDone(): void;
  /** Back to the camera. The card is done with, unless it has become another kind of page. */
  onReturnToCamera(reason: 'Saved' | 'Deleted' | 'ChangedType'): void;
  onChangeCurrentImageContentType(type: PageCameraResultType, done: () => void): void;
  /** Called with each change. From the first on this screen makes the note, even if something else closes it. */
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
