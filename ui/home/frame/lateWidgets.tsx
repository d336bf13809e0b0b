import type { ComponentType } from 'react';
import { View } from 'react-native';
import { lateComponent } from '../../base/lateComponent';
import { widgetKinds } from '../kinds';
import type { WidgetProps } from '../widgets';
import { Widget } from './Widget';

/** Shown until the widget is loaded, with its name and about the right height, so that nothing jumps. */
const waiting = (height: number) => (props: WidgetProps) => (
  <Widget {...props} renderContent={() => <View style={{ height }} />} />
);
/** What draws each kind of widget. */
export const lateWidgets: { readonly [Kind in string]?: ComponentType<WidgetProps> } = Object.fromEntries(
  Object.entries(widgetKinds).flatMap(([name, kind]) =>
    kind ? [[name, lateComponent(`${name}Widget`, kind.getComponent, waiting(kind.height ?? 250))]] : [],
  ),
);
