import {
  createContext,
  isValidElement,
  memo,
  type ReactElement,
  type ReactNode,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { Animated, Pressable, type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { steadyNow } from '../../../core/time';
import { barFontScale, useFontScale, useSafeAreaInsets } from '../environment';
import { useKeyboardHeight } from '../keyboard';
import { testID, testIDs } from '../testing';
import { HalcyonText, HighlightBTags } from '../text';
import { corners, navBarHeightDefaultAndroid, shadows, space, textAlignStart } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { Said } from './said';

export type ToastPosition = 'top' | 'bottom' | 'over';
type Slot = 'top' | 'over';
type Content = string | ReactElement;
export interface ToastRequest {
  data: Content | null | undefined;
  /** Everything except "over" appears at the top. */
  position?: ToastPosition;
  /** The toast stays when the user goes to another screen, for instance because something failed. */
  isLasting?: boolean;
}
interface Waiting {
  data: Content;
  position: Slot;
  isLasting: boolean;
}
/** `id` tells two toasts with the same text apart. */
type Shown = { data: Content; id: number; isLasting: boolean; since: number } | null;
type Slots = Record<Slot, Shown>;

const slotOf = (position?: ToastPosition): Slot => (position === 'over' ? 'over' : 'top');

export function getNextToastOnThisPosition(queue: readonly Waiting[], position: Slot) {
  const next = queue.findIndex((entry) => entry.position === position);
  return {
    renderToastData: queue[next]?.data ?? null,
    isLasting: queue[next]?.isLasting ?? false,
    filteredSequenceToast: next < 0 ? queue : queue.toSpliced(next, 1),
  };
}

const nothing: Slots = { top: null, over: null };
let slots = nothing;
let queue: readonly Waiting[] = [];
let nextId = 0;
/** The mounted provider; without one, requests are lost. */
let publish: ((slots: Slots) => void) | undefined;

const fill = (slot: Slot, data: Content | null, isLasting = false) => {
  slots = { ...slots, [slot]: data === null ? null : { data, id: nextId++, isLasting, since: steadyNow() } };
  publish?.(slots);
};

/**
 * Requests that would draw nothing are dropped, since nothing would ever clear their slot: empty ones, and mere text over
 * the screen.
 */
const isDrawn = (data: ToastRequest['data'], slot: Slot): data is Content =>
  slot === 'over' ? isValidElement(data) : !!data;

export function showToast({ data, position, isLasting = false }: ToastRequest): void {
  const slot = slotOf(position);
  if (!publish || !isDrawn(data, slot)) return;
  if (slots[slot] === null) fill(slot, data, isLasting);
  else queue = [...queue, { data, position: slot, isLasting }];
}

export function hideToast({ position }: { position?: ToastPosition } = {}): void {
  if (!publish) return;
  const slot = slotOf(position);
  const { renderToastData, isLasting, filteredSequenceToast } = getNextToastOnThisPosition(queue, slot);
  queue = filteredSequenceToast;
  fill(slot, renderToastData, isLasting);
}

/** A toast that appears this shortly before a new screen belongs to that screen, and explains it. */
const COMES_ALONG_MS = 1000;
/**
 * Call it when another screen is shown: a toast that was read on the last one would cover something there. With 0, even the
 * toasts of this moment are removed, and those that nobody has seen yet.
 */
export function leaveToasts(comesAlongMs = COMES_ALONG_MS): void {
  if (!comesAlongMs) queue = queue.filter(({ position, isLasting }) => position !== 'top' || isLasting);
  const { top } = slots;
  if (top && !top.isLasting && steadyNow() - top.since >= comesAlongMs) hideToast();
}

export const showToastsSequence = (requests: readonly ToastRequest[]): void => requests.forEach(showToast);

export const ToastContext = createContext<Slots>(nothing);

export function ToastProvider({ children }: { children?: ReactNode }) {
  const [published, setPublished] = useState(slots);
  // Before the effects of the screens below, which may already have something to say.
  useLayoutEffect(() => {
    publish = setPublished;
    return () => {
      publish = undefined;
      slots = nothing;
      queue = [];
    };
  }, []);
  return <ToastContext.Provider value={published}>{children}</ToastContext.Provider>;
}

interface PresenterProps {
  children?: ReactNode;
  enabled?: boolean;
  isOverModal?: boolean;
  /** For screens whose upper part is in use meanwhile. */
  isAtBottom?: boolean;
}
/** Draws what is told at the top over its children. Only one presenter at a time may be enabled. */
export function ToastPresenter({
  children,
  enabled,
  isOverModal = true,
  isAtBottom = false,
}: PresenterProps) {
  const { top } = useContext(ToastContext);
  return (
    <View style={{ flex: 1 }}>
      {enabled && (
        <AnimateToast visible={top !== null} isOverModal={isOverModal} isAtBottom={isAtBottom}>
          {top && <Toast key={top.id}>{top.data}</Toast>}
        </AnimateToast>
      )}
      {children}
    </View>
  );
}

/** What lies over all screens and cards, such as the spinner. */
export const ToastOverScreens = () => useContext(ToastContext).over?.data;

/** The distance from the bar, whose buttons stay free, or from the window's edge. */
const smallestGap = 8;

interface AnimateProps {
  visible: boolean;
  isOverModal: boolean;
  isAtBottom?: boolean;
  children?: ReactNode;
}
/** The first toast of a run fades in and the last one out; those between take each other's place. */
export function AnimateToast({ visible, isOverModal, isAtBottom = false, children }: AnimateProps) {
  const { top, bottom } = useSafeAreaInsets();
  const keyboardHeight = useKeyboardHeight();
  const opacity = useRef(new Animated.Value(0)).current;
  const margin = useRef(new Animated.Value(-50)).current;
  // A modal's presenter begins below the header.
  const place = isAtBottom
    ? { bottom: Math.max(bottom, keyboardHeight) + smallestGap, marginBottom: margin }
    : { top: smallestGap + (isOverModal ? 0 : top + navBarHeightDefaultAndroid), marginTop: margin };
  const [isDrawn, setIsDrawn] = useState(visible);
  const last = useRef(children);
  if (visible) last.current = children;

  useEffect(() => {
    Animated.timing(margin, { toValue: 0, duration: 100, useNativeDriver: false }).start();
  }, [margin]);
  useEffect(() => {
    if (visible) setIsDrawn(true);
    const fade = Animated.timing(opacity, {
      toValue: visible ? 1 : 0,
      duration: 150,
      useNativeDriver: false,
    });
    fade.start(({ finished }) => finished && !visible && setIsDrawn(false));
    return () => fade.stop();
  }, [visible, opacity]);

  return (
    <Animated.View aria-live="polite" style={[styles.holder, place, { opacity }]}>
      {visible ? children : isDrawn ? last.current : null}
      <Said />
    </Animated.View>
  );
}

interface ToastProps {
  position?: ToastPosition;
  /** Lengthens the time; it doesn't delay the showing. */
  showToastAfter?: number;
  timeShowDuration?: number;
  children?: ReactNode;
}
/** Hides its slot by itself. */
export function Toast({
  position = 'top',
  showToastAfter = 0,
  timeShowDuration = 3000,
  children,
}: ToastProps) {
  const timer = useRef<ReturnType<typeof setTimeout>>(undefined);
  const isOver = useRef(false);
  useEffect(() => {
    timer.current = setTimeout(() => {
      isOver.current = true;
      hideToast({ position });
    }, showToastAfter + timeShowDuration);
    return () => clearTimeout(timer.current);
  }, [position, showToastAfter, timeShowDuration]);
  const hideNow = () => {
    // While it fades out, the slot may already hold the next one.
    if (isOver.current) return;
    isOver.current = true;
    clearTimeout(timer.current);
    hideToast({ position });
  };
  return <ToastView onToastHide={hideNow}>{children}</ToastView>;
}

export function ToastView({ onToastHide, children }: { onToastHide: () => void; children?: ReactNode }) {
  const { backgroundColor, color } = useTheme().toast;
  return (
    <View style={styles.row}>
      <Pressable
        onPress={onToastHide}
        style={[styles.bubble, { backgroundColor }]}
        {...testID(testIDs.toastId)}
      >
        {typeof children === 'string' ? <HalcyonText style={{ color }}>{children}</HalcyonText> : children}
      </Pressable>
    </View>
  );
}

interface SimpleContentProps {
  text: string;
  lines?: number;
}
/** What fits a line may need two of them at a large size. */
const useLines = (lines = 1) => Math.max(useFontScale() > barFontScale ? 2 : 1, lines);

export const SimpleToastContent = memo(function SimpleToastContent({ text, lines }: SimpleContentProps) {
  const { color } = useTheme().toast;
  return (
    <HalcyonText numberOfLines={useLines(lines)} style={[styles.text, { color }]}>
      {text}
    </HalcyonText>
  );
});

export const SimpleToastContentBTagged = memo(function SimpleToastContentBTagged({
  text,
  lines,
  highlightStyles,
}: SimpleContentProps & { highlightStyles?: StyleProp<TextStyle> }) {
  const { color } = useTheme().toast;
  return (
    <HighlightBTags
      textToHighlight={text}
      numberOfLines={useLines(lines)}
      textStyles={[styles.text, { color }]}
      highlightTextStyles={highlightStyles}
    />
  );
});

const styles = StyleSheet.create({
  holder: { position: 'absolute', start: 0, end: 0, minHeight: 50, zIndex: 1, pointerEvents: 'box-none' },
  row: {
    width: '100%',
    minHeight: 50,
    flexDirection: 'row',
    justifyContent: 'center',
    paddingHorizontal: space.lg,
    pointerEvents: 'box-none',
  },
  bubble: {
    minHeight: 50,
    minWidth: 120,
    maxWidth: 400,
    flexShrink: 1,
    borderRadius: corners.button,
    paddingHorizontal: space.lg,
    paddingVertical: space.sm,
    alignItems: 'center',
    justifyContent: 'center',
    ...shadows.middle,
  },
  text: { fontSize: 15, lineHeight: 20, textAlign: textAlignStart },
});
