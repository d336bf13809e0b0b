/*
 * Reads the menu flag from MainStackContext and renders nothing while it is set, so the button and
 * its keyboard wrapper are unmounted, and mounted afresh once the menu closes.
 */
import { useContext } from 'react';
import { MainStackContext } from '../../app/shell/MainStackContext';
import { NoteEventCreationButtonLabels } from '../../data';
import { ButtonKeyboardHider } from '../ButtonKeyboardHider';
import { MenuButton } from '../MenuButton';

/** Opens the sheet, and is away while that is there. */
export function BottomUpEntry() {
  const { isNewNoteButtonMenuOpen } = useContext(MainStackContext);
  if (isNewNoteButtonMenuOpen) return null;
  return (
    <ButtonKeyboardHider>
      <MenuButton
        label={NoteEventCreationButtonLabels.BottomsUp}
        hasOpacity={false}
        style={{ transform: [{ translateY: 6 }] }}
      />
    </ButtonKeyboardHider>
  );
}
