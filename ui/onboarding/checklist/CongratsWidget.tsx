/*
 * Shows the closing words over a faint film and offers a button to remove the checklist. It holds
 * no state: it records its view when it mounts, and a press records the dismissal before passing
 * it on. What removal means is up to the caller: the section above all notes marks a promotion,
 * while Home deletes its widget.
 */
import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import { CloseButton, FadeInOut, Film, fonts, HalcyonText, looks, space, useTheme } from '../../kit';
import { films } from './films';

const text = textsOf('PersonalizationOnboarding');
const record = (action: string) =>
  recordClientEvent({ category: 'help', action, label: 'obe>home>final-congrats-card' });

/** Takes the place of the cards when all are done. */
export function CongratsWidget({ onDismiss }: { onDismiss(): void }) {
  const { name, personalizedOnboarding } = useTheme();
  const ink = { color: personalizedOnboarding.textColor };
  // The empty list makes this one record per mount, however often the widget renders.
  useEffect(() => record('view'), []);
  // The film is mere decoration: it is hidden from screen readers and comes first, so the words
  // lie over it. Its ratio of 390 / 200 is that of the drift film.
  return (
    <View style={styles.panel}>
      <View aria-hidden style={[StyleSheet.absoluteFill, { opacity: 0.5 }]}>
        <FadeInOut visible={false} duration={3000} style={StyleSheet.absoluteFill}>
          <Film load={films.drift[name]} isPlaying style={{ width: '100%', aspectRatio: 390 / 200 }} />
        </FadeInOut>
      </View>
      <HalcyonText role="heading" style={[styles.words, fonts.main.bold, ink]}>
        {text('homeCongratsTitle')}
      </HalcyonText>
      <HalcyonText style={[styles.words, fonts.main.regular, ink]}>
        {text('homeCongratsSubtitle')}
      </HalcyonText>
      <CloseButton
        accessibilityLabel={text('removeChecklist')}
        onPress={() => {
          // Recorded first, since onDismiss may take this widget off the screen.
          record('dismiss');
          onDismiss();
        }}
        style={styles.close}
      />
    </View>
  );
}

const styles = StyleSheet.create({
  panel: {
    minHeight: 200,
    justifyContent: 'center',
    alignItems: 'center',
    paddingHorizontal: space.xl,
    // Large words don’t reach the close button.
    paddingVertical: space.xxxl,
    overflow: 'hidden',
  },
  words: { ...looks.heading, textAlign: 'center' },
  close: { position: 'absolute', top: space.md, end: space.md },
});
