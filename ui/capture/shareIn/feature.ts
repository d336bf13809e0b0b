/*
 * Hangs ShareInProvider into the app as its ShareExtensionSyncProvider layer.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { ShareInProvider } from './ShareInProvider';

export default defineFeature({ layers: { ShareExtensionSyncProvider: ShareInProvider } });
