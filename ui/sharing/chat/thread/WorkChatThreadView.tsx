/*
 * Shows one chat, with the newest message at the bottom and the box to write in below. The route's
 * parameters choose the thread; the view subscribes to it and to the user's own profile, and
 * mounts Messages when both are there. Messages loads a longer list as the user scrolls up.
 * Sending and the button for new messages share one ref to scroll back down. An unread thread is
 * marked read while it is in front, but one that was opened unasked in the split view waits for a
 * touch or focus.
 */
import { type RefObject, useContext, useEffect, useMemo, useRef, useState } from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  Pressable,
  ScrollView,
  StyleSheet,
  useWindowDimensions,
  View,
} from 'react-native';
import { createLogger } from '../../../../core/logger';
import { useIsFocused } from '../../../app/navigation/controller';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { SplitViewContext } from '../../../app/split/SplitView';
import { useCachingSubscription, useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  ArrowDownIcon,
  corners,
  fonts,
  HalcyonText,
  shadows,
  space,
  useFontScale,
  useNavigation,
  useSaid,
  useTheme,
} from '../../../kit';
import { FailedList } from '../../../notes/lists/RowsToCome';
import {
  markThreadReadMutation,
  messagesQuery,
  type OwnProfile,
  ownProfileQuery,
  type Participant,
  threadQuery,
} from '../documents';
import { decodeXML } from '../text';
import {
  groupMessagesBySender,
  isUnread,
  othersOf,
  type ShownMessage,
  senderName,
  titleOf,
} from '../threads';
import { MessageBox } from './MessageBox';
import { MessageRow } from './MessageRow';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
/**
 * The first page and the step by which it grows: the query is given 50, then 100, then 150. The
 * key of the next page only tells that there is more.
 */
const PAGE_SIZE = 50;

/** Scrolled up by more than this, the user is reading older messages. */
const READING_OLDER = 100;

/** Older messages that are loaded later aren't new, and neither are those that were there when the chat opened. */
function useNewMessagesSaid(messages: readonly ShownMessage[], isLoaded: boolean, me: OwnProfile): void {
  // -1 means that nothing has been loaded yet. An empty chat then moves it to 0, so that the first
  // message to arrive is already news.
  const [news, setNews] = useState({ until: -1, words: '' });
  const theirs = messages.filter(({ creator }) => creator !== me.id);
  const until = theirs.at(-1)?.created ?? 0;
  // Setting state while rendering ends here, since the next pass finds both times equal. If the
  // chat opens with messages of 100 and 200, nothing is said and 200 is kept; one of 300 is then
  // said, while an older page with one of 50 leaves the newest time at 300 and stays silent.
  if (isLoaded && until > news.until) {
    const added = news.until < 0 ? [] : theirs.filter(({ created }) => created > news.until);
    const lines = added.map(({ sender, label }) => `${senderName(sender)}: ${decodeXML(label)}`);
    setNews({ until, words: lines.join('\n') });
  }
  useSaid(news.words, news.until);
}

interface MessagesProps {
  threadID: string;
  participants: readonly Participant[];
  me: OwnProfile;
  scroller: RefObject<ScrollView | null>;
}
function Messages({ threadID, participants, me, scroller }: MessagesProps) {
  const [pageSize, setPageSize] = useState(PAGE_SIZE);
  const { data, error } = useSubscription(messagesQuery, { threadID, pageSize });
  // While older messages are being loaded, the others stay.
  const [shown, setShown] = useState(data);
  if (data && data !== shown) setShown(data);
  const messages = useMemo(() => {
    // The creator of a message may be given by either ID, so both are blocked.
    const blocked = new Set(
      participants.flatMap(({ id, rootID, isBlocked }) => (isBlocked ? [id, rootID] : [])),
    );
    const wanted = (shown?.list ?? []).flatMap(({ unindexed: message }) =>
      message && !blocked.has(message.creator) ? message : [],
    );
    // Grouping needs the newest message first, or the picture would stand at the beginning of a
    // run. It comes after the filter, so that runs are made of the messages that are shown. The
    // list is then turned round, and the newest is last from here on.
    return groupMessagesBySender(wanted, participants).reverse();
  }, [shown, participants]);
  useNewMessagesSaid(messages, shown !== undefined, me);
  const newest = messages.at(-1);
  const [isUp, setIsUp] = useState(false);
  const [seen, setSeen] = useState(newest?.id);
  // Follows the newest message while the user is near the bottom and stands still once they scroll
  // up. If m5 was seen and m6 arrives meanwhile, the button appears, unless m6 is the user's own;
  // back at the bottom, m6 becomes the seen one and the button goes.
  if (!isUp && seen !== newest?.id) setSeen(newest?.id);
  const hasNew = isUp && seen !== newest?.id && newest?.creator !== me.id;
  // The share is taken from the whole window: 400 without a split gives 200 at font scale 1, and
  // 300 from 1.5 upwards; 1200 with a split gives 400 at scale 1.
  const { width } = useWindowDimensions();
  const { isSplitMounted } = useContext(SplitViewContext);
  // Large letters need more room.
  const maxWidth = width * Math.min(0.75, Math.max(1, useFontScale()) / (isSplitMounted ? 3 : 2));
  const onScroll = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    // Measured from the newest message, and negative upwards.
    const rest = contentSize.height - layoutMeasurement.height + contentOffset.y;
    setIsUp(contentOffset.y < -READING_OLDER);
    // With 3000 of content in a view of 600, an offset of -2350 leaves a rest of 50, which is
    // under a tenth of the view, so the page grows. `data` is asked and not `shown`, so that
    // scrolling on while a page is loading doesn't make it grow again.
    if (data?.nextPageKey && rest < layoutMeasurement.height / 10) setPageSize(pageSize + PAGE_SIZE);
  };
  // A failure after something was loaded leaves the messages in place.
  if (error && !shown) return <FailedList />;
  const hasNames = othersOf(participants, me).length > 1;
  return (
    <View style={{ flex: 1 }}>
      <ScrollView
        ref={scroller}
        style={styles.list}
        contentContainerStyle={styles.messages}
        scrollEventThrottle={100}
        onScroll={onScroll}
      >
        <View role="list">
          {messages.map((message) => (
            <MessageRow
              key={message.id}
              {...message}
              isOwn={message.creator === me.id}
              hasName={hasNames}
              maxWidth={maxWidth}
            />
          ))}
        </View>
      </ScrollView>
      {hasNew && <NewMessageButton onPress={() => toNewest(scroller)} />}
    </View>
  );
}

