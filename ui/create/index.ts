export { isButtonActionDisabled, isButtonActionHere, useCreateButtonActions } from './actions';
export { CreationButton, useCreationButton } from './buttonChoice';
export { CreationButtonComponent } from './CreationButtonComponent';
export { MainToolbar, MainToolbarItem, MainToolbarItemKind, mainToolbarContentHeight } from './MainToolbar';
export { useTrackedTimeouts } from './useTrackedTimeouts';
