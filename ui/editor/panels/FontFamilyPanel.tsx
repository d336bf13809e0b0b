/*
 * Offers the font families as a radio group of cards, each with its title set in its own typeface.
 * The cards come from one table, filtered by the locale, and the same table gives other panels the
 * title of a font. A press emits the family for the owner; the mark moves only when the paragraph
 * context reports the new family.
 */
import { useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { CommonEditorFontFamily } from '../../../pages/editor/protocol';
import { getLocale, type TextKey, textsOf } from '../../i18n';
import { corners, HalcyonText, space, useTheme } from '../../kit';
import { loadTypefacesOfNotes } from '../../kit/theme/typeface';
import { emitItem, useParagraphContext } from '../bars/events';

const text = textsOf('NoteEditor');

interface Family {
  value: CommonEditorFontFamily;
  title: TextKey<'NoteEditor'>;
  /** Its own letters, as the page draws them. */
  fontFamily: string;
  /** Has no letters for other scripts. */
  isLatinOnly?: boolean;
}
/**
 * The cards appear in this order. Each fontFamily is a list with fallbacks, so a title is still
 * drawn where the first typeface is absent.
 */
const families: readonly Family[] = [
  { value: 'sans-serif', title: 'fontSansSerif', fontFamily: "'Source Sans Pro', system-ui, sans-serif" },
  { value: 'serif', title: 'fontSerif', fontFamily: "Georgia, 'Noto Serif', 'Times New Roman', serif" },
  {
    value: 'slab-serif',
    title: 'fontSlabSerif',
    fontFamily: "'Roboto Slab', Rockwell, 'Noto Serif', serif",
    isLatinOnly: true,
  },
  {
    value: 'monospace',
    title: 'fontMonospace',
    fontFamily: "ui-monospace, Menlo, 'Roboto Mono', 'DejaVu Sans Mono', monospace",
  },
  {
    value: 'script',
    title: 'fontScript',
    fontFamily: "'Dancing Script', 'Snell Roundhand', 'Segoe Script', cursive",
    isLatinOnly: true,
  },
  {
    value: 'handwritten',
    title: 'fontHandwritten',
    fontFamily: "Caveat, 'Coming Soon', 'Bradley Hand', 'Segoe Print', cursive",
    isLatinOnly: true,
  },
];
/**
 * Tags are compared whole, so a regional one counts only if it is listed itself, as pt_BR is
 * beside pt.
 */
const latinLocales = new Set(
  'cs da de en en_XA es fi fr id in it kab ms nl no pl pt pt_BR sv tr vi'.split(' '),
);

/** Empty for a selection of several fonts. */
export const titleOfFont = (family: CommonEditorFontFamily | undefined): string => {
  // No entry has the value 'mixed', so that one ends as an empty title, just as undefined does.
  const found = families.find(({ value }) => value === family);
  return found ? text(found.title) : '';
};

interface Props {
  owner: string;
  currentFontFamily: CommonEditorFontFamily;
}
export function FontFamilyPanel({ owner, currentFontFamily }: Props) {
  const { formattingBar, textColor } = useTheme();
  const [marked, setMarked] = useState(currentFontFamily);
  // A context without a font family becomes 'mixed', which no card carries, so no card is marked.
  // A record without a value changes nothing.
  useParagraphContext(owner, ({ context }) => {
    if (context?.value) setMarked(context.value.fontfamily || 'mixed');
  });
  // In a locale outside the set, such as ja, the slab serif, script and handwritten cards are left
  // out and three remain.
  const isLatin = latinLocales.has(getLocale());
  // Runs once, when the panel appears. A failed load is ignored, as the fallbacks still draw the
  // titles. The void keeps the promise from being returned to React, which expects an effect to
  // return a cleanup function or nothing.
  useEffect(() => void loadTypefacesOfNotes().catch(() => {}), []);
  return (
    <View role="radiogroup" aria-label={text('formattingPanelFontStyle')} style={styles.fonts}>
      {families
        .filter(({ isLatinOnly }) => isLatin || !isLatinOnly)
        .map(({ value, title, fontFamily }) => {
          // The marked card differs in border, ground and letter colour, and also reports itself
          // as checked to screen readers.
          const isMarked = value === marked;
          return (
            <Pressable
              key={value}
              role="radio"
              aria-checked={isMarked}
              accessibilityLabel={text(title)}
              onPress={() => emitItem(owner, { fontFamily: value })}
              style={[
                styles.font,
                { borderColor: isMarked ? formattingBar.activeIconColor : formattingBar.borderColor },
                isMarked && { borderWidth: 2, backgroundColor: formattingBar.activeBackgroundColor },
              ]}
            >
              <HalcyonText
                look="heading"
                maxFontSizeMultiplier={1.3}
                adjustsFontSizeToFit
                numberOfLines={1}
                style={{
                  textAlign: 'center',
                  fontFamily,
                  fontWeight: '400',
                  color: isMarked ? formattingBar.activeIconColor : textColor,
                }}
              >
                {text(title)}
              </HalcyonText>
            </Pressable>
          );
        })}
    </View>
  );
}

const styles = StyleSheet.create({
  fonts: { flexDirection: 'row', flexWrap: 'wrap', gap: space.sm, paddingTop: space.xs },
  font: {
    flexGrow: 1,
    flexBasis: '40%',
    height: 66,
    paddingHorizontal: space.sm,
    justifyContent: 'center',
    borderWidth: 1,
    borderRadius: corners.card,
  },
});
