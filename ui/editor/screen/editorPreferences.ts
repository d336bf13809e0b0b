/*
 * Reads the global preferences and arranges them in the shape that the editor page expects. They
 * are read anew on each call, so a changed setting shows up in the next result, not in one handed
 * out before.
 */
import type { EditorPreferences } from '../../../pages/editor/protocol';
import { GLOBAL_PREFERENCES, GlobalPreferenceKeys as Keys, preferencesOf } from '../../data/preferences';

/** How the person wants to write on this device: what typed signs turn into, and what begins to edit a note. */
export function editorPreferences(): EditorPreferences {
  const prefs = preferencesOf(GLOBAL_PREFERENCES);
  const isOn = (key: Keys) => prefs.safeBooleanFor(key);
  const stayInEditMode = isOn(Keys.NoteEditorStayInEditMode);
  // The two modes exclude each other: if `stayInEditMode` is true, `doubleClickToEnterEditMode` is
  // false, and the other way round.
  return {
    typebehind: {
      code: isOn(Keys.NoteEditorTypebehindCodeBlock),
      email: isOn(Keys.NoteEditorTypebehindEmail),
      emoticon: isOn(Keys.NoteEditorTypebehindEmoji),
      heading: isOn(Keys.NoteEditorTypebehindHeading),
      horizontalrule: isOn(Keys.NoteEditorTypebehindDivider),
      list: isOn(Keys.NoteEditorTypebehindLists),
      phone: isOn(Keys.NoteEditorTypebehindPhone),
      table: isOn(Keys.NoteEditorTypebehindTable),
      todo: isOn(Keys.NoteEditorTypebehindCheckbox),
      url: isOn(Keys.NoteEditorTypebehindURL),
    },
    modes: { stayInEditMode, doubleClickToEnterEditMode: !stayInEditMode },
  };
}
