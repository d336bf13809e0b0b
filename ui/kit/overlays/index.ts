export { type AlertButton, AlertContainer, type AlertOptions, showAlert } from './alert';
export {
  ModalContainer,
  ModalPresenterContext,
  ModalPresenterProvider,
} from './modalPresenter';
export {
  FixedContentModalFullScreen1Btn,
  HalcyonModal,
  ModalFullScreen2Btn,
  ModalFullScreen2BtnTopHeader,
  ModalPartialScreen2Btn,
  PopupBase,
} from './modals';
export { OverlayView } from './OverlayView';
export {
  Orblet,
  OrbletAnchor,
  OrbletContainer,
  OrbletContext,
  OrbletKeyboardProvider,
  OrbletLocation,
  OrbletPresenter,
  OrbletProvider,
} from './orblets';
export { PortraitLockedView, setOrientationLock, useLockToPortrait } from './PortraitLockedView';
export { hideSpinner, showSpinner } from './spinner';
export { TextInputModal } from './TextInputModal';
export { TooltipAnchor, TooltipKeyboardAnchor } from './TooltipAnchor';
export { TooltipContainer, TooltipPresenter } from './TooltipContainer';
export { TooltipContext, TooltipProvider } from './TooltipProvider';
export {
  AnimateToast,
  getNextToastOnThisPosition,
  hideToast,
  SimpleToastContent,
  SimpleToastContentBTagged,
  showToast,
  showToastsSequence,
  Toast,
  ToastContext,
  type ToastPosition,
  ToastPresenter,
  ToastProvider,
  type ToastRequest,
  ToastView,
} from './toasts';
export * from './tooltipTypes';
