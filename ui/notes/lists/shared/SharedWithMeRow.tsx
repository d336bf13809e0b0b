/*
 * Draws one row of the shared list: an icon, the name, a line telling who shared it and when, and
 * for offers an Add button. The same content goes into a plain view for an offer and into a
 * pressable one for anything that can be opened. `useIsHigh` decides on the taller layout for both
 * the row and `useSharedRowHeight`, so the height that the list reserves and what the row draws
 * agree.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { shortDate } from '../../../data';
import { useListedName } from '../../../data/noteNames';
import { textsOf } from '../../../i18n';
import {
  corners,
  FilterProfileImage,
  HalcyonText,
  looks,
  NotebookIcon,
  NoteIcon,
  PeopleIcon,
  space,
  TextButtonWithBorder,
  useFontScale,
  useIconScale,
  useIsTypeLarge,
  useTheme,
  useTraitCollection,
} from '../../../kit';

const text = textsOf('SharedWithMe');
const ROW_HEIGHT = 70;
/** On a phone large names take two lines, and so does what stands below them. */
function useIsHigh(): boolean {
  const isTypeLarge = useIsTypeLarge();
  // Large type alone isn't enough: where the width isn't compact, the row keeps its usual layout.
  return useTraitCollection().isHorizontalSizeCompact && isTypeLarge;
}
/**
 * The list must know the height before it draws a row. A high row has room for two lines of name
 * and two of detail, with padding above and below that doesn't scale. Otherwise 70 is scaled, so
 * 1.2 gives 84, and a scale below 1 still gives 70.
 */
export function useSharedRowHeight(): number {
  const scale = Math.max(1, useFontScale());
  const lines = 2 * (looks.name.lineHeight + looks.detail.lineHeight);
  return useIsHigh() ? lines * scale + 2 * space.md : ROW_HEIGHT * scale;
}
const FADED = 0.5;
const ICON_SIZE = 24;

interface Props {
  /** Of what the row leads to. */
  id?: string;
  /**
   * Null, absent or 0 leaves the day out of the text.
   */
  shareDate?: number | null;
  /**
   * With null here, the row shows neither a photo nor a name.
   */
  sharedBy: { id: string; label: string } | null;
  label: string;
  type: string;
  isInvitation: boolean;
  /** The list is sorted by who shared, and names that person above the rows. */
  isSelectedSharedBy: boolean;
  showDivider: boolean;
  shouldUseDatelessTranslation?: boolean;
  underlayColor?: string;
  /** Absent for what was just added. */
  onPressAdd?: (() => void) | undefined;
  /**
   * Has no effect while `isInvitation` is true.
   */
  onPressRow(): void;
}
/** Something that another person shares, or offers to. */
export function SharedWithMeRow({
  id = '',
  shareDate,
  sharedBy,
  label,
  type,
  isInvitation,
  isSelectedSharedBy,
  showDivider,
  shouldUseDatelessTranslation = false,
  underlayColor,
  onPressAdd,
  onPressRow,
}: Props) {
  const { list, disabledColor, primaryColor } = useTheme();
  const isHigh = useIsHigh();
  const fontScale = useFontScale();
  /** For the icon, up to the name beside it. */
  const room = ICON_SIZE * useIconScale() + space.lg;
  // Memberships and invitations may write their types differently, so "Notebook" and "NOTEBOOK"
  // come to the same.
  const kind = type.toLowerCase();
  // The second argument is true just for a note with an id. The list gives no id for an offer, so
  // an offered note passes false.
  const name = useListedName({ id, label }, kind === 'note' && id !== '');
  // Kinds other than notebook and note get the people icon.
  const Icon = kind === 'notebook' ? NotebookIcon : kind === 'note' ? NoteIcon : PeopleIcon;
  // When the heading already names the person, the row drops name and photo and keeps the day.
  const sharer = isSelectedSharedBy ? null : sharedBy;
  // The general wording stands in for a sharer whose label is empty.
  const SHARER_NAME = sharer?.label || text('unknownSharerNameLabel');
  // After "shared on" stands a day: "on just now" would be no sentence.
  const SHARED_DATE = shareDate ? shortDate(shareDate) : '';
  // For Ann and May 8, 2020 this gives "Ann shared on May 8, 2020", or "May 8, 2020" under her
  // heading. Without a date, or where dates aren't wanted, it names her alone.
  const detail = !sharer
    ? SHARED_DATE
    : shouldUseDatelessTranslation || !SHARED_DATE
      ? text('sharedBy', { SHARER_NAME })
      : text('sharedByOnDateLabel', { SHARER_NAME, SHARED_DATE });
  // Both are needed: an offer that was just added is still an invitation but has no `onPressAdd`,
  // and so no button.
  const addButton = isInvitation && onPressAdd && (
    <TextButtonWithBorder
      text={text('addButtonTitle')}
      onPress={onPressAdd}
      buttonStyles={{ container: { borderColor: primaryColor }, text: { color: primaryColor } }}
    />
  );
  // The icon is placed absolutely in the start margin, `room` wide, and is as high as one scaled
  // line of the name. It therefore stays beside the first line when the name takes two. In a high
  // row the button stands next to the name, leaving the detail the full width; otherwise it is
  // centred beside both.
  const content = (
    <View
      style={[
        styles.texts,
        { marginStart: room },
        isHigh && styles.atTop,
        showDivider && { borderBottomWidth: 1, borderColor: list.dividerColor },
      ]}
    >
      <View style={{ flex: 1 }}>
        <View style={styles.name}>
          <View style={[styles.icon, { start: -room, height: looks.name.lineHeight * fontScale }]}>
            <Icon color={isInvitation ? disabledColor : list.iconTintColor} />
          </View>
          <HalcyonText
            numberOfLines={isHigh ? 2 : 1}
            look="name"
            style={{ flex: 1, color: isInvitation ? disabledColor : list.titleColor }}
          >
            {name}
          </HalcyonText>
          {isHigh && addButton}
        </View>
        <View style={styles.detail}>
          {sharer && (
            <FilterProfileImage
              id={sharer.id}
              style={[styles.photo, { opacity: isInvitation ? FADED : 1 }]}
            />
          )}
          <HalcyonText
            numberOfLines={2}
            look="detail"
            style={{ flex: 1, color: isInvitation ? disabledColor : list.subtitleColor }}
          >
            {detail}
          </HalcyonText>
        </View>
      </View>
      {!isHigh && addButton}
    </View>
  );
  // What is only offered can't be opened yet, but its button must stay in reach of screen readers.
  if (isInvitation) return <View style={styles.row}>{content}</View>;
  return (
    <Pressable
      role="button"
      onPress={onPressRow}
      style={({ pressed }) => [
        styles.row,
        pressed && { backgroundColor: underlayColor ?? list.highlightColor },
      ]}
    >
      {content}
    </Pressable>
  );
}

/**
 * `row` fills the height that the list gives it and sets none itself.
 */
const styles = StyleSheet.create({
  row: { height: '100%', flexDirection: 'row', paddingStart: space.lg },
  icon: { position: 'absolute', justifyContent: 'center' },
  texts: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: space.md, paddingEnd: space.lg },
  atTop: { alignItems: 'flex-start', paddingTop: space.md },
  name: { flexDirection: 'row', alignItems: 'flex-start', gap: space.md },
  detail: { flexDirection: 'row', gap: space.sm },
  photo: { width: 18, height: 18, borderRadius: corners.round },
});
