/*
 * Asks for confirmation before the log is sent and lets the person turn the question off. The
 * switch only changes local state; the preference is written when the person continues, and
 * cancelling drops the choice. The caller controls visibility and does the sending in onContinue.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useUserPreferences } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  corners,
  HalcyonSwitch,
  HalcyonText,
  HeaderTextButton,
  KitModal,
  space,
  useTheme,
  useTraitCollection,
} from '../../kit';

const text = textsOf('Settings');

/**
 * The modal does not hide itself: both handlers have to lead the caller to set visible to false.
 */
interface Props {
  visible: boolean;
  onCancel(): void;
  onContinue(): void;
  /** The setting that says whether to warn. */
  shouldShowAgainPreferenceKey: string;
}

/** Says what the log may hold before it leaves the device. */
export function ActivityLogWarningModal({
  visible,
  onCancel,
  onContinue,
  shouldShowAgainPreferenceKey: key,
}: Props) {
  const { modal, textColor } = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  const userPrefs = useUserPreferences();
  // Undefined means the switch has not been touched. It then shows the stored setting, and
  // continuing writes nothing.
  const [choice, setChoice] = useState<boolean>();
  // The choice is cleared by hand because the component can stay mounted while hidden, and the
  // next opening would otherwise show the abandoned choice. Closing by a system request takes this
  // same path.
  const cancel = () => {
    setChoice(undefined);
    onCancel();
  };
  // The preference is stored before onContinue hands control to the caller.
  const proceed = () => {
    // The switch asks not to be warned while the preference says to warn, hence the negation here
    // and in the switch's value: switched on, choice is true and false is stored, so the next send
    // skips the modal.
    if (choice !== undefined) userPrefs.setValue(!choice, key);
    setChoice(undefined);
    onContinue();
  };
  // With little height, the padding drops from 20 to 10 and the card's limit from 400 to 230.
  const inner = isVerticalSizeCompact ? 10 : 20;
  // Used twice, as the visible words and as the switch's accessibility label, so that both say the
  // same.
  const question = text('dontShowMeEmailWarningAgain');
  return (
    <KitModal
      visible={visible}
      transparent
      animationType="fade"
      accessibilityLabel={text('activityLogTitle')}
      onRequestClose={cancel}
    >
      <View style={[styles.shade, { paddingHorizontal: inner }]}>
        <View
          style={[
            styles.card,
            { backgroundColor: modal.backgroundColor, padding: inner },
            { maxHeight: isVerticalSizeCompact ? 230 : 400 },
          ]}
        >
          <ScrollView style={styles.words}>
            <HalcyonText look="body" style={{ color: textColor }}>
              {text('emailActivityLogDialogMessage')}
            </HalcyonText>
          </ScrollView>
          <View style={styles.row}>
            <HalcyonText look="body" style={{ flex: 1, color: textColor }}>
              {question}
            </HalcyonText>
            <HalcyonSwitch
              accessibilityLabel={question}
              value={choice ?? !userPrefs.safeBooleanFor(key)}
              onValueChange={setChoice}
            />
          </View>
          <View style={styles.buttons}>
            <HeaderTextButton isBold onPress={cancel}>
              {translate(I18NTable.Alert, 'alertCancelButtonTitle')}
            </HeaderTextButton>
            <HeaderTextButton isBold onPress={proceed}>
              {translate(I18NTable.Alert, 'alertContinueButtonTitle')}
            </HeaderTextButton>
          </View>
        </View>
      </View>
    </KitModal>
  );
}

/**
 * The flexShrink on words lets the message give way and scroll when the card reaches its maximum
 * height, which keeps the switch and the buttons in view.
 */
const styles = StyleSheet.create({
  shade: { flex: 1, justifyContent: 'center', alignItems: 'center', backgroundColor: 'rgba(0, 0, 0, 0.44)' },
  card: { width: '100%', maxWidth: 420, borderRadius: corners.panel },
  words: { flexShrink: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.md, minHeight: 52 },
  buttons: { flexDirection: 'row', justifyContent: 'flex-end', gap: space.sm },
});
