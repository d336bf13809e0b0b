import { defineFeature } from '../app/shell/defineFeature';
import type { EditedTask } from './editor/draft';

declare module '../base/navigation' {
  interface Routes {
    TaskFleBeta: Record<never, never>;
    TasksKingdom: Record<never, never>;
    TaskEditor: {
      /** The task to change; a new one without it. */
      task?: EditedTask;
      /** Where a new task goes, instead of the note for such tasks. */
      note?: { id: string; label: string };
    };
  }
}

export default defineFeature({
  routes: {
    TaskFleBeta: {
      level: 'over',
      transition: 'transparent',
      getScreen: () => import('./tours/TaskFleBeta').then((file) => file.TaskFleBetaScreen),
    },
    TasksKingdom: {
      level: 'main',
      path: 'taksKingdom',
      getScreen: () => import('./area/TasksKingdom').then((file) => file.TasksKingdom),
    },
    TaskEditor: {
      level: 'over',
      transition: 'transparent',
      getScreen: () => import('./editor/TaskEditor').then((file) => file.TaskEditor),
    },
  },
});
