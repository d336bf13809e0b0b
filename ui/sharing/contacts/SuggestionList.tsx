/*
 * Lists the people who can be chosen and, where it is wanted and the device allows it, a button
 * for picking from the device's contacts. A pressed row and a picked contact take the same path, a
 * `SelectContact` action, so the reducer's rules for duplicates and for the largest number hold
 * for both. The list keeps no state and shows the contacts in the order given.
 */
import { BookUser } from 'lucide-react-native';
import type { Dispatch } from 'react';
import { Pressable, ScrollView, StyleSheet } from 'react-native';
import { createLogger } from '../../../core/logger';
import { textsOf } from '../../i18n';
import { HalcyonText, icon, looks, space, useTheme } from '../../kit';
import type { Contact } from './contact';
import { PersonRow } from './PersonRow';
import {
  type ContactsAction,
  canPickDeviceContacts,
  pickDeviceContacts,
} from './useContactsSelectionReducer';

const logger = createLogger('sharing');
const ContactsIcon = icon(BookUser);

interface Props {
  contacts: readonly Contact[];
  dispatch: Dispatch<ContactsAction>;
  /** Whether addresses of the device's contacts are of use here. */
  showAccessContacts: boolean;
}
/** Who can be chosen, and the way to the device's own contacts where it has one. */
export function SuggestionList({ contacts, dispatch, showAccessContacts }: Props) {
  const { primaryColor } = useTheme();
  // The wait ends before the first dispatch, so a pick that fails changes nothing in the selection
  // and just leaves a warning in the log.
  const pick = async () => {
    try {
      for (const contact of await pickDeviceContacts()) dispatch({ type: 'SelectContact', contact });
    } catch (error) {
      logger.warn('No contacts were picked', error);
    }
  };
  // Taps have to reach the rows while the keyboard is open. A contact made from a bare address has
  // that address as its name, so the second line is left out there.
  return (
    <ScrollView keyboardShouldPersistTaps="always" style={{ flex: 1 }}>
      {contacts.map((contact, i) => (
        <PersonRow
          key={contact.id}
          photoUrl={contact.photoUrl}
          name={contact.name}
          email={contact.email === contact.name ? undefined : contact.email}
          hasDivider={i < contacts.length - 1}
          onPress={() => dispatch({ type: 'SelectContact', contact })}
        />
      ))}
      {showAccessContacts && canPickDeviceContacts() && (
        <Pressable role="button" onPress={() => void pick()} style={styles.access}>
          <ContactsIcon color={primaryColor} />
          <HalcyonText style={[looks.name, { color: primaryColor }]}>
            {textsOf('InviteSomeone')('accessContacts')}
          </HalcyonText>
        </Pressable>
      )}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  access: {
    minHeight: 50,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingHorizontal: space.lg + space.xs,
  },
});
