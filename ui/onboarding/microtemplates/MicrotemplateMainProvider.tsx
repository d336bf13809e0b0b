import { createContext, type ReactNode, useEffect, useMemo, useState } from 'react';
import { createUserStorage, UserPreferenceKeys } from '../../data';
import { useLatest } from '../../kit';
import {
  type MicrotemplateButtonData,
  MicrotemplateEventTypes,
  onMicrotemplateEvent,
  sendMicrotemplateEvent,
} from './events';
import { defaultMicrotemplates, fullMicrotemplateData, type MicrotemplateObject } from './microtemplates';

const useSelectedMicrotemplates = createUserStorage<readonly MicrotemplateButtonData[] | null>(
  UserPreferenceKeys.MicrotemplatesSelectedTemplates,
  null,
);

interface MicrotemplateMain {
  selectedMicrotemplates: readonly MicrotemplateButtonData[];
  toggleMicrotemplateSelected(button: MicrotemplateButtonData): void;
  getMicrotemplateObject(id: string): MicrotemplateObject | undefined;
  getAllMicrotemplateButtons(): readonly MicrotemplateButtonData[];
}
export const MicrotemplateMainContext = createContext<MicrotemplateMain>({
  selectedMicrotemplates: [],
  toggleMicrotemplateSelected() {},
  getMicrotemplateObject: () => undefined,
  getAllMicrotemplateButtons: () => [],
});

const isSelected = ({ selected }: MicrotemplateButtonData) => selected;

/** All templates, marked as the user has chosen; what is no longer offered is forgotten. */
function marked(chosen: readonly MicrotemplateButtonData[] | null): MicrotemplateButtonData[] {
  const all = defaultMicrotemplates();
  if (!Array.isArray(chosen)) return all;
  const ids = new Set(chosen.filter(isSelected).map(({ id }) => id));
  return all.map((button) => ({ ...button, selected: ids.has(button.id) }));
}

/** Keeps which templates the user wants above the keyboard, and tells the bars there. */
export function MicrotemplateMainProvider({ children }: { children?: ReactNode }) {
  const [stored, store] = useSelectedMicrotemplates();
  const [buttons, setButtons] = useState(() => marked(stored));
  const latest = useLatest({ buttons, store });

  useEffect(() => {
    const payload = buttons.filter(isSelected);
    latest.current.store(payload);
    sendMicrotemplateEvent({ type: MicrotemplateEventTypes.SELECTED_MICROTEMPLATES, payload });
  }, [buttons, latest]);
  useEffect(
    () =>
      onMicrotemplateEvent(({ type }) => {
        if (type !== MicrotemplateEventTypes.REQUEST_SELECTED_MICROTEMPLATES) return;
        const payload = latest.current.buttons.filter(isSelected);
        sendMicrotemplateEvent({ type: MicrotemplateEventTypes.SELECTED_MICROTEMPLATES, payload });
      }),
    [latest],
  );

  const value = useMemo<MicrotemplateMain>(
    () => ({
      selectedMicrotemplates: buttons.filter(isSelected),
      toggleMicrotemplateSelected: ({ id }) =>
        setButtons((old) =>
          old.map((button) => (button.id === id ? { ...button, selected: !button.selected } : button)),
        ),
      getMicrotemplateObject: (id) => fullMicrotemplateData[id],
      getAllMicrotemplateButtons: () => buttons,
    }),
    [buttons],
  );
  return <MicrotemplateMainContext.Provider value={value}>{children}</MicrotemplateMainContext.Provider>;
}
