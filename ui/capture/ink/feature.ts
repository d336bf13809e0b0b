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
      /** The note for the drawing, or a function that creates it first. */
      noteId?: string | (() => Promise<string>);
      /** Inserts the new attachment into the text. Until then, it is kept as this addition. */
      insertResource?: (resourceID: string, addition: string) => Promise<void>;
      /** An attachment of the note that is to be edited. */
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
