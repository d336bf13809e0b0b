import { type ReactNode, useSyncExternalStore } from 'react';
import { Dimensions, type StyleProp, useWindowDimensions, View, type ViewStyle } from 'react-native';
import { sleep } from '../../core/promises';
import type { PageHost, SoftKeyboard } from '../../host/types';
import { host } from '../base/host';
import { createStore } from '../base/store';

export interface KeyboardAttachedState {
  /** The height left for content that opens in place of the keyboard. */
  availableVerticalSpace: number;
  isSoftKeyboardUp: boolean;
  keyboardHeightIncludingBars?: number;
  isMicrotemplatesBarShowing: boolean;
}

const softKeyboard = createStore<SoftKeyboard>({ height: 0, covers: 0 });
const bars = createStore({ height: 0, isMicrotemplatesBarShowing: false });

/** The editor tells what it has attached above the keyboard. */
export const setKeyboardBars = bars.set;

let followed: PageHost | undefined;
function follow(): void {
  if (followed === host()) return;
  followed = host();
  followed.keyboard.onChange(softKeyboard.set);
}
export function useSoftKeyboard(): SoftKeyboard {
  follow();
  return softKeyboard.use();
}

interface Size {
  width: number;
  height: number;
}
const withoutKeyboard = (): Size => {
  const { width, height } = Dimensions.get('window');
  return { width, height: height + softKeyboard.get().height };
};
let usualWindow: Size | undefined;
/** Also calls back once by itself. */
export function followWindow(onChange: () => void): () => void {
  let frame = 0;
  // The keyboard and the window tell of their change one after the other. When the next frame is drawn, both have.
  const look = () => {
    cancelAnimationFrame(frame);
    frame = requestAnimationFrame(() => {
      const next = withoutKeyboard();
      if (next.width !== usualWindow?.width || next.height !== usualWindow.height) usualWindow = next;
      onChange();
    });
  };
  const window = Dimensions.addEventListener('change', look);
  const endOfKeyboard = softKeyboard.follow(look);
  look();
  return () => {
    cancelAnimationFrame(frame);
    window.remove();
    endOfKeyboard();
  };
}
/** The window's size with the soft keyboard's height added back: typing doesn't change a phone's layout. */
export function getWindowWithoutKeyboard(): Size {
  follow();
  return (usualWindow ??= withoutKeyboard());
}
export const useWindowWithoutKeyboard = (): Size =>
  useSyncExternalStore(followWindow, getWindowWithoutKeyboard);

/** How much of the window the soft keyboard covers. */
export const useKeyboardHeight = (): number => useSoftKeyboard().covers;
export const useKeyboardVisible = (): boolean => useSoftKeyboard().height > 0;
export function isSoftKeyboardUp(): boolean {
  follow();
  return softKeyboard.get().height > 0;
}

const LOOK_AGAIN_MS = 500;
/** For questions that can wait: they would take the keyboard away from somebody who is writing. */
export async function whenNobodyWrites(): Promise<void> {
  while (document.activeElement?.matches('input, textarea, iframe, [contenteditable]'))
    await sleep(LOOK_AGAIN_MS);
}

export function useKeyboardAttached(): KeyboardAttachedState {
  const keyboard = useSoftKeyboard().height;
  const { height, isMicrotemplatesBarShowing } = bars.use();
  const window = useWindowDimensions();
  return {
    availableVerticalSpace: Math.max(0, window.height - height),
    isSoftKeyboardUp: keyboard > 0,
    keyboardHeightIncludingBars: keyboard + height,
    isMicrotemplatesBarShowing,
  };
}

export const KeyboardHidingViewBehavior = { HideWhenKeyboardIsShowing: 0, AlwaysShow: 1 } as const;
export type KeyboardHidingViewBehavior =
  (typeof KeyboardHidingViewBehavior)[keyof typeof KeyboardHidingViewBehavior];

interface HidingProps {
  behavior: KeyboardHidingViewBehavior;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}
export function KeyboardHidingView({ behavior, style, children }: HidingProps) {
  const isVisible = useKeyboardVisible();
  if (isVisible && behavior === KeyboardHidingViewBehavior.HideWhenKeyboardIsShowing) return null;
  return <View style={style}>{children}</View>;
}

/** Hidden, it draws nothing and keeps only the height that `style` gives it. */
export function HidableView({
  visible = true,
  style,
  children,
}: {
  visible?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}) {
  return <View style={style}>{visible ? children : null}</View>;
}
