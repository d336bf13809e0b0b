/*
 * Shows chosen tags as removable pills when only their ids are known. Each Pill subscribes to its
 * own tag's label, so the collection needn't know any names, and a removal is reported with both
 * id and label.
 */
import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSubscription } from '../../data/client';
import { tagLabelQuery } from '../../data/documents/tags';
import { HalcyonText } from '../text';
import { space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { PillRemoveButton, pillStyle } from './PillFrame';

type OnPressDelete = (id: string, label: string) => void;

/** A chosen tag. It follows the tag's name, and keeps the last one when the tag has gone. */
export function Pill({ id, onPressDelete }: { id: string; onPressDelete: OnPressDelete }) {
  const { pill } = useTheme();
  // At a width of 390 the pill gets 360 and the label 290. The 70 between hold the label's margins
  // (30), the padding (14) and the button (24 at bar scale 1).
  const { width } = useWindowDimensions();
  const { data } = useSubscription(tagLabelQuery, { id });
  // Empty until the first name arrives; nothing is drawn till then.
  const [label, setLabel] = useState('');
  // Setting state while rendering makes React render again at once; the comparison ends the loop.
  // Missing data leaves the old name.
  if (data && data !== label) setLabel(data);
  if (!label) return null;
  return (
    <View style={[styles.pill, { maxWidth: width - 30, backgroundColor: pill.backgroundColor }]}>
      <HalcyonText
        numberOfLines={1}
        style={[styles.label, { maxWidth: width - 100, color: pill.labelColor }]}
      >
        {label}
      </HalcyonText>
      <PillRemoveButton label={label} color={pill.closeBtnColor} onPress={() => onPressDelete(id, label)} />
    </View>
  );
}

interface Props {
  /** The ids are the keys. */
  selectedTags: ReadonlyMap<string, unknown>;
  onPressDelete: OnPressDelete;
}
export function PillCollection({ selectedTags, onPressDelete }: Props) {
  const { backgroundColor } = useTheme().list;
  return (
    <View style={[styles.collection, { backgroundColor }]}>
      {[...selectedTags.keys()].map((id) => (
        <Pill key={id} id={id} onPressDelete={onPressDelete} />
      ))}
    </View>
  );
}

const styles = StyleSheet.create({
  pill: {
    ...pillStyle,
    minHeight: 36,
    padding: 7,
    marginHorizontal: space.sm,
    marginBottom: 5,
  },
  label: { marginHorizontal: 15, flexShrink: 1 },
  collection: {
    flex: 1,
    flexDirection: 'row',
    flexWrap: 'wrap',
    marginBottom: space.sm,
    marginHorizontal: space.sm,
  },
});
