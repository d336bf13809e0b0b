/*
 * Checks what of the navigation survives a restart, by walking a `Navigator` and storing its state
 * in new preferences. `keep` writes the record, and `shown` loads it and returns the innermost
 * focused route. Loading a matching record also removes it, so the order of reads within a test
 * matters, and the stored text has to be looked at before `shown` is called.
 */
import { expect, test, vi } from 'vitest';
import { focusedPath } from '../base/tree';
import { GlobalPreferenceKeys, NoteListQuery, UserPreferences } from '../data';
import type { TraitCollection } from '../kit';
import { Navigator } from './navigation/controller';
import { namesOf } from './navigation/routes';
import { rootStackNavigatorRoutes } from './rootRoutes';
import { loadNavigationState, persistNavigationState } from './stateRestoration';

const names = namesOf(rootStackNavigatorRoutes);
const phone: TraitCollection = {
  isHorizontalSizeCompact: true,
  isVerticalSizeCompact: false,
  isExternalKeyboard: false,
};
function keep(walk: (navigator: Navigator) => void) {
  const navigator = new Navigator(names);
  walk(navigator);
  const prefs = new UserPreferences();
  persistNavigationState(navigator.state, phone, prefs);
  return prefs;
}
/**
 * Null if nothing was restored. A load that succeeds uses up the record in `prefs`.
 */
const shown = (prefs: UserPreferences, traits = phone) => {
  const state = loadNavigationState(traits, prefs, names);
  return state && focusedPath(state).at(-1);
};

test('the user comes back to the list and the note of before, once', () => {
  const prefs = keep(({ root }) => {
    root.push('NoteList', { query: NoteListQuery.notesInNotebookQuery('work') });
    // The sheet is the second root route and isn't Settings, so only the first root route is
    // written, and `onPress` never reaches the JSON.
    root.push('ActionSheet', { sections: [{ key: 'main', data: [{ key: 1, title: 'Go', onPress() {} }] }] });
  });
  const query = shown(prefs)?.params?.query as NoteListQuery;
  expect(query.container).toEqual({ type: 'Notebook', id: 'work' });
  expect(shown(prefs)).toBeNull();
});

test('the settings are open again, but nothing that lay over them', () => {
  const prefs = keep(({ root }) => {
    root.push('Settings');
    root.push('NotesSettings');
    // With Settings as the second root route, two are kept. This third one is cut off before
    // anything is written.
    root.push('WebBrowserScreen', { url: 'https://www.quilldex.example/setAuthToken?auth=S' });
  });
  expect(prefs.valueFor(GlobalPreferenceKeys.StateRestoration)).not.toContain('auth=');
  expect(shown(prefs)?.name).toBe('NotesSettings');
});

test('a step writes the settings once, however often the drawn tree changes for it', () => {
  const navigator = new Navigator(names);
  const prefs = new UserPreferences();
  const written = vi.fn();
  prefs.subscribe(GlobalPreferenceKeys.StateRestoration, written);
  navigator.subscribe(() => persistNavigationState(navigator.state, phone, prefs));
  navigator.root.push('NoteEditor', { noteID: '7' });
  // A new object with the same routes gives the same text, so the comparison before the write
  // skips it.
  navigator.take({ ...navigator.state });
  expect(written).toHaveBeenCalledOnce();
  navigator.back();
  expect(written).toHaveBeenCalledTimes(2);
});

test('a note that is there already is opened, not begun or printed again', () => {
  const newNoteParams = { container: { id: 'work', type: 'Notebook' as const } };
  const begun = { newNoteParams, isNoteInEditState: true, thenDo: 'print' as const };
  const made = keep(({ root }) => root.push('NoteEditor', { ...begun, noteID: '7' }));
  expect(shown(made)?.params).toEqual({ noteID: '7' });
  // Without a `noteID`, the editor is dropped on loading, and the focus falls to the route that
  // remains.
  expect(shown(keep(({ root }) => root.push('NoteEditor', begun)))?.name).toBe('NoteEditorDetail');
});

test('a state of other circumstances stays where it is', () => {
  const prefs = keep(({ root }) => root.push('NoteEditor', { noteID: '7' }));
  // A mismatch returns before the record is cleared, so the matching traits below still find it.
  expect(shown(prefs, { ...phone, isVerticalSizeCompact: true })).toBeNull();
  expect(shown(prefs)?.params).toEqual({ noteID: '7' });
  // These fail in turn at parsing, at the version, and at `null`, which parses well but holds no
  // fields to compare.
  for (const text of ['{', '{"persistVersion":2}', 'null']) {
    prefs.setValue(text, GlobalPreferenceKeys.StateRestoration);
    expect(shown(prefs)).toBeNull();
  }
});
