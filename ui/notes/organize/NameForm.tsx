import type { ReactNode } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import {
  HalcyonText,
  type IconComponent,
  NodeLabelTextInput,
  SafeAreaReadableContentGuideView,
  space,
  useTheme,
} from '../../kit';

interface Props {
  icon: IconComponent;
  iconAccessibilityLabel?: string;
  name: string;
  placeholder: string;
  description?: string;
  errorMessage?: string;
  inputLimit?: number;
  onTextChanged(name: string): void;
  onSubmit(): void;
  /** The return key does nothing. */
  isSubmitDisabled?: boolean;
  children?: ReactNode;
}
/** One name, what it is for, and what is wrong with it. */
export function NameForm({
  icon,
  iconAccessibilityLabel,
  name,
  placeholder,
  description,
  errorMessage,
  inputLimit = 50,
  onTextChanged,
  onSubmit,
  isSubmitDisabled,
  children,
}: Props) {
  const { bgPrimaryColor, list, errorColor } = useTheme();
  return (
    <SafeAreaReadableContentGuideView style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      <ScrollView
        keyboardDismissMode="interactive"
        keyboardShouldPersistTaps="handled"
        contentContainerStyle={styles.form}
      >
        <NodeLabelTextInput
          icon={icon}
          iconAccessibilityLabel={iconAccessibilityLabel}
          nameTextInput={name}
          placeholderText={placeholder}
          textInputLimit={inputLimit}
          multiline={false}
          onNameChanged={onTextChanged}
          disableOnSubmit={isSubmitDisabled}
          onSubmit={onSubmit}
          // Keeps the focus until the next screen takes it.
          blurOnSubmit={false}
        />
        {description && (
          <HalcyonText look="body" style={[styles.below, { color: list.subtitleColor }]}>
            {description}
          </HalcyonText>
        )}
        {errorMessage ? (
          <HalcyonText role="alert" look="body" style={[styles.below, { color: errorColor }]}>
            {errorMessage}
          </HalcyonText>
        ) : null}
        {children}
      </ScrollView>
    </SafeAreaReadableContentGuideView>
  );
}

/** What a name is stored as: no space at its ends, and nothing in it that can't be seen. */
export const cleanName = (typed: string): string => typed.replace(/[\p{Cc}\u2028\u2029]+/gu, ' ').trim();

const styles = StyleSheet.create({ form: { marginHorizontal: space.lg }, below: { marginTop: space.md } });
