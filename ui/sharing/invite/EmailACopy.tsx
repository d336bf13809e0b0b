/*
 * Sends a note's text by mail to chosen people, with a subject, a message and, if wanted, a copy
 * to the sender. The recipient field and the suggestions share one selection, and the form takes
 * the place of the suggestions once somebody is chosen and the field is empty. Subject and message
 * live in a written form that is forgotten after a successful mailing, so a failed one leaves the
 * screen and its text as they were.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../core/logger';
import { verifyEmailOfSender } from '../../account/verifyEmail';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import {
  failureText,
  gql,
  listedNameQuery,
  recordClientEvent,
  useSubscription,
  useWrittenForm,
} from '../../data';
import { textsOf } from '../../i18n';
import {
  HalcyonSwitch,
  HalcyonText,
  HalcyonTextInput,
  looks,
  SendButton,
  SimpleToastContent,
  showToast,
  space,
  useNavigation,
  useTheme,
  useWork,
} from '../../kit';
import { type Contact, RecipientScreen, SuggestionList, useContactsSelectionReducer } from '../contacts';
import { checkConnection, showError } from '../network';

const logger = createLogger('sharing');
const text = textsOf('EmailACopy');

const noteSendByEmailMutation = gql(
  `mutation ($note: String!, $emails: [String!]!, $subject: String, $message: String, $ccSelf: Boolean) {
  noteSendByEmail(note: $note, emails: $emails, subject: $subject, message: $message, ccSelf: $ccSelf) { success }
}`,
);
/** Without a subject of its own, the mail bears the note's name. */
interface Letter extends Readonly<Record<string, string | undefined>> {
  subject?: string;
  message: string;
}
/**
 * Has no subject on purpose: an undefined one is what lets the note's name step in.
 */
const nothing: Letter = { message: '' };
const sources = { known: true, addresses: true, colleagues: false };
/**
 * Known people without an address carry an empty one and can't be mailed. The function stands
 * outside the component because the selection hook needs the same one on every render; a new one
 * would rebuild the list of people each time.
 */
const hasAddress = ({ email }: Contact) => email !== '';

/** Mails what the note says now; those who get it don't get access to the note. */
export const EmailACopy: Screen = () => {
  const navigation = useNavigation<'EmailANoteCopyStack'>();
  const [selection, dispatch] = useContactsSelectionReducer(sources, hasAddress);
  const id = navigation.getParam('id');
  const { data: name = '' } = useSubscription(listedNameQuery, { id }, { skip: !id });
  // The note's id is part of the key, so that letters for different notes don't share their text.
  const { written, change, forget, whileSending, isReady } = useWrittenForm(`mailed copy ${id}`, nothing);
  // The name fills in only for undefined. Somebody who clears the subject gets an empty field, not
  // the name again.
  const { subject = name, message } = written;
  const [ccSelf, setCcSelf] = useState(false);
  const { selectedContacts, suggestedContacts, addressedContacts, filterValue } = selection;

  // The steps have to stay in this order: the text is forgotten and the screen closed after the
  // mutation has succeeded. An error before that goes to the catch with everything still in place.
  const [send, isSending] = useWork(async () => {
    if (!checkConnection()) return;
    try {
      // Includes a complete address that still stands in the field. Any other text there makes
      // this list empty, which disables the send button.
      const emails = addressedContacts.map(({ email }) => email);
      const letter = { note: id, emails, subject: subject.trim(), message, ccSelf };
      await whileSending(noteSendByEmailMutation.execute(letter));
      forget();
      navigation.pop();
      // The toast is shown only if `verifyEmailOfSender` gives a falsy answer.
      if (!(await verifyEmailOfSender()))
        showToast({ data: <SimpleToastContent text={text('emailSent')} />, position: 'bottom' });
    } catch (error) {
      logger.error('Failed to mail the note:', error);
      showError(failureText(error));
    }
  });
  useBar({
    title: text('emailACopyTitle'),
    leading: 'cancel',
    // Leaving doesn't forget the written text. The screen has to be popped here, after the event
    // is recorded.
    onLeave: () => {
      recordClientEvent({
        category: 'note',
        action: 'discard-click',
        label: 'note>share-sheet>email-copy-modal',
      });
      navigation.pop();
    },
    buttons: <SendButton disabled={isSending || !addressedContacts.length} onPress={send} />,
  });

  const { list } = useTheme();
  // Stands below all the hooks, since they have to run in the same order on every render.
  if (!isReady) return null;
  // Choosing somebody empties the field, and that is what brings up the form. Typing again brings
  // back the suggestions, while subject and message stay in the written form.
  return (
    <RecipientScreen selection={selection} dispatch={dispatch}>
      {/* While a name is typed, only people matter. */}
      {filterValue || !selectedContacts.length ? (
        <SuggestionList contacts={suggestedContacts} dispatch={dispatch} showAccessContacts />
      ) : (
        <ScrollView keyboardShouldPersistTaps="handled" contentContainerStyle={styles.form}>
          <View style={styles.copy}>
            <HalcyonText style={[looks.name, { flex: 1, color: list.titleColor }]}>
              {text('sendMeCopy')}
            </HalcyonText>
            <HalcyonSwitch value={ccSelf} onValueChange={setCcSelf} accessibilityLabel={text('sendMeCopy')} />
          </View>
          <Field
            name={text('subject')}
            placeholder={text('subjectPlaceholder')}
            value={subject}
            onChangeText={(typed) => change({ subject: typed })}
          />
          <Field
            name={text('message')}
            placeholder={text('messagePlaceholder')}
            value={message}
            onChangeText={(typed) => change({ message: typed })}
            multiline
          />
        </ScrollView>
      )}
    </RecipientScreen>
  );
};

interface FieldProps {
  name: string;
  placeholder: string;
  value: string;
  multiline?: boolean;
  onChangeText(text: string): void;
}
/**
 * Everything but the name goes on to the input. The name is shown above it and also serves as its
 * accessibility label, as the visible text isn't tied to the input.
 */
function Field({ name, ...field }: FieldProps) {
  const { list } = useTheme();
  return (
    <View>
      <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
        {name}
      </HalcyonText>
      <HalcyonTextInput
        {...field}
        accessibilityLabel={name}
        placeholderTextColor={list.subtitleColor}
        style={[styles.input, { borderBottomColor: list.dividerColor }]}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  form: { paddingHorizontal: space.lg, paddingBottom: space.lg, gap: space.lg },
  copy: { minHeight: 56, flexDirection: 'row', alignItems: 'center', gap: space.md },
  input: { minHeight: 44, paddingVertical: space.sm, borderBottomWidth: 1 },
});
