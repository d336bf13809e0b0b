import { createContext, type ReactNode, type Ref, useContext, useState } from 'react';
import {
  type LayoutChangeEvent,
  type StyleProp,
  StyleSheet,
  Text,
  type TextProps,
  type TextStyle,
} from 'react-native';
import { useFontScale } from '../environment';
import { fonts } from '../theme';
import { useTheme } from '../theme/ThemeProvider';

export interface HalcyonTextProps extends Omit<TextProps, 'onTextLayout'> {
  style?: StyleProp<TextStyle>;
  children?: ReactNode;
  /** An older name of `ellipsizeMode`. */
  lineBreakMode?: 'tail' | 'clip';
  onTextLayout?: (event: { nativeEvent: { lines: { width: number; height: number }[] } }) => void;
  ref?: Ref<Text>;
}

const usualSize = 16;
/** Height of a line of the typeface, for texts that don't set their own. */
const lineRatio = 1.257;

const InsideText = createContext(false);

export function scaleText(style: StyleProp<TextStyle>, scale: number): StyleProp<TextStyle> {
  if (scale === 1) return style;
  const { fontSize, lineHeight } = StyleSheet.flatten(style) ?? {};
  return [
    style,
    fontSize ? { fontSize: fontSize * scale } : null,
    lineHeight ? { lineHeight: lineHeight * scale } : null,
  ];
}

/** Every text of the app. Inside another one it is a run of that paragraph and takes over its look. */
export function HalcyonText({
  style,
  ellipsizeMode,
  lineBreakMode,
  allowFontScaling = true,
  adjustsFontSizeToFit,
  onLayout,
  onTextLayout,
  children,
  ...rest
}: HalcyonTextProps) {
  const { textColor } = useTheme();
  const isRun = useContext(InsideText);
  const fontScale = useFontScale();
  const [width, setWidth] = useState({ box: 0, text: 0 });
  const fit = adjustsFontSizeToFit && width.box && width.text > width.box ? width.box / width.text : 1;
  const isClipped = (ellipsizeMode ?? lineBreakMode) === 'clip';

  const own = isRun ? style : [fonts.main.regular, { fontSize: usualSize, color: textColor }, style];
  const scaled = scaleText(own, (allowFontScaling ? fontScale : 1) * fit);

  const handleLayout = (event: LayoutChangeEvent) => {
    onLayout?.(event);
    const { width: box, height } = event.nativeEvent.layout;
    if (adjustsFontSizeToFit) setWidth((old) => (old.box === box ? old : { ...old, box }));
    if (onTextLayout) {
      const { fontSize = usualSize, lineHeight = fontSize * lineRatio } = StyleSheet.flatten(scaled) ?? {};
      const count = Math.max(1, Math.round(height / lineHeight));
      const lines = Array.from({ length: count }, () => ({ width: box, height: height / count }));
      onTextLayout({ nativeEvent: { lines } });
    }
  };

  const text = (
    <Text
      {...rest}
      style={isClipped ? [scaled, { textOverflow: 'clip' } as TextStyle] : scaled}
      onLayout={onLayout || onTextLayout || adjustsFontSizeToFit ? handleLayout : undefined}
    >
      {isRun ? children : <InsideText.Provider value={true}>{children}</InsideText.Provider>}
    </Text>
  );
  if (!adjustsFontSizeToFit) return text;
  // An unseen copy on one endless line tells how wide the text would like to be.
  return (
    <>
      {text}
      <Text
        aria-hidden
        numberOfLines={1}
        style={[scaleText(own, fontScale), styles.measure]}
        onLayout={({ nativeEvent }) => {
          const wanted = nativeEvent.layout.width;
          setWidth((old) => (old.text === wanted ? old : { ...old, text: wanted }));
        }}
      >
        <InsideText.Provider value={true}>{children}</InsideText.Provider>
      </Text>
    </>
  );
}

const styles = StyleSheet.create({
  measure: {
    position: 'absolute',
    opacity: 0,
    width: 'max-content' as never,
    maxWidth: 'none' as never,
    pointerEvents: 'none',
  },
});
