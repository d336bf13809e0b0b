import { useEffect, useRef, useState } from 'react';
import { StyleSheet, TextInput, useWindowDimensions } from 'react-native';
import { type DrawingViewProps, type DrawnText, LINE_HEIGHT } from '../../../host/types';
import { textsOf } from '../../i18n';
import { Colors, corners, fonts, host, useLatest } from '../../kit';
import { linesOf, TEXT_MARGIN } from './marks';

const text = textsOf('InkScreen');

interface Props {
  zoom: DrawingViewProps['zoom'];
  sheetWidth: number;
  /** What will be drawn of these words. */
  textOf(words: string): DrawnText;
  first: string;
  /** Nothing is left to be written: the person has touched something else. */
  onDone(written: string): void;
}
/** Words are written where they will stand. */
export function TextOnSheet({ zoom, sheetWidth, textOf, first, onDone }: Props) {
  const [written, setWritten] = useState(first);
  const isDone = useRef(false);
  const latest = useLatest(() => {
    if (isDone.current) return;
    isDone.current = true;
    onDone(written);
  });
  // The paper keeps the focus where it is, so a touch of it says nothing by itself.
  useEffect(() => () => latest.current(), [latest]);
  const drawn = textOf(written);
  const size = drawn.size * zoom.scale;
  const start = zoom.x + drawn.at[0] * zoom.scale;
  // The sheet may reach beyond the screen, or end before it.
  const screenEnd = useWindowDimensions().width - TEXT_MARGIN;
  const end = Math.min(screenEnd, zoom.x + (sheetWidth - TEXT_MARGIN) * zoom.scale);
  const room = Math.min(screenEnd - TEXT_MARGIN, (sheetWidth - 2 * TEXT_MARGIN) * zoom.scale);
  const widthOf = (line: string) => host().drawing.textWidth(line, size);
  const lines = linesOf(written, (line) => widthOf(line) > room);
  const width = Math.min(room, Math.max(Math.min(LEAST * size, end - start), ...lines.map(widthOf)));
  // The browser may break a text in other places, and need a line more.
  const count = lines.length > written.split('\n').length ? lines.length + 1 : lines.length;
  return (
    <TextInput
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
/** An empty field is so many times as wide as a letter is high, where there is room. */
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
