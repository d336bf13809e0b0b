import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import {
  Pressable,
  type StyleProp,
  TextInput,
  type TextInputProps,
  type TextStyle,
  View,
} from 'react-native';
import { I18NTable, translate } from '../../i18n';
import { useFontScale } from '../environment';
import { CloseIcon } from '../icons';
import { fonts } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { scaleText } from './HalcyonText';

export interface HalcyonTextInputProps extends Omit<TextInputProps, 'ref'> {
  style?: StyleProp<TextStyle>;
  disableFullscreenUI?: boolean;
  autoCompleteType?: string;
  ref?: Ref<HalcyonTextInputHandle>;
}
export interface HalcyonTextInputHandle {
  focus(): void;
  blur(): void;
}

export function HalcyonTextInput({
  style,
  clearButtonMode,
  onFocus,
  onBlur,
  onChangeText,
  onSubmitEditing,
  enablesReturnKeyAutomatically,
  selectionColor,
  autoCompleteType,
  allowFontScaling = true,
  ref,
  ...rest
}: HalcyonTextInputProps) {
  const theme = useTheme();
  const fontScale = useFontScale();
  const input = useRef<TextInput>(null);
  const [isFocused, setIsFocused] = useState(false);
  const [typed, setTyped] = useState(rest.defaultValue ?? '');
  useImperativeHandle(
    ref,
    () => ({ focus: () => input.current?.focus(), blur: () => input.current?.blur() }),
    [],
  );

  const look = {
    fontSize: 16,
    color: theme.textColor,
    outlineStyle: 'none',
    caretColor: selectionColor ?? theme.primaryColor,
  };
  const change = (text: string) => {
    setTyped(text);
    onChangeText?.(text);
  };
  const field = (
    <TextInput
      placeholderTextColor={theme.noteEditor.formTextInputPlaceholderColor}
      autoComplete={autoCompleteType as TextInputProps['autoComplete']}
      {...rest}
      ref={input}
      onChangeText={change}
      onSubmitEditing={(event) => {
        // Browsers can't grey out the return key: without a text it does nothing instead.
        if (!enablesReturnKeyAutomatically || event.nativeEvent.text !== '') onSubmitEditing?.(event);
      }}
      onFocus={(event) => {
        setIsFocused(true);
        onFocus?.(event);
      }}
      onBlur={(event) => {
        setIsFocused(false);
        onBlur?.(event);
      }}
      style={scaleText([fonts.main.regular, look as TextStyle, style], allowFontScaling ? fontScale : 1)}
    />
  );
  if (clearButtonMode !== 'while-editing') return field;
  return (
    <View style={{ justifyContent: 'center' }}>
      {field}
      {isFocused && (rest.value ?? typed) !== '' && (
        <Pressable
          role="button"
          accessibilityLabel={translate(I18NTable.NotebookSettings, 'clear')}
          style={{ position: 'absolute', right: 0, padding: 12 }}
          onPress={() => {
            input.current?.clear();
            change('');
            input.current?.focus();
          }}
        >
          <CloseIcon size={18} color={theme.searchInput.clearButtonColor} />
        </Pressable>
      )}
    </View>
  );
}
