import dayjs from 'dayjs';
import { useContext, useEffect } from 'react';
import { useWindowDimensions } from 'react-native';
import {
  createMeasurement,
  endMeasurement,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  GlobalPreferencesProvider,
  gql,
  MetricName,
  useLogLifecycleEffect,
} from '../data';
import { getLocaleForMoment, I18NTable, translate } from '../i18n';
import {
  AlertContainer,
  FontScaleProvider,
  host,
  isAndroid,
  OrbletProvider,
  SafeAreaProvider,
  setForceDownload,
  showAlert,
  ThemedStatusBar,
  ThemeProvider,
  ToastProvider,
  TooltipProvider,
  TraitCollectionProvider,
} from '../kit';
import { AppErrorBoundary } from './AppErrorBoundary';
import { AppSetup, SessionTracker } from './AppSetup';
import { AuthenticationManager } from './AuthenticationManager';
import { type Layer, ProviderStack } from './providerStack';
import { StorageNotices } from './StorageNotices';
import { SyncProgressProvider, SyncStateProvider } from './SyncProgress';
import { AppConfigProvider, type AppProperties } from './shell/AppConfig';
import { PassThrough } from './shell/later';
import { SplashScreen } from './shell/Splash';

const forceDownSyncMutation = gql('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
setForceDownload(() => forceDownSyncMutation.execute());
const loadedAt = Date.now();
const followLocale = () => dayjs.locale(getLocaleForMoment());

/** Begins with the user's stored choice. */
function StoredThemeProvider({ children }: { children: React.ReactNode }) {
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const themeName = globalPrefs.valueFor(GlobalPreferenceKeys.ThemeName) as never;
  return <ThemeProvider themeName={themeName}>{children}</ThemeProvider>;
}

const later = (name: string): Layer<AppProperties> => ({ name, Wrapper: PassThrough });
/** What surrounds everything, signed in or not, outermost first; it outlives a change of the account. */
export const rootLayers: readonly Layer<AppProperties>[] = [
  { name: 'AppErrorBoundary', Wrapper: AppErrorBoundary },
  later('PerfReportProvider'),
  { name: 'AppConfigProvider', Wrapper: AppConfigProvider, propsOf: (properties) => ({ ...properties }) },
  later('LifecycleContextProvider'),
  {
    name: 'GlobalPreferencesProvider',
    Wrapper: GlobalPreferencesProvider,
    propsOf: () => ({ LoadingScreen: SplashScreen }),
  },
  { name: 'AppSetup', Wrapper: AppSetup },
  { name: 'SessionTracker', Wrapper: SessionTracker },
  { name: 'ThemeProvider', Wrapper: StoredThemeProvider },
  { name: 'ToastProvider', Wrapper: ToastProvider },
  { name: 'OrbletProvider', Wrapper: OrbletProvider },
  { name: 'TooltipProvider', Wrapper: TooltipProvider },
  { name: 'FontScaleProvider', Wrapper: FontScaleProvider },
  { name: 'SyncProgressProvider', Wrapper: SyncProgressProvider },
  { name: 'SyncStateProvider', Wrapper: SyncStateProvider },
  { name: 'TraitCollectionProvider', Wrapper: TraitCollectionProvider },
  { name: 'SafeAreaProvider', Wrapper: SafeAreaProvider },
  later('IntentDataProvider'),
  later('RemoteConfigManagerProvider'),
  later('RemoteNotificationsProvider'),
  later('JexProvider'),
  later('CalendarProvider'),
  later('DeviceShakeHandler'),
  later('PasscodeContextProvider'),
];

export function VelloraInitialized(properties: AppProperties) {
  useLogLifecycleEffect('VelloraInitialized');
  const { width, height } = useWindowDimensions();
  useEffect(() => {
    endMeasurement(createMeasurement(MetricName.AppLaunchTimePostVellora, loadedAt));
    followLocale();
    return host().locale.onChange(followLocale);
  }, []);
  return (
    <ProviderStack layers={rootLayers} given={properties}>
      <ThemedStatusBar hidden={!isAndroid() && !host().device.isTablet && width > height} />
      <AuthenticationManager
        debug={properties.debug}
        addingNewAccount={false}
        onError={(error) => showAlert(translate(I18NTable.Alert, 'error'), error.message)}
      />
      <StorageNotices />
      <AlertContainer />
    </ProviderStack>
  );
}
