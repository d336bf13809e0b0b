/*
 * Hands the provider of the chosen templates to the app's shell.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { MicrotemplateMainProvider } from './MicrotemplateMainProvider';

export default defineFeature({ layers: { MicrotemplateMainProvider } });
