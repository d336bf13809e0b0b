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
  RenameButton,
  SaveButton,
  SearchCancelButton,
  SendButton,
  ShareButton,
} from './buttons';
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
  TitleAroundName,
  TitleLine,
} from './header';
export {
  HeaderLarge,
  HeaderTitleAnimated,
  scrollUpdatingNavigationHeader,
  useHasLargeTitle,
  useScrollUpdatingNavigationHeaderCallback,
} from './large';
export { ScreenTitleContext, useScreenTitleID } from './screenTitle';
