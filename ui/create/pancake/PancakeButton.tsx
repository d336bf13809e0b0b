/*
 * Puts the pancake together: a plus button and, while the menu is shown, one or two columns of
 * actions above it. The window and the selection decide the number of columns, which gives the
 * number of rows for the reveal hook. Measured sizes from the rows are collected here and passed
 * back to all columns. The menu is only drawn once the window has kept its size for a while.
 */
import { useContext, useEffect, useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { ButtonAction, NoteEventCreationButtonLabels, useCreateButtonSelectedActions } from '../../data';
import { animateNextLayout, arrowKeys, FocusHolder } from '../../kit';
import { useCreateButtonActions } from '../actions';
import { ButtonKeyboardHider } from '../ButtonKeyboardHider';
import { isOffered } from '../items';
import { useTrackedTimeouts } from '../useTrackedTimeouts';
import { BaseButton, baseSize } from './BaseButton';
import { Column } from './Column';
import { useReveal } from './useReveal';

const { Template, Attachment, Sketch, Audio, Scan, Camera, NewNote } = ButtonAction;
/**
 * The last action lies nearest to the button, so a quick second tap takes NewNote here.
 */
const usual = [Template, Attachment, Sketch, Audio, Scan, Camera, NewNote];

const lowWindow = 450;
const mostInOneColumn = 4;
const startWidth = 150;
const SETTLED_MS = 500;
const halfGap = 6;

/** Rows with the same number have the same height, and all rows have the same width. */
function useRowSizes(buttonMaxWidth: number, layout: string) {
  const fresh = { layout, columnWidth: startWidth, rowHeights: {} as Record<number, number> };
  const [known, setSizes] = useState(fresh);
  // Sizes from another layout are ignored in the same render, before any row has reported again.
  const sizes = known.layout === layout ? known : fresh;
  const onUpdateSize = (width: number, height: number, row: number) =>
    setSizes((old) => {
      // Works on the latest state, because several rows can report before the next render.
      const { columnWidth, rowHeights } = old.layout === layout ? old : fresh;
      // The width only grows within a layout, up to the maximum: with 310 allowed, 150 becomes 200
      // after a report of 200, and a later 180 changes nothing.
      const wider = Math.min(buttonMaxWidth, Math.max(columnWidth, width));
      const higher = Math.max(rowHeights[row] ?? 0, height);
      // Returning the old object ends the circle of layout, report and render.
      if (old.layout === layout && wider === columnWidth && higher === rowHeights[row]) return old;
      return { layout, columnWidth: wider, rowHeights: { ...rowHeights, [row]: higher } };
    });
  return { ...sizes, onUpdateSize };
}

/** A tap shows everything that can be created, row by row. A quick second tap chooses the row next to the finger. */
export function PancakeButton() {
  const { isNewNoteButtonMenuOpen: isOpen, closeCreationButtonMenu } = useContext(MainStackContext);
  const [chosen] = useCreateButtonSelectedActions();
  // The user's choice isn't filtered here, so its last action is checked again before it becomes
  // the quick one.
  const selection = chosen.length ? chosen : usual.filter(isOffered);
  const { width, height } = useWindowDimensions();
  const hasTwoColumns = height < lowWindow && selection.length > mostInOneColumn;
  const buttonMaxWidth = hasTwoColumns ? width / 2 - 46 : width - 80;
  // Seven actions in a window 400 high make two columns of four and three, so four rows. Even
  // places go to one side and odd ones to the other.
  const rows = hasTwoColumns ? Math.ceil(selection.length / 2) : selection.length;
  const { rowsVisible, shown, isClosing, hideRows } = useReveal(rows);
  // Any change of window or selection gives a new key and so starts the sizes afresh.
  const layout = [width, height, ...selection].join();
  const { columnWidth, rowHeights, onUpdateSize } = useRowSizes(buttonMaxWidth, layout);

  // Wait until the size of the window has settled.
  const { setTimeoutTracked } = useTrackedTimeouts();
  const [settled, setSettled] = useState({ width: 0, height: 0 });
  const isSettled = settled.width === width && settled.height === height;
  // Runs after every render. While the size is unsettled, each run replaces the timer, so the 500
  // ms count from the last render.
  useEffect(() => {
    if (isSettled) return;
    setTimeoutTracked(
      () => {
        animateNextLayout();
        // If the menu is open, the reveal hook then starts again from zero with the current number
        // of rows.
        hideRows();
        setSettled({ width, height });
      },
      SETTLED_MS,
      'settle',
    );
  });
  // The function itself is the cleanup, so the shared open state doesn't outlast this button.
  useEffect(() => closeCreationButtonMenu, [closeCreationButtonMenu]);

  const { getActionInefficient } = useCreateButtonActions(NoteEventCreationButtonLabels.PancakeQuickAccess);
  const nearest = selection.at(-1);
  const column = { columnWidth, buttonMaxWidth, rowHeights, rowsVisible, onUpdateSize, isClosing };
  return (
    <ButtonKeyboardHider bottomOffset={-5}>
      <View {...arrowKeys}>
        {isOpen && <FocusHolder />}
        {shown && isSettled && (
          <View role="menu" style={styles.stack}>
            {hasTwoColumns ? (
              [0, 1].map((side) => (
                <Column
                  key={side}
                  {...column}
                  selectedButtons={selection.filter((_, i) => i % 2 === side)}
                  style={[
                    styles.column,
                    side ? { start: baseSize / 2 + halfGap } : { end: baseSize / 2 + halfGap },
                  ]}
                />
              ))
            ) : (
              <Column
                {...column}
                selectedButtons={selection}
                style={[styles.column, { start: (baseSize - columnWidth) / 2 }]}
              />
            )}
          </View>
        )}
        <BaseButton
          visible={rowsVisible === 0 && !shown}
          firstItemAction={
            nearest !== undefined && isOffered(nearest) ? getActionInefficient(nearest) : undefined
          }
        />
      </View>
    </ButtonKeyboardHider>
  );
}

const styles = StyleSheet.create({
  stack: { ...StyleSheet.absoluteFill, pointerEvents: 'box-none' },
  column: { position: 'absolute', bottom: 0 },
});
