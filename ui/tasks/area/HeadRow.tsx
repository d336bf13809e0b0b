/*
 * Draws the heading rows of the task list and works out how high each will be before it is drawn.
 * A note's heading shows its name and its number of tasks, with an options button where these may
 * be changed; a section's heading is only a title. The height function repeats in numbers what the
 * components and styles lay out, so a change to padding, gaps, icon or band has to be made in
 * both. Only large type can bring a second line, and both sides ask the same helpers for that.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { useSubscription } from '../../data/client';
import { nameBefore, useListedName } from '../../data/noteNames';
import { textsOf } from '../../i18n';
import {
  Band,
  fonts,
  HalcyonText,
  HeaderImageButton,
  isTypeLarge,
  looks,
  NoteIcon,
  OverflowIcon,
  space,
  useIsTypeLarge,
  useTheme,
} from '../../kit';
import { textWidth } from '../../notes/textWidth';
import { mayChangeQuery } from './documents';
import { nameLines } from './nameLines';
import { hasCompleted, type Row } from './rows';

const text = textsOf('Tasks');
const bandHeight = 18;

const iconSize = 20;
/**
 * Room kept for the options button when the name is measured; the button itself doesn't take its
 * width from here.
 */
const optionsWidth = 44;
/** In a list of this width. */
export function headRowHeight(row: Exclude<Row, { kind: 'task' }>, fontScale: number, width: number): number {
  // Small letters don't shrink a row: a font scale of 0.8 still gives 44, while 2 gives 88.
  const scale = Math.max(1, fontScale);
  if (row.kind === 'section') return 44 * scale;
  const { label, tasks, isFirst } = row;
  const bandAbove = isFirst ? 0 : bandHeight;
  if (!isTypeLarge(fontScale)) return 44 * scale + bandAbove;
  const countWidth = textWidth(`${tasks.length}`, looks.detail.fontSize * scale) ?? 0;
  // Both outer paddings, the two gaps between icon, name and count, and whatever stands beside the
  // name. The button is counted if a task is completed, which is also when the list offers the
  // options.
  const beside =
    2 * space.lg + 2 * space.sm + iconSize * scale + countWidth + (hasCompleted(tasks) ? optionsWidth : 0);
  const place = { look: 'name', isSemiBold: true, room: width - beside, fontScale } as const;
  // A name that is found later has to do with one line.
  const lines = nameBefore(label) ? nameLines(label, place) : 1;
  // The band is added after scaling because it is drawn at a fixed height. With one line at scale
  // 2, a first note is 88 high and a later one 88 + 18 = 106.
  return (44 + (lines - 1) * looks.name.lineHeight) * scale + bandAbove;
}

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
  // Until the note's policy is known, changing counts as allowed, so the options may show at first
  // and then go.
  const { data: mayChange = true } = useSubscription(mayChangeQuery, { id: note.id });
  const isLarge = useIsTypeLarge();
  return (
    <>
      {!isFirst && <Band style={{ height: bandHeight }} />}
      <View style={styles.head}>
        <Pressable role="button" onPress={onPress} style={styles.note}>
          <NoteIcon size={iconSize} color={list.iconTintColor} />
          <HalcyonText
            look="name"
            numberOfLines={nameBefore(note.label) && isLarge ? 2 : 1}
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
        {onShowOptions && mayChange && (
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
