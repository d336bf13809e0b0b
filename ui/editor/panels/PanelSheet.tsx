/*
 * Frames a panel as a dialog at the bottom of its parent, with a fixed header above content that
 * scrolls. The sheet stays mounted while it is down and is only moved and hidden from screen
 * readers, so its children keep their state. The callers decide through the props which header
 * buttons appear. Taps in the content reach the rows even while the keyboard is open, as the
 * scroll view is told not to use them up for closing it.
 */
import { type ReactNode, useLayoutEffect, useRef } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  arrowKeys,
  BackIcon,
  barFontScale,
  barMargin,
  CloseIcon,
  corners,
  fonts,
  HalcyonText,
  HeaderImageButton,
  looks,
  shadows,
  space,
  TooltipAnchor,
  type TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../kit';
import { keepsFocus } from '../bars/keepsFocus';
import { goOnWithKeys } from '../bars/keysInBars';

const text = textsOf('NoteEditor');

interface Props {
  panelHeight: number;
  /** Down, it waits below the edge. */
  isPanelUp: boolean;
  /**
   * Only this takes the close button away; leaving out dismissPanel doesn't.
   */
  isDismissHidden?: boolean;
  title?: string;
  /** A tour may point at it. */
  tooltip?: TooltipLocation | undefined;
  /**
   * Its presence alone brings up the back button and changes where the title starts.
   */
  previousPanel?: () => void;
  dismissPanel?: () => void;
  children?: ReactNode;
}

/** The frame of a panel: its title, the way back and the way out. */
export function PanelSheet({
  panelHeight,
  isPanelUp,
  isDismissHidden = false,
  title,
  tooltip,
  previousPanel,
  dismissPanel,
  children,
}: Props) {
  const { formattingBar } = useTheme();
  const content = useRef<View>(null);
  // A layout effect runs once the ref is set, so the content's view is already there. It runs on
  // mounting only; whatever goOnWithKeys returns becomes the effect's clean-up.
  useLayoutEffect(() => goOnWithKeys(content.current), []);
  // Down, a sheet 300 high has a bottom of -300, which puts its upper edge exactly on the lower
  // edge of the parent.
  return (
    <View
      {...keepsFocus}
      {...arrowKeys}
      role="dialog"
      aria-label={title}
      aria-hidden={!isPanelUp}
      style={[
        styles.sheet,
        { height: panelHeight, bottom: isPanelUp ? 0 : -panelHeight },
        { backgroundColor: formattingBar.backgroundColor },
      ]}
    >
      {tooltip === undefined ? null : (
        <TooltipAnchor tooltipLocation={tooltip} position={TooltipPosition.TopCenter} style={styles.edge}>
          <View />
        </TooltipAnchor>
      )}
      <View style={styles.header}>
        {previousPanel ? (
          <HeaderImageButton
            image={BackIcon}
            accessibilityLabel={text('panelBackAccessibilityLabel')}
            onPress={previousPanel}
          />
        ) : null}
        <HalcyonText
          numberOfLines={1}
          role="heading"
          maxFontSizeMultiplier={barFontScale}
          style={[looks.name, fonts.main.semiBold, styles.title, !previousPanel && styles.alone]}
        >
          {title}
        </HalcyonText>
        {isDismissHidden ? null : (
          <HeaderImageButton
            image={CloseIcon}
            accessibilityLabel={text('panelCloseAccessibilityLabel')}
            onPress={dismissPanel}
          />
        )}
      </View>
      <ScrollView keyboardShouldPersistTaps="always" contentContainerStyle={styles.content}>
        <View ref={content}>{children}</View>
      </ScrollView>
    </View>
  );
}

/**
 * The header is padded by barMargin, so a title without a back button adds space.lg - barMargin
 * and starts at space.lg, in line with the content. The edge has no height: it only gives the
 * tooltip a place at the top.
 */
const styles = StyleSheet.create({
  sheet: {
    position: 'absolute',
    start: 0,
    end: 0,
    overflow: 'hidden',
    borderTopStartRadius: corners.panel,
    borderTopEndRadius: corners.panel,
    ...shadows.sheet,
  },
  edge: { position: 'absolute', top: 0, start: 0, end: 0, height: 0 },
  header: { height: 48, flexDirection: 'row', alignItems: 'center', paddingHorizontal: barMargin },
  title: { flex: 1 },
  alone: { paddingStart: space.lg - barMargin },
  content: { paddingHorizontal: space.lg, paddingBottom: space.sm },
});
