/*
 * Cycles through five lines about the create button in a modal and reports how the user left it. A
 * timer advances a single index, which picks both the visible line and the current page dot. The
 * close button, the system's close request, the main button and the link in the foot share one
 * function, which dismisses the modal and then hands its answer to the onboarding flow.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { next } from '../../base/onboardingFlow';
import { type TextKey, textsOf } from '../../i18n';
import {
  balanced,
  CloseButton,
  CtaButton,
  fonts,
  HalcyonText,
  KitModal,
  space,
  useSafeAreaInsets,
  useTheme,
} from '../../kit';
import { Drawing } from '../drawings/Drawing';
import { PageDots } from '../PageDots';

const text = textsOf('CreationButton');
/**
 * The order here is the order on screen, and the length sets the number of dots. `satisfies`
 * checks the keys against the translations, while `as const` keeps them as literals.
 */
const lines = [
  'choose',
  'select',
  'addNotes',
  'swipe',
  'customizeStyles',
] as const satisfies TextKey<'CreationButton'>[];
const SHOWN_MS = 3000;

type Answer = 'settings-press' | 'cta-press' | 'close';

/** Shows what the create button can do. The tour gets an answer, however the user leaves. */
export function CreateButtonCustomizationModal({ dismissModal }: { dismissModal(): void }) {
  const { bgPrimaryColor, textColor, primaryColor, list } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const [shown, show] = useState(0);
  // Each new `shown` starts a fresh timeout and the cleanup clears the old one, so at most one is
  // pending and none outlives the modal. The remainder wraps the end: (4 + 1) % 5 is 0.
  useEffect(() => {
    const timer = setTimeout(() => show((shown + 1) % lines.length), SHOWN_MS);
    return () => clearTimeout(timer);
  }, [shown]);
  // Gives back a handler instead of acting, so it can be called while rendering. The modal is
  // dismissed before the flow hears the answer.
  const answer = (given: Answer) => () => {
    dismissModal();
    next(given);
  };
  /** The words between the two marks lead to the settings. */
  const [before, settings = '', after] = text('foundInSettings').split('_');
  // A text such as "a _b_ c" gives "a ", "b" and " c", with "b" as the link. Translations have to
  // keep both marks: without them the whole text lands in `before` and the link is empty.
  return (
    <KitModal
      animationType="slide"
      accessibilityLabel={text('newCreateButton')}
      onRequestClose={answer('close')}
    >
      <View
        style={[styles.modal, { paddingTop: top, paddingBottom: bottom, backgroundColor: bgPrimaryColor }]}
      >
        <CloseButton onPress={answer('close')} style={styles.close} />
        <ScrollView contentContainerStyle={styles.content}>
          <Drawing name="createButton" width={300} />
          <HalcyonText role="heading" look="title" style={[balanced, styles.title, { color: textColor }]}>
            {text('newCreateButton')}
          </HalcyonText>
          <HalcyonText
            look="body"
            accessibilityLabel={lines.map((line) => text(line)).join('. ')}
            style={[balanced, styles.line, { color: list.subtitleColor }]}
          >
            {text(lines[shown]!)}
          </HalcyonText>
          <PageDots count={lines.length} current={shown} />
        </ScrollView>
        <View style={styles.foot}>
          <CtaButton
            text={text('startCustomizing')}
            onPress={answer('cta-press')}
            style={{ minHeight: 48 }}
          />
          <HalcyonText look="detail" style={[balanced, { color: list.subtitleColor }]}>
            {before}
            <HalcyonText
              role="link"
              look="detail"
              onPress={answer('settings-press')}
              style={[fonts.main.semiBold, { color: primaryColor }]}
            >
              {settings}
            </HalcyonText>
            {after}
          </HalcyonText>
        </View>
      </View>
    </KitModal>
  );
}

/**
 * The minimum height of `line` reserves room, so the dots below stay put when a short text follows
 * a slightly taller one.
 */
const styles = StyleSheet.create({
  modal: { flex: 1 },
  close: { margin: space.xs, alignSelf: 'flex-end' },
  content: { flexGrow: 1, alignItems: 'center', paddingHorizontal: space.xxl, paddingVertical: space.xxxl },
  title: { marginTop: space.xxl, marginBottom: space.sm },
  line: { minHeight: 42, marginBottom: space.lg },
  foot: { width: '100%', maxWidth: 500, alignSelf: 'center', padding: space.lg, gap: space.md },
});
