export { DraggableView } from './DraggableView';
export { Film } from './Film';
export { DEFAULT_DURATION, Direction, ExpandableView, FadeAndSlideInOut, FadeInOut } from './fades';
export { Fade, Placeholder, PlaceholderLine } from './Placeholder';
export { ProgressBar, PulseCircle } from './progress';
export { SlideCarousel } from './SlideCarousel';
export { SyncStatus, SyncStatusIndicator } from './SyncStatusIndicator';
