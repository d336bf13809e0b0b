import { useMemo, useRef } from 'react';
import { PanResponder, StyleSheet, View, type ViewProps } from 'react-native';
import { useLatest } from '../../../base/timing';

interface DragHandleProps<Value> extends ViewProps {
  /** What is dragged, as it is now. */
  value: Value;
  /** Tells how far the finger has gone since it came down, and what the value was then. */
  onMove(from: Value, x: number, y: number): void;
  onEnd?(): void;
}
/** Something that a finger or the mouse takes hold of. Its owner gives it a place. */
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
