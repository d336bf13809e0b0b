import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type TextKey, textsOf } from '../../i18n';
import { HalcyonText, type PictureSource, space, useIconScale, useTheme } from '../../kit';
import { GoalPickers, UserPickers } from './choices';
import { HalcyonImage } from './HalcyonImage';
import { ContinueButton } from './PickerList';
import { useFirstNote } from './useFirstNote';

const text = textsOf('PersonalizationOnboarding');

/** Before it grows with the texts, which it does by itself. */
const SIGN = 64;

type Line = readonly [TextKey<'PersonalizationOnboarding'> | undefined, PictureSource];

interface Props {
  selectedUser: UserPickers;
  selectedGoal: GoalPickers;
  onContinue(noteID: string): void;
}
/** Sums up the choices. The first note is only made with the press, so that going back leaves no empty one. */
export function Recap({ selectedUser, selectedGoal, onContinue }: Props) {
  const { userIcons, goalIcons, textColor, subHeaderColor } = useTheme().personalizedOnboarding;
  const signSize = SIGN * useIconScale();
  /**
   * Never goes back to false: this screen stays for a while after the note is made, and another press would make a second
   * one.
   */
  const [isMaking, setIsMaking] = useState(false);
  const makeNote = useFirstNote(onContinue);
  const uses: Partial<Record<UserPickers, Line>> = {
    [UserPickers.WORK]: ['willBeUsingWork', userIcons.work],
    [UserPickers.SCHOOL]: ['willBeUsingSchool', userIcons.school],
    [UserPickers.PERSONAL]: ['willBeUsingHome', userIcons.home],
  };
  const goals: Partial<Record<GoalPickers, Line>> = {
    [GoalPickers.NOTE_TAKER]: ['wouldLikeToNoteTaker', goalIcons.noteTaker],
    [GoalPickers.ORGANIZER]: ['wouldLikeToOrganizer', goalIcons.organizer],
    [GoalPickers.CREATIVE]: ['wouldLikeToCreative', goalIcons.creative],
  };
  const lines: Line[] = [
    uses[selectedUser] ?? [undefined, userIcons.work],
    goals[selectedGoal] ?? [undefined, goalIcons.noteTaker],
  ];
  return (
    <View style={styles.body}>
      <View style={styles.lines}>
        {lines.map(([key, image], at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: there are always these two
          <View key={at} style={styles.line}>
            <View style={{ width: signSize, height: signSize }}>
              <HalcyonImage
                source={{ image, width: SIGN, height: SIGN }}
                fillParent={false}
                centerInParent={false}
              />
            </View>
            <HalcyonText look="name" style={{ flex: 1, color: textColor }}>
              {key && text(key)}
            </HalcyonText>
          </View>
        ))}
        <HalcyonText look="body" style={[styles.note, { color: subHeaderColor }]}>
          {text('tailoringYourExperience')}
        </HalcyonText>
      </View>
      <ContinueButton
        disabled={isMaking}
        onPress={() => {
          setIsMaking(true);
          void makeNote('');
        }}
        style={styles.foot}
      >
        {text('createFirstNoteButton')}
      </ContinueButton>
    </View>
  );
}

const styles = StyleSheet.create({
  body: { flex: 1, justifyContent: 'space-between' },
  lines: { paddingHorizontal: space.xxl, paddingTop: space.md, gap: space.xl },
  line: { flexDirection: 'row', alignItems: 'center', gap: space.lg },
  note: { textAlign: 'center', marginTop: space.lg },
  foot: { marginVertical: space.xl },
});
