export { BreakableAddress } from './BreakableAddress';
export { keepsFocus } from './ClearButton';
export { FormattedMessage, I18nElementWrapper, TextWithBoldedPhrase } from './FormattedMessage';
export { HalcyonText, type HalcyonTextProps, useTextScale } from './HalcyonText';
export {
  HalcyonTextInput,
  type HalcyonTextInputHandle,
  type HalcyonTextInputProps,
} from './HalcyonTextInput';
export { HighlightBTags, Highlighter, LocalizedHighlighter } from './Highlighter';