/**
 * In the reversed list 0 is the bottom. Before Messages is mounted the ref is empty and nothing
 * happens.
 */
const toNewest = (scroller: RefObject<ScrollView | null>) =>
  scroller.current?.scrollTo({ y: 0, animated: true });

/** Shown while the user reads older messages, which stay in place. */
function NewMessageButton({ onPress }: { onPress(): void }) {
  const { list, primaryColor } = useTheme();
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={[styles.new, { backgroundColor: list.backgroundColor, borderColor: list.dividerColor }]}
    >
      <ArrowDownIcon size={16} color={primaryColor} />
      <HalcyonText look="detail" style={[fonts.main.semiBold, { color: primaryColor }]}>
        {text('newMessageButton')}
      </HalcyonText>
    </Pressable>
  );
}

export const WorkChatThreadView: Screen = () => {
  const { isSplitMounted } = useContext(SplitViewContext);
  const { list, workChat } = useTheme();
  const { getParam, setParams } = useNavigation<'WorkChatThreadDetail'>();
  const threadID = getParam('threadID') ?? null;
  const isUnasked = isSplitMounted && getParam('isUnasked', false);
  const isWriting = getParam('isWriting', false);
  const scroller = useRef<ScrollView>(null);
  const { data: me } = useSubscription(ownProfileQuery);
  const { data: thread, error } = useCachingSubscription(
    threadQuery,
    { threadID: threadID ?? '' },
    { skip: !threadID },
  );
  const others = me && thread ? othersOf(thread.participants, me) : [];
  const title = titleOf(others.filter(({ isBlocked }) => !isBlocked));
  useBar({ title, leading: isSplitMounted ? 'none' : 'back' });

  const isInFront = useIsFocused();
  // The ID of the newest message and not just a flag: each further message in an open chat changes
  // it, and the effect marks the thread read again.
  const newest = thread && isUnread(thread) ? thread.maxMessageID : null;
  useEffect(() => {
    if (!threadID || !newest || !isInFront || isUnasked) return;
    markThreadReadMutation
      .execute({ thread: threadID })
      .catch((failure) => logger.error('Failed to update read status', failure));
  }, [threadID, newest, isInFront, isUnasked]);
  const read = () => {
    if (isUnasked || isWriting) setParams({ isUnasked: false, isWriting: false });
  };

  const background = { backgroundColor: list.backgroundColor };
  if (!threadID || error)
    return (
      <View style={[styles.none, background]}>
        <HalcyonText look="heading" style={{ color: workChat.noThreadTextColor }}>
          {text('noChatSelected')}
        </HalcyonText>
      </View>
    );
  // The keys give another thread its own Messages and MessageBox; without them the page size, the
  // seen message and the text being sent would carry over.
  return (
    <View
      style={[{ flex: 1 }, background]}
      onFocus={read}
      onStartShouldSetResponderCapture={() => {
        read();
        // The touch is only noticed here, on its way down; false leaves it to whatever was
        // touched.
        return false;
      }}
    >
      {me && thread ? (
        <Messages
          key={threadID}
          threadID={threadID}
          participants={thread.participants}
          me={me}
          scroller={scroller}
        />
      ) : (
        <View style={{ flex: 1 }} />
      )}
      <MessageBox
        key={`${threadID} box`}
        threadID={threadID}
        isAboveToolbar={isSplitMounted}
        autoFocus={isWriting}
        onSent={() => toNewest(scroller)}
      />
    </View>
  );
};

/**
 * onScroll and toNewest count on the reversed column: its offset is 0 at the newest message and
 * negative above.
 */
const styles = StyleSheet.create({
  // The browser keeps the newest message in sight by itself.
  list: { flex: 1, flexDirection: 'column-reverse' },
  messages: { paddingHorizontal: space.lg, paddingBottom: space.lg },
  new: {
    ...shadows.low,
    position: 'absolute',
    bottom: space.md,
    alignSelf: 'center',
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingHorizontal: space.lg,
    borderWidth: StyleSheet.hairlineWidth,
    borderRadius: corners.round,
  },
  none: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
