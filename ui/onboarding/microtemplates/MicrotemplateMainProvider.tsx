import { createContext, type ReactNode, useContext, useEffect, useMemo, useState } from 'react';
import { createUserStorage, UserPreferenceKeys } from '../../data';
import { useLatest } from '../../kit';
import { UserPickers } from '../firstRun/choices';
import { PersonalizationOnboardingContext } from '../firstRun/personalization';
import {
  type MicrotemplateButtonData,
  MicrotemplateEventTypes,
  onMicrotemplateEvent,
  sendMicrotemplateEvent,
} from './events';
import {
  defaultMicrotemplates,
  fullMicrotemplateData,
  type MicrotemplateObject,
  personalMicrotemplates,
  schoolMicrotemplates,
  workMicrotemplates,
} from './microtemplates';

const useSelectedMicrotemplates = createUserStorage<readonly MicrotemplateButtonData[] | null>(
  UserPreferenceKeys.MicrotemplatesSelectedTemplates,
  null,
);

interface MicrotemplateMain {
  selectedMicrotemplates: readonly MicrotemplateButtonData[];
  toggleMicrotemplateSelected(button: MicrotemplateButtonData): void;
  getMicrotemplateObject(id: string): MicrotemplateObject | undefined;
  getAllMicrotemplateButtons(): readonly MicrotemplateButtonData[];
  /** Forgets the user's choice. With `isAgainForNextUse`, also forgets it the next time that the use of the app changes. */
  resetMicrotemplates(isAgainForNextUse?: boolean): void;
}
export const MicrotemplateMainContext = createContext<MicrotemplateMain>({
  selectedMicrotemplates: [],
  toggleMicrotemplateSelected() {},
  getMicrotemplateObject: () => undefined,
  getAllMicrotemplateButtons: () => [],
  resetMicrotemplates() {},
});

const isSelected = ({ selected }: MicrotemplateButtonData) => selected;

const setFor = (use?: UserPickers): MicrotemplateButtonData[] => {
  if (use === UserPickers.WORK) return workMicrotemplates();
  if (use === UserPickers.SCHOOL) return schoolMicrotemplates();
  return use === UserPickers.PERSONAL ? personalMicrotemplates() : defaultMicrotemplates();
};
/**
 * All templates, marked as the user has chosen. Those that no longer exist are left out. The chosen ones keep their order,
 * since the others are sorted by the use of the app, which isn't known yet at the start.
 */
function marked(
  all: readonly MicrotemplateButtonData[],
  chosen: readonly MicrotemplateButtonData[] | null,
): readonly MicrotemplateButtonData[] {
  if (!Array.isArray(chosen)) return all;
  const ids = chosen.filter(isSelected).map(({ id }) => id);
  const wanted = ids.flatMap((id) => all.find((button) => button.id === id) ?? []);
  let next = 0;
  return all.map((button) =>
    wanted.includes(button) ? { ...wanted[next++]!, selected: true } : { ...button, selected: false },
  );
}

/** Keeps which templates the user wants above the keyboard, and tells the bars there. */
export function MicrotemplateMainProvider({ children }: { children?: ReactNode }) {
  const [stored, store] = useSelectedMicrotemplates();
  const { userType } = useContext(PersonalizationOnboardingContext);
  const [state, setState] = useState(() => ({
    userType,
    isResetPending: false,
    buttons: marked(setFor(userType), stored),
  }));
  const { buttons } = state;
  // The user's choice stays when the use of the app changes, unless a reset was asked for.
  if (state.userType !== userType)
    setState({
      userType,
      isResetPending: false,
      buttons: state.isResetPending ? setFor(userType) : buttons,
    });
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
        setState((old) => ({
          ...old,
          buttons: old.buttons.map((button) =>
            button.id === id ? { ...button, selected: !button.selected } : button,
          ),
        })),
      getMicrotemplateObject: (id) => fullMicrotemplateData[id],
      getAllMicrotemplateButtons: () => buttons,
      resetMicrotemplates: (isResetPending = false) =>
        setState((old) => ({ ...old, isResetPending, buttons: setFor(old.userType) })),
    }),
    [buttons],
  );
  return <MicrotemplateMainContext.Provider value={value}>{children}</MicrotemplateMainContext.Provider>;
}
