/*
 * Offers the same two providers as a plain object, checked against RootLayers by satisfies.
 */
import type { RootLayers } from '../../app/shell/defineFeature';
import { RemoteConfigManagerProvider } from './RemoteConfigManager';
import { RemoteNotificationsProvider } from './RemoteNotificationsProvider';

export default { RemoteConfigManagerProvider, RemoteNotificationsProvider } satisfies RootLayers;
