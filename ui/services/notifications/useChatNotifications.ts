/*
 * Shows a device notification for chat threads with unread messages and hands back how many there
 * are. Two low priority subscriptions bring the recent threads and the blocked profiles. Once both
 * are there, an effect looks up who wrote the newest message of each unread thread, drops those of
 * blocked people and compares the rest with the record kept under `pendingKey` in the user's
 * preferences. The comparison decides what is shown or removed, and then the record is replaced.
 */
import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { NotificationType } from '../../../host/types';
import { useNavigator } from '../../app/navigation/controller';
import { getNavigationData, paramsOf } from '../../app/shell/appTree';
import {
  Priority,
  threadReadStatusList,
  UserPreferenceKeys,
  type UserPreferences,
  useDelay,
  useSubscription,
  useUserPreferences,
  useWorkchatEnabled,
} from '../../data';
import { I18NTable, translate } from '../../i18n';
import { host } from '../../kit';
import { blockedProfilesQuery, messageCreatorQuery } from '../../sharing/chat/documents';
import { blockedIDs, isOnlyNotFoundErrors, isUnread } from '../../sharing/chat/threads';
import { PATIENCE_MS, useLastTwoDays } from './DueRemindersProvider';

const logger = createLogger('ui');
const { PendingWorkChatNotifications: pendingKey } = UserPreferenceKeys;

/** Of each unread thread, the newest message of which the user has been told. */
type Told = Readonly<Record<string, { threadID: string; maxMessageID: string }>>;
const toldOf = (userPrefs: UserPreferences) => (userPrefs.valueFor(pendingKey) ?? {}) as Told;

/**
 * The same arguments serve to show and to remove, so a removal names just what was shown. `as
 * const` keeps the list a tuple, which can be spread into the parameters of the host's calls.
 */
const notificationOf = (threadID: string) =>
  [
    threadID,
    threadID,
    translate(I18NTable.WorkChat, 'unreadMessagesNotificationTitle'),
    NotificationType.Thread,
    0,
  ] as const;

/**
 * Turns a failure into null, so that one unreadable message doesn't reject the `Promise.all` over
 * the threads.
 */
async function creatorOf(messageID: string): Promise<string | null> {
  try {
    return (await messageCreatorQuery.execute({ messageID })).creator;
  } catch (error) {
    if (!isOnlyNotFoundErrors(error)) logger.error('Could not read a new message:', error);
    return null;
  }
}

/** Tells of new messages in the chats of today and yesterday, once each. Returns how many have unread ones. */
export function useChatNotifications(): number {
  const userPrefs = useUserPreferences();
  const navigator = useNavigator();
  const isIdle = !useDelay(PATIENCE_MS);
  const isOff = !useWorkchatEnabled() || isIdle;
  const options = { priority: Priority.LOW, skip: isOff };
  const { data: threads } = useSubscription(threadReadStatusList, useLastTwoDays(), options);
  const { data: profiles } = useSubscription(blockedProfilesQuery, undefined, options);
  const [count, setCount] = useState(0);

  useEffect(() => {
    if (isOff || !threads || !profiles) return;
    let isWanted = true;
    const blocked = blockedIDs(profiles);
    const tell = async () => {
      const unread = threads.filter(isUnread);
      // `Promise.all` keeps the order, so `creators[i]` belongs to `unread[i]` in the loop below.
      const creators = await Promise.all(unread.map(({ maxMessageID }) => creatorOf(maxMessageID!)));
      // While the creators were read, newer data may have started another run. From here on
      // nothing is awaited, so an outdated run can't overwrite the record of the newer one.
      if (!isWanted) return;
      const told = toldOf(userPrefs);
      const next: Record<string, Told[string]> = {};
      const shown = paramsOf(getNavigationData(navigator.state).currentRoute).threadID;
      const { localNotifications } = host();
      for (const [i, { id, maxMessageID }] of unread.entries()) {
        const creator = creators[i];
        if (!creator || blocked.has(creator)) continue;
        // Noted even if nothing is shown because the chat is open: leaving that chat must not
        // bring a notification for a message already seen.
        next[id] = { threadID: id, maxMessageID: maxMessageID! };
        // In the open chat the message is seen anyway.
        const isSeen = shown === id && host().appState.current() === 'active';
        // If the record has message 5 for a thread and the newest is 6, the thread is told of
        // again; if it still is 5, nothing happens.
        if (told[id]?.maxMessageID !== maxMessageID && !isSeen)
          localNotifications.displayNotification(...notificationOf(id));
      }
      // Such a thread may have been read or blocked, may be too old by now, or its creator
      // couldn't be read.
      for (const id of Object.keys(told))
        if (!next[id]) localNotifications.removeNotification(...notificationOf(id));
      userPrefs.setValue(next, pendingKey);
      setCount(Object.keys(next).length);
    };
    void tell();
    return () => {
      isWanted = false;
    };
  }, [isOff, threads, profiles, userPrefs, navigator]);

  // The next account on this device isn't told of these chats.
  useEffect(
    () => () => {
      const ids = Object.keys(toldOf(userPrefs));
      logger.info('Removing thread notifications:', ids.length);
      for (const id of ids) host().localNotifications.removeNotification(...notificationOf(id));
    },
    [userPrefs],
  );
  // `count` keeps its last value while the effect does nothing, hence the 0.
  return isOff ? 0 : count;
}
