/*
 * Draws a centred column that fills in for a widget's content: picture, optional sentence, button.
 * It keeps no state; the caller hands in the texts and learns of a press through onPress.
 */
import { StyleSheet, View } from 'react-native';
import { balanced, CtaButtonSecondary, HalcyonText, type PictureSource, space, useTheme } from '../../kit';

interface Props {
  /**
   * Called as a plain function with a width, not mounted as an element, so any hook inside it
   * would run as one of WidgetEmptyState's own.
   */
  imageSrc: PictureSource;
  /**
   * Left out or empty, no text element is drawn, and its top margin goes with it.
   */
  descText?: string;
  ctaText: string;
  onPress(): void;
}
/** What a widget shows while it has nothing: a picture, one sentence and what can be done about it. */
export function WidgetEmptyState({ imageSrc, descText, ctaText, onPress }: Props) {
  const { list } = useTheme();
  return (
    <View style={styles.column}>
      {imageSrc({ width: 143 })}
      {descText ? (
        <HalcyonText look="body" style={[styles.text, { color: list.subtitleColor }]}>
          {descText}
        </HalcyonText>
      ) : null}
      <CtaButtonSecondary text={ctaText} onPress={onPress} style={styles.button} />
    </View>
  );
}

const styles = StyleSheet.create({
  column: {
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.xl,
    paddingVertical: space.lg,
  },
  text: { ...balanced, maxWidth: '85%', marginTop: space.sm },
  button: { minHeight: 44, marginTop: space.md, paddingHorizontal: space.lg },
});
