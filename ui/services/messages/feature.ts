/*
 * Hands both providers of this folder to defineFeature as layers, under their own names.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { RemoteConfigManagerProvider } from './RemoteConfigManager';
import { RemoteNotificationsProvider } from './RemoteNotificationsProvider';

export default defineFeature({ layers: { RemoteConfigManagerProvider, RemoteNotificationsProvider } });
