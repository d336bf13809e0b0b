/*
 * Registers the three sharing screens and adds their parameters to the app's route types, so that
 * navigating to them is type-checked. Each `getScreen` imports its module when it is called, which
 * keeps the screens from being loaded along with this definition.
 */
import { defineFeature } from '../app/shell/defineFeature';
import type { ShareItemType } from '../data';
import type { Draft } from './invite/draft';

interface Shared {
  id?: string;
  /**
   * The invitation screen takes a missing type for a note.
   */
  shareItemType?: ShareItemType;
  /** Called once an invitation or a link has been sent. */
  onAfterSuccessfulShare?: () => void;
}
declare module '../base/navigation' {
  interface Routes {
    ShareStack: Shared & { label?: string; isBackButtonVisible?: boolean };
    /** `draft` is an invitation that couldn't be sent. */
    InviteSomeoneStack: Shared & { draft?: Draft };
    EmailANoteCopyStack: { id: string; label?: string };
  }
}

export default defineFeature({
  routes: {
    ShareStack: {
      level: 'card',
      transition: 'none',
      getScreen: () => import('./share/ShareScreen').then((file) => file.Share),
    },
    InviteSomeoneStack: {
      level: 'card',
      getScreen: () => import('./invite/InviteSomeone').then((file) => file.InviteSomeone),
    },
    EmailANoteCopyStack: {
      level: 'card',
      sample: { id: 'none' },
      getScreen: () => import('./invite/EmailACopy').then((file) => file.EmailACopy),
    },
  },
});
