/*
 * Offers the text styles as radio rows, each with an arrow that asks for the options of that
 * style. The same table of rows gives titleOfHeading its names. Presses only emit items to the
 * owner, and the mark waits for the next paragraph context that carries a value.
 */
import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { CommonEditorHeading } from '../../../pages/editor/protocol';
import { type TextKey, textsOf } from '../../i18n';
import { ArrowRightIcon, corners, fonts, HalcyonText, space, useTheme } from '../../kit';
import { emitItem, useParagraphContext } from '../bars/events';

const text = textsOf('NoteEditor');

/** Each is drawn as it will look. */
const rows: {
  style: CommonEditorHeading;
  title: TextKey<'NoteEditor'>;
  /**
   * Also sets the line height, 6 more than the size: 26 gets 32. Scaling stops at 1.3, so the
   * largest letters reach 26 * 1.3 = 33.8 and still fit the fixed row height of 51.
   */
  size: number;
  isBold: boolean;
}[] = [
  { style: 'h1', title: 'semanticStylePanelLargeHeader', size: 26, isBold: true },
  { style: 'h2', title: 'semanticStylePanelMediumHeader', size: 23, isBold: false },
  { style: 'h3', title: 'semanticStylePanelSmallHeader', size: 19, isBold: true },
  { style: 'p', title: 'semanticStylePanelNormalText', size: 16, isBold: false },
];

/** Empty for a selection of several kinds, and for kinds that the panel doesn't offer. */
export const titleOfHeading = (heading: CommonEditorHeading | undefined): string => {
  // An empty or undefined heading equals no style in the table, so find gives undefined and the
  // title is empty.
  const row = rows.find(({ style }) => style === heading);
  return row ? text(row.title) : '';
};

interface Props {
  owner: string;
  currentSemanticStyle: CommonEditorHeading;
}
export function SemanticStylePanel({ owner, currentSemanticStyle }: Props) {
  const { formattingBar, textColor } = useTheme();
  // The prop only seeds the mark. A later change of the prop is ignored while the panel stays
  // mounted; after that the contexts decide.
  const [marked, setMarked] = useState(currentSemanticStyle);
  useParagraphContext(owner, ({ context }) => {
    // A context without a value leaves the mark alone, whereas an empty heading clears it, because
    // no row has '' as its style.
    if (context?.value) setMarked(context.value.heading || '');
  });
  return (
    <View role="radiogroup" aria-label={text('formattingPanelSemanticStyle')}>
      {rows.map(({ style, title, size, isBold }) => {
        const isMarked = style === marked;
        // The title goes along already translated, so the receiver needn't look up the style's
        // name again.
        const options = { kind: 'style-options', semanticStyle: style, title: text(title) };
        // The radio button and the arrow are siblings and not nested, so a press on the arrow asks
        // for the options without applying the style.
        return (
          <View
            key={style}
            style={[styles.row, isMarked && { backgroundColor: formattingBar.activeBackgroundColor }]}
          >
            <Pressable
              role="radio"
              aria-checked={isMarked}
              onPress={() => emitItem(owner, { kind: 'apply-style', semanticStyle: style })}
              style={styles.name}
            >
              <HalcyonText
                numberOfLines={1}
                maxFontSizeMultiplier={1.3}
                style={[
                  isBold && fonts.main.bold,
                  { fontSize: size, lineHeight: size + 6 },
                  { color: isMarked ? formattingBar.activeIconColor : textColor },
                ]}
              >
                {text(title)}
              </HalcyonText>
            </Pressable>
            <Pressable
              role="button"
              accessibilityLabel={text('semanticStylesPanelOptions', { HEADER_STYLE: text(title) })}
              onPress={() => emitItem(owner, options)}
              style={styles.arrow}
            >
              <ArrowRightIcon size={20} />
            </Pressable>
          </View>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({
  row: {
    height: 51,
    flexDirection: 'row',
    alignItems: 'center',
    marginHorizontal: -space.sm,
    borderRadius: corners.button,
  },
  name: { flex: 1, height: '100%', justifyContent: 'center', paddingStart: space.sm },
  arrow: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
