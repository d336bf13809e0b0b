/** The plugins of the data layer: one line each, in the order in which the engine asks them. */
import type { Plugin, PluginDeps, PluginFactory } from '../contracts/plugins';
import { getCommonQueryPlugin } from '../plugins/common';
import { draftsPlugin } from '../plugins/drafts';
import { computedFieldsPlugin } from '../plugins/fields';
import { storageNoticesPlugin } from '../plugins/storageNotices';
import { unsentChangesPlugin } from '../plugins/unsentChanges';
import { getPreferencePlugin } from '../plugins/workChat';
import { accountsPlugin } from '../service';

/** Has a name and a place; planned work needs nothing of the engine yet. */
const getQDSchedulerPlugin = (): Plugin => ({ name: 'QDScheduler' });

const features: readonly (Plugin | PluginFactory)[] = [
  accountsPlugin,
  computedFieldsPlugin(),
  draftsPlugin,
  storageNoticesPlugin,
  unsentChangesPlugin,
  getPreferencePlugin(),
  getCommonQueryPlugin(),
  getQDSchedulerPlugin(),
];

export interface DeviceConfiguration {
  /** What the start of the data layer brings itself; it comes first. */
  plugins: readonly Plugin[];
}
export const setupDevicePlugins = ({ plugins }: DeviceConfiguration, deps: PluginDeps): Plugin[] => [
  ...plugins,
  ...features.flatMap((feature) => (typeof feature === 'function' ? feature(deps) : feature) ?? []),
];
