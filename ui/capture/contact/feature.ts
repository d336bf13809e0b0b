import type { PickedImage } from '../../../host/types';
import type { Contact, PageNotifications } from '../../../pages/editor/protocol';
import { defineFeature } from '../../app/shell/defineFeature';

export interface ContactEditorParams {
  noteId?: string;
  /** What the note asks for: without a contact, a new one. */
  info: PageNotifications['showContactDialog'];
  /** The first call counts, since the screen calls it once more when it closes. `photo` is only set if it is a new one. */
  onSubmit(contact: Contact, photo?: PickedImage): void;
  onCancel(): void;
  /** Called with each change, since a link may close the note before this screen. */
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
