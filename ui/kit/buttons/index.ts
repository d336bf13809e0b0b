export { ActivityIndicatorOverlayBox } from './ActivityIndicatorOverlayBox';
export { Badge, BadgeCount } from './Badge';
export {
  BasicButton,
  BasicButtonClear,
  CancelButton as CtaCancelButton,
  CloseButton,
  CtaButton,
  CtaButtonSecondary,
} from './buttons';
export { CircularProgressBar } from './CircularProgressBar';
export { TextButtonWithBorder } from './TextButtonWithBorder';
