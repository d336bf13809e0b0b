/*
 * Shows a dialog with a picture, a title, a text and one button, either inside a caller's modal or
 * as its own screen. The button and a step back go through the same dismissal, which hides the
 * card, lets the owner close it, stores that the notice was seen and then moves the onboarding on.
 * The first render gives nothing and an effect makes the card appear, so that its arrival can be
 * animated.
 */
import { useEffect, useRef, useState } from 'react';
import { SafeAreaView, ScrollView, StyleSheet, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { useCloseHandler } from '../../base/back';
import { next } from '../../base/onboardingFlow';
import { PromotionID } from '../../data/promotionIDs';
import { updatePromotionStatus } from '../../data/promotions';
import { textsOf } from '../../i18n';
import {
  animateNextLayout,
  CtaButton,
  corners,
  FocusHolder,
  HalcyonText,
  shadows,
  space,
  useNavigation,
  useTheme,
} from '../../kit';

const text = textsOf('Tasks');

/** While the calling component is shown, a step back does this instead. The first handler counts. */
function useBackButton(handler: () => void): void {
  // The ref keeps the handler of the first render, so that handler must reach changing values
  // through refs or stable setters.
  useCloseHandler(true, useRef(handler).current);
}

/** Tells once that tasks are new. */
export function TaskFleBeta({ dismissModal }: { dismissModal(): void }) {
  const { modalBackgroundColor, popup, list, emptyStateAssets } = useTheme();
  const [isVisible, setIsVisible] = useState(false);
  useEffect(() => {
    // The animation has to be set up before the state change whose layout it animates.
    animateNextLayout(300);
    setIsVisible(true);
  }, []);
  // A ref changes at once, so a second press before the next render is caught too; state would
  // still read false there.
  const isDismissed = useRef(false);
  const dismiss = async () => {
    if (isDismissed.current) return;
    isDismissed.current = true;
    setIsVisible(false);
    // The owner closes the notice without waiting for the status to be stored, but `next` waits
    // for it.
    dismissModal();
    await updatePromotionStatus(PromotionID.TaskFleBetaShown);
    next();
  };
  useBackButton(() => void dismiss());
  // This return stands below the hooks, as their order must not change between renders.
  if (!isVisible) return null;
  return (
    <View
      role="dialog"
      aria-modal
      style={[StyleSheet.absoluteFill, { backgroundColor: modalBackgroundColor }]}
    >
      <FocusHolder />
      <SafeAreaView style={styles.place}>
        <View style={[styles.card, { backgroundColor: popup.backgroundColor }]}>
          <ScrollView
            showsVerticalScrollIndicator={false}
            style={styles.text}
            contentContainerStyle={styles.content}
          >
            <View aria-hidden>{emptyStateAssets.emptyTasksSrc()}</View>
            <HalcyonText role="heading" look="title" style={styles.title}>
              {text('fleBetaTitle')}
            </HalcyonText>
            <HalcyonText look="body" style={[styles.description, { color: list.subtitleColor }]}>
              {text('fleBetaDescription')}
            </HalcyonText>
          </ScrollView>
          <CtaButton text={text('fleBetaDismiss')} onPress={() => void dismiss()} />
        </View>
      </SafeAreaView>
    </View>
  );
}

/** The same as a screen of its own. */
export const TaskFleBetaScreen: Screen = () => {
  const navigation = useNavigation<'TaskFleBeta'>();
  useBar(null);
  return <TaskFleBeta dismissModal={() => navigation.pop()} />;
};

const styles = StyleSheet.create({
  place: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  card: {
    width: '87%',
    maxWidth: 400,
    maxHeight: '96%',
    padding: space.xl,
    borderRadius: corners.panel,
    ...shadows.high,
  },
  text: { flexGrow: 0, flexShrink: 1 },
  content: { alignItems: 'center' },
  title: { marginTop: space.lg, textAlign: 'center' },
  description: { marginTop: space.sm, marginBottom: space.xl, textAlign: 'center' },
});
