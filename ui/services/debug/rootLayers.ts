/*
 * Hands DeviceShakeHandler to the shell as a root layer; satisfies checks the shape without
 * widening the type.
 */
import type { RootLayers } from '../../app/shell/defineFeature';
import { DeviceShakeHandler } from './DeviceShakeHandler';

export default { DeviceShakeHandler } satisfies RootLayers;
