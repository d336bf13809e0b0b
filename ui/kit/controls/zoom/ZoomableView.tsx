import { type ReactNode, type Ref, useEffect, useImperativeHandle } from 'react';
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useLatest } from '../../../base/timing';
import { useZoom, type ZoomOptions } from './useZoom';
import type { Zoom } from './zoom';

export type ZoomHandle = Pick<ReturnType<typeof useZoom>, 'show' | 'reset' | 'enlarge'>;
interface ZoomableViewProps extends ZoomOptions {
  ref?: Ref<ZoomHandle>;
  accessibilityLabel: string;
  /** Drawn at the content's own size. */
  children: ReactNode;
  /** Lies over the content and stays where it is. */
  overlay?: ReactNode;
  /** Told of every step, and once more when it comes to rest. */
  onZoom?: (zoom: Zoom, isMoving: boolean) => void;
  style?: StyleProp<ViewStyle>;
}

/** Something larger than its room, or with more to see than fits: fingers, mouse, wheel and keys move and enlarge it. */
export function ZoomableView(props: ZoomableViewProps) {
  const { ref, accessibilityLabel, children, overlay, onZoom, style, ...options } = props;
  const { zoom, isMoving, view, show, reset, enlarge } = useZoom(options);
  useImperativeHandle(ref, () => ({ show, reset, enlarge }), [show, reset, enlarge]);
  const tell = useLatest(onZoom);
  const { x, y, scale } = zoom ?? { x: 0, y: 0, scale: 0 };
  useEffect(() => {
    if (scale) tell.current?.({ x, y, scale }, isMoving);
  }, [x, y, scale, isMoving, tell]);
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
  // Fingers and pictures know left and right, in every script.
  content: { position: 'absolute', left: 0, top: 0, transformOrigin: 'top left' },
});
