import { defineFeature } from '../../../app/shell/defineFeature';
import type { NoteListQuery } from '../../../data';
import type { StackOperations } from './operations';

declare module '../../../base/navigation' {
  interface Routes {
    StackSelectionStack: {
      /** The notebook that goes into a stack. */
      id: string;
    };
    StackCreationStack: {
      /** A new stack is made without it. */
      mode?: StackOperations;
      /** The notebook that goes into the new stack, or the stack that gets another name. */
      containerID: string;
      originalStackName?: string;
      /** Gets the notes of the renamed stack, which has another id than before. */
      onReturn?: (query: NoteListQuery) => void;
    };
  }
}

export default defineFeature({
  routes: {
    StackSelectionStack: {
      level: 'card',
      sample: { id: 'unknown' },
      getScreen: () => import('./StackSelectionView').then((file) => file.StackSelectionView),
    },
    StackCreationStack: {
      level: 'card',
      sample: { containerID: 'unknown' },
      getScreen: () => import('./StackCreation').then((file) => file.StackCreation),
    },
  },
});
