import { useRef } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import { FilterPillCollection, space, useTheme } from '../../../../kit';
import type { TagLabels } from './picks';

interface Props {
  tags: TagLabels;
  onPressDelete(id: string): void;
}
/** The chosen tags, of which the newest is in sight. */
export function PillStrip({ tags, onPressDelete }: Props) {
  const { dividerColor } = useTheme().list;
  const scroller = useRef<ScrollView>(null);
  return (
    <ScrollView
      ref={scroller}
      keyboardShouldPersistTaps="handled"
      onContentSizeChange={() => scroller.current?.scrollToEnd({ animated: true })}
      style={[styles.strip, { borderBottomColor: dividerColor }]}
      contentContainerStyle={tags.size > 0 && styles.content}
    >
      <FilterPillCollection
        selectedPills={[...tags].map(([id, label]) => ({ id, label }))}
        onPressDelete={onPressDelete}
      />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  strip: { flexGrow: 0, flexShrink: 0, maxHeight: 100, borderBottomWidth: 2 },
  content: { paddingTop: space.xs, paddingBottom: space.xs },
});
