/*
 * Turns the shared open and closing flags into a row count that changes step by step. One effect
 * starts the timers for opening or closing, and a local flag keeps it from starting a second run
 * before the first has ended. A menu that is closed from elsewhere ends the timers and resets
 * everything at once.
 */
import { useContext, useEffect, useState } from 'react';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { useTrackedTimeouts } from '../useTrackedTimeouts';

const ROW_MS = 35;
const OPENING_MS = 70;
const CLOSED_MS = 200;
const CLOSING_ROW_MS = 20;

/** Shows the rows of the open menu one by one, from the button upwards, and hides them again from the top. */
export function useReveal(rows: number) {
  const {
    isNewNoteButtonMenuOpen: isOpen,
    closeCreationButtonMenu,
    isPancakeButtonClosureRequested: isClosing,
    setIsPancakeButtonClosureRequested: requestClosing,
  } = useContext(MainStackContext);
  const { setTimeoutTracked, clearTimeoutsTracked } = useTrackedTimeouts();
  /** Rows up to this number are shown; the lowest is the first. */
  const [rowsVisible, setRowsVisible] = useState(0);
  const [shown, setShown] = useState(false);
  const [animating, setAnimating] = useState(false);

  // There is no cleanup here: the effect's own state changes run it again, and a cleanup would
  // cancel the timers just started.
  useEffect(() => {
    if (isOpen && isClosing && !animating) {
      setAnimating(true);
      const top = Math.max(0, rows - 1);
      setRowsVisible(top);
      // With three rows the count is 2 at once, 1 after 70 ms and 0 after 105; the menu closes
      // after 260.
      for (let n = top - 1; n >= 0; n--)
        setTimeoutTracked(() => setRowsVisible(n), ROW_MS * (rows - n), `close${n}`);
      setTimeoutTracked(
        () => {
          setShown(false);
          closeCreationButtonMenu();
          requestClosing(false);
          setAnimating(false);
        },
        CLOSING_ROW_MS * rows + CLOSED_MS,
        'closeFinal',
      );
    } else if (isOpen && !isClosing && !animating && rowsVisible < rows) {
      setAnimating(true);
      setShown(true);
      // With three rows the count reaches 1 after 105 ms and 3 after 175. A close requested
      // meanwhile waits until then.
      for (let n = rowsVisible; n <= rows; n++)
        setTimeoutTracked(
          () => {
            setRowsVisible(n);
            if (n === rows) setAnimating(false);
          },
          ROW_MS * n + OPENING_MS,
          `open${n}`,
        );
    } else if (!isOpen && (rowsVisible > 0 || shown || isClosing || animating)) {
      clearTimeoutsTracked();
      setRowsVisible(0);
      setShown(false);
      requestClosing(false);
      setAnimating(false);
    }
  }, [
    isOpen,
    isClosing,
    animating,
    shown,
    rowsVisible,
    rows,
    setTimeoutTracked,
    clearTimeoutsTracked,
    closeCreationButtonMenu,
    requestClosing,
  ]);
  return { rowsVisible, shown, isClosing, hideRows: () => setRowsVisible(0) };
}
