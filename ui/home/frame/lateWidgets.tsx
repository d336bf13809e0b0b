import type { ComponentType } from 'react';
import { View } from 'react-native';
import { lateComponent } from '../../base/lateComponent';
import { useCardSize } from '../cards/CardFrame';
import { type WidgetKind, widgetKinds } from '../kinds';
import type { WidgetProps } from '../widgets';
import { Widget } from './Widget';

/** Shown until the widget is loaded, with its name and the right height, so that nothing jumps. */
const waiting = (kind: WidgetKind) => (props: WidgetProps) => {
  const tabsAndCards = 76 + useCardSize().height;
  const { height = tabsAndCards, emptyHeight = height } = kind;
  return (
    <Widget
      {...props}
      renderContent={() => (
        <View style={{ height: props.widgetData.contentProvider ? height : emptyHeight }} />
      )}
    />
  );
};
/** What draws each kind of widget. */
export const lateWidgets: { readonly [Kind in string]?: ComponentType<WidgetProps> } = Object.fromEntries(
  Object.entries(widgetKinds).flatMap(([name, kind]) =>
    kind ? [[name, lateComponent(`${name}Widget`, kind.getComponent, waiting(kind))]] : [],
  ),
);
