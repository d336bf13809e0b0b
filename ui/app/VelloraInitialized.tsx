/*
 * Builds the outermost tree of the app. The stack of providers is put together while the module
 * loads, from the components named here and the layers that other folders bring. The component
 * then renders the status bar, the authentication and the notices inside that stack, next to the
 * container for the alerts that they raise.
 */
import { type ReactNode, useContext, useEffect } from 'react';
import {
  createMeasurement,
  endMeasurement,
  forceDownSyncMutation,
  GlobalPreferenceKeys,
  GlobalPreferencesContext,
  GlobalPreferencesProvider,
  MetricName,
  useLogLifecycleEffect,
} from '../data';
import { I18NTable, translate } from '../i18n';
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
  useIsDeviceLandscape,
} from '../kit';
import { AppErrorBoundary } from './AppErrorBoundary';
import { AppSetup, SessionTracker } from './AppSetup';
import { AuthenticationManager } from './AuthenticationManager';
import { createProviderStack } from './providerStack';
import { RefusedChanges } from './RefusedChanges';
import { StorageNotices } from './StorageNotices';
import { SyncProgressProvider, SyncStateProvider } from './SyncProgress';
import { AppConfigProvider, type AppProperties } from './shell/AppConfig';
import type { RootLayers as BroughtLayers } from './shell/defineFeature';
import { rootLayers } from './shell/layers';
import { SplashScreen } from './shell/Splash';

// Registered on import, and so before the component below can render.
setForceDownload(() => forceDownSyncMutation.execute());
/**
 * Taken when the module is evaluated; the effect below uses it as the start of its measurement.
 */
const loadedAt = Date.now();

/** Begins with the user's stored choice. */
function StoredThemeProvider({ children }: { children: ReactNode }) {
  // Reads the preferences from context, so this layer has to lie inside the one that provides
  // them.
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  // `as never` fits any prop type, so the compiler doesn't check the stored name against the
  // themes.
  const themeName = globalPrefs.valueFor(GlobalPreferenceKeys.ThemeName) as never;
  return <ThemeProvider themeName={themeName}>{children}</ThemeProvider>;
}

const StartedAppConfigProvider = ({
  properties,
  children,
}: {
  properties: AppProperties;
  children: ReactNode;
}) => <AppConfigProvider {...properties}>{children}</AppConfigProvider>;
const StoredGlobalPreferences = ({ children }: { children: ReactNode }) => (
  <GlobalPreferencesProvider LoadingScreen={SplashScreen}>{children}</GlobalPreferencesProvider>
);

/**
 * Vite resolves the pattern at build time, so it has to be a literal. With `eager` the modules are
 * loaded together with this one, and the stack can be built without waiting. A new `rootLayers.ts`
 * in a matching folder is picked up by itself, and needs a default export.
 */
const found = import.meta.glob<{ default: BroughtLayers }>('../**/rootLayers.ts', { eager: true });
/**
 * Created once, outside the component. A stack made during render would be a new component type
 * each time, and React would mount the whole app anew.
 */
const RootLayers = createProviderStack(
  rootLayers,
  Object.values(found).map((file) => file.default),
  {
    AppErrorBoundary,
    AppConfigProvider: StartedAppConfigProvider,
    GlobalPreferencesProvider: StoredGlobalPreferences,
    AppSetup,
    SessionTracker,
    ThemeProvider: StoredThemeProvider,
    ToastProvider,
    OrbletProvider,
    TooltipProvider,
    FontScaleProvider,
    SyncProgressProvider,
    SyncStateProvider,
    TraitCollectionProvider,
    SafeAreaProvider,
  },
);

export function VelloraInitialized(properties: AppProperties) {
  useLogLifecycleEffect('VelloraInitialized');
  // Hides the status bar in landscape, but not on Android or on tablets, where it stays in both
  // orientations.
  const isLandscape = useIsDeviceLandscape();
  useEffect(() => {
    endMeasurement(createMeasurement(MetricName.AppLaunchTimePostVellora, loadedAt));
  }, []);
  return (
    <RootLayers properties={properties}>
      <ThemedStatusBar hidden={!isAndroid() && !host().device.isTablet && isLandscape} />
      <AuthenticationManager
        debug={properties.debug}
        addingNewAccount={false}
        onError={(error) => showAlert(translate(I18NTable.Alert, 'error'), error.message)}
      />
      <StorageNotices />
      <RefusedChanges />
      <AlertContainer />
    </RootLayers>
  );
}
