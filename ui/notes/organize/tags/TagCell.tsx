import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../../i18n';
import { ArrowDownIcon, ArrowUpIcon, HalcyonText, Highlighter, TagIcon, useTheme } from '../../../kit';
import type { TagRowItem } from './hierarchy';

const text = textsOf('Tags');

export const ROW_HEIGHT = 50;
const INDENT = 30;

interface Props extends TagRowItem {
  isExpanded: boolean;
  onExpand(tagID: string): void;
  onPress(tagID: string): void;
  /** The part of the name that was searched for. */
  searchedLabel?: string;
}
export function TagCell({
  id,
  label,
  refsCount,
  nestingLevel,
  hasNestedTags,
  showDivider = true,
  isExpanded,
  onExpand,
  onPress,
  searchedLabel,
}: Props) {
  const { list } = useTheme();
  const Arrow = isExpanded ? ArrowUpIcon : ArrowDownIcon;
  return (
    <View style={[styles.row, { paddingLeft: 16 + nestingLevel * INDENT }]}>
      <Pressable
        role="button"
        accessibilityLabel={
          refsCount === undefined
            ? label
            : `${label}, ${text('notesInTagAccessibilityLabel', { N: refsCount })}`
        }
        onPress={() => onPress(id)}
        style={styles.press}
      >
        <TagIcon />
        <View
          style={[
            styles.texts,
            showDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
          ]}
        >
          <Highlighter
            numberOfLines={1}
            textToHighlight={label}
            searchWords={searchedLabel ? [searchedLabel] : []}
            highlightStyle={{ fontWeight: '600' }}
            style={[styles.name, { color: list.titleColor }]}
          />
          {refsCount !== undefined && (
            <HalcyonText style={{ color: list.subtitleColor }}>
              {text('notesInTagCount', { NOTES_COUNT: refsCount })}
            </HalcyonText>
          )}
        </View>
      </Pressable>
      {hasNestedTags && (
        <Pressable
          role="button"
          aria-expanded={isExpanded}
          accessibilityLabel={label}
          onPress={() => onExpand(id)}
          style={styles.arrow}
        >
          <Arrow size={20} color={list.subtitleColor} />
        </Pressable>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flex: 1 },
  press: { flex: 1, flexDirection: 'row', alignItems: 'center', gap: 16 },
  texts: {
    flex: 1,
    alignSelf: 'stretch',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingRight: 60,
  },
  name: { flexShrink: 1, fontSize: 18 },
  arrow: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    right: 0,
    width: 52,
    alignItems: 'center',
    justifyContent: 'center',
  },
});
