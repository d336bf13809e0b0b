import { useRef, useState } from 'react';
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
  // The strip never gets lower, or the rows below it would move away from under the finger.
  const [minHeight, setMinHeight] = useState(0);
  return (
    <ScrollView
      ref={scroller}
      keyboardShouldPersistTaps="handled"
      onContentSizeChange={() => scroller.current?.scrollToEnd({ animated: true })}
      onLayout={({ nativeEvent: { layout } }) => setMinHeight((most) => Math.max(most, layout.height))}
      style={[styles.strip, { minHeight, borderBottomColor: dividerColor }]}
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
