/*
 * Lists the ways to get help and hides a switch for trace logs beneath them. An empty area under
 * the rows counts taps; when it fires, hasSwitch becomes true and the switch takes its place. The
 * switch shows and writes the TracingEnabled preference, so its state outlives the screen's own.
 */
import { useRef, useState } from 'react';
import { Pressable, ScrollView } from 'react-native';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { GlobalPreferenceKeys, HELP_LINK, useGlobalPreference, useGlobalPreferences } from '../../../data';
import { SettingsRow, useNavigation, useSafeAreaInsets, useTheme } from '../../../kit';
import { text } from '../texts';
import { SendFeedback } from './feedback';
import { alertNoConnection, isOffline } from './noConnection';

/**
 * The longest gap between two taps, not the time for all three: taps at 0, 900 and 1800 ms still
 * fire.
 */
const PAUSE_MS = 1000;
/** Fires on the third of three quick taps. */
function TraceLogsEnablerRow({ onActivate }: { onActivate(): void }) {
  // A ref and not state, since counting needs no redraw. The object stays the same while the row
  // is mounted, so it can be changed in place.
  const taps = useRef({ count: 0, timer: undefined as ReturnType<typeof setTimeout> | undefined }).current;
  const tap = () => {
    // Read before the increment: the count is 0 at the first tap, 1 at the second and 2 at the
    // third, which fires. A fourth finds 3 and does nothing.
    if (taps.count === 2) onActivate();
    taps.count++;
    clearTimeout(taps.timer);
    taps.timer = setTimeout(() => {
      taps.count = 0;
    }, PAUSE_MS);
  };
  // Nothing visible is drawn, and the area is kept from screen readers and the tab order.
  return <Pressable aria-hidden tabIndex={-1} style={{ height: 150 }} onPress={tap} />;
}

/** The ways to get help. */
export const SupportSettings: Screen = () => {
  useBar({ title: text('supportSettingsTitle') });
  const navigation = useNavigation<'SupportSettings'>();
  const { bgPrimaryColor } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const globalPrefs = useGlobalPreferences();
  const { TracingEnabled } = GlobalPreferenceKeys;
  const isTracing = useGlobalPreference(TracingEnabled, Boolean);
  // Starts as true if tracing is on, so it can be turned off without the taps. Turning it off
  // leaves the switch in view while the screen stays mounted.
  const [hasSwitch, setHasSwitch] = useState(isTracing);
  const openHelp = () => {
    if (isOffline()) return alertNoConnection();
    const title = text('helpAndLearningTitle');
    navigation.navigate('WebBrowserScreen', { url: HELP_LINK.SUPPORT, title, headerAction: 'done' });
  };
  const rows = [
    ['activityLogTitle', () => navigation.navigate('ActivityLog')],
    ['helpAndLearningTitle', openHelp],
    ['legalTitle', () => navigation.navigate('LegalSettingsScreen')],
    ['shareFeedbackTitle', () => void SendFeedback({ navigation })],
    ['supportRequestTitle', () => navigation.navigate('SupportRequest')],
  ] as const;
  return (
    <ScrollView
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={{ paddingBottom: bottom + 24 }}
    >
      {rows.map(([title, onPress], i) => (
        <SettingsRow
          key={title}
          text={text(title)}
          showRightArrow
          showDividerBelow={hasSwitch || i < rows.length - 1}
          onPress={onPress}
        />
      ))}
      {hasSwitch ? (
        <SettingsRow
          text={text('traceLogs')}
          subText={text('traceLogsInfo')}
          isSwitch
          isSwitchSelected={isTracing}
          showDividerBelow={false}
          onPress={() => globalPrefs.setValue(!isTracing, TracingEnabled)}
        />
      ) : (
        <TraceLogsEnablerRow onActivate={() => setHasSwitch(true)} />
      )}
    </ScrollView>
  );
};
