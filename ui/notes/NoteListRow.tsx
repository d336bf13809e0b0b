import { memo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useSubscription } from '../data/client';
import { I18NTable, translate } from '../i18n';
import {
  CachedImage,
  fonts,
  HalcyonText,
  loadingLineStyle,
  PeopleIcon,
  ReminderIcon,
  useTheme,
} from '../kit';
import { formatDateToNoteListStyleRelative } from './dates';
import { type ListedNote, noteRowQuery } from './documents';

interface Props {
  note: ListedNote;
  height: number;
  isSelected?: boolean;
  onPress(id: string): void;
}

/** One note of a list: title, first words, date, and what marks it. */
export const NoteListRow = memo(function NoteListRow({ note, height, isSelected, onPress }: Props) {
  const { notelist, list, loadingState } = useTheme();
  const [isPressed, setIsPressed] = useState(false);
  const { data } = useSubscription(noteRowQuery, { id: note.id });
  const reminder = data?.Attributes.Reminder;
  const hasReminder = reminder?.reminderOrder != null || reminder?.reminderTime != null;
  const isDone = reminder?.reminderDoneTime != null;
  const isShared = data?.Attributes.Share?.shareDate != null || (data?.shareCount ?? 0) > 1;
  const title = data?.label ?? note.label;
  const date = formatDateToNoteListStyleRelative(data?.updated ?? note.updated);
  const snippet = data?.snippet;
  const backgroundColor = isPressed
    ? list.highlightColor
    : isSelected
      ? notelist.selectedRowColor
      : notelist.backgroundColor;
  return (
    <Pressable
      role="button"
      accessibilityLabel={[title, snippet, date].filter(Boolean).join(', ')}
      onPress={() => onPress(note.id)}
      onPressIn={() => setIsPressed(true)}
      onPressOut={() => setIsPressed(false)}
      style={[styles.row, { height, backgroundColor, borderBottomColor: list.dividerColor }]}
    >
      <View style={styles.texts}>
        <View style={styles.line}>
          <HalcyonText
            numberOfLines={1}
            style={[fonts.main.semiBold, styles.title, { color: notelist.titleColor }]}
          >
            {title || translate(I18NTable.NoteEditor, 'untitledNoteLabel')}
          </HalcyonText>
          {isShared ? <PeopleIcon size={16} color={list.iconTintColor} /> : null}
        </View>
        {data ? (
          <HalcyonText numberOfLines={1} style={[styles.snippet, { color: notelist.snippetColor }]}>
            {snippet}
          </HalcyonText>
        ) : (
          <View
            style={[loadingLineStyle, styles.loading, { backgroundColor: loadingState.shimmerColorPrimary }]}
          />
        )}
        <View style={styles.line}>
          <HalcyonText numberOfLines={1} style={[styles.date, { color: notelist.dateColor }]}>
            {date}
          </HalcyonText>
          {hasReminder ? (
            <ReminderIcon size={14} color={isDone ? list.subtitleColor : notelist.dateColor} />
          ) : null}
          {data?.tags.length ? (
            <HalcyonText numberOfLines={1} style={[styles.tags, { color: notelist.snippetColor }]}>
              {data.tags.map(({ label }) => label).join(' · ')}
            </HalcyonText>
          ) : null}
        </View>
      </View>
      {data?.thumbnailUrl ? <CachedImage source={data.thumbnailUrl} style={styles.picture} /> : null}
    </Pressable>
  );
});

/** Takes the place of a row whose page isn't there yet. */
export function PlaceholderRow({ height }: { height: number }) {
  const { loadingState, list } = useTheme();
  const line = [loadingLineStyle, { backgroundColor: loadingState.shimmerColorPrimary }];
  return (
    <View style={[styles.row, { height, borderBottomColor: list.dividerColor }]}>
      <View style={styles.texts}>
        <View style={[line, { width: '55%' }]} />
        <View style={[line, { width: '80%' }]} />
        <View style={[line, { width: '20%' }]} />
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    paddingHorizontal: 16,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  texts: { flex: 1, height: '100%', paddingVertical: 9, justifyContent: 'space-between' },
  line: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  title: { fontSize: 17, lineHeight: 22, flexShrink: 1 },
  snippet: { fontSize: 15, lineHeight: 20 },
  loading: { width: '80%', marginVertical: 6 },
  date: { fontSize: 13, lineHeight: 17 },
  tags: { fontSize: 13, lineHeight: 17, flexShrink: 1 },
  picture: { width: 59, height: 51, borderRadius: 4, marginLeft: 12 },
});
