/*
 * Cuts a text into chunks and draws them in one paragraph, plain ones as strings and highlighted
 * ones as nested texts with their own style and press handler. The finds come from search words or
 * from b tags; a translated text takes the second way, after tags were put around its inserted
 * values. Chunks are positions in the text as given, so the shown letters keep their case and
 * accents.
 */
import type { StyleProp, TextStyle } from 'react-native';
import { type I18NTable, type TextKey, translate } from '../../i18n';
import { fonts } from '../theme';
import { findChunks, findTagged, findWords, withoutTags } from './chunks';
import { HalcyonText, type HalcyonTextProps } from './HalcyonText';

/**
 * `onPress` is left out because here it belongs to the highlighted parts, not to the paragraph.
 */
type ParagraphProps = Omit<HalcyonTextProps, 'children' | 'onPress'>;

interface HighlighterProps extends ParagraphProps {
  textToHighlight: string;
  searchWords?: readonly string[];
  highlightStyle?: StyleProp<TextStyle>;
  /**
   * Applied to text and words before they are compared, for instance to ignore accents; what is
   * shown stays as it was. Has no effect with `isWhole`.
   */
  sanitize?: (text: string) => string;
  /** Highlights only whole words, or beginnings where a word has an asterisk, as the search for notes does. */
  isWhole?: boolean;
  /** Words are always matched literally. */
  autoEscape?: boolean;
  onPress?: (text: string) => void;
}

/** Highlights words wherever they occur, also inside other words and in any case. */
export function Highlighter({
  textToHighlight,
  searchWords = [],
  highlightStyle,
  sanitize,
  isWhole = false,
  autoEscape: _,
  onPress,
  ...paragraph
}: HighlighterProps) {
  const drawn =
    searchWords.length === 0
      ? textToHighlight
      : (isWhole
          ? findWords(textToHighlight, searchWords)
          : findChunks(textToHighlight, searchWords, sanitize)
        ).map(({ start, end, highlight }) => {
          const text = textToHighlight.slice(start, end);
          if (!highlight) return text;
          // Chunks don't overlap, so `start` is a unique key. `onPress` gets the letters as shown:
          // 'Work' when the search was for 'work'.
          return (
            <HalcyonText key={start} style={highlightStyle} onPress={onPress && (() => onPress(text))}>
              {text}
            </HalcyonText>
          );
        });
  return (
    <HalcyonText accessibilityLabel={textToHighlight} {...paragraph}>
      {drawn}
    </HalcyonText>
  );
}

interface BTagsProps extends ParagraphProps {
  textToHighlight: string;
  textStyles?: StyleProp<TextStyle>;
  highlightTextStyles?: StyleProp<TextStyle>;
  onPress?: () => void;
}

/** Highlights what stands between b tags. */
export function HighlightBTags({
  textToHighlight,
  textStyles,
  highlightTextStyles = fonts.main.bold,
  onPress,
  ...paragraph
}: BTagsProps) {
  return (
    <HalcyonText style={textStyles} {...paragraph}>
      {findTagged(textToHighlight).map(({ start, end, highlight }) => {
        const text = textToHighlight.slice(start, end);
        if (!highlight) return text;
        // Spaces between tagged words stay plain, so 'New note' gives two runs, each with
        // `onPress`. The tags are cut only now, since the positions count them.
        return (
          <HalcyonText key={start} style={highlightTextStyles} onPress={onPress}>
            {withoutTags(text)}
          </HalcyonText>
        );
      })}
    </HalcyonText>
  );
}

interface LocalizedProps<Table extends I18NTable> extends ParagraphProps {
  translationTable: Table;
  translationKey: TextKey<Table>;
  translationVariables: Record<string, string | number>;
  /** All of them when absent. */
  keysOfVariablesToHighlight?: readonly string[];
  textStyles?: StyleProp<TextStyle>;
  variableTextStyles?: StyleProp<TextStyle>;
  onPress?: () => void;
}

/** A text from the catalogue in which the inserted values are highlighted. */
export function LocalizedHighlighter<Table extends I18NTable>({
  translationTable,
  translationKey,
  translationVariables,
  keysOfVariablesToHighlight,
  variableTextStyles,
  ...rest
}: LocalizedProps<Table>) {
  // With 'title' as the only key, { count: 3, title: 'Trip' } keeps 3 as it is and puts b tags
  // around 'Trip'. An empty list highlights no value.
  const display = Object.fromEntries(
    Object.entries(translationVariables).map(([name, value]) => [
      name,
      !keysOfVariablesToHighlight || keysOfVariablesToHighlight.includes(name) ? `<b>${value}</b>` : value,
    ]),
  );
  return (
    <HighlightBTags
      {...rest}
      textToHighlight={translate(translationTable, translationKey, display)}
      highlightTextStyles={variableTextStyles}
    />
  );
}
