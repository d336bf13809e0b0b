import type { TextStyle } from 'react-native';

/** What a form asks for. Elements of other types show nothing. */
export type FormElement =
  | { type: 'infoText' | 'warningText' | 'validationErrorText'; content: string; styles?: TextStyle }
  | { type: 'textInput'; id: string; label?: string; placeholder?: string; initialValue?: string }
  | { type: 'passwordInput'; id: string; label?: string; placeholder?: string }
  | { type: 'checkbox'; id: string; label: string; initialValue?: boolean }
  | { type: 'hiddenInput' };
interface FormInfo {
  titleText: string;
  submitText: string;
  formElements: readonly FormElement[];
}
/** By the elements' ids. */
export type FormResult = Record<string, { value: string | boolean }>;

export interface FormParams {
  info: FormInfo;
  didSubmitForm(result: FormResult): void;
  /** Called if the form was closed without being submitted, in whatever way. */
  didCancelForm(): void;
}

/** The answers if nothing is changed. Passwords are only included once they were typed. */
export function stateForInfo(info?: FormInfo): FormResult {
  const result: FormResult = {};
  for (const element of info?.formElements ?? []) {
    if (element.type === 'textInput') result[element.id] = { value: element.initialValue ?? '' };
    if (element.type === 'checkbox') result[element.id] = { value: element.initialValue ?? false };
  }
  return result;
}
