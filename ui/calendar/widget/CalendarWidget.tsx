import { Widget } from '../../home/frame/Widget';
import type { WidgetProps } from '../../home/widgets';

export const CalendarWidget = (props: WidgetProps) => (
  <Widget {...props} options={[]} renderContent={() => null} />
);
