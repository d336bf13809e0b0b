import type { EditorPreferences } from '../../../pages/editor/protocol';
import {
  GLOBAL_PREFERENCES,
  GlobalNoteEditorDefaultValues,
  GlobalPreferenceKeys,
  preferencesOf,
} from '../../data/preferences';

/** How the person wants to write on this device: what typed signs turn into, and what begins to edit a note. */
export function editorPreferences(): EditorPreferences {
  const prefs = preferencesOf(GLOBAL_PREFERENCES);
  const isOn = (name: keyof typeof GlobalNoteEditorDefaultValues) =>
    prefs.safeBooleanFor(GlobalPreferenceKeys[`NoteEditor${name}`], GlobalNoteEditorDefaultValues[name]);
  const stayInEditMode = isOn('StayInEditMode');
  return {
    typebehind: {
      code: isOn('TypebehindCodeBlock'),
      email: isOn('TypebehindEmail'),
      emoticon: isOn('TypebehindEmoji'),
      heading: isOn('TypebehindHeading'),
      horizontalrule: isOn('TypebehindDivider'),
      list: isOn('TypebehindLists'),
      phone: isOn('TypebehindPhone'),
      table: isOn('TypebehindTable'),
      todo: isOn('TypebehindCheckbox'),
      url: isOn('TypebehindURL'),
    },
    modes: { stayInEditMode, doubleClickToEnterEditMode: !stayInEditMode },
  };
}
