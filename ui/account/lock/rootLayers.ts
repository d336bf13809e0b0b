/*
 * Offers the passcode provider as a root layer, checked against `RootLayers`.
 */
import type { RootLayers } from '../../app/shell/defineFeature';
import { PasscodeContextProvider } from './PasscodeContextProvider';

export default { PasscodeContextProvider } satisfies RootLayers;
