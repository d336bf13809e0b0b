import type { CommonEditorResource, GallerySelection } from '../../../pages/editor/protocol';
import { defineFeature } from '../../app/shell/defineFeature';

export interface GalleryItem {
  resource: CommonEditorResource;
  naturalWidth: number;
  naturalHeight: number;
}
declare module '../../base/navigation' {
  interface Routes {
    ImageGalleryStack: {
      items: readonly GalleryItem[];
      noteId?: string;
      startIndex?: number;
      /** Selects an image in the note. */
      select?: (image: GallerySelection) => Promise<void>;
      /** Deletes what is selected there. Absent where nobody may write. */
      delete?: () => void;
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
