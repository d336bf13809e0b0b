/*
 * Draws a fading modal with a title, three icon rows and one button over a dimmed backdrop. The
 * component keeps no state: it takes colours from the theme, texts from one group of translations,
 * and leaves closing to the caller. The system's close request, a touch released on the backdrop
 * and the button all end in the same `dismissModal`.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  CtaButton,
  corners,
  fonts,
  HalcyonText,
  KitModal,
  looks,
  NoteIcon,
  OverlayView,
  SearchIcon,
  SyncIcon,
  space,
  useTheme,
} from '../../kit';

const text = textsOf('LoadingScreen');

/**
 * The second item is a stem, not a whole key: row 1 reads `syncingNotesModalRow1Title` and
 * `syncingNotesModalRow1Text`. A new row needs both texts.
 */
const rows = [
  [NoteIcon, 'syncingNotesModalRow1'],
  [SearchIcon, 'syncingNotesModalRow2'],
  [SyncIcon, 'syncingNotesModalRow3'],
] as const;
/** Tells what can be done while the rest of the account still comes down. */
export function SyncingNotesModal({ dismissModal }: { dismissModal: () => void }) {
  const { modal, primaryColor, list, overlayType } = useTheme();
  // The backdrop must claim the touch at its start, or it would never get the release that closes
  // the modal. The panel is a later sibling and not a child, so touches on it don't bubble up to
  // that handler.
  return (
    <KitModal transparent animationType="fade" onRequestClose={dismissModal}>
      <View
        style={StyleSheet.absoluteFill}
        onStartShouldSetResponder={() => true}
        onResponderRelease={dismissModal}
      >
        <OverlayView type={overlayType} style={{ flex: 1 }} />
      </View>
      <View style={styles.place}>
        <View style={[styles.panel, { backgroundColor: modal.backgroundColor }]}>
          <HalcyonText role="heading" style={[fonts.main.semiBold, looks.title, { textAlign: 'center' }]}>
            {text('syncingNotesModalTitle')}
          </HalcyonText>
          <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: space.lg }}>
            {rows.map(([Icon, key]) => (
              <View key={key} style={styles.row}>
                <Icon size={40} color={primaryColor} />
                <View style={{ flex: 1 }}>
                  <HalcyonText style={[fonts.main.semiBold, looks.name, { color: list.titleColor }]}>
                    {text(`${key}Title`)}
                  </HalcyonText>
                  <HalcyonText style={{ color: list.nestedTitleColor }}>{text(`${key}Text`)}</HalcyonText>
                </View>
              </View>
            ))}
          </ScrollView>
          <CtaButton text={text('syncingNotesModalButton')} onPress={dismissModal} style={{ height: 48 }} />
        </View>
      </View>
    </KitModal>
  );
}

/**
 * `place` covers the whole backdrop, so `box-none` is what lets touches beside the panel through
 * to it. The panel stops at 90% of the height, where the list shrinks and scrolls while the button
 * stays in view.
 */
const styles = StyleSheet.create({
  place: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    padding: space.xl,
    pointerEvents: 'box-none',
  },
  panel: {
    width: '100%',
    maxWidth: 400,
    maxHeight: '90%',
    borderRadius: corners.panel,
    padding: space.xl,
    gap: space.xl,
  },
  row: { flexDirection: 'row', gap: space.lg },
});
