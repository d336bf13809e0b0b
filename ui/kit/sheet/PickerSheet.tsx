/*
 * Shows a bottom sheet with a heading, a "Done" button and scrolling content, and hands the
 * outcome to the `onChoose` function found in the screen's route parameters. A choice comes from
 * "Done" or from the content through `finish`; both close the sheet and answer in the close
 * callback. `onClosed` pops the screen, and unmounting without a choice answers null.
 */
import { type ReactNode, useEffect, useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useAnyNavigation } from '../../base/navigation';
import { useLatest } from '../../base/timing';
import { textsOf } from '../../i18n';
import { barFontScale } from '../environment';
import { barMargin, DoneButton, HeaderImageButton } from '../header';
import { BackIcon } from '../icons';
import { HalcyonText } from '../text';
import { looks, space } from '../theme';
import { BottomSheet, type BottomSheetHandle } from './BottomSheet';

const text = textsOf('HalcyonUIComponents');

interface Props<Value> {
  title: string;
  /** The answer when "Done" is pressed. */
  value: Value;
  isDoneDisabled?: boolean;
  onBack?: (() => void) | undefined;
  /** Call `finish` to answer without "Done". */
  children(finish: (value: Value) => void): ReactNode;
}
/** A sheet whose screen was opened with `onChoose`. That is called once, with the choice or with null. */
export function PickerSheet<Value>({ title, value, isDoneDisabled, onBack, children }: Props<Value>) {
  const navigation = useAnyNavigation();
  const sheet = useRef<BottomSheetHandle>(null);
  // The function kept in `answer` is the one from the first render, so it reads `onChoose` through
  // this ref instead of holding on to that render's parameter.
  const onChoose = useLatest(
    navigation.state.params?.onChoose as ((choice: Value | null) => void) | undefined,
  );
  // Replaces itself before calling out, so a later or nested answer does nothing: after a choice
  // of 5, the null from unmounting is dropped.
  const answer = useRef((choice: Value | null) => {
    answer.current = () => {};
    onChoose.current?.(choice);
  });
  // Covers leaving without a choice: the cleanup runs on unmount, whatever took the screen away.
  useEffect(() => () => answer.current(null), []);
  const finish = (choice: Value) => sheet.current?.close(() => answer.current(choice));
  return (
    <BottomSheet ref={sheet} onClosed={() => navigation.pop()}>
      <View style={styles.head}>
        {onBack ? (
          <HeaderImageButton image={BackIcon} accessibilityLabel={text('backButton')} onPress={onBack} />
        ) : null}
        <HalcyonText
          role="heading"
          // As in the bars of screens: a long word finds its place beside "Done".
          maxFontSizeMultiplier={barFontScale}
          style={[looks.heading, styles.title, !onBack && styles.alone]}
        >
          {title}
        </HalcyonText>
        <DoneButton disabled={isDoneDisabled} onPress={() => finish(value)} />
      </View>
      <ScrollView style={styles.content} bounces={false}>
        {children(finish)}
      </ScrollView>
    </BottomSheet>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', minHeight: 44, paddingEnd: barMargin },
  title: { flex: 1 },
  alone: { paddingStart: space.lg },
  content: { flexShrink: 1 },
});
