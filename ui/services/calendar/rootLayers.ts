/*
 * Exports the calendar's provider as layers, checked against RootLayers.
 */
import type { RootLayers } from '../../app/shell/defineFeature';
import { CalendarProvider } from './CalendarProvider';

export default { CalendarProvider } satisfies RootLayers;
