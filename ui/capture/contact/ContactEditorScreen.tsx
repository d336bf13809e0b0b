/*
 * Edits one contact in local state and gives the outcome back through the callbacks in the route's
 * params. Each edit is reported at once with onEdit, while onSubmit and onCancel tell how the
 * screen was left. What goes out has passed withoutEmptyRows; the state itself keeps blank lines,
 * so that the user can still write in them.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet } from 'react-native';
import type { PickedImage } from '../../../host/types';
import type { Contact } from '../../../pages/editor/protocol';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { textsOf } from '../../i18n';
import { SaveButton, showAlert, space, useBackHandler, useLatest, useNavigation, useTheme } from '../../kit';
import { ContactForm, noContact, withoutEmptyRows } from './ContactForm';
import type { ContactEditorParams } from './feature';

const text = textsOf('ContactEditorScreen');

/**
 * Compares as JSON text, so the order of keys and rows counts. withoutEmptyRows overwrites the
 * groups in place and thus keeps the order of the keys.
 */
const same = (one: Contact, other: Contact) => JSON.stringify(one) === JSON.stringify(other);

/** What a contact card of a note says. */
export const ContactEditorScreen: Screen = () => {
  const navigation = useNavigation<'ContactEditorScreenStack'>();
  const { bgPrimaryColor } = useTheme();
  const params = navigation.state.params as unknown as ContactEditorParams;
  const { info } = params;
  const [contact, setContact] = useState(info.contact ?? noContact);
  const [photo, setPhoto] = useState<PickedImage>();
  const said = withoutEmptyRows(contact);
  // Both sides are stripped of empty rows first, so adding a line and leaving it blank is no
  // change.
  const isChanged = !!photo || !same(said, withoutEmptyRows(info.contact ?? noContact));
  // The user may write on while a photo is being chosen.
  const latest = useLatest({ said, photo });
  const change = (name: keyof Contact, value: Contact[keyof Contact]) => {
    const edited = { ...contact, [name]: value };
    setContact(edited);
    params.onEdit(withoutEmptyRows(edited), latest.current.photo);
  };
  // The cropping screen calls this later, with the function of an earlier render, so the words
  // must come from latest and not from that render's said.
  const changePhoto = (chosen: PickedImage) => {
    setPhoto(chosen);
    params.onEdit(latest.current.said, chosen);
  };

  const save = () => {
    navigation.pop();
    params.onSubmit(said, photo);
  };
  const cancel = () => {
    const leave = () => {
      navigation.pop();
      params.onCancel();
    };
    // Without changes there is nothing to lose, so no question is asked.
    if (!isChanged) return leave();
    showAlert(
      text('confirmationTitle'),
      text('confirmationBody'),
      [
        { text: text('confirmationCancel'), style: 'cancel' },
        { text: text('confirmationDiscard'), style: 'destructive', onPress: leave },
      ],
      { cancelable: true },
    );
  };
  useBackHandler(true, cancel);
  useBar({
    title: text('header'),
    leading: 'cancel',
    onLeave: cancel,
    buttons: <SaveButton disabled={same(said, noContact)} onPress={save} />,
  });
  // A link may close the screen too; the words aren't discarded then.
  const end = useLatest(() => {
    // A card whose words were all erased equals noContact and counts as cancelled, even with a new
    // photo.
    if (isChanged && !same(said, noContact)) params.onSubmit(said, photo);
    else params.onCancel();
  });
  // The cleanup reads end.current only at unmount; calling a captured function would judge the
  // words of the first render.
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
        onChangePhoto={changePhoto}
      />
    </ScrollView>
  );
};

const styles = StyleSheet.create({
  form: { paddingHorizontal: space.lg, paddingBottom: space.xxxl },
});
