/*
 * Places the creation button in a frame over the screen and picks the component that draws it from
 * the user's choice. The overlay is rendered even in edit mode, while the frame and its button are
 * left out then. The split view context sets the width of the frame, and rendering also starts the
 * one-time report about the experiment.
 */
import { useContext, useEffect } from 'react';
import { type LayoutChangeEvent, StyleSheet, View } from 'react-native';
import { recordEvent } from '../../core/telemetry';
import { MainStackContext } from '../app/shell/MainStackContext';
import { SplitViewBarContext } from '../app/split/SplitViewBar';
import { CadenzoContext, useTrackedExperimentDefaultButton } from '../data';
import { useSafeAreaInsets } from '../kit';
import { CreationButton, useCreationButton } from './buttonChoice';
import { CreationButtonOverlay } from './CreationButtonOverlay';
import { DefaultButton } from './default/DefaultButton';
import { SplitNoteButton } from './SplitNoteButton';
import { newNoteMenuRowWidth } from './SplitNoteMenu';
import { chosenStyles } from './styles';

interface Experiment {
  experiment_info?: { experiment_name?: string; arm_name?: string };
}
/** Tells once for each user which arm of the experiment about this button they are in, as soon as that is known. */
function useReportedExperiment(): void {
  const { cadenzoProps } = useContext(CadenzoContext);
  const [isReported, setIsReported] = useTrackedExperimentDefaultButton();
  const { experiment_info: info } = (cadenzoProps.create_button_default_v10_6 ?? {}) as Experiment;
  const name = info?.experiment_name;
  const arm = info?.arm_name;
  // Name and arm may be missing at first, so the effect runs again when they change. The flag is
  // set right after the event is recorded, which stops later runs at the first check.
  useEffect(() => {
    if (isReported || !name || !arm) return;
    recordEvent({ category: 'split-test', action: name, label: arm });
    setIsReported(true);
  }, [isReported, name, arm, setIsReported]);
}

/**
 * Draws the choices other than Default and SplitNote, which have branches of their own below.
 */
function ChosenStyle({ button }: { button: keyof typeof chosenStyles }) {
  const Button = chosenStyles[button];
  return <Button />;
}

/** The button from which new things start, in the form that the user has chosen. */
export function CreationButtonComponent({
  onMenuButtonLayout,
}: {
  /**
   * Only passed on to SplitNoteButton, so it isn't called for the other styles.
   */
  onMenuButtonLayout?: (event: LayoutChangeEvent) => void;
}) {
  const { isBottomBarSplit, isInEditMode, isVertCompact, masterViewWidth } = useContext(SplitViewBarContext);
  const { isNewNoteButtonMenuOpen } = useContext(MainStackContext);
  // With a split bar, a list width of 320 and an inset of 44 give a frame that is 276 wide and
  // starts at 44, so it still ends at 320.
  const { left } = useSafeAreaInsets();
  const button = useCreationButton();
  useReportedExperiment();
  return (
    <>
      <CreationButtonOverlay />
      {!isInEditMode && (
        <View
          style={[
            styles.frame,
            isBottomBarSplit ? { width: masterViewWidth - left, marginStart: left } : { width: '100%' },
            // In a low window, the menu has two columns, which may be wider than the list.
            button === CreationButton.SplitNote &&
              isNewNoteButtonMenuOpen &&
              isVertCompact && { minWidth: 2 * newNoteMenuRowWidth + 32 },
          ]}
        >
          {button === CreationButton.Default ? (
            <DefaultButton />
          ) : button === CreationButton.SplitNote ? (
            <SplitNoteButton onArrowLayout={onMenuButtonLayout} />
          ) : (
            <ChosenStyle button={button} />
          )}
        </View>
      )}
    </>
  );
}
/**
 * The frame spans the full height above the screen, so "box-none" is needed to let touches beside
 * the button reach what lies below.
 */
const styles = StyleSheet.create({
  frame: { position: 'absolute', top: 0, bottom: 0, start: 0, pointerEvents: 'box-none', zIndex: 10 },
});
