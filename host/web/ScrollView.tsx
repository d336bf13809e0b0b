import { type Ref, useMemo } from 'react';
import type {
  NativeScrollEvent,
  NativeSyntheticEvent,
  ScrollView as Scroller,
  ScrollViewProps,
} from 'react-native';
import { Keyboard, ScrollView as Scrolling } from 'react-native-web';
import { moveByWheel } from './mouse';

const hideKeyboard: ScrollViewProps['onTouchMove'] = ({ target }) => {
  if ((target as unknown) !== document.activeElement) Keyboard.dismiss();
};

type ScrollEvent = NativeSyntheticEvent<NativeScrollEvent>;
/**
 * If lines run to the left, browsers use negative numbers for what is scrolled sideways. Screens get the distance from the
 * start.
 */
function fromStart(event: ScrollEvent): ScrollEvent {
  const { contentOffset, contentSize, layoutMeasurement } = event.nativeEvent;
  const { x, y } = contentOffset;
  return {
    ...event,
    nativeEvent: {
      contentSize,
      layoutMeasurement,
      contentOffset: { x: Math.abs(x), y },
    } as NativeScrollEvent,
  };
}
function scrollFromStart(node: Scroller): void {
  const scrollTo = node.scrollTo.bind(node);
  node.scrollTo = (to) => scrollTo(typeof to === 'object' ? { ...to, x: -(to.x ?? 0) } : to);
  node.scrollToEnd = (options) => node.scrollTo({ ...options, x: (node as unknown as Element).scrollWidth });
}

/**
 * The web library closes the keyboard whenever something scrolls. But browsers also scroll by themselves, to a touched field
 * that the keyboard covers, which would close the keyboard at once. So here only a finger closes it.
 */
export function ScrollView({
  keyboardDismissMode,
  ref,
  ...props
}: ScrollViewProps & { ref?: Ref<Scroller> }) {
  const { horizontal, onScroll } = props;
  const isTurned = !!horizontal && document.dir === 'rtl';
  const sidewaysRef = useMemo(
    () => (node: Scroller | null) => {
      if (node && isTurned) scrollFromStart(node);
      const stop = node && moveByWheel(node as unknown as HTMLElement);
      const release = typeof ref === 'function' ? ref(node) : undefined;
      if (ref && typeof ref !== 'function') ref.current = node;
      return () => {
        stop?.();
        if (release) release();
        else if (typeof ref === 'function') ref(null);
        else if (ref) ref.current = null;
      };
    },
    [ref, isTurned],
  );
  return (
    <Scrolling
      onTouchMove={keyboardDismissMode === 'on-drag' ? hideKeyboard : undefined}
      {...props}
      ref={horizontal ? sidewaysRef : ref}
      {...(isTurned && onScroll && { onScroll: (event: ScrollEvent) => onScroll(fromStart(event)) })}
    />
  );
}
