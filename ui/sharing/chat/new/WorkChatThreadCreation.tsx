import { useEffect, useMemo, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { causesOf } from '../../../../core/errors';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useShowThread } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import {
  HalcyonText,
  showAlert,
  space,
  useKeyboardHeight,
  useNavigation,
  useSafeAreaInsets,
  useTheme,
} from '../../../kit';
import { type Contact, RecipientField, SuggestionList, useContactsSelectionReducer } from '../../contacts';
import { createThreadMutation, ownProfileQuery, validateRecipientsMutation } from '../documents';
import { escapeXML } from '../text';
import { MessageField } from '../thread/MessageField';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
const everybody = { known: true, addresses: true, colleagues: false };

const recipientsOf = (contacts: readonly Contact[]) => ({
  participants: contacts.flatMap(({ profileId }) => profileId ?? []),
  emails: contacts.flatMap(({ profileId, email }) => (profileId ? [] : email)),
});
async function isRefused(contact: Contact): Promise<boolean> {
  try {
    await validateRecipientsMutation.execute(recipientsOf([contact]));
    return false;
  } catch (error) {
    // No network says nothing about the person.
    return causesOf(error as Error).some(
      ({ name, message }) =>
        name === 'QDRSInvalidContactsException' || message.includes('cannot validate empty list'),
    );
  }
}
/** The service is asked about each person once. */
function useRefused(contacts: readonly Contact[]): ReadonlySet<string> {
  const asked = useRef(new Set<string>());
  const [refused, setRefused] = useState<ReadonlySet<string>>(new Set());
  useEffect(() => {
    for (const contact of contacts) {
      if (asked.current.has(contact.id)) continue;
      asked.current.add(contact.id);
      void isRefused(contact).then((is) => is && setRefused((before) => new Set([...before, contact.id])));
    }
  }, [contacts]);
  return refused;
}

export const WorkChatThreadCreation: Screen = () => {
  useBar({ title: text('newWorkChat'), leading: 'cancel' });
  const navigation = useNavigation<'WorkChatCreateStack'>();
  const showThread = useShowThread();
  const { data: me } = useSubscription(ownProfileQuery);
  const [selection, dispatch] = useContactsSelectionReducer(everybody);
  const { selectedContacts, suggestedContacts } = selection;
  const contacts = useMemo(
    () => suggestedContacts.filter(({ id, email }) => id !== me?.id && email !== me?.email),
    [suggestedContacts, me],
  );
  const refused = useRefused(selectedContacts);
  const hasRefused = selectedContacts.some(({ id }) => refused.has(id));
  const [isSending, setIsSending] = useState(false);
  const send = async (message: string): Promise<boolean> => {
    setIsSending(true);
    try {
      const threadID = await createThreadMutation.execute({
        ...recipientsOf(selectedContacts),
        message: escapeXML(message),
      });
      navigation.pop();
      if (threadID) showThread(threadID);
      return true;
    } catch (error) {
      logger.error('Failed to create a chat', error);
      showAlert(text('chatCreationFail'), text('tryAgain'));
      return false;
    } finally {
      setIsSending(false);
    }
  };
  const { bgPrimaryColor, errorColor } = useTheme();
  const { bottom } = useSafeAreaInsets();
  const keyboardHeight = useKeyboardHeight();
  return (
    <View
      style={{ flex: 1, backgroundColor: bgPrimaryColor, paddingBottom: Math.max(bottom, keyboardHeight) }}
    >
      <RecipientField
        selection={{ ...selection, suggestedContacts: contacts }}
        dispatch={dispatch}
        refused={refused}
      />
      {hasRefused && (
        <HalcyonText role="alert" look="detail" style={[styles.notice, { color: errorColor }]}>
          {text('invalidRecipient')}
        </HalcyonText>
      )}
      <SuggestionList contacts={contacts} dispatch={dispatch} showAccessContacts />
      <MessageField isDisabled={isSending || hasRefused || !selectedContacts.length} onSend={send} />
    </View>
  );
};

const styles = StyleSheet.create({ notice: { paddingHorizontal: space.lg, paddingTop: space.sm } });
