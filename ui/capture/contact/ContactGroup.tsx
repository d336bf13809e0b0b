/*
 * Draws the lines of one group and reports each edit as a complete new list; the parent keeps the
 * data. When the list is empty, a blank line is shown that the parent doesn't know about until
 * something is written or chosen in it. Changing, removing and adding therefore all start from
 * rows, the lines as shown, and not from contacts. Names are chosen in an action sheet, and values
 * are written in ContactValue, which can show them formatted.
 */
import { CircleMinus, CirclePlus } from 'lucide-react-native';
import { useRef, useState } from 'react';
import { Pressable, StyleSheet, type TextInputProps, View } from 'react-native';
import { type ContactEntry, type ContactGroupName, socialNetworks } from '../../../pages/editor/protocol';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  ArrowDownIcon,
  HalcyonText,
  HalcyonTextInput,
  type HalcyonTextInputHandle,
  type HalcyonTextInputProps,
  heldOpacity,
  icon,
  looks,
  space,
  useIsTypeLarge,
  useNavigation,
  useTheme,
} from '../../kit';

import { shownPhone } from './phone';

const text = textsOf('ContactEditorScreen');
const card = textsOf('BusinessCardScreen');
const RemoveIcon = icon(CircleMinus);
const AddIcon = icon(CirclePlus);

/** What cards call the lines of a group; the first one is the usual name. */
const typesOf: Record<ContactGroupName, () => readonly string[]> = {
  // These are functions so that the texts are looked up at each render, not once when the module
  // is loaded.
  phone: () => [card('phone'), text('mobile'), text('work'), text('home')],
  email: () => [card('email'), text('work'), text('home')],
  website: () => ['web'],
  address: () => [card('address'), text('work'), text('home')],
  social: () => socialNetworks,
};
/**
 * Capitals and corrections are switched off where a changed letter would spoil the value, as in an
 * email address.
 */
const inputs: Record<ContactGroupName, TextInputProps> = {
  phone: { keyboardType: 'phone-pad' },
  email: { keyboardType: 'email-address', autoCapitalize: 'none', autoCorrect: false },
  website: { keyboardType: 'url', autoCapitalize: 'none', autoCorrect: false },
  address: { autoCapitalize: 'words' },
  social: { autoCapitalize: 'none', autoCorrect: false },
};
/**
 * Only for display: 'mobile' is shown as 'Mobile' but stored as it is.
 */
const withCapital = (type: string) => type.charAt(0).toUpperCase() + type.slice(1);

