/*
 * Shows a tooltip at the navigation entry while the sync context asks for the limited UI, until a
 * stored preference says that it was dismissed.
 */
import { useContext } from 'react';
import { GlobalPreferenceKeys, useGlobalPreference, useGlobalPreferences } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { SyncStateContext, TooltipLocation, useSimpleTooltip } from '../../kit';

const { NotesSyncingContextualTooltipShown } = GlobalPreferenceKeys;

/** Once on each device points at the progress, while there is still much to come. */
export function useNotesSyncingTooltip(): void {
  const { shouldShowLimitedSyncUI } = useContext(SyncStateContext);
  const preferences = useGlobalPreferences();
  const wasShown = useGlobalPreference(NotesSyncingContextualTooltipShown, Boolean);
  useSimpleTooltip(TooltipLocation.NavEntry, shouldShowLimitedSyncUI && !wasShown, {
    body: translate(I18NTable.ExistingUserOnboardingExperience, 'syncingNotesTooltip'),
    // Dismissing stores the flag, not showing, so a tooltip that was never dismissed can come back
    // later.
    onDismiss: () => preferences.setValue(true, NotesSyncingContextualTooltipShown),
  });
}
