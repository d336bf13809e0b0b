import type { PickedImage } from '../../../host/types';
import type { Contact, PageNotifications } from '../../../pages/editor/protocol';
import { defineFeature } from '../../app/shell/defineFeature';

export interface ContactEditorParams {
  noteId?: string;
  /** What the note asks for: without a contact, a new one. */
  info: PageNotifications['showContactDialog'];
  /** The screen answers once more as it goes, so the first answer counts. The photo is one that was chosen now. */
  onSubmit(contact: Contact, photo?: PickedImage): void;
  onCancel(): void;
  /** Hears of each change, since a link may take the note away before the screen has closed. */
  onEdit(contact: Contact, photo?: PickedImage): void;
}
declare module '../../base/navigation' {
  interface Routes {
    ContactEditorScreenStack: ContactEditorParams;
    ContactPhotoStack: { photo: PickedImage; onChange(photo: PickedImage): void };
  }
}

export default defineFeature({
  routes: {
    ContactEditorScreenStack: {
      level: 'card',
      sample: { info: { correlationId: 'sample' }, onSubmit() {}, onCancel() {}, onEdit() {} },
      getScreen: () => import('./ContactEditorScreen').then((file) => file.ContactEditorScreen),
    },
    ContactPhotoStack: {
      level: 'over',
      sample: {
        photo: { path: '/icon-192.png', mime: 'image/png', filename: 'a.png', width: 192, height: 192 },
        onChange() {},
      },
      getScreen: () => import('./ContactPhotoScreen').then((file) => file.ContactPhotoScreen),
    },
  },
});
