import { useEffect, useRef, useState } from 'react';
import { StyleSheet, TextInput, useWindowDimensions } from 'react-native';
import { type DrawnPoint, LINE_HEIGHT } from '../../../host/types';
import { textsOf } from '../../i18n';
import { Colors, corners, fonts, host, useLatest } from '../../kit';
import { linesOf } from './marks';

const text = textsOf('InkScreen');

interface Props {
  /** Where its first line begins, and how large a letter is, on the screen. */
  at: DrawnPoint;
  size: number;
  color: string;
  first: string;
  /** Nothing is left to be written: the person has touched something else. */
  onDone(written: string): void;
}
/** Words are written where they will stand. */
export function TextOnSheet({ at, size, color, first, onDone }: Props) {
  const [written, setWritten] = useState(first);
  const field = useRef<TextInput>(null);
  useEffect(() => field.current?.focus(), []);
  const isDone = useRef(false);
  const latest = useLatest(() => {
    if (isDone.current) return;
    isDone.current = true;
    onDone(written);
  });
  // The paper keeps the focus where it is, so a touch of it says nothing by itself.
  useEffect(() => () => latest.current(), [latest]);
  const { width: screen } = useWindowDimensions();
  const room = Math.max(LEAST * size, screen - at[0] - 3 * PADDING);
  const widthOf = (line: string) => host().drawing.textWidth(line, size);
  const lines = written.split('\n').flatMap((line) => {
    const broken = linesOf(line, (part) => widthOf(part) > room);
    return broken.length ? broken : [line];
  });
  return (
    <TextInput
      ref={field}
      multiline
      value={written}
      onChangeText={setWritten}
      onBlur={() => latest.current()}
      accessibilityLabel={text('inkTextTitle')}
      style={[
        styles.field,
        {
          left: at[0] - PADDING - 1,
          top: at[1] - (size * LINE_HEIGHT) / 2 - PADDING - 1,
          width: Math.min(room, Math.max(LEAST * size, ...lines.map(widthOf))) + 3 * PADDING,
          height: lines.length * size * LINE_HEIGHT + 2 * PADDING + 2,
          fontSize: size,
          lineHeight: size * LINE_HEIGHT,
          color,
        },
      ]}
    />
  );
}
const PADDING = 4;
/** An empty field is so many times as wide as a letter is high. */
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
