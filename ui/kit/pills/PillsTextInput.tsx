/*
 * Lays out an optional lead-in text, the chosen pills and a text input in one wrapping row. It
 * holds neither the text nor the pills: typing goes out through onInputChanged and removals
 * through onPressDelete, and the caller answers with a new inputValue or selectedPills. On iOS new
 * pills also bring the focus back to the input, since an effect watches them.
 */
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { StyleSheet, type TextInputProps, View } from 'react-native';
import { host } from '../../base/host';
import { barFontScale } from '../environment';
import { CloseIcon } from '../icons';
import { HalcyonText, HalcyonTextInput, type HalcyonTextInputHandle } from '../text';
import { looks, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { FilterPill } from './FilterPill';

export interface PillItem {
  id: string;
  label: string;
  photoUrl?: string | null;
  /** A person who can't receive messages. */
  invalidRecipientWrap?: boolean;
}
/**
 * Native properties that a caller may set. Four of them get defaults below; the other four reach
 * the input as they are.
 */
type Passed =
  | 'onKeyPress'
  | 'onBlur'
  | 'multiline'
  | 'autoCorrect'
  | 'editable'
  | 'blurOnSubmit'
  | 'autoCapitalize'
  | 'accessibilityLabel';
interface Props extends Pick<TextInputProps, Passed> {
  /**
   * The input is controlled: text from onInputChanged must come back here, or the field returns to
   * the old value.
   */
  inputValue: string;
  /** The typed text can't become a pill. */
  isInvalid?: boolean;
  placeholderText?: string;
  /**
   * Limits the typed text only; pills don't count.
   */
  textInputLimit?: number;
  onInputChanged(text: string): void;
  onSubmit?: () => void;
  preInputLabel?: string;
  selectedPills: readonly PillItem[];
  onPressDelete(id: string): void;
  textInputRef?: Ref<HalcyonTextInputHandle>;
}

/**
 * A text field that shows what has been chosen so far as pills before the cursor. Everything in it is as large as the pills.
 */
export function PillsTextInput({
  inputValue,
  isInvalid = false,
  placeholderText,
  textInputLimit,
  onInputChanged,
  onSubmit,
  preInputLabel,
  selectedPills,
  onPressDelete,
  textInputRef,
  multiline = true,
  autoCorrect = true,
  editable = true,
  autoCapitalize = 'sentences',
  ...field
}: Props) {
  const { pill, nodeLabelCreation, errorColor } = useTheme();
  const input = useRef<HalcyonTextInputHandle>(null);
  // The caller gets three functions rather than the input itself. They look up input.current when
  // called, so the empty dependency list can't leave them with an old one.
  useImperativeHandle(
    textInputRef,
    () => ({
      focus: () => input.current?.focus(),
      blur: () => input.current?.blur(),
      select: () => input.current?.select(),
    }),
    [],
  );
  const isIOS = host().os === 'ios';
  // biome-ignore lint/correctness/useExhaustiveDependencies: the field takes the focus back after each change of these
  useEffect(() => {
    // The pills are compared by identity, so an array built anew at each render would take the
    // focus at each render.
    if (isIOS && editable) input.current?.focus();
  }, [selectedPills, editable, isIOS]);
  const besidePills = selectedPills.length > 0 && styles.besidePills;
  return (
    <View style={[styles.row, isIOS ? styles.ios : styles.android]}>
      {preInputLabel ? (
        <HalcyonText
          look="body"
          maxFontSizeMultiplier={barFontScale}
          style={[styles.before, besidePills, { color: pill.preLabelColor }]}
        >
          {preInputLabel}
        </HalcyonText>
      ) : null}
      {selectedPills.map(({ id, label, photoUrl, invalidRecipientWrap: isInvalid }) => {
        // Here isInvalid is about this pill's person and hides the property of the same name,
        // which is about the typed text.
        const color = isInvalid ? pill.invalidRecipientWrapLabelColor : pill.labelColor;
        return (
          <FilterPill
            key={id}
            id={id}
            label={label}
            profileImageUrl={photoUrl}
            closeButtonIcon={CloseIcon}
            closeButtonColor={isInvalid ? errorColor : pill.closeBtnColor}
            background={isInvalid ? pill.invalidRecipientWrapBackgroundColor : pill.backgroundColor}
            textStyles={{ color }}
            outlineColor={isInvalid ? errorColor : undefined}
            onPressDelete={onPressDelete}
          />
        );
      })}
      <HalcyonTextInput
        {...field}
        ref={input}
        autoFocus
        disableFullscreenUI
        value={inputValue}
        {...(isInvalid && { 'aria-invalid': true })}
        placeholder={placeholderText}
        placeholderTextColor={nodeLabelCreation.placeholderText}
        maxLength={textInputLimit}
        maxFontSizeMultiplier={barFontScale}
        multiline={multiline}
        autoCorrect={autoCorrect}
        editable={editable}
        autoCapitalize={autoCapitalize}
        returnKeyType="done"
        enablesReturnKeyAutomatically
        onChangeText={onInputChanged}
        onSubmitEditing={onSubmit}
        style={[
          styles.input,
          besidePills,
          { color: isInvalid ? errorColor : nodeLabelCreation.labelTextInputColor },
        ]}
      />
    </View>
  );
}

/**
 * The input wants at least 100: in a row of 350 with 270 taken, the remaining 80 are too few and
 * it wraps to the next line; with 200 taken it stays and grows to 150.
 */
const styles = StyleSheet.create({
  row: { width: '100%', flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
  android: { paddingTop: space.xs },
  ios: { paddingTop: space.lg, paddingBottom: space.md },
  before: { marginEnd: space.xs },
  /** Pills have this room below them, so the text beside them needs it, too. */
  besidePills: { marginBottom: space.sm },
  input: { ...looks.body, flexGrow: 1, flexShrink: 1, flexBasis: 100, minWidth: 100, paddingStart: 2 },
});
