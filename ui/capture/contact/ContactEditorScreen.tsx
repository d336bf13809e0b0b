import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { Contact } from '../../../pages/editor/protocol';
import type { Screen, ScreenPropsAndNavigation } from '../../app/navigation/routes';
import type { ParamsOf } from '../../base/navigation';
import { textsOf } from '../../i18n';
import {
  formHeader,
  type Navigation,
  SaveButton,
  showAlert,
  space,
  useBackHandler,
  useLatest,
  useNavigation,
  useTheme,
} from '../../kit';
import { ContactForm, noContact, withoutEmptyRows } from './ContactForm';

const text = textsOf('ContactEditorScreen');

type Params = ParamsOf<'ContactEditorScreenStack'>;
type Steps = Pick<Navigation, 'state' | 'pop'>;
const paramsOf = ({ state }: Steps) => state.params as unknown as Params;

function contactIn({ edited, info }: Params): Contact {
  return withoutEmptyRows(edited ?? info.contact ?? noContact);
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
      <ContactForm
        contact={contact}
        photo={photo?.path ?? info.photo}
        isNew={!info.contact}
        onChange={change}
        onChangePhoto={(chosen) => tell({ photo: chosen })}
      />
    </ScrollView>
  );
};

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
});
