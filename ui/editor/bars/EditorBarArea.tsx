/*
 * Draws the bars under a note that is being edited, and the last of the open panels over them. The
 * state comes from the editor's bars object; the component first cuts it down to what fits the
 * window. What it draws is reported in two directions: setKeyboardBars tells the interface how
 * high the bars are, and setKeyboardOffset tells the page how much of it a panel covers. Closing,
 * going back and titles all return to the bars object, so no panel state is kept here.
 */
import { type KeyboardEvent, useContext, useEffect, useMemo } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  barFontScale,
  GrowingIcons,
  setKeyboardBars,
  sideKeys,
  ThemeContext,
  useCloseHandler,
  useKeyboardVisible,
  useSafeAreaInsets,
  useTraitCollection,
} from '../../kit';
import { panelHeights, panelTooltips } from '../panels/EditorPanel';
import { PanelSheet } from '../panels/PanelSheet';
import { Panel } from '../panels/panelTable';
import type { Editor } from '../screen/Editor';
import { singleObjectBarHeight } from './heights';
import { insertableKinds } from './insert/insertActions';
import { KeyboardBarsCoordinator } from './KeyboardBarsCoordinator';
import { barArea } from './keepsFocus';
import { useKeysInBars } from './keysInBars';

const text = textsOf('NoteEditor');
const settleDelayMs = 100;
/** At least the top bar and two lines of the text that is being changed stay visible. */
const leastInSight = 108;
const shortcut = { 'aria-keyshortcuts': 'Alt+F10' };

/** The bars while the note is being edited, or the panel in place of the keyboard. */
export function EditorBarArea({ editor }: { editor: Editor }) {
  const { bars } = editor;
  const { accessoryBars: allBars, panels, isFormattingPanelVisible } = bars.use();
  const isBodyFocused = editor.use((state) => state.isBodyFocused);
  const hasTemplates = editor.use((state) => state.isNoteEmpty);
  const { selectedThemeName, theme } = useContext(ThemeContext);
  const isKeyboardUp = useKeyboardVisible();
  const { bottom } = useSafeAreaInsets();
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  // Written on each render, because showPanelOrPopover reads it later to choose between a popover
  // and a panel in place of the keyboard. It is a plain field, so writing it here causes no new
  // render.
  bars.shouldShowPopupModals = !isHorizontalSizeCompact && !isVerticalSizeCompact;

  // The limit for bars and panel alike. A window 500 high leaves 392.
  const room = useWindowDimensions().height - leastInSight;
  const accessoryBars = useMemo(() => {
    const { barInfo, height } = allBars;
    // A single bar has no tabs to give up, so it is kept even when it is too high.
    if (height <= room || barInfo.length < 2) return allBars;
    // There is no room for tabs, so show only the bar of the last one.
    const shown = barInfo.find(({ barName }) => barName === bars.currentObjectBarTabName) ?? barInfo[0]!;
    return { ...allBars, barInfo: [shown], height: singleObjectBarHeight };
  }, [allBars, room, bars]);

  // With height 0, the border, the template strip and the reported height all go away together
  // while a panel replaces the keyboard.
  const height = isFormattingPanelVisible ? 0 : accessoryBars.height;
  const isMicrotemplatesBarShowing = height > 0 && hasTemplates;
  // The template strip lies above the bar, outside its own height, so it is added here. The
  // cleanup reports zero, otherwise the space would stay reserved after the bars are gone.
  useEffect(() => {
    const barsHeight = height + (isMicrotemplatesBarShowing ? singleObjectBarHeight : 0);
    setKeyboardBars({ height: barsHeight, isMicrotemplatesBarShowing });
    return () => setKeyboardBars({ height: 0, isMicrotemplatesBarShowing: false });
  }, [height, isMicrotemplatesBarShowing]);

  const panel = panels.at(-1);
  // The bottom inset is part of the covered height. In a window 400 high, a panel of 300 with an
  // inset of 34 would need 334 but gets 292.
  const covered = panel ? Math.min(panelHeights[panel] + bottom, room) : 0;
  useEffect(() => {
    // The page only gets its final height when the keyboard has closed.
    const timer = setTimeout(
      () => editor.page?.send('setKeyboardOffset', isKeyboardUp ? 0 : covered),
      settleDelayMs,
    );
    // A change within the delay cancels the waiting message, so the page is sent just the latest
    // value.
    return () => clearTimeout(timer);
  }, [editor, covered, isKeyboardUp]);
  const close = () => bars.dismissAllPanels({ revealKeyboardAfterPanelDismissal: true });
  useCloseHandler(panel !== undefined, close);
  const { ref, goBack } = useKeysInBars(editor);
  const keys = {
    onKeyDown(event: KeyboardEvent) {
      // An element inside that has used Escape itself marks the event as handled, and then the
      // focus stays where it is.
      if (event.key === 'Escape' && !event.defaultPrevented) goBack();
    },
    // If something is switched on here, it applies to the next letter.
    onKeyUp({ key, target }: KeyboardEvent) {
      // The attribute counts whether it is true or false. Buttons that open a panel, and Indent
      // and Outdent, don't have it, so they keep the focus and can be pressed again.
      if (key === 'Enter' && !panel && (target as Element).matches('[aria-pressed]')) goBack();
    },
  };
  // With one panel open there is nothing to go back to, and the sheet gets no handler.
  const previous = panels.length > 1 ? () => bars.previousPanel() : undefined;
  return (
    <View
      {...barArea}
      {...keys}
      ref={ref}
      style={height > 0 && { borderTopWidth: 1, borderTopColor: theme.formattingBar.borderColor }}
    >
      {isFormattingPanelVisible ? null : (
        <View {...sideKeys} role="toolbar" aria-label={text('formattingPanelFormatting')} {...shortcut}>
          <GrowingIcons most={barFontScale}>
            <KeyboardBarsCoordinator
              accessoryBars={accessoryBars}
              // Without an on-screen keyboard, only the caret shows that the user is editing.
              isKeyboardOpen={isKeyboardUp || isBodyFocused}
              formattingBarOwner={bars.owners.formattingBar}
              initialTabName={bars.currentObjectBarTabName}
              themeName={selectedThemeName}
              isDark={theme.name === 'Dark'}
            />
          </GrowingIcons>
          {height > 0 && !isKeyboardUp ? (
            <View style={{ height: bottom, backgroundColor: theme.formattingBar.backgroundColor }} />
          ) : null}
        </View>
      )}
      {panel ? (
        <View style={styles.panel}>
          <PanelSheet
            key={panel}
            panelHeight={covered}
            isPanelUp
            title={bars.titleOf(panel)}
            tooltip={panelTooltips[panel]}
            previousPanel={previous}
            dismissPanel={close}
          >
            <Panel
              name={panel}
              props={{ ...bars.propsOf(panel), ...(panel === 'Insert' && { kinds: insertableKinds() }) }}
            />
          </PanelSheet>
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { position: 'absolute', start: 0, end: 0, bottom: 0, height: 0, zIndex: 5 },
});
