/*
 * Draws one chat as a row with pictures, a title, the time of the last message and a dot while it
 * is unread. The list gets the height from useThreadRowHeight and hands it to its layout and to
 * the row alike. Pressing the row calls onPress; swiping, a long press or the Delete key calls
 * onDelete, and an open swipe is closed before either.
 */
import { memo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { formatDateFromNow, useClock } from '../../../data';
import { I18NTable, translate } from '../../../i18n';
import {
  Colors,
  corners,
  fonts,
  HalcyonText,
  looks,
  ProfileImage,
  space,
  TrashIcon,
  useFontScale,
  useIconScale,
  useIsTypeLarge,
  useTheme,
} from '../../../kit';
import { SwipeableRow, useActiveSwipe } from '../../../notes/SwipeableRow';
import type { OwnProfile, Participant, Thread } from '../documents';
import { isUnread, othersOf, titleOf } from '../threads';

const ROW_HEIGHT = 68;
/** Large names take two lines. */
export function useThreadRowHeight(): number {
  // Small type doesn't shrink the row: a scale of 0.8 counts as 1 and gives 68, while 1.25 gives
  // 85 as long as the type isn't large. For large type, the height is two name lines and one
  // detail line, scaled, plus a fixed space above and below.
  const scale = Math.max(1, useFontScale());
  const lines = 2 * looks.name.lineHeight + looks.detail.lineHeight;
  return useIsTypeLarge() ? lines * scale + 2 * space.md : ROW_HEIGHT * scale;
}
const PICTURE = 40;
const SMALL_PICTURE = 30;

const deleteLook = () => ({
  Icon: TrashIcon,
  color: Colors.Tomato,
  accessibilityLabel: translate(I18NTable.Alert, 'alertDeleteButtonTitle'),
});

function Pictures({ people }: { people: readonly Participant[] }) {
  const { list } = useTheme();
  const side = PICTURE * useIconScale();
  // Further people aren't drawn. With nobody left, the box stays empty but keeps its size, so the
  // titles of all rows begin at the same place.
  const [first, second] = people;
  return (
    <View aria-hidden style={{ width: side, height: side }}>
      {second ? (
        <>
          <ProfileImage source={first?.photoUrl} circleSize={SMALL_PICTURE} style={styles.behind} />
          <View style={[styles.before, { borderColor: list.backgroundColor }]}>
            <ProfileImage source={second.photoUrl} circleSize={SMALL_PICTURE} style={{}} />
          </View>
        </>
      ) : (
        first && <ProfileImage source={first.photoUrl} circleSize={PICTURE} style={{}} />
      )}
    </View>
  );
}

interface Props {
  thread: Thread;
  me: OwnProfile;
  /**
   * Has to equal the rowHeight given to the list, or rows and their places drift apart.
   */
  height: number;
  isSelected: boolean;
  isLast: boolean;
  onPress(threadID: string): void;
  onDelete(threadID: string): void;
}
/**
 * Drawn again for its props only when one of them changes. Callbacks made anew at each render of
 * the list would undo that.
 */
export const WorkChatThreadRow = memo(function WorkChatThreadRow({
  thread,
  me,
  height,
  isSelected,
  isLast,
  onPress,
  onDelete,
}: Props) {
  const { list, workChat } = useTheme();
  const lastTime = useClock(() => formatDateFromNow(thread.lastMessageSentAt));
  const { closeOpenSwipe } = useActiveSwipe();
  const others = othersOf(thread.participants, me);
  const isNew = isUnread(thread);
  // The same condition makes room for a second name line in useThreadRowHeight, so the two have to
  // change together.
  const isLarge = useIsTypeLarge();
  // Shared by the swipe, the long press and the key. The swipe is closed first, since the list
  // asks before it deletes, and after a cancel the row would otherwise still stand open.
  const remove = () => {
    closeOpenSwipe();
    onDelete(thread.id);
  };
  return (
    <SwipeableRow
      swipeOptions={1}
      lastOption={1}
      buttonPropsForSwipeOption={deleteLook}
      onSelectedSwipeOption={remove}
    >
      <Pressable
        role="button"
        aria-current={isSelected || undefined}
        aria-keyshortcuts="Delete"
        onPress={() => {
          closeOpenSwipe();
          onPress(thread.id);
        }}
        // For those who can't swipe.
        onLongPress={remove}
        {...{ onKeyDown: ({ key }: { key: string }) => key === 'Delete' && remove() }}
        style={({ pressed }) => [
          styles.row,
          {
            height,
            backgroundColor: isSelected
              ? workChat.selectedRowColor
              : pressed
                ? list.highlightColor
                : list.backgroundColor,
          },
        ]}
      >
        <Pictures people={others} />
        <View style={[styles.texts, !isLast && { ...styles.line, borderBottomColor: list.dividerColor }]}>
          <View style={{ flex: 1 }}>
            <HalcyonText
              look="name"
              numberOfLines={isLarge ? 2 : 1}
              style={[{ color: list.titleColor }, isNew && fonts.main.semiBold]}
            >
              {titleOf(others)}
            </HalcyonText>
            <HalcyonText look="detail" numberOfLines={1} style={{ color: workChat.messageDateColor }}>
              {lastTime}
            </HalcyonText>
          </View>
          {isNew && (
            <View
              role="img"
              accessibilityLabel={translate(I18NTable.WorkChat, 'unreadMessagesNotificationTitle')}
              style={[styles.dot, { backgroundColor: workChat.unreadDotColor }]}
            />
          )}
        </View>
      </Pressable>
    </SwipeableRow>
  );
});

/**
 * At normal scale, `behind` covers 0 to 30 of the 40 wide box. `before` is 34 wide with its border
 * and reaches 2 beyond the edge, so its picture covers 10 to 40 and the ring in the background
 * colour parts the two.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingStart: space.lg, gap: space.md },
  behind: { position: 'absolute', top: 0, start: 0 },
  before: { position: 'absolute', bottom: -2, end: -2, borderWidth: 2, borderRadius: corners.round },
  texts: { flex: 1, height: '100%', flexDirection: 'row', alignItems: 'center', paddingEnd: space.lg },
  line: { borderBottomWidth: StyleSheet.hairlineWidth },
  dot: { width: 10, height: 10, borderRadius: corners.round, marginStart: space.md },
});
