/*
 * Draws one note as a radio row that hands its id and shown name to the owner when pressed. With
 * `disableViewOnlyNotes`, the row asks for the note's permission itself, and the answer decides
 * whether it can be chosen. It keeps no selection of its own: the marks come from the props, so
 * the owner must pass a choice back down for it to show.
 */
import { memo } from 'react';
import { Pressable, StyleSheet } from 'react-native';
import { Priority, useSubscription } from '../../data/client';
import { notePermissionQuery } from '../../data/documents/notes';
import { useListedName } from '../../data/noteNames';
import { I18NTable, translate } from '../../i18n';
import { useIsTypeLarge } from '../environment';
import { CheckIcon, NoteIcon, PinIcon } from '../icons';
import { HalcyonText, Highlighter } from '../text';
import { fonts, looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { useKeptPress } from '../useKeptPress';
import { usePlaceRowHeight } from './PlaceRow';

/**
 * Level 0 starts at 16 and level 1 at 32. A note in a notebook of level 1 has level 2 and extra
 * padding, so 2 * 16 + 16 + 16 = 64.
 */
const unit = 16;
/** A nested row starts one unit further in for each level, and one more for its own edge. */
export const indentation = (nestingLevel = 0) => (nestingLevel > 0 ? nestingLevel * unit + unit : unit);

export interface SelectableNoteRowProps {
  id: string;
  label: string;
  isSelected?: boolean;
  isPinned?: boolean;
  /** The note is pinned, and no note is selected. */
  isPinnedSelected?: boolean;
  nestingLevel?: number;
  hasExtraPadding?: boolean;
  showDivider?: boolean;
  /**
   * Without it the permission query is skipped, and no row is disabled.
   */
  disableViewOnlyNotes?: boolean;
  noteSearchStr?: string;
  onPress: (id: string, label: string) => void;
}

/** A note that can be chosen. The one that was chosen before is marked. */
export const SelectableNoteRow = memo(function SelectableNoteRow({
  id,
  label: title,
  isSelected,
  isPinned,
  isPinnedSelected,
  nestingLevel,
  hasExtraPadding,
  showDivider,
  disableViewOnlyNotes = false,
  noteSearchStr,
  onPress,
}: SelectableNoteRowProps) {
  const { list, iconTintColor, selectionColor, bgPrimaryColor } = useTheme();
  const height = usePlaceRowHeight();
  const numberOfLines = useIsTypeLarge() ? 2 : 1;
  const label = useListedName({ id, label: title });
  const { data: permissions, loading: isUnknown } = useSubscription(
    notePermissionQuery,
    { id },
    { priority: Priority.LOW, skip: !disableViewOnlyNotes },
  );
  // While the permission is still unknown the row stays enabled. Once loading is over, a missing
  // answer counts like a refusal.
  const isDisabled = disableViewOnlyNotes && !isUnknown && !permissions?.canEditContent;
  // The check inside the callback matters for a press made before the permission was known: if the
  // note turns out to be view-only, `onPress` isn't called.
  const [press] = useKeptPress(!isUnknown, () => {
    if (!isDisabled) onPress(id, label);
  });
  // A pinned note that stands in for a missing selection gets the colour of a chosen one, but
  // keeps its pin and isn't announced as checked.
  const isMarked = isSelected || isPinnedSelected;
  const Icon = isSelected ? CheckIcon : isPinned ? PinIcon : NoteIcon;
  // The label may shrink and the pinned mark may not, so a long name is cut before the mark is.
  const labelStyle = {
    ...looks.name,
    color: isMarked ? selectionColor : list.titleColor,
    maxWidth: isPinned ? '71%' : '90%',
    flexShrink: 1,
  } as const;
  return (
    <Pressable
      role="radio"
      aria-checked={!!isSelected}
      aria-disabled={isDisabled}
      disabled={isDisabled}
      onPress={press}
      style={({ pressed }) => [
        styles.row,
        { height, paddingStart: indentation(nestingLevel) + (hasExtraPadding ? unit : 0) },
        showDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
        pressed && { backgroundColor: isPinned ? bgPrimaryColor : list.highlightColor },
        isDisabled && { opacity: 0.5 },
      ]}
    >
      <Icon color={isMarked ? selectionColor : isPinned ? list.titleColor : iconTintColor} />
      {noteSearchStr ? (
        <Highlighter
          numberOfLines={numberOfLines}
          textToHighlight={label}
          searchWords={[noteSearchStr]}
          highlightStyle={fonts.main.bold}
          style={labelStyle}
        />
      ) : (
        <HalcyonText numberOfLines={numberOfLines} style={labelStyle}>
          {label}
        </HalcyonText>
      )}
      {isPinned && (
        <HalcyonText numberOfLines={1} style={[styles.pinned, { color: list.nestedTitleColor }]}>
          {translate(I18NTable.Home, 'pinnedCurrent')}
        </HalcyonText>
      )}
    </Pressable>
  );
});

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.lg, paddingEnd: space.lg },
  pinned: { flexShrink: 0, maxWidth: '45%', ...looks.detail },
});
