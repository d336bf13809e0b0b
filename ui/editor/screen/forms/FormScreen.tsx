/*
 * Turns a description of a form into a screen and gives exactly one kind of answer when it closes:
 * the result or a cancellation. The answers start from stateForInfo and change with each input.
 * Submitting only stores them and pops the screen; the callback itself runs when the screen
 * unmounts, so every way out passes the same point. A form with a password can't be submitted
 * while that is empty.
 */
import { useEffect, useRef, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import {
  fonts,
  HalcyonText,
  HeaderTextButton,
  LabeledSwitch,
  space,
  useNavigation,
  useTheme,
} from '../../../kit';
import { FormField } from './FormField';
import { type FormElement, type FormResult, stateForInfo } from './form';

/**
 * The types that count when looking for the first question. A checkbox counts too, so if it comes
 * first, no text field takes the focus by itself.
 */
const isAsked = new Set<FormElement['type']>(['textInput', 'passwordInput', 'checkbox']);

/** Shows what the editor's page asks for: texts, fields and switches. The page checks the answers. */
export const FormScreen: Screen = () => {
  const navigation = useNavigation<'FormStack'>();
  const { bgPrimaryColor } = useTheme();
  const info = navigation.getParam('info');
  const didSubmitForm = navigation.getParam('didSubmitForm');
  const didCancelForm = navigation.getParam('didCancelForm');
  const [result, setResult] = useState(() => stateForInfo(info));
  // stateForInfo gives passwords no entry, so a form that has one starts out waiting.
  const [isWaiting, setWaiting] = useState(() =>
    info.formElements.some(({ type }) => type === 'passwordInput'),
  );
  // The page waits for an answer, even if the form is closed in another way.
  const outcome = useRef<FormResult>(undefined);
  // The ref keeps the function of the first render, and with it the callbacks that were passed
  // then. It can still tell the outcome, since it reads that from another ref only when it runs.
  const answer = useRef(() => (outcome.current ? didSubmitForm(outcome.current) : didCancelForm()));
  useEffect(() => () => answer.current(), []);
  // The return key in a field leads here as well, past the disabled button, hence the check. The
  // outcome must be set before pop(), because the unmounting screen reads it and would otherwise
  // report a cancellation.
  const submit = () => {
    if (isWaiting) return;
    outcome.current = result;
    navigation.pop();
  };
  useBar({
    title: info.titleText,
    leading: 'cancel',
    buttons: (
      <HeaderTextButton isBold disabled={isWaiting} onPress={submit}>
        {info.submitText}
      </HeaderTextButton>
    ),
  });
  // This is -1 if nothing is asked, and then no element is the first.
  const first = info.formElements.findIndex(({ type }) => isAsked.has(type));
  return (
    <ScrollView
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={styles.form}
    >
      {info.formElements.map((element, at) => (
        <Element
          // biome-ignore lint/suspicious/noArrayIndexKey: the elements stay as they are
          key={at}
          element={element}
          value={'id' in element ? result[element.id]?.value : undefined}
          isFirst={at === first}
          onSubmit={submit}
          onChange={(id, value) => {
            // Builds on the latest state, so that changes in quick succession don't undo each
            // other. Emptying the password makes the form wait again.
            setResult((now) => ({ ...now, [id]: { value } }));
            if (element.type === 'passwordInput') setWaiting(value === '');
          }}
        />
      ))}
    </ScrollView>
  );
};

interface ElementProps {
  element: FormElement;
  value: string | boolean | undefined;
  isFirst: boolean;
  onChange(id: string, value: string | boolean): void;
  onSubmit(): void;
}
/**
 * Draws one element by its type. Types without a case, such as hiddenInput, show nothing.
 */
function Element({ element, value, isFirst, onChange, onSubmit }: ElementProps) {
  const { noteEditor, errorColor } = useTheme();
  switch (element.type) {
    case 'infoText':
    case 'warningText':
      return (
        <HalcyonText
          look="body"
          style={[fonts.main.semiBold, { color: noteEditor.formTextInputColor }, element.styles]}
        >
          {element.content}
        </HalcyonText>
      );
    case 'validationErrorText':
      return (
        <HalcyonText role="alert" look="detail" style={[{ color: errorColor }, element.styles]}>
          {element.content}
        </HalcyonText>
      );
    case 'textInput':
    case 'passwordInput':
      // An untyped password has no value yet. The empty string keeps the field controlled from the
      // start.
      return (
        <FormField
          autoFocus={isFirst}
          label={element.label ?? ''}
          placeholder={element.placeholder}
          value={String(value ?? '')}
          secureTextEntry={element.type === 'passwordInput'}
          onChangeText={(text) => onChange(element.id, text)}
          onSubmitEditing={onSubmit}
        />
      );
    case 'checkbox':
      return (
        <LabeledSwitch
          titleText={element.label}
          isOn={value === true}
          onToggle={(isOn) => onChange(element.id, isOn)}
        />
      );
    default:
      return null;
  }
}

const styles = StyleSheet.create({ form: { padding: space.lg, gap: space.xl } });
