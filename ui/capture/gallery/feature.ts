import type { CommonEditorResource, GalleryItem, GallerySelection } from '../../../pages/editor/protocol';
import { defineFeature } from '../../app/shell/defineFeature';
import type { AnnotatedAttachment } from '../../editor/attachments/fileActions';
import type { NoteEditorResourceManager } from '../../editor/attachments/NoteEditorResourceManager';

type Update = AnnotatedAttachment['updateResource'];

declare module '../../base/navigation' {
  interface Routes {
    ImageGalleryStack: {
      items: readonly GalleryItem[];
      noteId?: string;
      startIndex?: number;
      /** Selects an image in the note; false when it isn't there any more. */
      select?: (image: GallerySelection) => Promise<boolean>;
      /** Deletes the selected image. Missing if the note is read-only. */
      delete?: () => void;
      /** Puts an annotated image in the place of the old one, in the note. */
      update?: Update;
      /** Opens an image to be drawn on; `update` is called with the result. */
      annotate?: (image: CommonEditorResource, id: string, update: Update) => Promise<void>;
      resourceManager?: NoteEditorResourceManager | undefined;
      onClose?: () => void;
    };
  }
}

export default defineFeature({
  routes: {
    ImageGalleryStack: {
      level: 'over',
      sample: { items: [] },
      getScreen: () => import('./ImageGalleryScreen').then((file) => file.ImageGalleryScreen),
    },
  },
});
