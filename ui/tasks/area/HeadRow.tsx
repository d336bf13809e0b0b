import { Pressable, StyleSheet, View } from 'react-native';
import { useListedName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  Band,
  fonts,
  HalcyonText,
  HeaderImageButton,
  NoteIcon,
  OverflowIcon,
  space,
  useTheme,
} from '../../kit';
import type { Row } from './rows';

const text = textsOf('Tasks');
const bandHeight = 18;

export const headRowHeight = (row: Exclude<Row, { kind: 'task' }>, fontScale: number): number =>
  44 * Math.max(1, fontScale) + (row.kind === 'note' && !row.isFirst ? bandHeight : 0);

/** A note above its tasks, behind a band that parts it from the one before. */
export function NoteHeadRow({
  note,
  count,
  isFirst,
  onPress,
  onShowOptions,
}: {
  note: { id: string; label: string };
  count: number;
  isFirst: boolean;
  onPress(): void;
  /** Absent while nothing can be done with all its tasks. */
  onShowOptions?: (() => void) | undefined;
}) {
  const { list } = useTheme();
  const name = useListedName(note);
  return (
    <>
      {!isFirst && <Band style={{ height: bandHeight }} />}
      <View style={styles.head}>
        <Pressable role="button" onPress={onPress} style={styles.note}>
          <NoteIcon size={20} color={list.iconTintColor} />
          <HalcyonText
            look="name"
            numberOfLines={1}
            style={[fonts.main.semiBold, styles.title, { color: list.titleColor }]}
          >
            {name}
          </HalcyonText>
          <HalcyonText
            look="detail"
            accessibilityLabel={text('tasksInNote', { N: count })}
            style={{ color: list.subtitleColor }}
          >
            {count}
          </HalcyonText>
        </Pressable>
        {onShowOptions && (
          <HeaderImageButton
            image={OverflowIcon}
            accessibilityLabel={text('noteOptions', { NOTE: name })}
            onPress={onShowOptions}
            style={{ marginTop: space.sm }}
          />
        )}
      </View>
    </>
  );
}

export function SectionHeadRow({ title, isLate }: { title: string; isLate: boolean }) {
  const { list, errorColor } = useTheme();
  return (
    <View style={styles.section}>
      <HalcyonText
        role="heading"
        look="name"
        numberOfLines={1}
        style={[fonts.main.semiBold, { color: isLate ? errorColor : list.titleColor }]}
      >
        {title}
      </HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flex: 1, flexDirection: 'row', alignItems: 'center' },
  note: {
    flex: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    paddingTop: space.sm,
    paddingHorizontal: space.lg,
  },
  title: { flex: 1 },
  section: { flex: 1, justifyContent: 'center', paddingTop: space.sm, paddingHorizontal: space.lg },
});
