/*
 * Puts swipe buttons beside a list row and lets one row of a list stay open at a time. The
 * provider shares one close function through context: a row whose buttons have opened hands in its
 * own, and the start of the next swipe, or a touch outside the buttons, calls it. That function
 * does nothing while its row is under a finger. Without a provider the context's functions are
 * empty, so rows still swipe but don't close one another.
 */
import { createContext, type ReactNode, useCallback, useContext, useMemo, useRef } from 'react';
import { Dimensions, Pressable, StyleSheet, View } from 'react-native';
import { Colors, HalcyonText, looks, Swipeable, type SwipeableHandle, useLatest } from '../kit';
import type { SwipeButtonLook } from './rowOptions';

type Close = () => void;
interface ActiveSwipe {
  onSwipeOpen(close: Close): void;
  onSwipeClose(): void;
  onSwipeStart(): void;
  closeOpenSwipe(): void;
}
const ActiveSwipeContext = createContext<ActiveSwipe>({
  onSwipeOpen() {},
  onSwipeClose() {},
  onSwipeStart() {},
  closeOpenSwipe() {},
});
export const useActiveSwipe = () => useContext(ActiveSwipeContext);

/** Keeps at most one row of a list open. */
export function ActiveSwipeProvider({ children }: { children: ReactNode }) {
  // Made once: `active` lives in this closure rather than in state, so opening or closing a row
  // re-renders neither the provider nor its consumers.
  const value = useMemo((): ActiveSwipe => {
    let active: Close | undefined;
    return {
      onSwipeOpen(close) {
        active = close;
      },
      onSwipeClose() {
        active = undefined;
      },
      // Leaves the entry in place until the next open row replaces it, unlike closeOpenSwipe,
      // which clears it.
      onSwipeStart: () => active?.(),
      closeOpenSwipe() {
        active?.();
        active = undefined;
      },
    };
  }, []);
  return <ActiveSwipeContext.Provider value={value}>{children}</ActiveSwipeContext.Provider>;
}

/**
 * If the width is 0, 550 stands in and gives 467.5; a width of 400 gives 340.
 */
export const getDefaultSwipeableRowActivationDistance = (): number =>
  0.85 * (Dimensions.get('window').width || 550);

/**
 * On the web, dataSet.swipeButton becomes the attribute data-swipe-button, which SwipeEndsAtTouch
 * looks for from the touched element upwards.
 */
const ofSwipe = { dataSet: { swipeButton: true } } as object;
/** Closes the open row at any touch within, except on its own buttons: the row would slide over them. */
export function SwipeEndsAtTouch({ children }: { children: ReactNode }) {
  const { closeOpenSwipe } = useActiveSwipe();
  return (
    <View
      style={{ flex: 1 }}
      onStartShouldSetResponderCapture={({ target }) => {
        // Runs in the capture phase, before the children see the touch, and the false below leaves
        // the touch to them.
        if (!(target as unknown as Element).closest('[data-swipe-button]')) closeOpenSwipe();
        return false;
      }}
    >
      {children}
    </View>
  );
}

const SwipeButton = ({
  Icon,
  color = Colors.White,
  accessibilityLabel,
  onPress,
  text,
}: SwipeButtonLook & { onPress(): void; text?: string }) => (
  <View {...ofSwipe} style={{ height: '100%', backgroundColor: color }}>
    <Pressable role="button" accessibilityLabel={accessibilityLabel} onPress={onPress} style={styles.button}>
      {text ? <HalcyonText style={styles.text}>{text}</HalcyonText> : null}
      {Icon && <Icon color={Colors.White} />}
    </Pressable>
  </View>
);

interface Props {
  /** Bits: each is a button. Higher ones than the last are ignored. */
  swipeOptions?: number;
  lastOption: number;
  buttonPropsForSwipeOption?: (option: number) => SwipeButtonLook | undefined;
  onSelectedSwipeOption(option: number): void;
  /** A swipe that is released beyond this distance carries out the action itself. Without a distance, it never does. */
  activationDistance?: number;
  bounceOnMount?: boolean;
  onSwipeStart?: () => void;
  onSwipeRelease?: () => void;
  onSwipeOpen?: (close: Close) => void;
  onSwipeClose?: () => void;
  onSwipeBeyondActivationDistance?: () => void;
  changeIsAnySwipeOpen?: (isOpen: boolean) => void;
  children: ReactNode;
}
export function SwipeableRow(props: Props) {
  const { swipeOptions = 0, lastOption, buttonPropsForSwipeOption, onSelectedSwipeOption } = props;
  const latest = useLatest(props);
  const list = useActiveSwipe();
  const row = useRef<{ control?: SwipeableHandle; isSwiping: boolean }>({ isSwiping: false }).current;
  // Its identity stays the same, because row is one object for the component's life, so the list
  // can hold on to it.
  const close = useCallback(() => {
    // While a finger moves the row, leave it alone.
    if (!row.isSwiping) row.control?.recenter();
  }, [row]);
  // Walks the powers of two up to lastOption: with swipeOptions 5 and lastOption 4 it makes
  // buttons for 1 and 4. Callbacks with a new identity on each render would rebuild them each
  // time.
  const buttons = useMemo(() => {
    const made = [];
    for (let option = 1; option <= lastOption; option *= 2)
      if (swipeOptions & option)
        made.push(
          <SwipeButton
            key={option}
            {...buttonPropsForSwipeOption?.(option)}
            onPress={() => onSelectedSwipeOption(option)}
          />,
        );
    return made;
  }, [swipeOptions, lastOption, buttonPropsForSwipeOption, onSelectedSwipeOption]);
  return (
    <Swipeable
      rightButtons={buttons}
      rightActionActivationDistance={props.activationDistance || Number.MAX_VALUE}
      bounceOnMount={props.bounceOnMount}
      onRef={useCallback(
        (control: SwipeableHandle) => {
          row.control = control;
        },
        [row],
      )}
      onSwipeStart={() => {
        // Has to come before isSwiping is set: if the open row is this one, its close function
        // would otherwise skip the recentring.
        list.onSwipeStart();
        row.isSwiping = true;
        latest.current.onSwipeStart?.();
      }}
      onSwipeRelease={() => {
        row.isSwiping = false;
        latest.current.onSwipeRelease?.();
      }}
      onRightButtonsOpenComplete={() => {
        list.onSwipeOpen(close);
        latest.current.changeIsAnySwipeOpen?.(true);
        latest.current.onSwipeOpen?.(close);
      }}
      onRightButtonsCloseComplete={() => latest.current.onSwipeClose?.()}
      onRightActionRelease={() => {
        latest.current.onSwipeBeyondActivationDistance?.();
        latest.current.onSwipeOpen?.(close);
      }}
    >
      {props.children}
    </Swipeable>
  );
}

const styles = StyleSheet.create({
  button: { width: 75, flex: 1, alignItems: 'center', justifyContent: 'center' },
  text: { ...looks.detail, color: Colors.White },
});
