/*
 * Starts making the first note as soon as it is mounted, and plays a looped film over a waiting
 * text meanwhile. The effect passes on a title for the chosen template and records that template
 * as a promotion. There is no button and no time limit here: the way on is onContinue, which is
 * handed to useFirstNote.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { updatePromotionStatus } from '../../data';
import { Film, HalcyonText, space, useLatest, useTheme } from '../../kit';
import { type TemplatePickers, templatePromotionMap } from './choices';
import { films } from './films';
import { titleFor } from './firstNote';
import { useFirstNote } from './useFirstNote';
import { usePersonalizationStrings } from './usePersonalizationStrings';

interface Props {
  selectedTemplate: TemplatePickers;
  onContinue(noteID: string): void;
}
/** Shown while the first note is made. */
export function NoteCreationAnimation({ selectedTemplate, onContinue }: Props) {
  const { name, personalizedOnboarding } = useTheme();
  const text = usePersonalizationStrings();
  // Keeps the template of the first render. The effect depends on it, so following a changed prop
  // would make a second note.
  const [template] = useState(selectedTemplate);
  // Held in a ref, so a new function at a later render doesn't start the effect again.
  const makeNote = useLatest(useFirstNote(onContinue));
  useEffect(() => {
    void makeNote.current(titleFor(template));
    void updatePromotionStatus(templatePromotionMap.get(template)!);
  }, [makeNote, template]);
  return (
    <View style={styles.body}>
      <Film load={films.cookingMagic[name]} isPlaying isLooped style={{ width: 260, height: 210 }} />
      <HalcyonText
        look="name"
        aria-live="polite"
        style={[styles.text, { color: personalizedOnboarding.textColor }]}
      >
        {text('note_creation_waiting_text')}
      </HalcyonText>
    </View>
  );
}

/** The picture stands in the middle of the screen, though there is no heading above. */
const EMPTY_HEADING = 156;
const styles = StyleSheet.create({
  body: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xl,
    paddingHorizontal: space.lg,
    paddingBottom: EMPTY_HEADING,
  },
  text: { textAlign: 'center' },
});
