/*
 * Lets the user choose people, a privilege and a message, and sends the invitation for a note, a
 * notebook or a space. Sending doesn't hold up the screen: it closes at once, and the callback
 * given to `sendShareInvitation` can open it again with a draft of all that was entered. Such a
 * draft fills the selection, the privilege and the written form on the first render. Spaces take
 * colleagues only, and neither addresses nor a message.
 */
import { useMemo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { useNavigator } from '../../app/navigation/controller';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { ShareItemType, useSubscription, useWrittenForm } from '../../data';
import { MembershipPrivilege } from '../../data/schemaEnums.generated';
import { textsOf } from '../../i18n';
import {
  ArrowDownIcon,
  corners,
  HalcyonText,
  HalcyonTextInput,
  SendButton,
  space,
  useNavigation,
  useTheme,
} from '../../kit';
import { type OwnProfile, ownProfileQuery } from '../chat/documents';
import { cutMessage } from '../chat/text';
import {
  type Contact,
  RecipientScreen,
  SuggestionList,
  useContactsSelectionReducer,
  useFootStyle,
} from '../contacts';
import { checkConnection } from '../network';
import type { Membership } from '../share/documents';
import {
  PrivilegeSelectionListener,
  privilegeIcon,
  privilegeOptions,
  privilegeText,
} from '../share/privileges';
import { useMemberships } from '../share/useAccess';
import { sendShareInvitation } from './sendShareInvitation';

const text = textsOf('InviteSomeone');
const nothing = { message: '' };

/** Leaves out those who have access already, or are invited, and the user. */
function isNoMember(memberships: readonly Membership[], me: OwnProfile | null | undefined) {
  // The user or a recipient may be missing. That puts undefined into both sets, which does no
  // harm, because a contact's id is a string and an empty address isn't looked up.
  const people = [me, ...memberships.map(({ recipient }) => recipient)];
  const ids = new Set(people.map((person) => person?.id));
  const emails = new Set(people.map((person) => person?.email?.toLowerCase()));
  return ({ id, email }: Contact) => !ids.has(id) && !(email && emails.has(email.toLowerCase()));
}

/** Invites people to a note, a notebook or a space. */
export const InviteSomeone: Screen = () => {
  const navigation = useNavigation<'InviteSomeoneStack'>();
  const navigator = useNavigator();
  const id = navigation.getParam('id', '');
  const shareItemType = navigation.getParam('shareItemType', ShareItemType.Note);
  const draft = navigation.getParam('draft');
  // Decides the sources of people, whether device contacts are shown and whether there is a
  // message.
  const isSpace = shareItemType === ShareItemType.Space;
  const { data: memberships } = useMemberships(id, shareItemType);
  const { data: me } = useSubscription(ownProfileQuery);
  // The selection hook relies on getting the same function until the memberships or the user
  // change. Without the memo the people would be gathered anew on every render.
  const isOffered = useMemo(() => isNoMember(memberships ?? [], me), [memberships, me]);
  // The draft's people are the reducer's starting value, so they count on the first render and
  // later changes to them have no effect.
  const [selection, dispatch] = useContactsSelectionReducer(
    { known: !isSpace, addresses: !isSpace, colleagues: isSpace },
    isOffered,
    draft?.selectedContacts,
  );
  const {
    key: formKey,
    written,
    change,
    forget,
    whileSending,
    isReady,
  } = useWrittenForm(`invitation ${id}`, nothing, draft?.formKey);
  const { message } = written;
  // A draft keeps the privilege that was chosen for it; a new invitation starts with `Manage`.
  const [privilege, setPrivilege] = useState<MembershipPrivilege>(
    draft?.privilege ?? MembershipPrivilege.Manage,
  );
  const footStyle = useFootStyle(selection);
  // Made in the initializer so that one listener lasts as long as the screen, however often it
  // renders.
  const [listener] = useState(() => new PrivilegeSelectionListener());
  const { suggestedContacts: contacts, selectedContacts, addressedContacts, filterValue } = selection;

  const send = () => {
    if (!checkConnection()) return;
    // The draft for another try, too. An address that was only typed becomes a chosen person in
    // it, and `formKey` leads the reopened screen to the same written message.
    const invitation = { selectedContacts: addressedContacts, privilege, message, formKey };
    const onAfterSuccessfulShare = navigation.getParam('onAfterSuccessfulShare');
    // This screen has been popped by the time the callback may run, so the draft is opened through
    // the root navigator.
    const sending = sendShareInvitation(shareItemType, id, invitation, () =>
      navigator.root.push('InviteSomeoneStack', {
        id,
        shareItemType,
        onAfterSuccessfulShare,
        draft: invitation,
      }),
    );
    // The message is forgotten if the answer is truthy. Otherwise it stays for the reopened form.
    void whileSending(sending.then((isSent) => isSent && forget()));
    onAfterSuccessfulShare?.();
    navigation.pop();
  };
  useBar({
    title: text('inviteSomeoneTitle'),
    leading: 'cancel',
    buttons: <SendButton disabled={!addressedContacts.length} onPress={send} />,
  });
  const choosePrivilege = () =>
    navigation.navigate('ActionSheet', {
      sections: [
        {
          key: 'main-options',
          data: privilegeOptions(privilege, listener, (chosen) => {
            // Two places need the new choice: the state changes the row on this screen, and the
            // listener passes it to the options, which were built with the privilege of the moment
            // when the sheet was opened.
            setPrivilege(chosen);
            listener.updatePrivilegeSelection(chosen);
          }),
        },
      ],
    });

  const { list, mainToolbar, iconTintColor, primaryColor, searchInput } = useTheme();
  const Icon = privilegeIcon(privilege);
  // Below all the hooks, so that their order doesn't depend on whether the form is ready.
  if (!isReady) return null;
  // The text about nobody being left needs all of these conditions. Before the memberships have
  // arrived it would be too early, and with a typed text or a chosen colleague the suggestions may
  // be empty for another reason. The message is cut as it is typed, so what is stored and sent is
  // the shortened text.
  return (
    <RecipientScreen selection={selection} dispatch={dispatch} ownAddress={me?.email}>
      {isSpace && memberships && !contacts.length && !filterValue && !selectedContacts.length ? (
        <HalcyonText look="body" style={[styles.nobody, { color: list.subtitleColor }]}>
          {text('nobodyLeft')}
        </HalcyonText>
      ) : (
        <SuggestionList contacts={contacts} dispatch={dispatch} showAccessContacts={!isSpace} />
      )}
      <View
        style={[
          styles.foot,
          { borderTopColor: list.dividerColor, backgroundColor: mainToolbar.backgroundColor },
          footStyle,
        ]}
      >
        <Pressable role="button" onPress={choosePrivilege} style={styles.privilege}>
          <Icon color={iconTintColor} />
          <HalcyonText look="body" style={{ flex: 1, color: list.titleColor }}>
            {privilegeText(privilege)}
          </HalcyonText>
          <ArrowDownIcon
            color={primaryColor}
            accessibilityLabel={text('editPermissionIconAccessibilityLabel')}
          />
        </Pressable>
        {/* Spaces are joined without a letter. */}
        {!isSpace && (
          <HalcyonTextInput
            multiline
            value={message}
            onChangeText={(typed) => change({ message: cutMessage(typed) })}
            placeholder={text('message')}
            placeholderTextColor={list.subtitleColor}
            accessibilityLabel={text('message')}
            style={[styles.message, { backgroundColor: searchInput.backgroundColor }]}
          />
        )}
      </View>
    </RecipientScreen>
  );
};

const styles = StyleSheet.create({
  nobody: { flex: 1, padding: space.lg },
  foot: { borderTopWidth: 1, paddingBottom: space.md },
  privilege: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingVertical: space.sm,
    paddingHorizontal: space.lg,
  },
  message: {
    maxHeight: 120,
    marginHorizontal: space.lg,
    paddingHorizontal: space.md,
    paddingVertical: space.md,
    borderRadius: corners.panel,
  },
});
