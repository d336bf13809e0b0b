export { DraggableView } from './DraggableView';
export { DEFAULT_DURATION, Direction, ExpandableView, FadeAndSlideInOut, FadeInOut } from './fades';
export { ProgressBar, PulseCircle } from './progress';
export { SlideCarousel } from './SlideCarousel';
export { SyncStatus, SyncStatusIndicator } from './SyncStatusIndicator';
