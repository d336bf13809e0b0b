/*
 * Keeps a copy of the chosen templates, fed by events, and hands it down through a context.
 */
import { createContext, type ReactNode, useEffect, useMemo, useState } from 'react';
import {
  type MicrotemplateButtonData,
  MicrotemplateEventTypes,
  onMicrotemplateEvent,
  sendMicrotemplateEvent,
} from './events';

/**
 * Outside a provider, consumers read an empty list.
 */
export const MicrotemplateKeyboardContext = createContext<{
  selectedMicrotemplates: readonly MicrotemplateButtonData[];
}>({ selectedMicrotemplates: [] });

/** Tells the bars above the keyboard which templates the user has chosen. */
export function MicrotemplateKeyboardProvider({ children }: { children?: ReactNode }) {
  const [selectedMicrotemplates, setSelected] = useState<readonly MicrotemplateButtonData[]>([]);
  useEffect(() => {
    // Listening starts before the request goes out, so an answer sent at once isn't missed. Each
    // event replaces the whole list, and a null payload empties it.
    const stop = onMicrotemplateEvent((event) => {
      if (event.type === MicrotemplateEventTypes.SELECTED_MICROTEMPLATES) setSelected(event.payload ?? []);
    });
    sendMicrotemplateEvent({
      type: MicrotemplateEventTypes.REQUEST_SELECTED_MICROTEMPLATES,
      payload: null,
    });
    // Unsubscribes on unmount, so no later event sets state here.
    return stop;
  }, []);
  const value = useMemo(() => ({ selectedMicrotemplates }), [selectedMicrotemplates]);
  return (
    <MicrotemplateKeyboardContext.Provider value={value}>{children}</MicrotemplateKeyboardContext.Provider>
  );
}
