/*
 * Shows the chats with a search field above them, and opens or deletes the one the user picks. The
 * subscribed threads pass through shownThreads together with the blocked people, then through
 * matchingThreads together with the typed words and the threads whose messages contain them. In a
 * mounted split view, the route's threadID decides which row is marked, and isUnasked records
 * whether the app or the user opened that chat. Deletion runs from a confirmation through the
 * service to the stored draft and finally the route.
 */
import { useCallback, useContext, useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useShowThread } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { SplitViewContext, useShowFirstItemInSplitViewDetailEffect } from '../../../app/split/SplitView';
import { useLeaveWhen } from '../../../base/back';
import {
  MaybeBoolean,
  recordClientEvent,
  UserPreferenceKeys,
  useFormDrafts,
  usePreference,
  useSubscription,
  useTransitionSafeNavigate,
} from '../../../data';
import { I18NTable, textsOf, translate } from '../../../i18n';
import {
  EmptyStateContent,
  HalcyonText,
  SearchInputBar,
  showAlert,
  space,
  useLatest,
  useNavigation,
  useTheme,
} from '../../../kit';
import { ActiveSwipeProvider, SwipeEndsAtTouch } from '../../../notes/SwipeableRow';
import { TitledList } from '../../../notes/TitledList';
import {
  blockedProfilesQuery,
  deleteThreadMutation,
  isChatComingQuery,
  messageSearchQuery,
  ownProfileQuery,
  type Thread,
  threadListQuery,
  threadOfMessageQuery,
} from '../documents';
import { changeDraft } from '../drafts';
import { blockedIDs, isOnlyNotFoundErrors, matchingThreads, shownThreads } from '../threads';
import { NewChatButton } from './NewChatButton';
import { useThreadRowHeight, WorkChatThreadRow } from './WorkChatThreadRow';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
/**
 * One shared set, so that the memos in useThreads see the same object at each render and don't
 * compute again.
 */
const none: ReadonlySet<string> = new Set();
const SHORT_SEARCH_MS = 1000;

/**
 * Answers undefined both for a message that is gone and for a failed request. It doesn't reject,
 * because a single rejection would make Promise.all in useThreadsWithMessage lose the threads of
 * all the other messages.
 */
async function threadOf(messageID: string): Promise<string | undefined> {
  try {
    return (await threadOfMessageQuery.execute({ messageID })).thread?.id;
  } catch (error) {
    // The search may know messages that have gone since.
    if (!isOnlyNotFoundErrors(error)) logger.error('Failed to search messages', error);
    return undefined;
  }
}
/** The threads in whose messages the words stand; null while they are looked for. */
function useThreadsWithMessage(search: string): ReadonlySet<string> | null {
  const searched = search.trim();
  // Blank input is skipped: three spaces are trimmed to nothing, and no search is sent.
  const { data, error } = useSubscription(messageSearchQuery, { text: searched }, { skip: !searched });
  // The set is stored with the data it was made from. Comparing the two below shows whether it
  // belongs to the current search or to an earlier one.
  const [answer, setAnswer] = useState({ data, found: none });
  // Sends one request for each message found. If two messages lie in thread A and a third is gone,
  // the ids are A, A and undefined, and the set holds just A.
  useEffect(() => {
    // The lookups for an older answer can end after those for a newer one. The cleanup makes the
    // late ones count for nothing.
    let isWanted = true;
    const messages = data?.results?.[0]?.results ?? [];
    void Promise.all(messages.map(({ id }) => threadOf(id))).then((ids) => {
      if (isWanted) setAnswer({ data, found: new Set(ids.filter((id) => id !== undefined)) });
    });
    return () => {
      isWanted = false;
    };
  }, [data]);
  // A search that failed without data counts as finished with no hits. With null instead,
  // useThreads would go on reporting that it is still looking.
  if (!searched || (error && !data)) return none;
  return data && answer.data === data ? answer.found : null;
}

function useThreads(search: string) {
  const { data: threads, error } = useSubscription(threadListQuery);
  const { data: profiles } = useSubscription(blockedProfilesQuery);
  const withMessage = useThreadsWithMessage(search);
  // Until the profiles arrive, nobody counts as blocked, so the list doesn't wait for them.
  const shown = useMemo(
    () => threads && shownThreads(threads, profiles ? blockedIDs(profiles) : none),
    [threads, profiles],
  );
  const matching = useMemo(
    () => shown && matchingThreads(shown, search, withMessage ?? none),
    [shown, search, withMessage],
  );
  // While the user types, the list doesn't empty itself for the moment in which messages are looked for. After that, chats
  // that don't match would look like a result.
  const [late, setLate] = useState<string>();
  // Each change of the text starts the wait again. If "an" is typed at 0 ms and "ann" at 400 ms,
  // the first timer is cleared and "ann" becomes late at 1400 ms, unless the messages have been
  // looked through by then.
  useEffect(() => {
    if (withMessage) return;
    const timer = setTimeout(setLate, SHORT_SEARCH_MS, search);
    return () => clearTimeout(timer);
  }, [withMessage, search]);
  const last = useRef<readonly Thread[]>([]);
  // An empty result replaces the old list only once the search has ended or the text is late. With
  // three chats shown for "ann", typing "annx" keeps those three until one of the two happens. A
  // result with chats in it is taken at once.
  if (matching && (matching.length > 0 || withMessage || late === search)) last.current = matching;
  // A failure is reported only while there are no threads at all; an error after the first answer
  // leaves the list standing.
  return { threads: shown && last.current, isLooking: !withMessage, hasFailed: !!error && !threads };
}

