import { Widget } from '../frame/Widget';
import type { WidgetProps } from '../widgets';

export const CapturedWidget = (props: WidgetProps) => (
  <Widget {...props} options={[]} renderContent={() => null} />
);
