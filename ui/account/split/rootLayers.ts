/*
 * Hands `JexProvider` to the shell as a root layer, checked against `RootLayers`.
 */
import type { RootLayers } from '../../app/shell/defineFeature';
import { JexProvider } from './JexContext';

export default { JexProvider } satisfies RootLayers;
