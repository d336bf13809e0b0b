export { isButtonActionDisabled, useCreateButtonActions } from './actions';
export { CreationButton } from './buttonChoice';
export { CreationButtonComponent } from './CreationButtonComponent';
export { MainToolbar, MainToolbarItem, MainToolbarItemKind, mainToolbarContentHeight } from './MainToolbar';
export { useTrackedTimeouts } from './useTrackedTimeouts';
