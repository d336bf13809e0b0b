/*
 * Shows a panel over a dimming layer, with one row for each entry of a fixed table. It keeps no
 * state: the button, a touch beside the panel and the system's request to close all call the same
 * callback, and the parent must then stop rendering it.
 */
import { ScrollView, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  CtaButton,
  fonts,
  HalcyonText,
  KitModal,
  NoteIcon,
  OverlayView,
  SearchIcon,
  SyncIcon,
  useTheme,
} from '../../kit';

const text = textsOf('LoadingScreen');

/**
 * Each key is a stem to which the row adds an ending: 'syncingNotesModalRow1' reads
 * 'syncingNotesModalRow1Title' and 'syncingNotesModalRow1Text'. The constant type keeps the stems
 * literal, so a new row needs both texts.
 */
const rows = [
  [NoteIcon, 'syncingNotesModalRow1'],
  [SearchIcon, 'syncingNotesModalRow2'],
  [SyncIcon, 'syncingNotesModalRow3'],
] as const;
/** Tells what can be done while the rest of the account still comes down. */
export function SyncingNotesModal({ dismissModal }: { dismissModal: () => void }) {
  const { modal, primaryColor, list, overlayType } = useTheme();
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
          <HalcyonText role="heading" style={[fonts.main.semiBold, styles.centred, { fontSize: fonts.lg }]}>
            {text('syncingNotesModalTitle')}
          </HalcyonText>
          <ScrollView style={{ flexShrink: 1 }} contentContainerStyle={{ gap: 20 }}>
            {rows.map(([Icon, key]) => (
              <View key={key} style={styles.row}>
                <Icon size={40} color={primaryColor} />
                <View style={{ flex: 1, gap: 2 }}>
                  <HalcyonText style={[fonts.main.semiBold, { fontSize: fonts.md, color: list.titleColor }]}>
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
 * The place lies over the dimming layer and fills the window, so 'box-none' is what lets touches
 * beside the panel through to the layer that closes it. With 24 of padding on both sides, a window
 * 360 wide gives a panel of 312, and from 448 on it stays at 400. When the height runs out, the
 * rows shrink and scroll while the heading and button stay.
 */
const styles = StyleSheet.create({
  place: { flex: 1, alignItems: 'center', justifyContent: 'center', padding: 24, pointerEvents: 'box-none' },
  panel: { width: '100%', maxWidth: 400, maxHeight: '90%', borderRadius: 12, padding: 24, gap: 24 },
  row: { flexDirection: 'row', gap: 16 },
  centred: { textAlign: 'center' },
});
