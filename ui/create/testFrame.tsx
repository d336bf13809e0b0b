/*
 * Provides the surroundings that a creation control needs in a test: theme, preferences,
 * navigation, onboarding and the state of the menu. Screens are replaced by functions that write
 * their name to a log, and telemetry writes to the same log, so their order can be compared. The
 * host and the preferences are set before rendering, so the first draw already uses them.
 */
import { type ReactNode, useContext } from 'react';
import { Text, View } from 'react-native';
import { render } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import { Navigator } from '../app/navigation/controller';
import { NavigationRoot } from '../app/navigation/library';
import { OnboardingContext } from '../app/shell/later';
import { MainStackContext, MainStackProvider } from '../app/shell/MainStackContext';
import { AppNavigationNewNoteEditorContext } from '../app/shell/NewNoteNavigation';
import { testHost } from '../base/testHost';
import { UserPreferences, UserPreferencesContext } from '../data';
import { setHost, ThemeProvider } from '../kit';
import { idleOnboarding } from '../onboarding/firstRun/OnboardingProvider';

/**
 * Shows the open state as the text true or false. It has to stand inside MainStackProvider to see
 * the same state as the control.
 */
const Menu = () => <Text testID="menu">{String(useContext(MainStackContext).isNewNoteButtonMenuOpen)}</Text>;

/** Draws a creation control as the main screens do. `log` tells what was recorded and what was opened, in order. */
export async function showCreation(children: ReactNode, preferences: Record<string, unknown> = {}) {
  const device = testHost();
  setHost(device.host);
  const log: string[] = [];
  const stop = applyTelemetryDestination({
    recordEvent: ({ action, label }) => void log.push(`${action} ${label}`),
  });
  const opening = (name: string) => (options?: unknown) => {
    log.push([name, options && JSON.stringify(options)].filter(Boolean).join(' '));
    return Promise.resolve();
  };
  const userPrefs = new UserPreferences();
  for (const [key, value] of Object.entries(preferences)) userPrefs.setValue(value, key);
  const screen = await render(
    <ThemeProvider themeName="Light">
      <UserPreferencesContext.Provider value={{ userPrefs }}>
        <NavigationRoot navigator={new Navigator({ Home: null })}>
          <AppNavigationNewNoteEditorContext.Provider
            value={{
              getContainerAndTags: async () => ({ container: { id: '', type: 'Notebook' } }),
              showNewNoteEditor: opening('editor'),
              showCameraForNewNote: opening('camera'),
              showDocumentPickerForNewNote: opening('files'),
              showRecorderForNewNote: opening('recorder'),
              showTaskEditor: opening('task editor'),
              showAddReminder: opening('reminder'),
              showTemplateGallery: opening('templates'),
            }}
          >
            <OnboardingContext.Provider value={idleOnboarding}>
              <MainStackProvider>
                <Menu />
                <View style={{ width: 390, height: 700 }}>{children}</View>
              </MainStackProvider>
            </OnboardingContext.Provider>
          </AppNavigationNewNoteEditorContext.Provider>
        </NavigationRoot>
      </UserPreferencesContext.Provider>
    </ThemeProvider>,
  );
  // The caller has to call stop at the end, or later events still go to this log.
  return { screen, device, log, userPrefs, stop };
}
