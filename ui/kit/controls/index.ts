export { Carousel } from './Carousel';
export { HalcyonBackground } from './HalcyonBackground';
export { HalcyonSwitch } from './HalcyonSwitch';
export { LabeledSwitch } from './LabeledSwitch';
export { MonthCalendar } from './MonthCalendar';
export { RadioButton, RadioButtonList, RadioButtonStandalone } from './RadioButton';
export {
  GRADIENT_STEP,
  getMillisecondsFromType,
  MARKER_POSITION,
  PICKER_HEIGHT,
  PICKER_ITEM_HEIGHT,
  RelativeTimePicker,
  RelativeTimePickerList,
  RelativeTimeType,
} from './RelativeTimePicker';
export { SearchInput, SearchInputBar, useTypedText } from './SearchInput';
export { Swipeable, type SwipeableHandle } from './Swipeable';
export { TABS_HEIGHT, Tab, TabComponent, TabsSwitcherProvider } from './TabComponent';
export { TabViewAnimated } from './TabViewAnimated';
export { TimeField } from './TimeField';
export * from './zoom';
