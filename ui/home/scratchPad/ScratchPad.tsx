/*
 * Draws the field of the scratch pad and, below it, a counter near the limit or a band with a
 * button once the pad is full or more text is waiting. It keeps no text itself: the value comes in
 * as `bodyText`, and each change goes out through `handleChangeText`, whose owner decides what
 * comes back. The field takes its height from an invisible copy of the text that lies under it.
 */
import { useEffect, useRef } from 'react';
import { StyleSheet, TextInput, useWindowDimensions, View } from 'react-native';
import { isRTLText } from '../../data';
import { textsOf } from '../../i18n';
import {
  corners,
  FormattedMessage,
  fonts,
  HalcyonText,
  looks,
  PlaceholderLine,
  space,
  useFontScale,
  useTheme,
} from '../../kit';
import { isFull, isNearLimit, limitEntered, ScratchPadConstants } from './limits';

const text = textsOf('Home');
const { CHAR_LIMIT } = ScratchPadConstants;

interface Props {
  isLoading: boolean;
  bodyText: string;
  /** Whether more was pasted than there is room for. A note can hold all of it. */
  hasMore?: boolean;
  /**
   * Gets the text as it was entered, which may be longer than the limit. The owner has to split it
   * and pass the part to show back as `bodyText`.
   */
  handleChangeText(text: string): void;
  handleFocus(): void;
  handleBlur(): void;
  /** The text has just come near its limit. */
  handleNearLimit?(length: number): void;
  handleReachLimit?(length: number): void;
  handleConvertToNote(): void;
}
/** A field for a short text without formatting. It grows with the text. */
export function ScratchPad({
  isLoading,
  bodyText,
  hasMore = false,
  handleChangeText,
  handleFocus,
  handleBlur,
  handleNearLimit,
  handleReachLimit,
  handleConvertToNote,
}: Props) {
  const { home, textColor, list } = useTheme();
  const scale = useFontScale();
  const pad = useRef<View>(null);
  // A ref is enough, since the effect below reads it and a change of focus needs no new render.
  const isFocused = useRef(false);
  const { height } = useWindowDimensions();
  // The on-screen keyboard may cover it.
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is the height that changes
  useEffect(() => {
    if (!isFocused.current) return;
    // In a browser the view is a DOM element that can scroll itself into sight. Where that method
    // doesn't exist, the optional call does nothing.
    (pad.current as Partial<HTMLElement> | null)?.scrollIntoView?.({ block: 'nearest', behavior: 'smooth' });
  }, [height]);
  const change = (next: string) => {
    // `bodyText` is still the text before the change, so a limit is reported when it is crossed,
    // not on each letter after it. From 240 to 260 characters gives 'near', from 260 to 270 gives
    // null, and a paste from 100 to 346 gives 'reach' with the full length of 346.
    const limit = limitEntered(bodyText, next);
    if (limit === 'reach') handleReachLimit?.(next.length);
    else if (limit === 'near') handleNearLimit?.(next.length);
    handleChangeText(next);
  };
  const hint = text('scratchPadInputPlaceholder');
  // The copy and the field share this look. With different fonts or padding their lines would
  // break at different places, and the field would get the wrong height.
  const look = [
    fonts.main.regular,
    styles.text,
    { fontSize: looks.body.fontSize * scale, lineHeight: 22 * scale, color: textColor },
    // The alignment depends on the text, not on the language of the app.
    { textAlign: isRTLText(bodyText || hint) ? ('right' as const) : ('left' as const) },
  ];
  const counter = `${bodyText.length}/${CHAR_LIMIT}`;
  // In a browser, a line break at the very end of a text adds no height. With one more appended,
  // an empty line that the user has just begun is counted, and an empty pad is still one line
  // high.
  const withLastLine = `${bodyText}\n`;
  return (
    <View ref={pad} style={[styles.pad, { backgroundColor: home.scratchPadColor }]}>
      {isLoading ? (
        <View aria-hidden style={styles.text}>
          <PlaceholderLine width={90} color={home.shimmerColorPrimary} />
          <PlaceholderLine width={60} color={home.shimmerColorPrimary} />
        </View>
      ) : (
        <View style={{ flexGrow: 1 }}>
          {/* An invisible copy of the text, which gives the field its height. */}
          <HalcyonText aria-hidden maxFontSizeMultiplier={1} style={[look, styles.measure]}>
            {withLastLine}
          </HalcyonText>
          <TextInput
            multiline
            accessibilityLabel={text('widgetScratchPad')}
            value={bodyText}
            placeholder={hint}
            placeholderTextColor={list.subtitleColor}
            onChangeText={change}
            onFocus={() => {
              isFocused.current = true;
              handleFocus();
            }}
            onBlur={() => {
              isFocused.current = false;
              handleBlur();
            }}
            style={[look, styles.field]}
          />
        </View>
      )}
      {isNearLimit(bodyText) && !hasMore && (
        <HalcyonText look="small" style={[styles.counter, { color: list.subtitleColor }]}>
          {counter}
        </HalcyonText>
      )}
      {(isFull(bodyText) || hasMore) && (
        <View role="status" style={[styles.band, { backgroundColor: home.scratchPadFullColor }]}>
          <FormattedMessage
            text={text(hasMore ? 'scratchPadMoreText' : 'scratchPadFullText')}
            look="detail"
            tags={{
              button: (enclosed) => (
                <HalcyonText
                  role="button"
                  onPress={handleConvertToNote}
                  style={[fonts.main.semiBold, styles.convert]}
                >
                  {enclosed}
                </HalcyonText>
              ),
            }}
          />
        </View>
      )}
    </View>
  );
}

/**
 * `field` is stretched over the box that `measure` opens up, so `measure` has to stay in the
 * normal flow.
 */
const styles = StyleSheet.create({
  pad: {
    minHeight: 108,
    marginHorizontal: space.lg,
    marginBottom: space.lg,
    borderRadius: corners.card,
    overflow: 'hidden',
  },
  text: { paddingHorizontal: space.md, paddingVertical: space.md },
  measure: { opacity: 0, pointerEvents: 'none', whiteSpace: 'pre-wrap' } as never,
  field: {
    position: 'absolute',
    top: 0,
    bottom: 0,
    start: 0,
    end: 0,
    overflow: 'hidden',
    outlineStyle: 'none',
  } as never,
  counter: { alignSelf: 'flex-end', paddingHorizontal: space.md, paddingBottom: space.sm },
  band: { paddingHorizontal: space.md, paddingVertical: space.md },
  convert: { textDecorationLine: 'underline', padding: space.xs, margin: -space.xs },
});
