import { useMemo } from 'react';
import { recordClientEvent } from '../data';
import type { WidgetProps } from './widgets';

export type RecordStep = (step: string, details?: Record<string, unknown>) => void;

/** Reports what the user does in a widget. Events have their own names for the kinds of widgets. */
export function useWidgetEvents(
  { widgetData: { id }, widgetIndex }: WidgetProps,
  widgetType: string,
  name: string,
): RecordStep {
  return useMemo(
    () => (step, details) =>
      recordClientEvent({
        category: 'home',
        action: 'home-widget',
        label: `home-widget-${name}>${step}`,
        widgetType,
        widgetId: id,
        widgetIndex,
        ...details,
      }),
    [id, widgetIndex, widgetType, name],
  );
}
