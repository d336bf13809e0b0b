export { Carousel } from './Carousel';
export { HalcyonBackground } from './HalcyonBackground';
export { HalcyonSwitch } from './HalcyonSwitch';
export { LabeledSwitch } from './LabeledSwitch';
export { Swipeable, type SwipeableHandle } from './Swipeable';
