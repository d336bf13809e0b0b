/*
 * Shows a foldable checklist section as long as its promotion is known not to have been seen. The
 * outer component decides whether to render at all; Section draws the heading, the arrow and the
 * shared Checklist. Closing goes back through the same promotion: onDismiss marks it as shown, and
 * that is the flag the outer component reads.
 */
import { StyleSheet, View } from 'react-native';
import {
  PromotionID,
  updatePromotionStatus,
  useHasSeenPromotionWithVerification,
  useNoteListPersonalizationChecklistU,
} from '../../data';
import { getLocale, textsOf } from '../../i18n';
import {
  ArrowDownIcon,
  ArrowUpIcon,
  barMargin,
  fonts,
  HalcyonText,
  HeaderImageButton,
  looks,
  space,
  useTheme,
} from '../../kit';
import { Checklist } from './Checklist';

const text = textsOf('PersonalizationOnboarding');

/** Stands above all notes until everything is done and the user closes it. */
export function AllNotesChecklist() {
  // The flag counts only once isKnown is true. Rendering earlier could flash the section at users
  // who have closed it already.
  const [isDismissed, isKnown] = useHasSeenPromotionWithVerification(
    PromotionID.PersonalizationChecklistShown,
  );
  return isKnown && !isDismissed ? <Section /> : null;
}

/**
 * A component of its own, so its hooks don't run while the section is hidden. The heading is
 * capitalised by the rules of the user's locale: Turkish, for one, turns i into İ.
 */
function Section() {
  const { list, personalizedOnboarding } = useTheme();
  const { titleColor, chevronColor } = personalizedOnboarding.allNotes;
  // Folding unmounts Checklist, and with it the carousel's local record of what was celebrated.
  const [isExpanded, setIsExpanded] = useNoteListPersonalizationChecklistU();
  return (
    <View style={[styles.section, { borderColor: list.dividerColor }]}>
      <View style={styles.head}>
        <HalcyonText role="heading" style={[fonts.main.semiBold, styles.title, { color: titleColor }]}>
          {textsOf('Home')('widgetOnboarding').toLocaleUpperCase(getLocale())}
        </HalcyonText>
        <HeaderImageButton
          image={isExpanded ? ArrowUpIcon : ArrowDownIcon}
          tintColor={chevronColor}
          accessibilityLabel={text(isExpanded ? 'hideChecklist' : 'showChecklist')}
          aria-expanded={isExpanded}
          isRepeatable
          onPress={() => setIsExpanded(!isExpanded)}
        />
      </View>
      {isExpanded && (
        <View style={styles.content}>
          <Checklist
            onDismiss={() => void updatePromotionStatus(PromotionID.PersonalizationChecklistShown)}
          />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  section: { marginTop: space.lg, borderTopWidth: 1, borderBottomWidth: 1 },
  head: {
    minHeight: 44,
    flexDirection: 'row',
    alignItems: 'center',
    paddingStart: space.lg,
    paddingEnd: barMargin,
  },
  title: { ...looks.detail, flex: 1, letterSpacing: 0.7 },
  content: { marginBottom: space.lg },
});
