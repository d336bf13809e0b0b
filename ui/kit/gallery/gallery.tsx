/*
 * Starts the gallery in a browser and shows either one page of controls or an index of them all.
 * The address decides the start: its query sets the system, font scale, language, theme and page.
 * Device and language are set while the module loads, before the first render, so components find
 * them in place. `Gallery` then looks the page up by name in `pages`, and a press in the index
 * only changes its state, not the address.
 */
import { useContext, useEffect, useState } from 'react';
import { createRoot } from 'react-dom/client';
import { ScrollView, View } from 'react-native';
import { setHost } from '../../base/host';
import { testHost } from '../../base/testHost';
import { i18n } from '../../i18n/I18N';
import * as Kit from '..';
import { FakeScreen } from '../testNavigation';
import '../theme/typeface.web';
import { controlPages } from './controls';
import { createPages } from './create';
import { dataPages } from './data';
import { drawingPages } from './drawings';
import { listPages } from './lists';
import { overlayPages } from './overlays';
import { pillPages } from './pills';

/**
 * The keys serve as row texts in the index and as values of `?page=`. They must differ across the
 * files, since a later spread replaces an earlier page of the same name.
 */
const pages = {
  ...controlPages,
  ...drawingPages,
  ...listPages,
  ...createPages,
  ...overlayPages,
  ...dataPages,
  ...pillPages,
};

/** For development: `?page=buttons&theme=Dark&font=1.3&lang=de` shows one page of controls; no build contains it. */
const query = new URLSearchParams(location.search);
/**
 * Anything but 'ios', including no value at all, gives an Android device.
 */
const device = testHost(query.get('os') === 'ios' ? 'ios' : 'android');
// The scale is set on the device before `setHost` hands its host to the app. Without `font` it is
// 1.
device.state.fontScale = Number(query.get('font') ?? 1);
setHost(device.host);
i18n.setPreferredLocales([query.get('lang') ?? 'en']);

function Gallery() {
  const { theme, changeTheme } = useContext(Kit.ThemeContext);
  const [page, setPage] = useState(query.get('page') ?? '');
  // Undefined for the empty string as well as for an unknown name; both lead to the index.
  const Page = pages[page];
  useEffect(() => Kit.animateNextLayout(0), []);
  return (
    <View style={{ flex: 1, backgroundColor: theme.bgPrimaryColor }}>
      <Kit.ToastPresenter enabled isOverModal={false}>
        {Page ? (
          <Page />
        ) : (
          <ScrollView>
            <Kit.SettingsRow
              text="Dark theme"
              isSwitch
              isSwitchSelected={theme.name === 'Dark'}
              onPress={() => changeTheme(theme.name === 'Dark' ? 'Light' : 'Dark')}
            />
            {Object.keys(pages).map((name) => (
              <Kit.SettingsRow
                key={name}
                id={name}
                text={name}
                showRightArrow
                onPress={(id) => setPage(id ?? '')}
              />
            ))}
          </ScrollView>
        )}
      </Kit.ToastPresenter>
      <Kit.TooltipContainer />
      <Kit.ModalContainer />
      <Kit.ToastOverScreens />
      <Kit.OrbletContainer />
      <Kit.AlertContainer />
    </View>
  );
}

// `Gallery` sits inside all the providers because it reads the theme itself and also draws the
// containers for toasts, tooltips, modals, orblets and alerts, which should share their state with
// the controls on the page.
createRoot(document.getElementById('root')!).render(
  <Kit.ThemeProvider themeName={query.get('theme') as Kit.ThemeName}>
    <Kit.ToastProvider>
      <Kit.OrbletProvider>
        <Kit.TooltipProvider>
          <Kit.FontScaleProvider>
            <Kit.TraitCollectionProvider>
              <Kit.SafeAreaProvider>
                <Kit.ModalPresenterProvider>
                  <FakeScreen>
                    <Gallery />
                  </FakeScreen>
                </Kit.ModalPresenterProvider>
              </Kit.SafeAreaProvider>
            </Kit.TraitCollectionProvider>
          </Kit.FontScaleProvider>
        </Kit.TooltipProvider>
      </Kit.OrbletProvider>
    </Kit.ToastProvider>
  </Kit.ThemeProvider>,
);
