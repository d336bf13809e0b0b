/*
 * Adds the rater's provider to the app as a layer.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { AppRaterProvider } from './AppRaterProvider';

export default defineFeature({ layers: { AppRaterProvider } });
