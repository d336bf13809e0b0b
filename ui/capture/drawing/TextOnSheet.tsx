import { useEffect, useRef, useState } from 'react';
import { StyleSheet, TextInput, useWindowDimensions } from 'react-native';
import { linesOf } from '../../../core/lines';
import { type DrawingViewProps, type DrawnText, LINE_HEIGHT } from '../../../host/types';
import { textsOf } from '../../i18n';
import { Colors, corners, fonts, host, useLatest } from '../../kit';
import { TEXT_MARGIN } from './marks';

const text = textsOf('InkScreen');

interface Props {
  zoom: DrawingViewProps['zoom'];
  sheetWidth: number;
  /** Converts the typed words to a mark on the sheet. */
  textOf(words: string): DrawnText;
  first: string;
  /** Called when the user touches something else, with the final text. */
  onDone(written: string): void;
}
/** Lets the user type words at their place on the sheet. */
export function TextOnSheet({ zoom, sheetWidth, textOf, first, onDone }: Props) {
  const [written, setWritten] = useState(first);
  const isDone = useRef(false);
  const latest = useLatest(() => {
    if (isDone.current) return;
    isDone.current = true;
    onDone(written);
  });
  // Touching the paper doesn't take away the focus, so save the text when this component is removed.
  useEffect(() => () => latest.current(), [latest]);
  const field = useRef<TextInput>(null);
  const window = useWindowDimensions();
  // biome-ignore lint/correctness/useExhaustiveDependencies: the keyboard may cover it now, or it has moved with the picture
  useEffect(() => {
    (field.current as unknown as HTMLElement).scrollIntoView({ block: 'center' });
  }, [window.height, zoom.scale]);
  const drawn = textOf(written);
  const size = drawn.size * zoom.scale;
  const start = zoom.x + drawn.at[0] * zoom.scale;
  // The sheet may be wider or narrower than the screen.
  const screenEnd = window.width - TEXT_MARGIN;
  const end = Math.min(screenEnd, zoom.x + (sheetWidth - TEXT_MARGIN) * zoom.scale);
  const room = Math.min(screenEnd - TEXT_MARGIN, (sheetWidth - 2 * TEXT_MARGIN) * zoom.scale);
  const widthOf = (line: string) => host().drawing.textWidth(line, size);
  const lines = linesOf(written, (line) => widthOf(line) > room);
  const widest = Math.min(room, Math.max(...lines.map(widthOf)));
  const width = Math.max(Math.min(LEAST * size, end - start, room), widest);
  // The browser may break lines at other places, and need one more.
  const count = lines.length > written.split('\n').length ? lines.length + 1 : lines.length;
  return (
    <TextInput
      ref={field}
      autoFocus
      multiline
      value={written}
      onChangeText={setWritten}
      onBlur={() => latest.current()}
      accessibilityLabel={text('inkTextTitle')}
      style={[
        styles.field,
        {
          left: Math.max(TEXT_MARGIN, Math.min(start, end - width)) - PADDING - 1,
          top: zoom.y + drawn.at[1] * zoom.scale - (size * LINE_HEIGHT) / 2 - PADDING - 1,
          width: width + 3 * PADDING,
          // What is written from the right begins where it will be drawn.
          paddingRight: width - widest + PADDING,
          height: count * size * LINE_HEIGHT + 2 * PADDING + 2,
          fontSize: size,
          lineHeight: size * LINE_HEIGHT,
          color: drawn.color,
        },
      ]}
    />
  );
}
const PADDING = 4;
/** The width of an empty field, as a multiple of the font size, if there is room. */
const LEAST = 2.5;

const styles = StyleSheet.create({
  field: {
    ...fonts.main.semiBold,
    position: 'absolute',
    padding: PADDING,
    borderWidth: 1,
    borderColor: Colors.OceanBoatBlueDark,
    borderRadius: corners.thumbnail,
    backgroundColor: 'rgba(255, 255, 255, 0.75)',
    overflow: 'hidden',
  },
});
