import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { Contact, ContactGroupName } from '../../../pages/editor/protocol';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import type { ParamsOf } from '../../base/navigation';
import { textsOf } from '../../i18n';
import {
  formHeader,
  HalcyonTextInput,
  type HalcyonTextInputProps,
  looks,
  type Navigation,
  SaveButton,
  showAlert,
  space,
  useBackHandler,
  useLatest,
  useNavigation,
  useTheme,
} from '../../kit';
import { ContactGroup } from './ContactGroup';
import { Photo } from './Photo';

const text = textsOf('ContactEditorScreen');

const noContact: Contact = {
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

type Params = ParamsOf<'ContactEditorScreenStack'>;
type Steps = Pick<Navigation, 'state' | 'pop'>;
const paramsOf = ({ state }: Steps) => state.params as unknown as Params;

/** Rows in which nobody has written are no part of the contact. */
function contactIn({ edited, info }: Params): Contact {
  const contact = edited ?? info.contact ?? noContact;
  const filled = groups.map((name) => [name, contact[name].filter(({ value }) => value.trim())]);
  return { ...contact, ...Object.fromEntries(filled) };
}
const same = (one: Contact, other: Contact) => JSON.stringify(one) === JSON.stringify(other);
const isChanged = (params: Params) =>
  !!params.photo || !same(contactIn(params), contactIn({ ...params, edited: undefined }));

/** What a contact card of a note says. */
export const ContactEditorScreen: Screen = () => {
  const navigation = useNavigation<'ContactEditorScreenStack'>();
  const { bgPrimaryColor } = useTheme();
  const { info, photo } = paramsOf(navigation);
  // The parameters are for the buttons above, which hear of them a little later than the fields.
  const [contact, setContact] = useState(info.contact ?? noContact);
  // Whoever chooses a photo may write on meanwhile.
  const latest = useLatest(contact);
  const tell = (changes: Pick<Params, 'edited' | 'photo'>) => {
    navigation.setParams(changes);
    const params = { ...paramsOf(navigation), edited: latest.current, ...changes };
    params.onEdit(contactIn(params), params.photo);
  };
  const change = (name: keyof Contact, value: Contact[keyof Contact]) => {
    const edited = { ...contact, [name]: value };
    setContact(edited);
    tell({ edited });
  };
  useBackHandler(true, () => cancel(navigation));
  // A link may close the screen too: nobody has given up the words then.
  const end = useLatest(() => {
    const params = { ...paramsOf(navigation), edited: contact };
    const said = contactIn(params);
    if (isChanged(params) && !same(said, noContact)) params.onSubmit(said, params.photo);
    else params.onCancel();
  });
  useEffect(() => () => end.current(), [end]);
  return (
    <ScrollView
      keyboardDismissMode="on-drag"
      keyboardShouldPersistTaps="handled"
      style={{ backgroundColor: bgPrimaryColor }}
      contentContainerStyle={styles.form}
    >
      <Photo uri={photo?.path ?? info.photo} onChange={(chosen) => tell({ photo: chosen })} />
      {lines.map((name) => (
        <Info
          key={name}
          name={name}
          value={contact[name]}
          autoCapitalize="words"
          autoFocus={name === 'fullName' && !info.contact}
          onChangeText={(value) => change(name, value)}
        />
      ))}
      {groups.map((name) => (
        <ContactGroup
          key={name}
          name={name}
          contacts={contact[name]}
          onChangeContact={(next) => change(name, next)}
        />
      ))}
      <Info name="notes" value={contact.notes} multiline onChangeText={(value) => change('notes', value)} />
    </ScrollView>
  );
};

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

function cancel(navigation: Steps): void {
  const params = paramsOf(navigation);
  const leave = () => {
    navigation.pop();
    params.onCancel();
  };
  if (!isChanged(params)) return leave();
  showAlert(
    text('confirmationTitle'),
    text('confirmationBody'),
    [
      { text: text('confirmationCancel'), style: 'cancel' },
      { text: text('confirmationDiscard'), style: 'destructive', onPress: leave },
    ],
    { cancelable: true },
  );
}

ContactEditorScreen.navigationOptions = (of: ScreenPropsAndNavigation) => {
  const { navigation } = of;
  const params = paramsOf(navigation);
  const contact = contactIn(params);
  const save = () => {
    navigation.pop();
    params.onSubmit(contact, params.photo);
  };
  return formHeader(of, {
    title: text('header'),
    button: <SaveButton disabled={same(contact, noContact)} onPress={save} />,
    onCancel: () => cancel(navigation),
  });
};

const styles = StyleSheet.create({
  form: { paddingHorizontal: space.lg, paddingBottom: space.xxxl },
  line: { ...looks.name, minHeight: 52, paddingVertical: space.md, borderBottomWidth: 1 },
});
