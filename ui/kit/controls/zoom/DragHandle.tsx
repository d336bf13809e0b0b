import { useMemo, useRef } from 'react';
import { PanResponder, StyleSheet, View, type ViewProps } from 'react-native';
import { useLatest } from '../../../base/timing';

interface DragHandleProps<Value> extends ViewProps {
  /** What is dragged, as it is now. */
  value: Value;
  /** Called with the distance that the finger has moved since it came down, and the value at that time. */
  onMove(from: Value, x: number, y: number): void;
  onEnd?(): void;
}
/** Something that can be dragged by a finger or the mouse. Its owner determines its position. */
export function DragHandle<Value>({ value, onMove, onEnd, style, ...view }: DragHandleProps<Value>) {
  const latest = useLatest({ value, onMove, onEnd });
  const from = useRef(value);
  const { panHandlers } = useMemo(
    () =>
      PanResponder.create({
        onStartShouldSetPanResponder: () => true,
        onPanResponderGrant: () => {
          from.current = latest.current.value;
        },
        onPanResponderMove: (_, { dx, dy }) => latest.current.onMove(from.current, dx, dy),
        onPanResponderRelease: () => latest.current.onEnd?.(),
        onPanResponderTerminate: () => latest.current.onEnd?.(),
        onPanResponderTerminationRequest: () => false,
      }),
    [latest],
  );
  return <View {...view} {...panHandlers} style={[styles.handle, style]} />;
}

const styles = StyleSheet.create({ handle: { position: 'absolute', touchAction: 'none' as never } });
