/*
 * Registers the two providers for tours as layers of the app.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { FlowManagerProvider, OverlayScreenProvider } from './providers';

export default defineFeature({ layers: { FlowManagerProvider, OverlayScreenProvider } });
