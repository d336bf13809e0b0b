import { ScrollView, StyleSheet } from 'react-native';
import { textsOf } from '../../../../i18n';
import { HalcyonText, NodeLabelTextInput, space, TagIcon, useTheme } from '../../../../kit';
import { TAG_NAME_LIMIT } from '../TagSearchInput';

const text = textsOf('TagCreation');

interface Props {
  tagName: string;
  onChangeText(text: string): void;
  errorMessage?: string;
  tagExistsWithSameName: boolean;
  onPressKeyboardSubmit(): void;
  hideDescription?: boolean;
}
export function TagCreationScreen({
  tagName,
  onChangeText,
  errorMessage,
  tagExistsWithSameName,
  onPressKeyboardSubmit,
  hideDescription,
}: Props) {
  const { bgPrimaryColor, list, errorColor } = useTheme();
  const error = [styles.below, { color: errorColor }];
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={styles.form}
    >
      <NodeLabelTextInput
        icon={TagIcon}
        iconAccessibilityLabel={text('tagIconAccessibilityLabel')}
        nameTextInput={tagName}
        placeholderText={text('placeholderText')}
        textInputLimit={TAG_NAME_LIMIT}
        multiline={false}
        onNameChanged={onChangeText}
        disableOnSubmit={tagExistsWithSameName}
        onSubmit={onPressKeyboardSubmit}
      />
      {!hideDescription && (
        <HalcyonText look="body" style={[styles.below, { color: list.subtitleColor }]}>
          {text('descriptionText')}
        </HalcyonText>
      )}
      {tagExistsWithSameName && (
        <HalcyonText role="alert" look="body" style={error}>
          {text('tagDuplicated')}
        </HalcyonText>
      )}
      {errorMessage ? (
        <HalcyonText role="alert" look="body" style={error}>
          {errorMessage}
        </HalcyonText>
      ) : null}
    </ScrollView>
  );
}

const styles = StyleSheet.create({ form: { marginHorizontal: space.lg }, below: { marginTop: space.md } });
