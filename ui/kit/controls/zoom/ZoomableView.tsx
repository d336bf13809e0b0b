import { type ReactNode, type Ref, useEffect, useImperativeHandle } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useLatest } from '../../../base/timing';
import { useZoom, type ZoomOptions } from './useZoom';
import type { Zoom } from './zoom';

export type ZoomHandle = Pick<ReturnType<typeof useZoom>, 'show' | 'reset' | 'enlarge'>;
interface ZoomableViewProps extends ZoomOptions {
  ref?: Ref<ZoomHandle>;
  accessibilityLabel: string;
  /** Must be drawn at the content's own size. */
  children: ReactNode;
  /** Shown over the content, without moving along. */
  overlay?: ReactNode;
  /** Called with each step, and once more at the end. */
  onZoom?: (zoom: Zoom, isMoving: boolean, isEnlarged: boolean) => void;
  style?: StyleProp<ViewStyle>;
}

/**
 * Shows content that is larger than its space, or that has details to enlarge. It can be moved and enlarged by fingers,
 * mouse, wheel and keys.
 */
export function ZoomableView(props: ZoomableViewProps) {
  const { ref, accessibilityLabel, children, overlay, onZoom, style, ...options } = props;
  const { zoom, isMoving, isEnlarged, view, show, reset, enlarge } = useZoom(options);
  useImperativeHandle(ref, () => ({ show, reset, enlarge }), [show, reset, enlarge]);
  const tell = useLatest(onZoom);
  const { x, y, scale } = zoom ?? { x: 0, y: 0, scale: 0 };
  useEffect(() => {
    if (scale) tell.current?.({ x, y, scale }, isMoving, isEnlarged);
  }, [x, y, scale, isMoving, isEnlarged, tell]);
  return (
    <View {...view} role="group" accessibilityLabel={accessibilityLabel} style={[style, view.style]}>
      {scale ? (
        <View style={[styles.content, options.content, { transform: transformOf({ x, y, scale }) }]}>
          {children}
        </View>
      ) : null}
      {overlay}
    </View>
  );
}

/** For a view whose origin is its top left corner. */
export const transformOf = ({ x, y, scale }: Zoom) => [{ translateX: x }, { translateY: y }, { scale }];

const styles = StyleSheet.create({
  // Left and right are the same for pictures and fingers in every language.
  content: { position: 'absolute', left: 0, top: 0, transformOrigin: 'top left' },
});
