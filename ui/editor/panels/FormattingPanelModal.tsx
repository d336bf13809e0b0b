/*
 * Shows editor panels as a popover over the note, driven wholly by item events. A request to show
 * a panel builds an entry with its props and height and puts it on a stack, whose last entry is
 * drawn; going back removes that entry, and dismissing clears the stack. Paragraph contexts are
 * remembered all the while, so that a panel shown again can be sent the latest one. The popover's
 * place comes from two sources: x from the reported touch, y from the window, the keyboard and the
 * bars.
 */
import { type ReactNode, useEffect, useRef, useState } from 'react';
import { Animated, Easing, Pressable, StyleSheet, useWindowDimensions, View } from 'react-native';
import {
  corners,
  host,
  isAndroid,
  shadows,
  useCloseHandler,
  useIsDeviceLandscape,
  useKeyboardAttached,
  useLatest,
  useNativeDriver,
  useTheme,
} from '../../kit';
import { useKeyboardHeight } from '../../kit/keyboard';
import {
  emitItem,
  FormattingPanelModalOwner,
  NoteEditorParagraphContextChangeOwner,
  type ParagraphContextRecord,
  useItemEvents,
} from '../bars/events';
import { singleObjectBarHeight } from '../bars/heights';
import { insertableKinds } from '../bars/insert/insertActions';
import { barArea } from '../bars/keepsFocus';
import {
  EditorPanel,
  InsertPanelHeight,
  MicrotemplatePanelHeight,
  MicrotemplatePanelHeightCompact,
  panelHeights,
  panelTooltips,
} from './EditorPanel';
import { PanelSheet } from './PanelSheet';
import { type AnyPanelProps, Panel } from './panelTable';

/**
 * The requests that can be sent to the owner of this modal. The position is a request of its own,
 * and showing a panel keeps the x that is already set.
 */
export type PanelModalPayload =
  | {
      kind: 'show-panel';
      panel: EditorPanel;
      panelTitle?: string;
      isRootPanel?: boolean;
      /**
       * For the formatting panel these must hold a currentContext, or the sheet is shown without
       * content.
       */
      panelProps: AnyPanelProps;
    }
  | { kind: 'dismiss-panel' }
  | { kind: 'previous-panel' }
  | { kind: 'update-position'; touchX: number };

/**
 * An entry of the stack: a request with its defaults filled in and its height worked out.
 */
interface BuiltPanel {
  id: EditorPanel;
  title: string;
  props: AnyPanelProps;
  height: number;
  isRoot: boolean;
}

const usualWidth = 400;
/** Until the panel that is shown again listens. */
const resendDelayMs = 100;
/**
 * The arrow's height also lies between the bubble and the anchor.
 */
const arrow = { width: 20, height: 15 };
/**
 * The least distance from the window's left, right and top edges.
 */
const margin = 4;
/** Androids count the bar above the keyboard apart from it. */
const androidBarHeight = 45;

/**
 * Tests the keys, which works because each key equals its value. Own keys only, so a name such as
 * toString doesn't pass.
 */
const isPanel = (id: string): id is EditorPanel => Object.hasOwn(EditorPanel, id);

/**
 * The natural height, cut to the room. The microtemplates have a step between: with a room of 300
 * they get 250 on a wide tablet and 300 elsewhere; with a room of 240 they get 240 on both.
 */
export function popoverHeight(id: EditorPanel, room: number, isWideTablet: boolean): number {
  if (id === EditorPanel.List) return 0;
  if (id === EditorPanel.Microtemplate && room < MicrotemplatePanelHeight)
    return isWideTablet && room > MicrotemplatePanelHeightCompact ? MicrotemplatePanelHeightCompact : room;
  return Math.min(room, panelHeights[id]);
}
/**
 * On a wide tablet, the two panels that can't have their full height get more width instead.
 * Insert with a room of 300 is 460 wide, and with a room of 360 it has the usual 400.
 */
