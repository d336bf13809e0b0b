/*
 * Draws a text field in the theme's font and colours that follows the user's font scale and can
 * show a button to clear it. Each change of the text goes through `change`, which stores it in
 * `typed` and then tells the caller, so the button works with and without a `value` property. The
 * caller's ref gets a small handle, while `input` stays inside and serves that handle, the height
 * and the clearing.
 */
import { type Ref, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { type StyleProp, TextInput, type TextInputProps, type TextStyle, View } from 'react-native';
import { fonts, looks } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { ClearButton } from './ClearButton';
import { fitHeight } from './fitHeight';
import { scaleText, useTextScale } from './HalcyonText';

export interface HalcyonTextInputProps extends Omit<TextInputProps, 'ref'> {
  style?: StyleProp<TextStyle>;
  disableFullscreenUI?: boolean;
  /**
   * Takes precedence over what `textContentType` implies: 'emailAddress' alone gives 'email', and
   * 'none' isn't in `contents`, so it gives nothing. An `autoComplete` among the other properties
   * replaces both.
   */
  autoCompleteType?: string;
  ref?: Ref<HalcyonTextInputHandle>;
}
export interface HalcyonTextInputHandle {
  focus(): void;
  blur(): void;
  /** Takes the focus, and the next letters replace the text. */
  select(): void;
}

/** What a password manager should fill in, in the browser's terms. */
const contents: Partial<Record<string, string>> = {
  username: 'username',
  emailAddress: 'email',
  password: 'current-password',
  newPassword: 'new-password',
  oneTimeCode: 'one-time-code',
};

/** What the return key does, as `blurOnSubmit` says it. */
const submitBehavior = (isMultiline?: boolean, blurOnSubmit = !isMultiline) =>
  blurOnSubmit ? 'blurAndSubmit' : isMultiline ? 'newline' : 'submit';

export function HalcyonTextInput({
  style,
  clearButtonMode,
  onFocus,
  onBlur,
  onChangeText,
  onKeyPress,
  enablesReturnKeyAutomatically,
  blurOnSubmit,
  selectionColor,
  textContentType = 'none',
  autoCompleteType = contents[textContentType],
  allowFontScaling,
  maxFontSizeMultiplier,
  scrollEnabled = true,
  ref,
  ...rest
}: HalcyonTextInputProps) {
  const theme = useTheme();
  const scale = useTextScale({
    allowFontScaling,
    maxFontSizeMultiplier: maxFontSizeMultiplier ?? undefined,
  });
  const input = useRef<TextInput>(null);
  const [isFocused, setIsFocused] = useState(false);
  // Only read when there is no `value`, to know whether the field is empty.
  const [typed, setTyped] = useState(rest.defaultValue ?? '');
  // The handle is made once; its methods read `input.current` when they are called, so they do
  // nothing while no field is mounted.
  useImperativeHandle(
    ref,
    () => ({
      focus: () => input.current?.focus(),
      blur: () => input.current?.blur(),
      select() {
        input.current?.focus();
        (input.current as HTMLInputElement | null)?.select();
      },
    }),
    [],
  );

  const fit = () => {
    if (rest.multiline) fitHeight(input.current);
  };
  // The text or its size may have changed.
  useLayoutEffect(fit);

  const hasClearButton = clearButtonMode === 'while-editing';
  const tint = selectionColor ?? theme.primaryColor;
  // The caller's `style` comes last and wins, also over the space kept for the clear button.
  // `scaleText` then enlarges whichever font size won: 20 at a scale of 1.5 is drawn at 30.
  const look = [
    fonts.main.regular,
    { ...looks.body, color: theme.textColor, outlineStyle: 'none', caretColor: tint },
    { '--selection-color': tint },
    // A field of several lines grows with its text, as on phones.
    rest.multiline && { fieldSizing: 'content', minHeight: `${rest.numberOfLines ?? 1}lh` },
    !scrollEnabled && { overflow: 'hidden' },
    hasClearButton && { paddingEnd: 44 },
    style,
  ] as StyleProp<TextStyle>;
  const change = (text: string) => {
    setTyped(text);
    onChangeText?.(text);
  };
  const field = (
    <TextInput
      placeholderTextColor={theme.noteEditor.formTextInputPlaceholderColor}
      autoComplete={autoCompleteType as TextInputProps['autoComplete']}
      submitBehavior={submitBehavior(rest.multiline, blurOnSubmit)}
      {...(rest.multiline && { onLayout: fit })}
      {...rest}
      ref={input}
      onChangeText={change}
      onKeyPress={(event) => {
        // The caller hears of the key first, even if Enter is then held back.
        onKeyPress?.(event);
        // Browsers can't grey out the return key: without a text it does nothing instead.
        const isEmpty = (event.target as unknown as HTMLInputElement).value === '';
        if (enablesReturnKeyAutomatically && isEmpty && event.nativeEvent.key === 'Enter')
          event.preventDefault();
      }}
      onFocus={(event) => {
        setIsFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setIsFocused(false);
        onBlur?.(event);
      }}
      style={scaleText(look, scale)}
    />
  );
  // Changing `clearButtonMode` later swaps the root element, so React mounts a new field, and text
  // held only by the browser is lost.
  if (!hasClearButton) return field;
  return (
    <View style={{ justifyContent: 'center' }}>
      {field}
      {isFocused && rest.editable !== false && (rest.value ?? typed) !== '' && (
        <ClearButton
          // It goes with the focus, so the tab key would lead nowhere.
          tabIndex={-1}
          style={{ position: 'absolute', end: 0 }}
          onPress={() => {
            // `clear` empties the field itself; `change` makes sure that `typed` and the caller
            // learn of it.
            input.current?.clear();
            change('');
          }}
        />
      )}
    </View>
  );
}
