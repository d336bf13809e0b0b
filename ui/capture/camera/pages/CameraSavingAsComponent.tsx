/*
 * Shows what kind of content the page is kept as, and opens an action sheet where another kind can
 * be chosen. The component keeps no state of its own: the caller passes in the current type, and a
 * press in the sheet hands the chosen one back through `changeContentType`. One table of options
 * feeds both the button's label and the sheet's entries, so their names can't drift apart.
 */
import { ContactRound, FileText, Image, ReceiptText, StickyNote } from 'lucide-react-native';
import { Pressable, StyleSheet, View } from 'react-native';
import { PageCameraResultType } from '../../../app/shell/pageCamera';
import { textsOf } from '../../../i18n';
import {
  ArrowDownIcon,
  barFontScale,
  corners,
  HalcyonText,
  icon,
  space,
  useAnyNavigation,
  useTheme,
  useTraitCollection,
} from '../../../kit';

const text = textsOf('Camera');
const { Photo, Document, DocumentBW, BusinessCard, PostIt } = PageCameraResultType;

const CameraModeBusinessCard = icon(ContactRound);
/** In the order in which they are offered. Both kinds of document begin with the same number. */
const options = [
  { type: Photo, key: `${Photo}`, name: 'cameraCaptureModePhoto', image: icon(Image) },
  { type: Document, key: `${Document}_C`, name: 'cameraCaptureModeDocumentColor', image: icon(FileText) },
  { type: DocumentBW, key: `${Document}_BW`, name: 'cameraCaptureModeDocumentBW', image: icon(ReceiptText) },
  { type: PostIt, key: `${PostIt}`, name: 'cameraCaptureModePostItNote', image: icon(StickyNote) },
  {
    type: BusinessCard,
    key: `${BusinessCard}`,
    name: 'cameraCaptureModeBusinessCard',
    image: CameraModeBusinessCard,
  },
] as const;

interface Props {
  currentContentType: PageCameraResultType;
  changeContentType(type: PageCameraResultType): void;
  /** Over the camera's black, or on a screen that follows the theme. */
  isOnBlack?: boolean;
}
/** What the page is kept as, and the way to change it. */
export function CameraSavingAsComponent({ currentContentType, changeContentType, isOnBlack = true }: Props) {
  const navigation = useAnyNavigation();
  const theme = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  const colors = isOnBlack
    ? { label: theme.camera.quietColor, text: theme.camera.textColor, arrow: theme.camera.actionColor }
    : { label: theme.list.subtitleColor, text: theme.list.titleColor, arrow: theme.primaryColor };
  // A type that the table doesn't list is labelled like the first option, the photo. The sheet
  // then marks no entry, because `isSelected` compares with the type itself and not with this
  // fallback.
  const current = options.find(({ type }) => type === currentContentType) ?? options[0];
  const choose = () => {
    // Built anew on each press, so the texts and the selected mark fit the moment at which the
    // sheet opens.
    const data = options.map(({ type, key, name, image }) => ({
      key,
      image,
      title: text(name),
      isSelected: type === currentContentType,
      // This also runs for the entry that is selected already, so the caller must cope with
      // getting the type it has.
      onDismissAfterPress: () => changeContentType(type),
    }));
    navigation.navigate('ActionSheet', { sections: [{ title: null, key: 'main-options', data }] });
  };
  // Where height is scarce, the label stands beside the button. `beside` comes later in the list
  // and so replaces the column's smaller gap.
  return (
    <View style={[styles.place, isVerticalSizeCompact && styles.beside]}>
      <HalcyonText look="detail" maxFontSizeMultiplier={barFontScale} style={{ color: colors.label }}>
        {text('cameraSavingContentAs')}
      </HalcyonText>
      <Pressable
        role="button"
        accessibilityLabel={`${text('cameraSavingContentAs')}, ${text(current.name)}`}
        onPress={choose}
        style={[styles.button, { borderColor: theme.camera.borderColor }]}
      >
        <HalcyonText
          look="body"
          maxFontSizeMultiplier={barFontScale}
          style={{ color: colors.text, flexShrink: 1 }}
        >
          {text(current.name)}
        </HalcyonText>
        <ArrowDownIcon size={20} color={colors.arrow} />
      </Pressable>
    </View>
  );
}

/**
 * `minHeight` instead of a fixed height lets the button grow with large type.
 */
const styles = StyleSheet.create({
  place: {
    maxWidth: '100%',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.sm,
    paddingHorizontal: space.md,
  },
  beside: { flexDirection: 'row', gap: space.md },
  button: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.sm,
    maxWidth: '100%',
    minHeight: 44,
    paddingStart: space.md,
    paddingEnd: space.sm,
    borderWidth: 1,
    borderRadius: corners.button,
  },
});
