/*
 * Shows a pulsing dot over one chosen control at a time and ends it when the user touches the
 * screen. Naming a location makes it active; the anchor at that location then starts measuring
 * itself and registers its rectangle, and the dot is drawn from that record. So the dot appears
 * after the first measurement, not with the call that asks for it. Bars above the keyboard have a
 * second provider with its own state, kept in step with the main one through events on the host.
 * When a touch ends a dot, the anchor's callback runs before the active location is cleared, since
 * the callback is looked up by it.
 */
import {
  createContext,
  type ReactNode,
  useCallback,
  useContext,
  useEffect,
  useMemo,
  useRef,
  useState,
} from 'react';
import { Animated, Easing, Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { isEqual } from '../../../core/immutable';
import { host } from '../../base/host';
import { useLatest } from '../../base/timing';
import { useNativeDriver } from '../animation';
import { Colors } from '../theme';
import { bringIntoSight } from './bringIntoSight';

/** The places that can carry a pulsing dot. */
export const OrbletLocation = {
  None: 'None',
  NoteEditorDone: 'NoteEditorDone',
  NoteCreateTag: 'NoteCreateTag',
  TagsListCreateTag: 'TagsListCreateTag',
  NoteCreateOverflowMenu: 'NoteCreateOverflowMenu',
  NewNote: 'NewNote',
  FormattingPanel: 'FormattingPanel',
  NewNoteReminder: 'NewNoteReminder',
  NavNotebooks: 'NavNotebooks',
  NavShortcuts: 'NavShortcuts',
  InsertPanelCamera: 'InsertPanelCamera',
  InsertPanelSketch: 'InsertPanelSketch',
  InsertPanelAudio: 'InsertPanelAudio',
  InsertPanelAttachment: 'InsertPanelAttachment',
  InsertPanelTask: 'InsertPanelTask',
  InsertPanelImageAttachment: 'InsertPanelImageAttachment',
  EditorActionSheetReminder: 'EditorActionSheetReminder',
  CreateButtonSettings: 'CreateButtonSettings',
} as const;
export type OrbletLocation = (typeof OrbletLocation)[keyof typeof OrbletLocation];

/**
 * Emitted whenever the main provider hides its orblet, so that the keyboard provider clears its
 * own state too.
 */
const hideEvent = 'hideKeyboardActiveOrblet';
const outsidePressEvent = 'onOutsideOrbletPress';

/**
 * Window coordinates, with the anchor's offsets already added to pageX and pageY.
 */
interface AnchorRect {
  width: number;
  height: number;
  pageX: number;
  pageY: number;
}
interface AnchorRecord {
  anchorRect: AnchorRect;
  /**
   * Stays the same function while one activation lasts, so a new callback prop alone doesn't make
   * the record differ.
   */
  onPressOutside: () => void;
  /** The touch that ends the orblet has no other effect. */
  outsidePressOnly: boolean;
}
export interface OrbletContextValue {
  showOrblet(location: OrbletLocation | null): void;
  /** Without a record, the control has gone and its dot disappears. */
  registerOrbletAnchor(location: OrbletLocation, record?: AnchorRecord): void;
  hideActiveOrblet(): void;
  orbletAnchors: ReadonlyMap<OrbletLocation, AnchorRecord>;
  activeOrblet: OrbletLocation | null;
  onOutsidePress(): void;
}
/**
 * With these defaults an anchor outside a provider does no work: null equals no location, so its
 * timer never starts.
 */
export const OrbletContext = createContext<OrbletContextValue>({
  showOrblet() {},
  registerOrbletAnchor() {},
  hideActiveOrblet() {},
  orbletAnchors: new Map(),
  activeOrblet: null,
  onOutsidePress() {},
});

/**
 * State for one provider. Each call has its own active location and anchors, so the main and the
 * keyboard provider share nothing but events.
 */
function useOrbletState() {
  const [activeOrblet, setActive] = useState<OrbletLocation | null>(null);
  const [orbletAnchors, setAnchors] = useState<ReadonlyMap<OrbletLocation, AnchorRecord>>(new Map());
  // Lets the callbacks read the current state without depending on it, so they keep their identity
  // when an anchor moves.
  const latest = useLatest({ activeOrblet, orbletAnchors });
  const registerOrbletAnchor = useCallback(
    (location: OrbletLocation, record?: AnchorRecord) =>
      setAnchors((old) => {
        // An anchor reports all the time; only one that has moved draws anything again.
        if (isEqual(old.get(location), record)) return old;
        // React compares state by reference, so a change needs a new map; altering the old one
        // would draw nothing.
        const anchors = new Map(old);
        if (record) anchors.set(location, record);
        else anchors.delete(location);
        return anchors;
      }),
    [],
  );
  // Does nothing while no orblet is active or the active one hasn't been measured yet.
  const pressOutside = useCallback(() => {
    const { activeOrblet, orbletAnchors } = latest.current;
    if (activeOrblet) orbletAnchors.get(activeOrblet)?.onPressOutside();
  }, [latest]);
  return { activeOrblet, orbletAnchors, setActive, latest, registerOrbletAnchor, pressOutside };
}

/** Keeps which orblet is active; a touch anywhere in the main view ends it. */
export function OrbletProvider({ children }: { children?: ReactNode }) {
  const { activeOrblet, orbletAnchors, setActive, latest, registerOrbletAnchor, pressOutside } =
    useOrbletState();
  // Kept apart from the changing state, so that the functions stay the same when a dot appears or
  // moves.
  const actions = useMemo(() => {
    const hideActiveOrblet = () => {
      host().events.emit(hideEvent);
      setActive(null);
    };
    return {
      registerOrbletAnchor,
      hideActiveOrblet,
      // The location itself serves as the event name, which is how the keyboard provider hears of
      // FormattingPanel. Null clears the state here and emits nothing.
      showOrblet: (location: OrbletLocation | null) => {
        setActive(location);
        if (location) host().events.emit(location);
      },
      onOutsidePress: () => {
        // Touches come here whether or not a dot is showing. The press that follows the ending
        // touch also stops here, so the anchor's callback doesn't run a second time.
        if (!latest.current.activeOrblet) return;
        host().events.emit(outsidePressEvent);
        // Both providers find the callback through their active location, so the event and this
        // call have to come before the hiding.
        pressOutside();
        hideActiveOrblet();
      },
    };
  }, [latest, pressOutside, registerOrbletAnchor, setActive]);
  const value = useMemo(
    () => ({ ...actions, activeOrblet, orbletAnchors }),
    [actions, activeOrblet, orbletAnchors],
  );
  return <OrbletContext.Provider value={value}>{children}</OrbletContext.Provider>;
}

interface AnchorProps {
  orbletLocation: OrbletLocation;
  onPressOutside?: () => void;
  offsets?: { vertical: number; horizontal: number };
  outsidePressOnly?: boolean;
  style?: StyleProp<ViewStyle>;
  children?: ReactNode;
}
/** Measures its control while its orblet is active, so that the dot follows it. */
export function OrbletAnchor({
  orbletLocation,
  onPressOutside,
  offsets,
  outsidePressOnly = false,
  style,
  children,
}: AnchorProps) {
  const { activeOrblet, registerOrbletAnchor } = useContext(OrbletContext);
  const isActive = activeOrblet === orbletLocation;
  const view = useRef<View>(null);
  // Changed props are picked up at the next tick without restarting the timer, which would take
  // the dot away for a moment.
  const latest = useLatest({ onPressOutside, offsets, outsidePressOnly });
  useEffect(() => {
    if (!isActive) return;
    const pressOutside = () => latest.current.onPressOutside?.();
    // Starts afresh with each activation. The call is repeated at every tick until it returns
    // something falsy, and from then on the scroll position is left to the user.
    let isInSight = false;
    const timer = setInterval(() => {
      // Only at first: the user may scroll it away afterwards.
      if (!isInSight) isInSight = !bringIntoSight(view.current);
      // Polled because scrolling moves a control without a new layout. The first report comes 300
      // ms after activation. With x 20 and a horizontal offset of 5, pageX becomes 25.
      view.current?.measureInWindow((x, y, width, height) => {
        const { offsets, outsidePressOnly } = latest.current;
        registerOrbletAnchor(orbletLocation, {
          anchorRect: {
            width,
            height,
            pageX: x + (offsets?.horizontal ?? 0),
            pageY: y + (offsets?.vertical ?? 0),
          },
          onPressOutside: pressOutside,
          outsidePressOnly,
        });
      });
    }, 300);
    // Runs when the orblet ends, the control unmounts or its location changes. Dropping the record
    // is what removes the dot.
    return () => {
      clearInterval(timer);
      registerOrbletAnchor(orbletLocation);
    };
  }, [isActive, orbletLocation, registerOrbletAnchor, latest]);
  return (
    <View ref={view} style={style}>
      {children}
    </View>
  );
}

/**
 * The ring and its presenter both rely on these two sizes; a dot drawn at another diameter would
 * sit off centre.
 */
const usualDiameter = 58;
const barDiameter = 48;

/** Rings that swell and fade around a steady one. */
export function Orblet({
  diameter = usualDiameter,
  keyboardBarSize = false,
}: {
  diameter?: number;
  keyboardBarSize?: boolean;
}) {
  // The bar size wins over a diameter that is passed along with it.
  const size = keyboardBarSize ? barDiameter : diameter;
  // Runs from 0 to 1 in 1400 ms and starts over. At 0 a ring of size 58 is drawn at 29 and opaque;
  // at 1 it is at 58 and invisible, which hides the jump back.
  const phase = useRef(new Animated.Value(0)).current;
  useEffect(() => {
    const pulse = Animated.loop(
      Animated.timing(phase, {
        toValue: 1,
        duration: 1400,
        easing: Easing.out(Easing.quad),
        useNativeDriver,
      }),
    );
    pulse.start();
    return () => pulse.stop();
  }, [phase]);
  const ring = {
    ...StyleSheet.absoluteFill,
    borderRadius: size / 2,
    borderWidth: 4,
    borderColor: Colors.OceanBoatBlue,
  };
  return (
    <View testID="orblet" style={{ width: size, height: size, opacity: 0.6, pointerEvents: 'none' }}>
      <Animated.View
        style={[
          ring,
          { opacity: phase.interpolate({ inputRange: [0, 1], outputRange: [1, 0] }) },
          { transform: [{ scale: phase.interpolate({ inputRange: [0, 1], outputRange: [0.5, 1] }) }] },
        ]}
      />
      <View style={[ring, { backgroundColor: 'rgba(0, 129, 194, 0.45)', transform: [{ scale: 0.5 }] }]} />
    </View>
  );
}

interface PresenterProps {
  children?: ReactNode;
  anchorRect: AnchorRect;
  keyboardBarSize?: boolean;
}
/** Centres the dot on its anchor; touches go through it. */
export function OrbletPresenter({ children, anchorRect, keyboardBarSize = false }: PresenterProps) {
  // Nothing is measured here, so this must be half of what the child draws. An anchor at pageX 100
  // with width 40 gives left 100 + 20 - 29 = 91.
  const radius = (keyboardBarSize ? barDiameter : usualDiameter) / 2;
  const top = anchorRect.pageY + anchorRect.height / 2 - radius;
  const left = anchorRect.pageX + anchorRect.width / 2 - radius;
  return (
    <View style={{ position: 'absolute', zIndex: 1, elevation: 12, top, left, pointerEvents: 'none' }}>
      {children}
    </View>
  );
}

/** The orblet ends when a touch begins. The press that follows comes up to this much later, and must still be caught. */
const untilPressMs = 600;

export function OrbletContainer() {
  const { activeOrblet, orbletAnchors, onOutsidePress } = useContext(OrbletContext);
  const record = activeOrblet && orbletAnchors.get(activeOrblet);
  // False as well until the anchor has reported, so nothing is blocked before the dot is there.
  const catches = !!record && record.outsidePressOnly;
  const [isCatching, setIsCatching] = useState(false);
  // Holds the catcher for a while after the orblet has ended. A new one that catches within that
  // time cancels the pending timer.
  useEffect(() => {
    if (catches) {
      setIsCatching(true);
      return;
    }
    const timer = setTimeout(() => setIsCatching(false), untilPressMs);
    return () => clearTimeout(timer);
  }, [catches]);
  return (
    <>
      {(catches || isCatching) && (
        <Pressable
          testID="orblet-catcher"
          onPress={onOutsidePress}
          style={[StyleSheet.absoluteFill, { zIndex: 1 }]}
        />
      )}
      {record && (
        <OrbletPresenter anchorRect={record.anchorRect}>
          <Orblet />
        </OrbletPresenter>
      )}
    </>
  );
}

/**
 * Replaces the measured pageY. An anchor of height 40 gets its dot at 12 + 20 - 24 = 8.
 */
const barTop = 12;

/** The provider for the bars above the keyboard, which the main one reaches only through events. */
export function OrbletKeyboardProvider({ children }: { children?: ReactNode }) {
  const { activeOrblet, orbletAnchors, setActive, registerOrbletAnchor, pressOutside } = useOrbletState();
  // Subscribed by hand because this state lies outside the main provider; leaving the listeners on
  // would let an unmounted bar go on reacting.
  useEffect(() => {
    const { events } = host();
    const stops = [
      events.on(OrbletLocation.FormattingPanel, () => setActive(OrbletLocation.FormattingPanel)),
      events.on(hideEvent, () => setActive(null)),
      events.on(outsidePressEvent, pressOutside),
    ];
    return () => {
      for (const stop of stops) stop();
    };
  }, [pressOutside, setActive]);
  const value = useMemo(
    () => ({
      registerOrbletAnchor,
      showOrblet: setActive,
      // Clears this provider's state without an event, so the main one isn't told.
      hideActiveOrblet: () => setActive(null),
      onOutsidePress: pressOutside,
      activeOrblet,
      orbletAnchors,
    }),
    [registerOrbletAnchor, setActive, pressOutside, activeOrblet, orbletAnchors],
  );
  const record = activeOrblet && orbletAnchors.get(activeOrblet);
  return (
    <OrbletContext.Provider value={value}>
      {children}
      {record && (
        <OrbletPresenter anchorRect={{ ...record.anchorRect, pageY: barTop }} keyboardBarSize>
          <Orblet keyboardBarSize />
        </OrbletPresenter>
      )}
    </OrbletContext.Provider>
  );
}
