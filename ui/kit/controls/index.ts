export { Carousel } from './Carousel';
export { HalcyonBackground } from './HalcyonBackground';
export { HalcyonSwitch } from './HalcyonSwitch';
export { LabeledSwitch } from './LabeledSwitch';
export { SearchInput, SearchInputBar } from './SearchInput';
export { Swipeable, type SwipeableHandle } from './Swipeable';
export { TABS_HEIGHT, Tab, TabComponent, TabsSwitcherProvider } from './TabComponent';
export { TabViewAnimated } from './TabViewAnimated';