/** Once the chat is switched off in the settings, the notes are shown instead. */
function useLeaveWhenOff(): void {
  const choice = usePreference(UserPreferenceKeys.WorkChatEnabled, Number);
  const navigate = useTransitionSafeNavigate();
  useLeaveWhen(choice === MaybeBoolean.False, () =>
    navigate({ routeName: 'NoteList', params: { isBackButtonVisible: false } }),
  );
}

function useDeleteThread() {
  const navigation = useNavigation<'WorkChatThreadDetail'>();
  // The navigation is read through this when the deletion ends, as the route may have changed by
  // then. It also spares the callback a dependency on navigation, so the memoised rows can keep
  // the same onDelete.
  const latest = useLatest(navigation);
  const drafts = useFormDrafts();
  return useCallback(
    (threadID: string) => {
      const remove = async () => {
        recordClientEvent({
          category: 'workchat',
          action: 'delete-chat',
          label: 'workchat>chat-list-view',
        });
        try {
          // The draft and the route are touched only after the service has answered. If it fails,
          // the catch leaves both as they were.
          await deleteThreadMutation.execute({ thread: threadID });
          if (drafts) changeDraft(drafts, threadID, () => '');
          const { getParam, setParams } = latest.current;
          // The user may have opened another chat meanwhile, and that one has to stay.
          if (getParam('threadID') === threadID) setParams({ threadID: null });
        } catch (error) {
          logger.error('Failed to delete a chat', error);
        }
      };
      showAlert(
        text('deleteThreadConfirmationTitle'),
        text('deleteThreadConfirmationDescription'),
        [
          { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
          {
            text: translate(I18NTable.Alert, 'alertDeleteButtonTitle'),
            style: 'destructive',
            onPress: () => void remove(),
          },
        ],
        { cancelable: false },
      );
    },
    [latest, drafts],
  );
}

const Status = ({ text: words }: { text: string }) => (
  <HalcyonText role="status" look="body" style={[styles.status, { color: useTheme().list.subtitleColor }]}>
    {words}
  </HalcyonText>
);

export const WorkChatThreadList: Screen = () => {
  useLeaveWhenOff();
  const title = translate(I18NTable.Collections, 'chats');
  useBar({ title, hasLargeTitle: true, buttons: <NewChatButton /> });
  const navigation = useNavigation<'WorkChatThreadDetail'>();
  const latest = useLatest(navigation);
  const { isSplitMounted } = useContext(SplitViewContext);
  const { emptyStateAssets } = useTheme();
  const height = useThreadRowHeight();
  const showThread = useShowThread();
  const [search, setSearch] = useState('');
  const { threads, isLooking, hasFailed } = useThreads(search);
  const { data: me } = useSubscription(ownProfileQuery);
  const { data: isComing } = useSubscription(isChatComingQuery);
  // Without a mounted split view no row is marked, even if the route still has a threadID.
  const selected = isSplitMounted ? (navigation.getParam('threadID') ?? null) : null;
  const isSearching = search !== '';
  const deleteThread = useDeleteThread();
  // Clearing isUnasked matters even for the chat already shown: once the user presses its row, it
  // no longer counts as opened by the app.
  const open = useCallback(
    (threadID: string) => {
      recordClientEvent({
        category: 'workchat',
        action: isSearching ? 'select-search-result' : 'open-thread',
        label: isSearching ? '' : 'workchat>chat-list-view',
      });
      showThread(threadID);
      latest.current.setParams({ isUnasked: false });
    },
    [isSearching, showThread, latest],
  );
  useShowFirstItemInSplitViewDetailEffect(
    threads,
    ({ id }) => {
      showThread(id);
      latest.current.setParams({ isUnasked: true });
    },
    selected,
  );
  // False while the threads are still loading and during a search, so the search field stays in
  // place when nothing matches and the words can be changed.
  const isEmpty = threads?.length === 0 && !isSearching;
  // Rows are held back until the own profile has arrived, which is why renderItem can use `me!`.
  // The picture for an empty list waits until isComing is over, and the words for a fruitless
  // search wait until isLooking is over.
  return (
    <ActiveSwipeProvider>
      <SwipeEndsAtTouch>
        <TitledList
          title={title}
          hasFailed={hasFailed}
          header={
            <>
              {!isEmpty && (
                <SearchInputBar
                  elementLabel={search}
                  placeholder={text('workChatSearchPlaceholder')}
                  shouldRenderSearchBarMockTouchable
                  onChangeText={(next) => {
                    recordClientEvent({ category: 'workchat', action: 'search', label: '' });
                    setSearch(next);
                  }}
                />
              )}
              {isComing && <Status text={translate(I18NTable.LoadingScreen, 'syncingHeader')} />}
            </>
          }
          data={me && threads ? threads : []}
          keyOf={({ id }) => id}
          rowHeight={height}
          renderItem={(thread, index) => (
            <WorkChatThreadRow
              thread={thread}
              me={me!}
              height={height}
              isSelected={thread.id === selected}
              isLast={index + 1 === threads?.length}
              onPress={open}
              onDelete={deleteThread}
            />
          )}
          empty={
            isEmpty && !isComing ? (
              <EmptyStateContent
                image={emptyStateAssets.emptyChatsSrc()}
                imageAccessibilityLabel={text('emptyWorkChatListAccessibilityLabel')}
                mainText={text('emptyWorkChatListDescriptionMain')}
                secondaryText={text('emptyWorkChatListDescriptionSub')}
              />
            ) : isSearching && threads?.length === 0 && !isLooking ? (
              <Status text={text('noChatsFound')} />
            ) : null
          }
        />
      </SwipeEndsAtTouch>
    </ActiveSwipeProvider>
  );
};

const styles = StyleSheet.create({ status: { padding: space.lg, textAlign: 'center' } });