interface Props {
  name: ContactGroupName;
  contacts: readonly ContactEntry[];
  onChangeContact(contacts: ContactEntry[]): void;
}
/** Lines of one kind, of which a contact may have several. There is always one to write in. */
export function ContactGroup({ name, contacts, onChangeContact }: Props) {
  const navigation = useNavigation<'ContactEditorScreenStack'>();
  const { list, primaryColor, errorColor } = useTheme();
  const isLarge = useIsTypeLarge();
  // False at first, so that opening a card doesn't put the focus into a group. It stays true after
  // the first added line, because only a newly mounted last line reacts to it.
  const [focusNew, setFocusNew] = useState(false);
  // Only the first line gets this ref. The plus icon that uses it appears just when there is a
  // single, empty line, so the first is the right one.
  const input = useRef<HalcyonTextInputHandle>(null);
  // With a single type, as for websites, the label can't be pressed and has no arrow.
  const types = typesOf[name]();
  const newEntry = { type: types[0]!, value: '' };
  const rows = contacts.length ? contacts : [newEntry];

  // Makes a new list and a new object for the changed row only, as contacts is read-only and
  // belongs to the parent.
  const change = (index: number, next: Partial<ContactEntry>) =>
    onChangeContact(rows.map((row, i) => (i === index ? { ...row, ...next } : row)));
  /** If it is the only line, it is emptied and keeps its name. */
  const remove = (index: number) =>
    rows.length > 1 ? onChangeContact(rows.filter((_, i) => i !== index)) : change(index, { value: '' });
  const chooseLabel = (index: number) => {
    // The heading is an ordinary entry of the sheet, disabled so that it can't be chosen.
    const title = { key: 'title', title: text('chooseLabel'), isDisabled: true };
    // A type that isn't in the list, such as 'Satellite' from a scanned or older card, marks no
    // option and stays until another one is chosen.
    const options = types.map((type) => ({
      key: type,
      title: withCapital(type),
      isSelected: type === rows[index]!.type,
      // The type is replaced and the value stays, since change merges only what it is given.
      onDismissAfterPress: () => change(index, { type }),
    }));
    navigation.navigate('ActionSheet', { sections: [{ key: 'overflow', data: [title, ...options] }] });
  };
  return (
    <View role="group" accessibilityLabel={text(name)}>
      {rows.map(({ type, value }, index) => {
        // An entry without a type is shown with the group's usual name, but nothing is written
        // into it.
        const label = withCapital(type || types[0]!);
        return (
          <View
            // biome-ignore lint/suspicious/noArrayIndexKey: the lines have no other name
            key={index}
            style={[styles.row, { borderBottomColor: list.dividerColor }]}
          >
            {rows.length > 1 || value ? (
              <Pressable
                role="button"
                accessibilityLabel={`${translate(I18NTable.Alert, 'alertRemoveButtonTitle')}, ${label}`}
                onPress={() => remove(index)}
                style={({ pressed }) => [styles.button, pressed && { opacity: heldOpacity }]}
              >
                <RemoveIcon color={errorColor} />
              </Pressable>
            ) : (
              <Pressable
                aria-hidden
                tabIndex={-1}
                onPress={() => input.current?.focus()}
                style={styles.button}
              >
                <AddIcon color={primaryColor} />
              </Pressable>
            )}
            <View style={styles.texts}>
              <Pressable
                role="button"
                disabled={types.length < 2}
                accessibilityLabel={`${text('chooseLabel')}, ${label}`}
                onPress={() => chooseLabel(index)}
                style={[styles.label, isLarge && { width: '100%' }]}
              >
                <HalcyonText
                  look="body"
                  numberOfLines={1}
                  style={{ color: list.subtitleColor, flexShrink: 1 }}
                >
                  {label}
                </HalcyonText>
                {types.length < 2 ? null : <ArrowDownIcon size={16} color={list.subtitleColor} />}
              </Pressable>
              <ContactValue
                {...inputs[name]}
                ref={index === 0 ? input : undefined}
                value={value}
                format={name === 'phone' ? shownPhone : undefined}
                accessibilityLabel={label}
                autoFocus={focusNew && index === rows.length - 1}
                onChangeText={(next) => change(index, { value: next })}
              />
            </View>
          </View>
        );
      })}
      {rows.at(-1)!.value ? (
        <Pressable
          role="button"
          onPress={() => {
            // Must be set in the same press that adds the line, because the line has to mount with
            // autoFocus. The button is there only while the last line has a value, so pressing it
            // twice can't pile up blank lines at the end.
            setFocusNew(true);
            onChangeContact([...rows, newEntry]);
          }}
          style={styles.add}
        >
          <View style={styles.button}>
            <AddIcon color={primaryColor} />
          </View>
          <HalcyonText look="body" style={{ color: primaryColor }}>
            {text(`add_${name}`)}
          </HalcyonText>
        </Pressable>
      ) : null}
    </View>
  );
}

interface ValueProps extends HalcyonTextInputProps {
  value: string;
  /** How it is shown without the focus. */
  format: ((value: string) => string) | undefined;
}
/**
 * Shows the formatted value at rest and the bare one while the field has the focus, so that the
 * text isn't regrouped under the cursor. Formatting never reaches the parent by itself; only
 * onChangeText does. A caller's own onFocus, onBlur or style would be replaced, as they are set
 * after the spread.
 */
function ContactValue({ value, format, ...input }: ValueProps) {
  const [isWriting, setWriting] = useState(false);
  return (
    <HalcyonTextInput
      {...input}
      value={format && !isWriting ? format(value) : value}
      autoComplete="off"
      returnKeyType="done"
      onFocus={() => setWriting(true)}
      onBlur={() => setWriting(false)}
      style={styles.value}
    />
  );
}

/**
 * Name and value share a line only if texts is at least 88 + 150 = 238 wide; otherwise the value
 * wraps. With large type the label takes the full width, which forces the wrap.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'flex-start', borderBottomWidth: 1 },
  /** As wide as a finger, with the icon under the names. */
  button: { minWidth: 44, minHeight: 52, paddingEnd: space.md, justifyContent: 'center' },
  /** With large fonts or on small screens, the value is below its name. */
  texts: { flex: 1, flexDirection: 'row', flexWrap: 'wrap' },
  label: { minWidth: 88, minHeight: 52, flexDirection: 'row', alignItems: 'center', gap: space.xs },
  value: { ...looks.name, flexGrow: 1, flexBasis: 150, minWidth: 0, minHeight: 52 },
  add: { flexDirection: 'row', alignItems: 'center' },
});
