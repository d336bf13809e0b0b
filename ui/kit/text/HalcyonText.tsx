import { createContext, type KeyboardEvent, type ReactNode, type Ref, useContext, useState } from 'react';
import {
  type GestureResponderEvent,
  I18nManager,
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  Text,
  type TextProps,
  type TextStyle,
} from 'react-native';
import { useFontScale } from '../environment';
import { fonts, type Look, looks, textAlignStart } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

export interface HalcyonTextProps extends TextProps {
  /** The size of the letters and the height of the lines. */
  look?: Look;
  style?: StyleProp<TextStyle>;
  children?: ReactNode;
  /** An older name of `ellipsizeMode`. */
  lineBreakMode?: 'tail' | 'clip';
  ref?: Ref<Text>;
}

/** By how much a paragraph's font is enlarged. Texts inside it use the same factor. Absent outside of any text. */
const ScaleOfParagraph = createContext<number | undefined>(undefined);

export function scaleText(style: StyleProp<TextStyle>, scale: number): StyleProp<TextStyle> {
  if (scale === 1) return style;
  const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {};
  return [
    style,
    fontSize ? { fontSize: fontSize * scale } : null,
    lineHeight ? { lineHeight: lineHeight * scale } : null,
  ];
}

/** The user's font scale, as far as this text follows it. */
export function useTextScale({
  allowFontScaling = true,
  maxFontSizeMultiplier,
}: Pick<TextProps, 'allowFontScaling' | 'maxFontSizeMultiplier'>): number {
  const fontScale = useFontScale();
  if (!allowFontScaling) return 1;
  return maxFontSizeMultiplier ? Math.min(fontScale, maxFontSizeMultiplier) : fontScale;
}

/** Makes words in a text reachable and usable with the keyboard, too. A real button wouldn't flow with the line. */
const pressable = (onPress: NonNullable<TextProps['onPress']>) => ({
  role: 'link' as const,
  onPress,
  onKeyDown: (event: KeyboardEvent) => {
    if (event.key !== 'Enter') return;
    event.stopPropagation();
    onPress(event as unknown as GestureResponderEvent);
  },
});

/** Every text of the app. Inside another one it is a run of that paragraph and takes over its look. */
export function HalcyonText({
  look,
  style,
  ellipsizeMode,
  lineBreakMode,
  allowFontScaling,
  maxFontSizeMultiplier,
  adjustsFontSizeToFit,
  selectionColor,
  onLayout,
  onPress,
  children,
  ...rest
}: HalcyonTextProps) {
  const { textColor } = useTheme();
  const scaleOfParagraph = useContext(ScaleOfParagraph);
  const isRun = scaleOfParagraph !== undefined;
  const ownScale = useTextScale({ allowFontScaling, maxFontSizeMultiplier });
  const wanted = isRun && allowFontScaling !== false ? scaleOfParagraph : ownScale;
  const [width, setWidth] = useState({ box: 0, text: 0 });
  // A point less than the box, for widths that are rounded.
  const fit = adjustsFontSizeToFit && width.box && width.text > width.box ? (width.box - 1) / width.text : 1;
  const scale = wanted * fit;

  // Inside a text, colour alone doesn't show everybody what can be pressed, so it is underlined.
  const own = isRun
    ? [onPress && styles.link, look && looks[look], style]
    : [
        fonts.main.regular,
        I18nManager.isRTL && styles.turned,
        look ? looks[look] : styles.usual,
        { color: textColor },
        style,
      ];
  const selection = selectionColor && ({ '--selection-color': selectionColor } as TextStyle);

  const handleLayout = (event: LayoutChangeEvent) => {
    onLayout?.(event);
    const box = event.nativeEvent.layout.width;
    if (adjustsFontSizeToFit) setWidth((old) => (old.box === box ? old : { ...old, box }));
  };

  // For buttons, the browser handles the keys itself.
  const isButton = (rest.role ?? rest.accessibilityRole) === 'button';
  const text = (
    <Text
      // Only a text that had `onLayout` when it was mounted is measured.
      key={adjustsFontSizeToFit ? 'fits' : undefined}
      {...(onPress && (isButton ? { onPress } : pressable(onPress)))}
      {...rest}
      ellipsizeMode={ellipsizeMode ?? lineBreakMode}
      style={selection ? [scaleText(own, scale), selection] : scaleText(own, scale)}
      onLayout={onLayout || adjustsFontSizeToFit ? handleLayout : undefined}
    >
      {/* Plain strings have no inner texts that need the factor. */}
      {typeof children === 'string' ? (
        children
      ) : (
        <ScaleOfParagraph.Provider value={scale}>{children}</ScaleOfParagraph.Provider>
      )}
    </Text>
  );
  if (!adjustsFontSizeToFit) return text;
  // An invisible copy on a single line tells how wide the text would be without a limit.
  return (
    <>
      {text}
      <Text
        aria-hidden
        numberOfLines={1}
        style={[scaleText(own, wanted), styles.measure]}
        onLayout={({ nativeEvent }) => {
          const text = nativeEvent.layout.width;
          setWidth((old) => (old.text === text ? old : { ...old, text }));
        }}
      >
        <ScaleOfParagraph.Provider value={wanted}>{children}</ScaleOfParagraph.Provider>
      </Text>
    </>
  );
}

const styles = StyleSheet.create({
  usual: { fontSize: 16 },
  /** Where texts run from right to left, aligns a name in Latin letters with the other names. */
  turned: { textAlign: textAlignStart },
  link: { textDecorationLine: 'underline' },
  measure: {
    position: 'absolute',
    opacity: 0,
    width: 'max-content' as never,
    maxWidth: 'none' as never,
    pointerEvents: 'none',
  },
});
