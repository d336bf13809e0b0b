import { useMemo } from 'react';
import { recordClientEvent } from '../data';
import type { WidgetProps } from './widgets';

export type RecordStep = (step: string, details?: Record<string, unknown>) => void;

/** Tells what people do in a widget. Events have names of their own for the kinds. */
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
