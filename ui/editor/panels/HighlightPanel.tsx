/*
 * Offers the highlights of a text as a radio group: a row that removes the highlight and a row of
 * six swatches. The mark is kept here and follows the paragraph context, while a press only emits
 * the chosen highlight, or null, for the owner.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { CommonEditorHighlight } from '../../../pages/editor/protocol';
import { type TextKey, textsOf } from '../../i18n';
import { space, useTheme } from '../../kit';
import { emitItem, useParagraphContext } from '../bars/events';
import { highlightColorOf } from '../bars/FormattingBar';
import { RemoveFormatIcon } from '../bars/icons';
import { NoColorRow, Swatch } from './Swatch';

const text = textsOf('NoteEditor');
/**
 * The value to emit and the key of its label, in the order of display. The colour isn't here,
 * because the theme decides how each highlight looks; what is emitted stays the same in every
 * theme.
 */
const highlights: readonly [CommonEditorHighlight, TextKey<'NoteEditor'>][] = [
  ['yellow', 'colorYellow'],
  ['green', 'colorGreen'],
  ['blue', 'colorBlue'],
  ['purple', 'colorPurple'],
  ['red', 'colorRed'],
  ['orange', 'colorOrange'],
];

interface Props {
  owner: string;
  currentHighlight: CommonEditorHighlight | null;
}
export function HighlightPanel({ owner, currentHighlight }: Props) {
  const theme = useTheme();
  const [marked, setMarked] = useState<CommonEditorHighlight | null>(
    currentHighlight === 'mixed' ? null : currentHighlight,
  );
  // A context without a highlight gives null, which marks the first row. A record without a value
  // is passed over, so the mark stays.
  useParagraphContext(owner, ({ context }) => {
    if (context?.value) setMarked(context.value.highlight || null);
  });
  return (
    <View role="radiogroup" aria-label={text('formattingPanelHighlight')}>
      <NoColorRow
        icon={RemoveFormatIcon}
        title={text('highlightPanelNoHighlight')}
        isMarked={marked === null}
        onPress={() => emitItem(owner, { highlight: null })}
      />
      <View style={styles.row}>
        {highlights.map(([highlight, name]) => (
          <Swatch
            key={highlight}
            color={highlightColorOf(theme, highlight)}
            label={text(name)}
            isMarked={highlight === marked}
            onPress={() => emitItem(owner, { highlight })}
          />
        ))}
      </View>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', justifyContent: 'space-between', marginTop: space.md },
});
