/*
 * Gives the components below it the functions of AppRater and shows the dialog over them. The
 * trigger functions pass on to the rules, which answer whether this is a moment to ask;
 * showAppRater then checks the remote setting and the time since the last question before it opens
 * the dialog. What was requested, shown, rated or dismissed is recorded as a client event together
 * with the trigger.
 */
import { type ReactNode, useMemo, useState } from 'react';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { lateComponent } from '../../base/lateComponent';
import {
  GlobalPreferenceKeys,
  getIsProduction,
  recordClientEvent,
  useGlobalPreferences,
  userCreatedTimeQuery,
  useSubscription,
} from '../../data';
import { isTesting, useLatest } from '../../kit';
import { type AppRater, AppRaterContext, type AppRaterTrigger } from './AppRaterContext';
import { groupOf, ratingSetting, ratingTriggers } from './rules';

const { AppRaterLastSeenDate } = GlobalPreferenceKeys;
const PAUSE_MS = 90 * MILLIS_IN_ONE_DAY;
/** Loaded when it is first shown, which is rare. */
const AppRaterDialog = lateComponent('AppRaterDialog', () =>
  import('./AppRaterDialog').then((file) => file.AppRaterDialog),
);

/** Asks people how they like the app, at moments that the service chooses. */
export function AppRaterProvider({ children }: { children: ReactNode }) {
  const prefs = useGlobalPreferences();
  const { data: created } = useSubscription(userCreatedTimeQuery);
  // Set as long as the dialog is mounted, while isAsking says whether it is visible. They are
  // separate so that the dialog can fade out before it is removed.
  const [entry, setEntry] = useState<AppRaterTrigger>();
  const [isAsking, setIsAsking] = useState(false);
  const group = groupOf(created);
  const record = (what: string, trigger: AppRaterTrigger, value?: string) =>
    recordClientEvent({
      category: `feedback-dialog-${what}${getIsProduction() ? '' : '-internal'}`,
      action: `entry_source: ${trigger}`,
      label: `user_type: ${group}`,
      ...(value && { value }),
    });
  const showAppRater = (trigger: AppRaterTrigger) => {
    if (isTesting()) return;
    // Any other mode leaves the question to a store, and this app comes from none.
    if (ratingSetting('AppRaterDialog', group) !== 'A_Control') return record('requested', trigger);
    // 0 stands for not asked yet. This comes after the check of the setting, so a mere request is
    // recorded even during the pause and doesn't start a new one.
    const seen = prefs.numberFor(AppRaterLastSeenDate);
    if (seen > 0 && Date.now() - seen <= PAUSE_MS) return;
    // Stored on showing, not on answering, so a question that was put off or left open starts the
    // pause too.
    prefs.setValue(Date.now(), AppRaterLastSeenDate);
    setEntry(trigger);
    setIsAsking(true);
    record('shown', trigger);
  };
  // Renewed on each render, while the rules are built when a trigger function is called, with the
  // time and the settings of that moment.
  const latest = useLatest({ showAppRater, triggers: () => ratingTriggers(created, prefs) });
  // The functions look up latest.current when called, so this object needn't change when the
  // creation time arrives or the dialog opens, and the context's readers aren't rendered again for
  // that.
  const value = useMemo<AppRater>(
    () => ({
      showAppRater: (trigger) => latest.current.showAppRater(trigger),
      triggerForOpenNote: (...about) => latest.current.triggers().triggerForOpenNote(...about),
      triggerForCameraAttach: () => latest.current.triggers().triggerForCameraAttach(),
      triggerForFileAttach: () => latest.current.triggers().triggerForFileAttach(),
      triggerForShare: () => latest.current.triggers().triggerForShare(),
    }),
    [latest],
  );
  const close = (stars?: number) => {
    // The check of isAsking keeps one question from being recorded twice: if someone taps a star
    // and then puts the question off, the star's timer may still fire during the fade.
    if (entry && isAsking) record(stars ? 'rated' : 'dismissed', entry, stars ? String(stars) : undefined);
    setIsAsking(false);
  };
  return (
    <AppRaterContext.Provider value={value}>
      {children}
      {entry ? (
        <AppRaterDialog visible={isAsking} onClose={close} onDismiss={() => setEntry(undefined)} />
      ) : null}
    </AppRaterContext.Provider>
  );
}
