/*
 * Adds the sign-out row to the app's drawer, at order 100.
 */
import { defineFeature } from '../app/shell/defineFeature';
import { SignOutRow } from './SignOutRow';

export default defineFeature({ drawer: [{ order: 100, Row: SignOutRow }] });
