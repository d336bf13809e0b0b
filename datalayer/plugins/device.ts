/** The plugins of a device, in the order in which the engine asks them. */

import type { Plugin } from '../contracts/plugins';
import { getCommonQueryPlugin } from './common';

export interface DeviceConfiguration {
  /** What the start of the data layer brings itself; it comes first. */
  plugins: readonly Plugin[];
}

/** Has a name and a place; planned work needs nothing of the engine yet. */
const getQDSchedulerPlugin = (): Plugin => ({ name: 'QDScheduler' });

export const setupDevicePlugins = ({ plugins }: DeviceConfiguration): Plugin[] => [
  ...plugins,
  getCommonQueryPlugin(),
  getQDSchedulerPlugin(),
];