export function popoverWidth(id: EditorPanel, room: number, isWideTablet: boolean): number {
  if (isWideTablet && id === EditorPanel.Insert && room < InsertPanelHeight) return 460;
  if (isWideTablet && id === EditorPanel.Microtemplate && room < MicrotemplatePanelHeight) return 800;
  return usualWidth;
}

/** On wide windows, the panels of the editor stand over the note, above what was touched. */
export function FormattingPanelModal() {
  const [isVisible, setVisible] = useState(false);
  // The last entry is on show and the ones before it are the way back.
  const [stack, setStack] = useState<readonly BuiltPanel[]>([]);
  const [anchor, setAnchor] = useState({ x: 0, y: 0 });
  const attached = useKeyboardAttached();
  const isLandscape = useIsDeviceLandscape();
  const window = useWindowDimensions();
  const keyboardHeight = useKeyboardHeight();
  const isWideTablet = host().device.isTablet && isLandscape;
  const { availableVerticalSpace: room, isMicrotemplatesBarShowing } = attached;
  // A ref, since contexts arrive while nothing is shown and needn't cause a drawing. The empty
  // record stands in until the first one comes.
  const context = useRef<ParagraphContextRecord>({
    panels: [],
    context: { state: {}, value: {} },
    enabled: {},
    isTabBarVisible: false,
  });
  const current = stack.at(-1);
  const [size, setSize] = useState({ width: usualWidth, height: usualWidth });
  const currentId = current?.id;
  // Follows the room while a panel is open, for instance when the keyboard changes. With an empty
  // stack the last size stays.
  useEffect(() => {
    if (currentId)
      setSize({
        width: popoverWidth(currentId, room, isWideTablet),
        height: popoverHeight(currentId, room, isWideTablet),
      });
  }, [currentId, room, isWideTablet]);

  // Clears the stack as well, so that the next request doesn't find old panels in it.
  const hide = () => {
    setVisible(false);
    setStack([]);
  };
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it points at has moved
  useEffect(hide, [window.width]);
  // Works out y at the moment of opening and leaves x alone. In a window 800 high with a keyboard
  // of 300 and no bars to add, y is 500. On Android the fixed bar and one height for each visible
  // row are taken off too.
  const show = () => {
    const rows =
      Number(context.current.isTabBarVisible === true) + Number(isMicrotemplatesBarShowing === true);
    const bars = isAndroid() ? androidBarHeight + rows * singleObjectBarHeight : 0;
    setAnchor(({ x }) => ({ x, y: window.height - keyboardHeight - bars }));
    setVisible(true);
  };
  // Lets the handlers see the current stack even if they were created in an earlier drawing.
  const latestStack = useLatest(stack);
  // The first panel has nothing to go back to. The one that returns is mounted anew with the props
  // of its opening, so the latest context is sent again to bring its marks up to date.
  const goBack = () => {
    if (latestStack.current.length < 2) return;
    setStack(latestStack.current.slice(0, -1));
    setTimeout(() => emitItem(NoteEditorParagraphContextChangeOwner, context.current), resendDelayMs);
  };
  const open = (payload: Extract<PanelModalPayload, { kind: 'show-panel' }>) => {
    const { panel, panelTitle = '', isRootPanel = true, panelProps } = payload;
    // Asking for a panel that is already in the stack closes the popover, so the same button can
    // open and close it.
    if (latestStack.current.some(({ id }) => id === panel)) {
      hide();
      return;
    }
    const hasContext = panel !== EditorPanel.Formatting || panelProps.currentContext;
    if (!isPanel(panel) || panel === EditorPanel.List) return;
    const built: BuiltPanel = {
      id: panel,
      title: panelTitle,
      height: popoverHeight(panel, room, isWideTablet),
      isRoot: isRootPanel,
      props: hasContext
        ? { ...panelProps, keyboardAttachedState: attached, width: size.width }
        : { isEmpty: true },
    };
    // A root panel replaces the whole stack; another is added and gets a way back.
    setStack(isRootPanel ? [built] : [...latestStack.current, built]);
    show();
  };

  useItemEvents(({ owner, payload }) => {
    // This comes before the check of the owner, because contexts are addressed to another owner
    // and would be dropped by it.
    if (owner === NoteEditorParagraphContextChangeOwner) context.current = payload as ParagraphContextRecord;
    if (owner !== FormattingPanelModalOwner) return;
    const request = payload as PanelModalPayload;
    if (request.kind === 'show-panel' && request.panel) open(request);
    else if (request.kind === 'dismiss-panel') hide();
    else if (request.kind === 'previous-panel') goBack();
    else if (request.kind === 'update-position' && request.touchX)
      setAnchor(({ y }) => ({ x: request.touchX, y }));
  });
  // The anchor was measured against the keyboard's height, so the popover is hidden when the
  // keyboard opens or closes.
  useEffect(() => {
    const cover = () => setVisible(false);
    const stops = [host().events.on('imeOpen', cover), host().events.on('imeClosed', cover)];
    return () => {
      for (const stop of stops) stop();
    };
  }, []);

  useCloseHandler(isVisible, hide);
  if (!isVisible || !current) return null;
  return (
    <View {...barArea} style={[StyleSheet.absoluteFill, styles.layer]}>
      <Pressable aria-hidden tabIndex={-1} onPress={hide} style={StyleSheet.absoluteFill} />
      <Popover key={`popover-${current.id}`} anchor={anchor} size={size} windowWidth={window.width}>
        <PanelSheet
          panelHeight={current.height}
          isPanelUp
          isDismissHidden
          title={current.title}
          tooltip={panelTooltips[current.id]}
          previousPanel={current.isRoot ? undefined : goBack}
        >
          {current.props.isEmpty ? null : (
            <Panel
              name={current.id}
              props={{
                ...current.props,
                ...(current.id === EditorPanel.Insert && { kinds: insertableKinds() }),
              }}
            />
          )}
        </PanelSheet>
      </Popover>
    </View>
  );
}

