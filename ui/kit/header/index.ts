export {
  ApplyButton,
  CancelButton,
  DoneButton,
  HeaderButtonsContainer,
  HeaderImageButton,
  type HeaderImageButtonProps,
  HeaderTextButton,
  type HeaderTextButtonProps,
  OverflowButton,
  OverflowButtonGH,
  RenameButton,
  SaveButton,
  SearchCancelButton,
  SendButton,
  ShareButton,
} from './buttons';
export { formHeader } from './formHeader';
export {
  BackButton,
  defaultDismissalButton,
  defaultHeaderComponents,
  determineNavigatorAffectedByBackButton,
  HeaderBackground,
  HeaderLeft,
  type HeaderLeftElementProps,
  type HeaderOptions,
  HeaderTitle,
  headerShouldShowBackButton,
  headerWithSubtitleComponents,
  TitleLine,
} from './header';
export {
  HeaderCollapsable,
  HeaderLarge,
  HeaderTitleAnimated,
  headerCollapseOnScrollEvent,
  LARGE_HEADER_HEIGHT,
  scrollPos,
  scrollUpdatingNavigationHeader,
  useHasLargeTitle,
  useScrollUpdatingNavigationHeaderCallback,
} from './large';
export { ScreenTitleContext, useScreenTitleID } from './screenTitle';
