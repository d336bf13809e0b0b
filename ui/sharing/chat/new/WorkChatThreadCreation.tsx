import { useCallback, useEffect, useRef, useState } from 'react';
import { View } from 'react-native';
import { causesOf, ServiceError } from '../../../../core/errors';
import { uuid } from '../../../../core/ids';
import { createLogger } from '../../../../core/logger';
import type { Screen } from '../../../app/navigation/routes';
import { useShowThread } from '../../../app/shell/accessors';
import { useBar } from '../../../app/shell/useBar';
import { type FormDrafts, useFormDrafts, useIsInternetReachable, useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import { showAlert, useNavigation } from '../../../kit';
import {
  type Contact,
  isSameAddress,
  RecipientScreen,
  SuggestionList,
  useContactsSelectionReducer,
  useFootStyle,
} from '../../contacts';
import { checkConnection } from '../../network';
import { createThreadMutation, ownProfileQuery, validateRecipientsMutation } from '../documents';
import { changeDraft, putBack } from '../drafts';
import { escapeXML } from '../text';
import { MessageField } from '../thread/MessageField';
import { useAskForNotifications } from '../thread/useAskForNotifications';

const logger = createLogger('ui');
const text = textsOf('WorkChat');
const everybody = { known: true, addresses: true, colleagues: false };

const recipientsOf = (contacts: readonly Contact[]) => ({
  participants: contacts.flatMap(({ profileId }) => profileId ?? []),
  emails: contacts.flatMap(({ profileId, email }) => (profileId ? [] : email)),
});
/** Undefined if the service couldn't be asked. */
async function isRefused(contact: Contact): Promise<boolean | undefined> {
  try {
    await validateRecipientsMutation.execute(recipientsOf([contact]));
    return false;
  } catch (error) {
    const isAnswer = causesOf(error as Error).some(
      (cause) =>
        (cause instanceof ServiceError && cause.errorType.startsWith('QDRSInvalidContactsException')) ||
        cause.message.includes('cannot validate empty list'),
    );
    return isAnswer || undefined;
  }
}
/** How long to wait after a question without an answer: the service may be unavailable although there is a network. */
const RETRY_MS = 3000;
/** The people whom the service refuses. It is asked about each of them until it answers. */
function useRefused(contacts: readonly Contact[]): ReadonlySet<string> {
  const isOffline = useIsInternetReachable() === false;
  const asked = useRef(new Set<string>());
  const [refused, setRefused] = useState<ReadonlySet<string>>(new Set());
  const [failures, setFailures] = useState(0);
  useEffect(() => {
    if (isOffline) return;
    const ask = () => {
      for (const contact of contacts) {
        const { id } = contact;
        if (asked.current.has(id)) continue;
        asked.current.add(id);
        void isRefused(contact).then((is) => {
          if (is) setRefused((before) => new Set([...before, id]));
          if (is === undefined) asked.current.delete(id);
          setFailures((count) => (is === undefined ? count + 1 : 0));
        });
      }
    };
    const timer = setTimeout(ask, failures ? RETRY_MS : 0);
    return () => clearTimeout(timer);
  }, [contacts, isOffline, failures]);
  return refused;
}

/** Kept until the service has accepted the message, since it may refuse the recipients. */
interface NewThread {
  message: string;
  to: readonly Contact[];
  /** What stands in the field for recipients. */
  filter: string;
  /** Identifies the message once it is being sent: it may have arrived, although the app ended before the answer came. */
  attempt?: string;
}
const DRAFT = 'new chat';

export const WorkChatThreadCreation: Screen = () => {
  useBar({ title: text('newWorkChat'), leading: 'cancel' });
  const drafts = useFormDrafts();
  return drafts ? <ThreadForm drafts={drafts} /> : null;
};

function ThreadForm({ drafts }: { drafts: FormDrafts }) {
  const [left] = useState(() => drafts.get<NewThread>(DRAFT));
  const navigation = useNavigation<'WorkChatCreateStack'>();
  const showThread = useShowThread();
  const { data: me } = useSubscription(ownProfileQuery);
  const isOther = useCallback(
    ({ id, email }: Contact) => id !== me?.id && !isSameAddress(email, me?.email ?? ''),
    [me],
  );
  const [selection, dispatch] = useContactsSelectionReducer(everybody, isOther, left?.to);
  const { selectedContacts, suggestedContacts, addressedContacts, filterValue: filter } = selection;
  const footStyle = useFootStyle(selection);
  const refused = useRefused(selectedContacts);
  const hasRefused = selectedContacts.some(({ id }) => refused.has(id));
  const [typed, setTyped] = useState(left?.message ?? '');
  useEffect(() => {
    if (left?.filter) dispatch({ type: 'FilterContacts', value: left.filter });
  }, [left, dispatch]);
  const [attempt, setAttempt] = useState(left?.attempt);
  const [stage, setStage] = useState<'writing' | 'sending' | 'sent'>('writing');
  useEffect(() => {
    if (stage === 'sent') return;
    const draft: NewThread = { message: typed, to: selectedContacts, filter, ...(attempt && { attempt }) };
    drafts.set(DRAFT, typed.trim() ? draft : null);
  }, [drafts, typed, selectedContacts, filter, attempt, stage]);
  /** Whether this screen is still open. If the user has left it, the new chat isn't opened. */
  const isShown = useRef(true);
  useEffect(
    () => () => {
      isShown.current = false;
    },
    [],
  );
  const askForNotifications = useAskForNotifications();
  const send = async (message: string): Promise<boolean> => {
    // In an existing chat, a message would wait on the device. Here it wouldn't.
    if (!checkConnection()) return false;
    setStage('sending');
    const name = attempt ?? uuid();
    setAttempt(name);
    // Stored before the message is sent.
    drafts.set(DRAFT, { message: typed, to: selectedContacts, filter, attempt: name } satisfies NewThread);
    try {
      const threadID = await createThreadMutation.execute({
        ...recipientsOf(addressedContacts),
        message: escapeXML(message),
        attempt: name,
        isAgain: attempt !== undefined,
      });
      setStage('sent');
      // What was typed since then moves to the new chat.
      const since = drafts.get<NewThread>(DRAFT)?.message.slice(message.length + 1);
      drafts.set(DRAFT, null);
      if (threadID && since) changeDraft(drafts, threadID, putBack(since));
      if (!isShown.current) return true;
      navigation.pop();
      if (threadID) showThread(threadID, true);
      askForNotifications();
      return true;
    } catch (error) {
      logger.error('Failed to create a chat', error);
      setStage('writing');
      // Only those who are chosen can be marked as refused.
      for (const contact of addressedContacts) dispatch({ type: 'SelectContact', contact });
      showAlert(text('chatCreationFail'), text('tryAgain'));
      return false;
    }
  };
  return (
    <RecipientScreen
      selection={selection}
      dispatch={dispatch}
      refused={refused}
      labelBefore={text('labelToRecepientName')}
      ownAddress={me?.email}
    >
      <SuggestionList contacts={suggestedContacts} dispatch={dispatch} showAccessContacts />
      <View style={footStyle}>
        <MessageField
          typed={typed}
          onChangeText={setTyped}
          isDisabled={stage !== 'writing' || hasRefused || !addressedContacts.length}
          onSend={send}
        />
      </View>
    </RecipientScreen>
  );
}
