/*
 * Shows a link's address beside edit and overflow buttons, and builds the rows of the menu that
 * the overflow button leads to. Taps on the address and on both buttons run through the one sender
 * from useSend, which gets the kind of the tapped item. The bar doesn't open the menu itself:
 * handleLinkObjectBarEvent in objectEvents calls linkObjectBarOverflowItems and gets the chosen
 * row back through handleEvent.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { ContextRecord } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import {
  type ActionSheetSection,
  barFontScale,
  EditIcon,
  ExternalLinkIcon,
  HalcyonText,
  OverflowIcon,
  space,
  useTheme,
} from '../../../kit';
import { PreviewIcon, UnlinkIcon } from '../icons';
import { LinkObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarItemView } from './ObjectBarView';
import { useSend } from './useSend';

const text = textsOf('NoteEditor');

/** Pressing the address opens the link. */
export function LinkObjectBar({ owner, link = '' }: { owner: string; link?: string }) {
  const { formattingBar, noteEditor } = useTheme();
  const onPress = useSend(owner);
  return (
    <View style={[styles.bar, { backgroundColor: formattingBar.backgroundColor }]}>
      <Pressable
        role="link"
        accessibilityLabel={`${text('objectBarLinkOpen')}: ${link}`}
        onPress={() => onPress(Kind.Open)}
        style={styles.address}
      >
        <HalcyonText
          look="detail"
          numberOfLines={1}
          maxFontSizeMultiplier={barFontScale}
          style={[styles.text, { color: noteEditor.linkColor }]}
        >
          {link}
        </HalcyonText>
      </Pressable>
      <View style={styles.buttons}>
        <ObjectBarItemView
          identifier={Kind.Edit}
          image={EditIcon}
          label={text('objectBarLinkEdit')}
          onPress={onPress}
        />
        <ObjectBarItemView
          identifier={Kind.Overflow}
          image={OverflowIcon}
          label={text('objectBarMore')}
          onPress={onPress}
        />
      </View>
    </View>
  );
}

interface OverflowInput {
  context: ContextRecord;
  handleEvent(payload: { kind: Kind }): void;
}
/**
 * Returns a single untitled section whose rows report their kind to handleEvent, so a row can take
 * the same path as a tap in the bar.
 */
export function linkObjectBarOverflowItems({ context, handleEvent }: OverflowInput): ActionSheetSection[] {
  // The kind doubles as the row's key, which the filter below relies on to find the conversion
  // row.
  const choose = (kind: Kind) => ({ key: kind, onDismissAfterPress: () => handleEvent({ kind }) });
  const rows = [
    { ...choose(Kind.Open), title: text('objectBarLinkOpen'), image: ExternalLinkIcon },
    { ...choose(Kind.Edit), title: text('objectBarLinkEdit'), image: EditIcon },
    { ...choose(Kind.ConvertToPreview), title: text('objectBarLinkConvertToPreview'), image: PreviewIcon },
    { ...choose(Kind.Trash), title: text('objectBarLinkUnlink'), image: UnlinkIcon },
  ];
  // When convertlink isn't enabled, the conversion row is left out rather than greyed: four rows
  // become three.
  const canConvert = context.enabled.convertlink;
  const data = canConvert ? rows : rows.filter(({ key }) => key !== Kind.ConvertToPreview);
  return [{ key: 'overflow', title: null, data }];
}

const endMargin = 10;

/**
 * In the address, flex 1 with minWidth 0 lets a long link shrink and be cut to its one line, so
 * the buttons keep their place.
 */
const styles = StyleSheet.create({
  bar: { flex: 1, height: '100%', flexDirection: 'row', alignItems: 'center' },
  address: { flex: 1, minWidth: 0, height: '100%', justifyContent: 'center', paddingStart: space.lg },
  text: { textDecorationLine: 'underline' },
  buttons: { flexDirection: 'row', marginEnd: endMargin },
});
