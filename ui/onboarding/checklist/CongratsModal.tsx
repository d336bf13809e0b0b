/*
 * Slides in a panel with a confetti film and one card in two acts: first the finished card, whose
 * title is struck through, then the next one, ready to be pressed. Closing and going on each
 * record their own event and then call onLeave. The modal doesn't hide itself; the parent has to
 * stop rendering it.
 */
import { useEffect, useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import {
  balanced,
  CloseButton,
  Colors,
  corners,
  Film,
  fonts,
  HalcyonText,
  KitModal,
  looks,
  OverlayView,
  shadows,
  space,
  useTheme,
} from '../../kit';
import { ArrowState, Card } from './Card';
import type { CardKind } from './cards';
import { films } from './films';

const text = textsOf('PersonalizationOnboarding');
const record = (action: string, label: string) => recordClientEvent({ category: 'help', action, label });
/**
 * Leaves time for the strike, which is complete 1700 + 375 = 2075 ms after the finished card
 * appears.
 */
const UNTIL_NEXT_MS = 4000;

interface Props {
  finished: CardKind;
  next: CardKind;
  onLeave(): void;
}
/** Celebrates the card that is done, then offers the next one. */
export function CongratsModal({ finished, next, onLeave }: Props) {
  const { name, homeOnboardingCard: theme } = useTheme();
  const [isNextShown, setIsNextShown] = useState(false);
  // Depends on the finished card, so the swap to the next one doesn't record a second view.
  useEffect(() => record('view', `obe>${finished.name}-congrats-card`), [finished]);
  // The empty list starts the timer once per mount, so other renders don't put off the swap.
  // Leaving earlier clears it.
  useEffect(() => {
    const timer = setTimeout(() => setIsNextShown(true), UNTIL_NEXT_MS);
    return () => clearTimeout(timer);
  }, []);

  // Serves both the close button and the modal's own request to close, so each is recorded as a
  // dismissal.
  const close = () => {
    record('dismiss', `obe>${finished.name}-congrats`);
    onLeave();
  };
  // Card calls this before it forces the flow, so onLeave has run by the time the next tour is
  // started.
  const goOn = () => {
    record('clicked', `obe>congrats-card>${next.name}-help`);
    onLeave();
  };
  // The finished card is disabled, so a press during the first act can't begin its tour again.
  // Only one of the two cards is mounted at a time, and the scroll view keeps the content
  // reachable when it is taller than the panel.
  return (
    <KitModal transparent animationType="slide" onRequestClose={close}>
      <OverlayView type="dark" color={Colors.Gray15} style={[StyleSheet.absoluteFill, { opacity: 0.6 }]} />
      <View style={styles.place}>
        <View style={[styles.panel, { backgroundColor: theme.congratsBackgroundColor }]}>
          <ScrollView contentContainerStyle={styles.content}>
            <Film
              load={films.burst[name]}
              isPlaying
              style={{ position: 'absolute', top: 8, width: 351, height: 170 }}
            />
            <HalcyonText
              role="heading"
              style={[fonts.main.bold, styles.words, looks.title, { color: theme.titleColor }]}
            >
              {text('niceWork')}
            </HalcyonText>
            <HalcyonText style={[styles.words, styles.explanation, { color: theme.titleColor }]}>
              {text('levelUpNotes')}
            </HalcyonText>
            {isNextShown ? (
              <Card card={next} state={ArrowState.Inactive} onPress={goOn} />
            ) : (
              <Card card={finished} state={ArrowState.Strikethrough} disabled />
            )}
          </ScrollView>
          <CloseButton onPress={close} style={styles.close} />
        </View>
      </View>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  place: { flex: 1, alignItems: 'center', justifyContent: 'center', pointerEvents: 'box-none' },
  panel: { width: '90%', maxWidth: 480, maxHeight: '90%', borderRadius: corners.button, ...shadows.high },
  content: { alignItems: 'center', paddingTop: space.xxxl, paddingBottom: space.xxl },
  words: { ...balanced, maxWidth: 240 },
  explanation: { ...looks.name, marginTop: space.xs, marginBottom: space.xl },
  close: { position: 'absolute', top: space.xs, end: space.xs },
});
