export { isButtonActionDisabled, useCreateButtonActions } from './actions';
export { CreationButton, CreationButtonComponent } from './CreationButtonComponent';
export { MainToolbar, MainToolbarItem, MainToolbarItemKind, mainToolbarContentHeight } from './MainToolbar';
export { useTrackedTimeouts } from './useTrackedTimeouts';
