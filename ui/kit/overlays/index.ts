export {
  type AlertButton,
  AlertContainer,
  type AlertOptions,
  askToShare,
  dropAlerts,
  isAlertOpen,
  showAlert,
  showNoConnection,
} from './alert';
export {
  FixedContentModalFullScreen1Btn,
  ModalFullScreen2Btn,
  ModalFullScreen2BtnTopHeader,
} from './fullScreenModals';
export { HalcyonModal } from './HalcyonModal';
export { ModalPartialScreen2Btn } from './ModalPartialScreen2Btn';
export {
  ModalContainer,
  ModalPresenterContext,
  ModalPresenterProvider,
} from './modalPresenter';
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
export { PopupBase } from './PopupBase';
export { PortraitLockedView, useLockToPortrait } from './PortraitLockedView';
export { onlyHeard, useSaid } from './said';
export { hideSpinner, showSpinner } from './spinner';
export { TextInputModal } from './TextInputModal';
export { TooltipAnchor, TooltipKeyboardAnchor } from './TooltipAnchor';
export { TooltipContainer, TooltipPresenter } from './TooltipContainer';
export { seenTooltip, TooltipContext, TooltipProvider } from './TooltipProvider';
export {
  AnimateToast,
  getNextToastOnThisPosition,
  hideToast,
  leaveToasts,
  SimpleToastContent,
  SimpleToastContentBTagged,
  showToast,
  showToastsSequence,
  Toast,
  ToastContext,
  ToastOverScreens,
  type ToastPosition,
  ToastPresenter,
  ToastProvider,
  type ToastRequest,
  ToastView,
} from './toasts';
export {
  Dot,
  NavAllNotesBasicUserTooltip,
  NavAllNotesTooltip,
  NavSettingsTooltip,
  NoteEditorEmailACopyTooltip,
  type Progress,
  ProgressDots,
  SeriesTooltipBody,
  SeriesTooltipNextButtonAlignment,
  SimpleTooltipBody,
} from './tooltipBodies';
export * from './tooltipTypes';
export { useSimpleTooltip } from './useSimpleTooltip';
export { VariableLengthToastContent, VariableLengthToastPlaceholder } from './VariableLengthToast';
