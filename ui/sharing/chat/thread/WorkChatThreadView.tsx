import { useContext, useEffect, useMemo, useState } from 'react';
import {
  type NativeScrollEvent,
  type NativeSyntheticEvent,
  ScrollView,
  StyleSheet,
  View,
} from 'react-native';
import { createLogger } from '../../../../core/logger';
import { useIsFocused } from '../../../app/navigation/controller';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { SplitViewContext } from '../../../app/split/SplitView';
import { useCachingSubscription, useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import { HalcyonText, space, useNavigation, useTheme } from '../../../kit';
import { FailedList } from '../../../notes/lists/RowsToCome';
import {
  markThreadReadMutation,
  messagesQuery,
  type OwnProfile,
  ownProfileQuery,
  type Participant,
  threadQuery,
} from '../documents';
import { groupMessagesBySender, isUnread, othersOf, titleOf } from '../threads';
import { MessageBox } from './MessageBox';
import { MessageRow } from './MessageRow';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
const PAGE_SIZE = 50;

interface MessagesProps {
  threadID: string;
  participants: readonly Participant[];
  me: OwnProfile;
}
function Messages({ threadID, participants, me }: MessagesProps) {
  const [pageSize, setPageSize] = useState(PAGE_SIZE);
  const { data, error } = useSubscription(messagesQuery, { threadID, pageSize });
  // While older ones are on their way, those before them stay.
  const [shown, setShown] = useState(data);
  if (data && data !== shown) setShown(data);
  const messages = useMemo(() => {
    const blocked = new Set(
      participants.flatMap(({ id, rootID, isBlocked }) => (isBlocked ? [id, rootID] : [])),
    );
    const wanted = (shown?.list ?? []).flatMap(({ unindexed: message }) =>
      message && !blocked.has(message.creator) ? message : [],
    );
    return groupMessagesBySender(wanted, participants).reverse();
  }, [shown, participants]);
  const loadOlder = ({ nativeEvent }: NativeSyntheticEvent<NativeScrollEvent>) => {
    const { contentOffset, contentSize, layoutMeasurement } = nativeEvent;
    // It counts from the newest message, upwards below zero.
    const rest = contentSize.height - layoutMeasurement.height + contentOffset.y;
    if (data?.nextPageKey && rest < layoutMeasurement.height / 10) setPageSize(pageSize + PAGE_SIZE);
  };
  if (error && !shown) return <FailedList />;
  const hasNames = othersOf(participants, me).length > 1;
  return (
    <ScrollView
      style={styles.list}
      contentContainerStyle={styles.messages}
      scrollEventThrottle={100}
      onScroll={loadOlder}
    >
      <View role="list">
        {messages.map((message) => (
          <MessageRow
            key={message.id}
            message={message}
            isOwn={message.creator === me.id}
            hasName={hasNames}
          />
        ))}
      </View>
    </ScrollView>
  );
}

export const WorkChatThreadView: Screen = () => {
  const { isSplitMounted } = useContext(SplitViewContext);
  const { list, workChat } = useTheme();
  const threadID = useNavigation<'WorkChatThreadView'>().getParam('threadID') ?? null;
  const { data: me } = useSubscription(ownProfileQuery);
  const { data: thread, error } = useCachingSubscription(
    threadQuery,
    { threadID: threadID ?? '' },
    undefined,
    !threadID,
  );
  const others = me && thread ? othersOf(thread.participants, me) : [];
  const title = titleOf(others.filter(({ isBlocked }) => !isBlocked));
  useBar({ title, leading: isSplitMounted ? 'none' : 'back' });

  const isInFront = useIsFocused();
  const newest = thread && isUnread(thread) ? thread.maxMessageID : null;
  useEffect(() => {
    if (!threadID || !newest || !isInFront) return;
    markThreadReadMutation
      .execute({ thread: threadID })
      .catch((failure) => logger.error('Failed to update read status', failure));
  }, [threadID, newest, isInFront]);

  const background = { backgroundColor: list.backgroundColor };
  if (!threadID || error)
    return (
      <View style={[styles.none, background]}>
        <HalcyonText look="heading" style={{ color: workChat.noThreadTextColor }}>
          {text('noChatSelected')}
        </HalcyonText>
      </View>
    );
  return (
    <View style={[{ flex: 1 }, background]}>
      {me && thread ? (
        <Messages key={threadID} threadID={threadID} participants={thread.participants} me={me} />
      ) : (
        <View style={{ flex: 1 }} />
      )}
      <MessageBox key={`${threadID} box`} threadID={threadID} isAboveToolbar={isSplitMounted} />
    </View>
  );
};

const styles = StyleSheet.create({
  // The browser keeps the newest message in sight by itself.
  list: { flex: 1, flexDirection: 'column-reverse' },
  messages: { paddingHorizontal: space.lg, paddingBottom: space.lg },
  none: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
