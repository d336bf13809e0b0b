/*
 * Adds the router for incoming addresses as a layer of the app.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { AuthenticatedAppRouter } from './AuthenticatedAppRouter';

export default defineFeature({ layers: { AuthenticatedAppRouter } });
