import { defineFeature } from '../../../app/shell/defineFeature';

interface WebBrowserParams {
  /** Wins over `html`. */
  url?: string;
  html?: string;
  title?: string;
  /** The button that closes the page. */
  headerAction?: 'cancel' | 'done' | 'dismiss';
  backgroundColor?: string;
  /** Set before the page loads; `value` is the text of a cookie header for the address. */
  cookies?: readonly { url: string; value: string }[];
  /** Told of each address that the page comes to, the app's own among them, which never load. True closes it. */
  onRequest?: (request: { url: string }) => boolean;
}
declare module '../../../base/navigation' {
  interface Routes {
    SupportSettings: Record<never, never>;
    LegalSettingsScreen: Record<never, never>;
    SupportRequest: Record<never, never>;
    QuilldexEmail: Record<never, never>;
    WebBrowserScreen: WebBrowserParams;
    WebBrowserStack: WebBrowserParams;
  }
}

const getBrowser = () => import('./WebBrowserScreen').then((file) => file.WebBrowserScreen);
const sample = { html: '<p>A page</p>', title: 'Page', headerAction: 'done' } as const;

export default defineFeature({
  routes: {
    SupportSettings: {
      level: 'settings',
      getScreen: () => import('./SupportSettings').then((file) => file.SupportSettings),
    },
    LegalSettingsScreen: {
      level: 'settings',
      getScreen: () => import('./LegalSettingsScreen').then((file) => file.LegalSettingsScreen),
    },
    SupportRequest: {
      level: 'settings',
      getScreen: () => import('./SupportRequest').then((file) => file.SupportRequest),
    },
    QuilldexEmail: {
      level: 'settings',
      getScreen: () => import('./QuilldexEmail').then((file) => file.QuilldexEmail),
    },
    WebBrowserScreen: { level: 'over', sample, getScreen: getBrowser },
    WebBrowserStack: { level: 'card', sample, getScreen: getBrowser },
  },
});