interface PopoverProps {
  anchor: { x: number; y: number };
  size: { width: number; height: number };
  windowWidth: number;
  children: ReactNode;
}
/** A bubble above a point, with an arrow to it; it stays within the window. */
function Popover({ anchor, size: { width, height }, windowWidth, children }: PopoverProps) {
  const { formattingBar } = useTheme();
  const way = useRef(new Animated.Value(0)).current;
  // Fades the bubble in over 200 ms when it is mounted. The popover is keyed by its panel, so a
  // change of panel fades in again.
  useEffect(() => {
    const rising = Animated.timing(way, {
      toValue: 1,
      duration: 200,
      easing: Easing.inOut(Easing.cubic),
      useNativeDriver,
    });
    rising.start();
    return () => rising.stop();
  }, [way]);
  // Centred on the anchor, then pushed inside the window. For a width of 400 in a window of 1000,
  // an x of 50 gives 4 instead of -150, and an x of 900 gives 596 instead of 700.
  const left = Math.max(margin, Math.min(anchor.x - width / 2, windowWidth - width - margin));
  // With an anchor at 500 and a height of 300, the bubble starts at 185 and the arrow's tip
  // reaches the anchor.
  const top = Math.max(margin, anchor.y - arrow.height - height);
  const ground = { backgroundColor: formattingBar.backgroundColor };
  // The arrow is placed relative to the bubble, so it keeps pointing at the anchor when the bubble
  // was pushed aside. It stops short of the rounded corners, where it would stand off the edge.
  return (
    <Animated.View style={[styles.popover, { left, top, width, opacity: way }]}>
      <View style={[styles.bubble, { height }, ground]}>{children}</View>
      <View
        style={[
          styles.arrow,
          ground,
          { left: Math.max(corners.card, Math.min(anchor.x - left, width - corners.card)) - arrow.width / 2 },
        ]}
      />
    </Animated.View>
  );
}

const styles = StyleSheet.create({
  layer: { zIndex: 10 },
  popover: { position: 'absolute' },
  bubble: { borderRadius: corners.card, overflow: 'hidden', ...shadows.middle },
  arrow: { width: arrow.width, height: arrow.height, clipPath: 'polygon(0 0, 100% 0, 50% 100%)' } as object,
});
