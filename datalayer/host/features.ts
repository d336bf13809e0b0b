/** The plugins of the data layer, in the order in which the engine asks them. */
import { getQDBoardPlugin } from '../boards';
import type { Plugin, PluginDeps, PluginFactory } from '../contracts/plugins';
import { getAdditionsPlugin } from '../plugins/additions';
import { getApplicationDataPlugin } from '../plugins/applicationData';
import { getBusinessCardScanServicesPlugin } from '../plugins/businessCards';
import { getCalendarServicePlugin } from '../plugins/calendar';
import { getQDCommEnginePlugin } from '../plugins/commEngine';
import { getCommonQueryPlugin } from '../plugins/common';
import { setupQDCrossPromotionPlugin } from '../plugins/crossPromotions';
import { draftsPlugin } from '../plugins/drafts';
import { getQDCadenzoPlugin } from '../plugins/experiments';
import { computedFieldsPlugin } from '../plugins/fields';
import { formDraftsPlugin } from '../plugins/formDrafts';
import { getGoogleServicesPlugin } from '../plugins/google';
import { getQDKsvcAuthzToken } from '../plugins/ksvcToken';
import { noteFetchPlugin } from '../plugins/noteFetch';
import { getNoteImportPlugin } from '../plugins/noteImport';
import { getFeatureRolloutPlugin } from '../plugins/signInMethod';
import { storageNoticesPlugin } from '../plugins/storageNotices';
import { getSupportTicketPlugin } from '../plugins/supportTicket';
import { templatesPlugin } from '../plugins/templates';
import { unsentChangesPlugin } from '../plugins/unsentChanges';
import { getWebPagesPlugin } from '../plugins/webPages';
import { getPreferencePlugin } from '../plugins/workChat';
import { getQDSearchPlugin, provideNativeSearchEngine } from '../search';
import { accountsPlugin } from '../service';
import { fileSender } from '../service/http';
import * as tasks from '../tasks';

/** A placeholder: scheduled work needs nothing from the engine yet. */
const getQDSchedulerPlugin = (): Plugin => ({ name: 'QDScheduler' });

/**
 * Holds ready plugins next to factories that need the host, the http client or the flags. An entry
 * written as a call runs once, when the module loads, and its result is shared by later setups; a
 * factory runs anew for each setup. The position in the list counts, so a new entry should be
 * placed with care. A factory may return null to stay out, as the calendar does when its flag is
 * off. Search behaves differently: without its flag it is still added, but with null in place of
 * the native engine.
 */
const features: readonly (Plugin | PluginFactory)[] = [
  accountsPlugin,
  computedFieldsPlugin(),
  draftsPlugin,
  formDraftsPlugin,
  ({ host }) => getAdditionsPlugin(host.files),
  storageNoticesPlugin,
  unsentChangesPlugin,
  getPreferencePlugin(),
  getApplicationDataPlugin(),
  noteFetchPlugin,
  getCommonQueryPlugin(),
  getNoteImportPlugin(tasks),
  getQDCommEnginePlugin(),
  getQDCadenzoPlugin(),
  ({ http }) => getGoogleServicesPlugin(http),
  setupQDCrossPromotionPlugin(),
  ({ host }) => getBusinessCardScanServicesPlugin(fileSender(host.http, host.files)),
  ({ host }) => getSupportTicketPlugin(host.files),
  ({ http, host }) => getWebPagesPlugin(http, host.files),
  getQDKsvcAuthzToken(),
  ({ http }) => getFeatureRolloutPlugin(http),
  getQDSchedulerPlugin(),
  getQDBoardPlugin(),
  templatesPlugin,
  tasks.getQDTaskPlugin(),
  tasks.getQDScheduledNotificationPlugin(),
  tasks.deviceNotificationsPlugin,
  ({ host, featureFlags, emit }) =>
    getQDSearchPlugin(featureFlags.isOfflineSearchEnabled ? provideNativeSearchEngine(host.search) : null, {
      files: host.files,
      emitEvent: emit,
    }),
  ({ http, featureFlags }) => (featureFlags.isCalendarServiceEnabled ? getCalendarServicePlugin(http) : null),
];

/**
 * The list is only read and copied into a new array, so the caller's own stays unchanged.
 */
interface DeviceConfiguration {
  /** The plugins of the data layer's own start, which come first. */
  plugins: readonly Plugin[];
}
/**
 * Calls each factory with the dependencies and takes the other entries as they are, keeping their
 * order. A null becomes an empty array, which flatMap removes: with a plugin A, a factory that
 * gives null and one that gives B, the result is the configured plugins, then A, then B. An error
 * thrown by a factory is not caught, so it stops the whole setup.
 */
export const setupDevicePlugins = ({ plugins }: DeviceConfiguration, deps: PluginDeps): Plugin[] => [
  ...plugins,
  ...features.flatMap((feature) => (typeof feature === 'function' ? feature(deps) : feature) ?? []),
];
