import type { Sheet } from '../../../host/types';
import type { NotePlace } from '../../app/shell/AppNavigation';
import { defineFeature } from '../../app/shell/defineFeature';
import type { AnnotatedAttachment } from '../../editor/attachments/fileActions';

declare module '../../base/navigation' {
  interface Routes {
    InkStack: {
      isNewNote: boolean;
      /** The notebook or space that gets a new note. */
      container?: string;
      tags?: NotePlace['tags'];
      /** The note that gets the drawing. One that isn't made yet is made for it. */
      noteId?: string | (() => Promise<string>);
      /** Gives the new attachment its place in the text. Until it has that, it is kept as this addition. */
      insertResource?: (resourceID: string, addition: string) => Promise<void>;
      /** One that the note has, to be drawn on. */
      drawing?: AnnotatedAttachment & { sheet: Sheet };
    };
  }
}

export default defineFeature({
  routes: {
    InkStack: {
      level: 'over',
      sample: { isNewNote: true },
      getScreen: () => import('./InkScreen').then((file) => file.InkScreen),
    },
  },
});
