/*
 * Draws the form in which a search gets its name and may be put among the shortcuts. It keeps no
 * state: name, error, switch position and disabled flag come in as props, and edits go out through
 * callbacks, so the caller has to pass the new values back for the screen to show them. The name
 * field and submitting are left to NameForm, which gets the description and the switch as
 * children.
 */
import { StyleSheet, View } from 'react-native';
import { QDRS_SAVED_SEARCH_NAME_LEN_MAX } from '../../../../protocol/service/limits';
import { textsOf } from '../../../i18n';
import { HalcyonSwitch, HalcyonText, SearchIcon, space, useTheme } from '../../../kit';
import { NameForm } from '../../organize/NameForm';

const text = textsOf('SaveSearch');

interface Props {
  isSavingToShortcuts: boolean;
  /**
   * Declared without the new position, so the caller flips isSavingToShortcuts itself.
   */
  onToggleInShortcuts(): void;
  /** It was among the shortcuts when the screen opened. */
  originallyInShortcuts: boolean;
  saveSearchLabel: string;
  errorMessage: string | undefined;
  onChangeText(text: string): void;
  onSubmit(): void;
  disableSubmit: boolean;
}
export function SaveSearchScreen({
  isSavingToShortcuts,
  onToggleInShortcuts,
  originallyInShortcuts,
  saveSearchLabel,
  errorMessage,
  onChangeText,
  onSubmit,
  disableSubmit,
}: Props) {
  const { subtitleColor } = useTheme().list;
  return (
    <NameForm
      icon={SearchIcon}
      iconAccessibilityLabel={text('saveSearchIconAccessibilityLabel')}
      name={saveSearchLabel}
      placeholder={text('placeHolderText')}
      inputLimit={QDRS_SAVED_SEARCH_NAME_LEN_MAX}
      errorMessage={errorMessage}
      onTextChanged={onChangeText}
      onSubmit={onSubmit}
      isSubmitDisabled={disableSubmit}
    >
      <HalcyonText look="body" style={[styles.description, { color: subtitleColor }]}>
        {text('editSearchDescription')}
      </HalcyonText>
      <SaveSearchToggle
        isChecked={isSavingToShortcuts}
        description={text(originallyInShortcuts ? 'toggleDescriptionKeep' : 'toggleDescription')}
        onPress={onToggleInShortcuts}
      />
    </NameForm>
  );
}

interface ToggleProps {
  isChecked: boolean;
  description: string;
  onPress(): void;
}
/**
 * The text takes whatever width the switch leaves, so a long translation wraps beside it. The hook
 * stands inside the style, but still runs on each render, as hooks must.
 */
const SaveSearchToggle = ({ isChecked, description, onPress }: ToggleProps) => (
  <View style={styles.toggle}>
    <HalcyonText look="body" style={{ flex: 1, color: useTheme().list.titleColor }}>
      {description}
    </HalcyonText>
    <HalcyonSwitch
      value={isChecked}
      onValueChange={onPress}
      accessibilityLabel={text('saveSearchToggleAccessibilityLabel')}
    />
  </View>
);

const styles = StyleSheet.create({
  description: { marginTop: space.md },
  toggle: { marginTop: space.xxl, flexDirection: 'row', alignItems: 'center', gap: space.lg },
});
