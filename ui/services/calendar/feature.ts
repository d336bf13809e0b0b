/*
 * Registers the calendar's provider as a layer through defineFeature.
 */
import { defineFeature } from '../../app/shell/defineFeature';
import { CalendarProvider } from './CalendarProvider';

export default defineFeature({ layers: { CalendarProvider } });
