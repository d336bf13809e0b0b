import type { NotePlace } from '../../app/shell/AppNavigation';
import { defineFeature } from '../../app/shell/defineFeature';

/** Without a note, the reminder is for one that is about to be created in the container. */
export interface ReminderParams extends Partial<NotePlace> {
  noteId?: string;
  isBackButtonVisible?: boolean;
  reminderDate?: Date;
  reminderOrder?: number | null;
  reminderDoneTime?: number | null;
  createdFromWidget?: boolean;
  /** For the bar, set by the screen itself. */
  onPressSave?: () => void;
}
declare module '../../base/navigation' {
  interface Routes {
    ReminderStack: ReminderParams;
  }
}

export default defineFeature({
  routes: {
    ReminderStack: {
      level: 'card',
      getScreen: () => import('./ReminderScreen').then((file) => file.ReminderScreen),
    },
  },
});
