/*
 * Draws the whole contact as one form without state of its own: the values come in through
 * contact, and each edit goes out through onChange with the field's name and its complete new
 * value. Single fields and groups are both built from lists of names, which also set their order
 * on the screen.
 */
import { StyleSheet } from 'react-native';
import type { PickedImage } from '../../../host/types';
import type { Contact, ContactGroupName } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import {
  GrowingIcons,
  HalcyonTextInput,
  type HalcyonTextInputProps,
  looks,
  space,
  useTheme,
} from '../../kit';
import { ContactGroup } from './ContactGroup';
import { Photo } from './Photo';
import { nonEmpty } from './phone';

const text = textsOf('ContactEditorScreen');

/**
 * Both the start of a new contact and the measure of a blank one, by which the editor decides
 * whether there is anything to save.
 */
export const noContact: Contact = {
  fullName: '',
  title: '',
  organization: '',
  phone: [],
  email: [],
  website: [],
  address: [],
  social: [],
  notes: '',
};
const lines = ['fullName', 'title', 'organization'] as const;
const groups: readonly ContactGroupName[] = ['phone', 'email', 'website', 'address', 'social'];

/**
 * Returns a copy with filtered groups and leaves the argument as it is, since the editor goes on
 * showing the blank rows. The single fields aren't touched.
 */
export function withoutEmptyRows(contact: Contact): Contact {
  const filled = groups.map((name) => [name, contact[name].filter(nonEmpty)]);
  return { ...contact, ...Object.fromEntries(filled) };
}

interface Props {
  contact: Contact;
  /** Of the contact's portrait. */
  photo: string | undefined;
  /** If the contact is new, the name gets the focus. */
  isNew: boolean;
  onChange(name: keyof Contact, value: Contact[keyof Contact]): void;
  onChangePhoto(photo: PickedImage): void;
}
/** All that can be written about a contact. */
export function ContactForm({ contact, photo, isNew, onChange, onChangePhoto }: Props) {
  return (
    <GrowingIcons>
      <Photo uri={photo} onChange={onChangePhoto} />
      {lines.map((name) => (
        <Info
          key={name}
          name={name}
          value={contact[name]}
          autoCapitalize="words"
          autoFocus={name === 'fullName' && isNew}
          onChangeText={(value) => onChange(name, value)}
        />
      ))}
      {groups.map((name) => (
        <ContactGroup
          key={name}
          name={name}
          contacts={contact[name]}
          onChangeContact={(next) => onChange(name, next)}
        />
      ))}
      <Info name="notes" value={contact.notes} multiline onChangeText={(value) => onChange('notes', value)} />
    </GrowingIcons>
  );
}

/**
 * The props from outside are spread first, so the label, the completion setting and the style
 * given here win. A multiline field gets no 'done' key, because return has to break the line
 * there.
 */
function Info({ name, ...input }: HalcyonTextInputProps & { name: (typeof lines)[number] | 'notes' }) {
  const { list } = useTheme();
  return (
    <HalcyonTextInput
      {...input}
      placeholder={text(name)}
      accessibilityLabel={text(name)}
      autoComplete="off"
      returnKeyType={input.multiline ? undefined : 'done'}
      style={[styles.line, { borderBottomColor: list.dividerColor }]}
    />
  );
}

const styles = StyleSheet.create({
  line: { ...looks.name, minHeight: 52, paddingVertical: space.md, borderBottomWidth: 1 },
});
