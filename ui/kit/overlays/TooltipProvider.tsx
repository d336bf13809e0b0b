/*
 * Keeps one table of active tooltips and shares it twice: through the context, and through
 * repeated events for controls that the context doesn't reach. An entry starts without a frame;
 * its anchor then reports one, by `setAnchorProps` or by an event, and only then can `seenTooltip`
 * choose it. Changes go through `apply`, which updates the ref before the state, so that calls in
 * a row build on each other.
 */
import { createContext, type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { isEqual } from '../../../core/immutable';
import { host } from '../../base/host';
import {
  type ActiveTooltip,
  type ActiveTooltips,
  type AnchorFrame,
  type TooltipEvent,
  TooltipEventKey,
  TooltipEventTypes,
  type TooltipLocation,
  type TooltipOptions,
} from './tooltipTypes';

export interface TooltipContextValue {
  /** Returns a function that cancels the tooltip if it hasn't appeared yet. */
  showTooltip(
    location: TooltipLocation,
    component: ActiveTooltip['component'],
    options?: TooltipOptions,
  ): () => void;
  hideTooltip(location: TooltipLocation): void;
  hideAllTooltips(): void;
  activeTooltips: ActiveTooltips;
  /** A touch began outside the tooltips. */
  onOutsidePress(): void;
  setOnPressOutside(location: TooltipLocation, handler: () => void): void;
  /**
   * Without a frame, the tooltip stays active but is not drawn until its anchor reports a place
   * again.
   */
  setAnchorProps(location: TooltipLocation, frame?: AnchorFrame): void;
}

const none: ActiveTooltips = new Map();
export const TooltipContext = createContext<TooltipContextValue>({
  showTooltip: () => () => {},
  hideTooltip() {},
  hideAllTooltips() {},
  activeTooltips: none,
  onOutsidePress() {},
  setOnPressOutside() {},
  setAnchorProps() {},
});

/**
 * Of the tooltips that have found their anchors, only one is visible: the one that blocks the rest of the screen, or else
 * the newest. The others wait until it is gone.
 */
export function seenTooltip(active: ActiveTooltips) {
  // A Map keeps the order of insertion, so the last entry is the newest. With a blocking A and
  // then a plain B, both ready, A is seen first, and B once A is hidden.
  const ready = [...active].filter(([, { anchorProps }]) => anchorProps);
  return ready.findLast(([, { options }]) => options.blockingOverlayColor) ?? ready.at(-1);
}

const broadcast = (activeTooltips: ActiveTooltips) =>
  host().events.emit(TooltipEventKey, { type: TooltipEventTypes.ACTIVE_TOOLTIPS, data: { activeTooltips } });

const betweenBroadcastsMs = 300;

export function TooltipProvider({ children }: { children?: ReactNode }) {
  const [activeTooltips, setActive] = useState(none);
  /** The current values, also for calls that come before the next rendering. */
  const current = useRef(none);
  const isMounted = useRef(true);

  const actions = useMemo(() => {
    const apply = (change: (table: Map<TooltipLocation, ActiveTooltip>) => void) => {
      // Works on a copy: React needs a new object to draw again, and tables already sent to
      // listeners must not change.
      const table = new Map(current.current);
      change(table);
      current.current = table;
      setActive(table);
      return table;
    };
    // Ignores a location that isn't active, so a late report from an anchor can't bring back a
    // hidden tooltip.
    const update = (location: TooltipLocation, change: (entry: ActiveTooltip) => ActiveTooltip) => {
      const entry = current.current.get(location);
      if (entry) apply((table) => table.set(location, change(entry)));
    };
    return {
      showTooltip: (
        location: TooltipLocation,
        component: ActiveTooltip['component'],
        options: TooltipOptions = {},
      ) => {
        // Even without a delay the entry comes only after the current call, which leaves time to
        // cancel. It replaces an older entry whole, frame included, so the anchor must measure
        // again.
        const timer = setTimeout(() => {
          if (isMounted.current) broadcast(apply((table) => table.set(location, { component, options })));
        }, options.delay ?? 0);
        return () => clearTimeout(timer);
      },
      hideTooltip: (location: TooltipLocation) => broadcast(apply((table) => table.delete(location))),
      hideAllTooltips: () => broadcast(apply((table) => table.clear())),
      onOutsidePress: () => seenTooltip(current.current)?.[1].options.onPressOutside?.(),
      setOnPressOutside: (location: TooltipLocation, onPressOutside: () => void) =>
        update(location, (entry) => ({ ...entry, options: { ...entry.options, onPressOutside } })),
      setAnchorProps: (location: TooltipLocation, anchorProps?: AnchorFrame) => {
        // Anchors report every second; only a control that has moved draws anything again.
        const known = current.current.get(location)?.anchorProps;
        if (!isEqual(known, anchorProps)) update(location, (entry) => ({ ...entry, anchorProps }));
      },
    };
  }, []);

  useEffect(() => {
    isMounted.current = true;
    return () => {
      isMounted.current = false;
    };
  }, []);
  useEffect(() => {
    if (activeTooltips.size === 0) {
      broadcast(activeTooltips);
      return;
    }
    // Repeats the table for listeners that mount later, since they start with an empty one. A new
    // frame alone isn't sent at once, but with the next tick.
    const timer = setInterval(() => broadcast(activeTooltips), betweenBroadcastsMs);
    return () => clearInterval(timer);
  }, [activeTooltips]);

  useEffect(
    () =>
      host().events.on(TooltipEventKey, ({ type, data }: TooltipEvent) => {
        const location = data?.tooltipLocation;
        // The provider hears its own broadcasts too; they carry no location and end here.
        if (location === undefined) return;
        if (type === TooltipEventTypes.SET_POSITION_STYLES)
          actions.setAnchorProps(location, data?.anchorProps);
        if (type === TooltipEventTypes.HIDE_TOOLTIP) actions.hideTooltip(location);
      }),
    [actions],
  );

  // `actions` stays the same object for good, so effects that depend on a single action don't run
  // again when the table changes.
  const value = useMemo(() => ({ ...actions, activeTooltips }), [actions, activeTooltips]);
  return <TooltipContext.Provider value={value}>{children}</TooltipContext.Provider>;
}
