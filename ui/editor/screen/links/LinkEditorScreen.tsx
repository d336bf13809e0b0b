import { type Ref, useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet, type TextInputProps, View } from 'react-native';
import type { Screen, ScreenPropsAndNavigation } from '../../../app/navigation/routes';
import { textsOf } from '../../../i18n';
import {
  ApplyButton,
  formHeader,
  HalcyonText,
  HalcyonTextInput,
  type HalcyonTextInputHandle,
  looks,
  type Navigation,
  space,
  useBackHandler,
  useNavigation,
  useTheme,
} from '../../../kit';
import { canOpen, type EditedLinkParams } from './links';

const text = textsOf('NoteEditor');

type EditedParams = Partial<EditedLinkParams>;

const valuesOf = ({ title = '', link = '', finalTitle = title, finalLink = link }: EditedParams) => ({
  title: finalTitle,
  link: finalLink,
  canApply: finalTitle !== '' && finalLink !== '' && (finalTitle !== title || finalLink !== link),
});

const paramsOf = (navigation: Pick<Navigation, 'state'>) => (navigation.state.params ?? {}) as EditedParams;

/** The words of a link and where it leads. */
export const LinkEditorScreen: Screen = () => {
  const navigation = useNavigation<'LinkEditorStack'>();
  const { bgPrimaryColor } = useTheme();
  const params = paramsOf(navigation);
  // The parameters are for the buttons above, which hear of them a little later than the fields.
  const [{ title, link }, setValues] = useState<{ title: string; link: string }>(() => valuesOf(params));
  const change = (finalTitle: string, finalLink: string) => {
    setValues({ title: finalTitle, link: finalLink });
    navigation.setParams({ finalTitle, finalLink, isRefused: false });
  };
  const titleField = useRef<HalcyonTextInputHandle>(null);
  const linkField = useRef<HalcyonTextInputHandle>(null);
  useBackHandler(true, () => cancel(navigation));
  const isTitleWanted = params.isTitleEditable === true && !params.title;
  useEffect(() => (isTitleWanted ? titleField : linkField).current?.focus(), [isTitleWanted]);
  return (
    <ScrollView
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={styles.form}
    >
      {params.isTitleEditable ? (
        <Field
          ref={titleField}
          label={text('noteEditorLinkTitleLabel')}
          value={title}
          onChangeText={(next) => change(next, link)}
        />
      ) : null}
      <Field
        ref={linkField}
        label={text('noteEditorLinkContentLabel')}
        value={link}
        error={params.isRefused ? text('noteEditorLinkRefused') : undefined}
        onChangeText={(next) => change(title, next)}
        keyboardType="url"
        autoCapitalize="none"
        autoCorrect={false}
        autoComplete="off"
        spellCheck={false}
        onSubmitEditing={() => apply(navigation)}
      />
    </ScrollView>
  );
};

interface FieldProps extends TextInputProps {
  label: string;
  error?: string | undefined;
  ref: Ref<HalcyonTextInputHandle>;
}
function Field({ label, error, ref, ...input }: FieldProps) {
  const { noteEditor, list, errorColor } = useTheme();
  const [isFocused, setFocused] = useState(false);
  return (
    <View style={styles.field}>
      <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
        {label}
      </HalcyonText>
      <HalcyonTextInput
        {...input}
        ref={ref}
        multiline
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

function cancel(navigation: Pick<Navigation, 'state' | 'pop'>): void {
  paramsOf(navigation).cancelLink?.();
  navigation.pop();
}

function apply(navigation: Pick<Navigation, 'state' | 'pop' | 'setParams'>): void {
  const params = paramsOf(navigation);
  const { title, link, canApply } = valuesOf(params);
  if (!canApply) return;
  // Whoever only changes the words keeps an address that another program may open.
  if (link !== params.link && !canOpen(link)) return navigation.setParams({ isRefused: true });
  params.applyLink?.(title, link);
  navigation.pop();
}

LinkEditorScreen.navigationOptions = (of: ScreenPropsAndNavigation) => {
  const { navigation } = of;
  const { canApply } = valuesOf(paramsOf(navigation));
  return formHeader(of, {
    title: text('noteEditorLinkScreenTitle'),
    button: <ApplyButton isBold disabled={!canApply} onPress={() => apply(navigation)} />,
    onCancel: () => cancel(navigation),
  });
};

const styles = StyleSheet.create({
  form: { padding: space.lg, gap: space.xl },
  field: { gap: space.xs },
  input: { ...looks.body, paddingVertical: space.sm },
});
