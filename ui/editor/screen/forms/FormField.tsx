/*
 * Draws a labelled text field with a line below it, which shows by its thickness and colour
 * whether the field has the focus or an error. The text itself belongs to the caller and passes
 * through with the other input props; only the focus is kept here.
 */
import { useState } from 'react';
import { StyleSheet, type TextInputProps, View } from 'react-native';
import { HalcyonText, HalcyonTextInput, looks, space, useTheme } from '../../../kit';

interface FieldProps extends TextInputProps {
  label: string;
  /**
   * Only undefined means that there is no error. An empty string still colours the line.
   */
  error?: string | undefined;
}
/** A text to fill in, with what it is for above it. */
export function FormField({ label, error, ...input }: FieldProps) {
  const { noteEditor, list, errorColor } = useTheme();
  const [isFocused, setFocused] = useState(false);
  // The caller's props are spread first, so the handlers and the style set here win over theirs.
  // In the style, the error comes last: it replaces the colour of the line but keeps its width, 2
  // with the focus and 1 without.
  return (
    <View style={styles.field}>
      <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
        {label}
      </HalcyonText>
      <HalcyonTextInput
        {...input}
        blurOnSubmit
        accessibilityLabel={label}
        onFocus={() => setFocused(true)}
        onBlur={() => setFocused(false)}
        style={[
          styles.input,
          { color: noteEditor.formTextInputColor },
          isFocused
            ? { borderBottomWidth: 2, borderBottomColor: noteEditor.formDividerColor }
            : { borderBottomWidth: 1, borderBottomColor: list.dividerColor },
          error !== undefined && { borderBottomColor: errorColor },
        ]}
      />
      {error === undefined ? null : (
        <HalcyonText role="alert" look="detail" style={{ color: errorColor }}>
          {error}
        </HalcyonText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  field: { gap: space.xs },
  input: { ...looks.body, paddingVertical: space.sm },
});
