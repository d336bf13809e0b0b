/*
 * Checks where the navigation actions lead, on compact and on wide windows, without drawing the
 * app's screens. The tests build a navigator over the app's route names, let actions change its
 * state, and read the resulting stack, often as a short text. Notes, notebooks and tags come from
 * a data layer set up anew before each test; tests that delay or count answers put their own in
 * its place. Results that come later are polled, and a fixed wait is used where something must not
 * happen.
 */
import { beforeEach, expect, test } from 'vitest';
import { testHost } from '../base/testHost';
import { NoteListQuery } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { isAlertOpen, setHost } from '../kit';
import { show } from '../kit/testScreen';
import { Navigator } from './navigation/controller';
import { namesOf } from './navigation/routes';
import { rootStackNavigatorRoutes } from './rootRoutes';
import { makeAppNavigation } from './shell/AppNavigation';
import { getNavigationData, isNoteInEditMode, paramsOf } from './shell/appTree';

/** The note "work" lies in the notebook of that name. */
beforeEach(() => {
  setHost(testHost().host);
  // The ID chooses the case: "coming" fails to load, "loose" has no notebook, and the tag "gone"
  // doesn't exist. Any other note lies in a notebook with the same ID as the note, and a saved
  // search has its ID as its query text.
  testDataLayer({
    Note: ({ id }) => {
      if (id === 'coming') throw new Error('Missing Note coming');
      return { parent: id === 'loose' ? null : { id, stack: null }, tags: [] };
    },
    Notebook: () => ({ stack: null }),
    SavedSearch: ({ id }) => ({ query: id }),
    Tag: ({ id }) => (id === 'gone' ? null : { label: `Tag ${id}` }),
  });
});
const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms));

function start(isCompact: boolean, editor = {}) {
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  // The editor object is handed over as it is, so a test can put onWillUpdate on it after the
  // actions have been made.
  const actions = makeAppNavigation(navigator, isCompact, editor);
  /** "NoteList:work NoteEditor:7", and after "+" what covers the main screens. */
  const where = () => {
    // Absent parts are dropped, so the list of notebook "work" with note "work" beside it reads
    // NoteList:work:work. The first navigation route is skipped below because it holds the main
    // screens.
    const { mainStackRoutes, navigationRoutes } = getNavigationData(navigator.state);
    const main = mainStackRoutes.map((route) => {
      const { query, noteID } = paramsOf(route) as { query?: NoteListQuery; noteID?: string };
      return [route.name, query?.containerId, noteID].filter(Boolean).join(':');
    });
    return [main.join(' '), ...navigationRoutes.slice(1).map((route) => route.name)].join(' + ');
  };
  return { navigator, actions, where };
}

test('on a phone a note covers the screen, once, and closes what lies over the main screens', async () => {
  const { navigator, actions, where } = start(true);
  navigator.root.push('ActionSheet', { sections: [] });
  navigator.root.push('ShareStack');
  await actions.showNoteEditor('7');
  expect(where()).toBe('NoteList NoteEditor:7');
  await actions.showNoteEditor('7');
  expect(where()).toBe('NoteList NoteEditor:7');
  // Without an ID there is nothing to match with note 7, so another editor goes on top and prints
  // as a bare NoteEditor.
  await actions.showNoteEditor(undefined, {}, {});
  expect(where()).toBe('NoteList NoteEditor:7 NoteEditor');
});

test('a note that was beside its list opens when the window has become narrow', async () => {
  const { navigator, actions, where } = start(false);
  const tell = (isSplitMounted: boolean) => {
    const [list] = getNavigationData(navigator.state).mainStackRoutes;
    navigator.at(list!).setParams({ isSplitMounted });
  };
  tell(true);
  await actions.showNoteEditor('7');
  navigator.at(getNavigationData(navigator.state).currentRoute!.state!.routes[0]!).setParams({
    isNoteInEditState: true,
  });
  expect(isNoteInEditMode(navigator.state)).toBe(true);
  // The editing flag is still set on the pane's route, but a pane that isn't mounted doesn't count
  // as being edited.
  tell(false);
  expect(isNoteInEditMode(navigator.state)).toBe(false);
  // New actions over the same navigator play the narrowed window. The list has kept noteID 7 from
  // the pane, and the editor is pushed on top all the same.
  await makeAppNavigation(navigator, true, {}).showNoteEditor('7');
  expect(where()).toBe('NoteList:7 NoteEditor:7');
});

// A null list leaves the starting list of all notes. Note "work" has the parent "work", so from
// the list "home" it brings NoteList:work, while "loose" has no parent and "coming" can't be
// looked up, so both stay beside "home".
test.each([
  ['any note shows beside all notes', null, 'work', 'NoteList:work'],
  ['a note shows beside the list of its notebook', 'work', 'work', 'NoteList NoteList:work:work'],
  [
    'another notebook’s note brings its own list',
    'home',
    'work',
    'NoteList NoteList:home NoteList:work:work',
  ],
  ['a note without a notebook shows beside any list', 'home', 'loose', 'NoteList NoteList:home:loose'],
  ['a note that is still to come shows beside any list', 'home', 'coming', 'NoteList NoteList:home:coming'],
])('on a wide window %s', async (_, list, note, expected) => {
  const { actions, where } = start(false);
  if (list) actions.showNotebook(list);
  await actions.showNoteEditor(note);
  expect(where()).toBe(expected);
});

test('without a network, an offered notebook isn’t said to be out of reach for good', async () => {
  const device = testHost();
  setHost(device.host);
  device.setReachable(false);
  // Takes the place of the data layer from beforeEach to get hold of asked, which must still be
  // empty when the alert is open.
  const { asked } = testDataLayer({});
  start(true).actions.showNotebook('offered', true);
  await expect.poll(isAlertOpen).toBe(true);
  expect(asked).toEqual([]);
  device.setReachable(true);
  await expect.poll(isAlertOpen).toBe(false);
});

test('a notebook that others share opens once its notes are on the device, and until then the user sees that it comes', async () => {
  const { getByRole } = await show(null);
  // Does nothing until ForceDownsync is asked for, when it becomes the function that ends the
  // download. Waiting below for two requests, the acceptance and the download, makes sure that the
  // real one is called.
  let download = () => {};
  const { asked } = testDataLayer({
    notebookAcceptInvite: () => ({ success: true, result: 'joined' }),
    ForceDownsync: () => new Promise((done) => (download = () => done({ success: true }))),
  });
  const { actions, where } = start(true);
  actions.showNotebook('offered', true);
  await expect.poll(() => asked.length).toBe(2);
  expect(where()).toBe('NoteList');
  await expect.element(getByRole('progressbar')).toBeVisible();
  download();
  await expect.poll(where).toBe('NoteList NoteList:joined');
  await expect.element(getByRole('progressbar')).not.toBeInTheDocument();
});

test('while the service takes long over an offered notebook, all else opens, and nothing comes over it later', async () => {
  const answers: (() => void)[] = [];
  testDataLayer({
    notebookAcceptInvite: () => new Promise((done) => answers.push(() => done({ success: true }))),
  });
  const { getByRole } = await show(null);
  const { navigator, actions, where } = start(true);
  // Two taps must lead to one request. Answers are popped when they are given, so the count starts
  // from zero again and the same check holds for the second round.
  const join = async () => {
    for (let tap = 0; tap < 2; tap++) actions.showNotebook('offered', true);
    await expect.poll(() => answers.length).toBe(1);
  };
  await join();
  await expect.element(getByRole('progressbar')).toBeVisible();
  // Opening something else gives up the wait: the progress bar goes, and the answer that arrives
  // afterwards must leave the stack as it is.
  await navigator.open(() => actions.showNoteEditor(undefined, {}, {}));
  await expect.element(getByRole('progressbar')).not.toBeInTheDocument();
  answers.pop()!();
  await wait(50);
  expect(where()).toBe('NoteList NoteEditor');
  navigator.back();
  await join();
  answers.pop()!();
  await expect.poll(where).toBe('NoteList NoteList:offered');
});

test('a list is never opened on top of itself', () => {
  const { actions, where } = start(true);
  actions.showNoteList(NoteListQuery.allNotesQuery());
  for (let tap = 0; tap < 2; tap++) actions.showNoteList(NoteListQuery.notesInNotebookQuery('c'));
  expect(where()).toBe('NoteList NoteList:c');
});

test('a tag whose name has to be looked up first opens once', async () => {
  const { actions, where } = start(true);
  for (let tap = 0; tap < 2; tap++) actions.showTag('7');
  await expect.poll(where).toBe('NoteList SearchScreen');
  await wait(50);
  expect(where()).toBe('NoteList SearchScreen');
});

test('until a screen is there, another tap opens nothing else, and from then on each counts', async () => {
  const { navigator } = start(true);
  const opened: string[] = [];
  // While a is still opening, b is dropped; c comes after both promises have settled, so it runs.
  const open = (name: string) => navigator.open(async () => void opened.push(name));
  await Promise.all([open('a'), open('b')]);
  await open('c');
  expect(opened).toEqual(['a', 'c']);
});

test('the pane beside a list forgets what was told about the note before', async () => {
  const { navigator, actions } = start(false);
  await actions.showNoteEditor('loose', { shareKey: 'k', isSharedTemplate: true });
  const shown = () => paramsOf(getNavigationData(navigator.state).currentRoute);
  // isExpandDisabled wasn't among the options passed above. It is set along with them and has to
  // go with them too.
  expect(shown()).toMatchObject({ noteID: 'loose', shareKey: 'k', isExpandDisabled: true });
  await actions.showNoteEditor('work');
  const { shareKey, isSharedTemplate, isExpandDisabled } = shown();
  expect([shareKey, isSharedTemplate, isExpandDisabled]).toEqual([undefined, undefined, undefined]);
});

test('another note waits until the editor has finished with its own, and opens also when that fails', async () => {
  const editor: { onWillUpdate?: () => Promise<void> } = {};
  const { actions, where } = start(true, editor);
  await actions.showNoteEditor('a');
  let fail!: (error: Error) => void;
  const saving = new Promise<void>((_, reject) => {
    fail = reject;
  });
  editor.onWillUpdate = () => saving;
  const opening = actions.showNoteEditor('b');
  void actions.showNoteEditor('b');
  expect(where()).toBe('NoteList NoteEditor:a');
  fail(new Error('no space'));
  // If the failed save were passed on, this await would throw. Instead b opens, and the second
  // call for b adds no second editor.
  await opening;
  await wait(50);
  expect(where()).toBe('NoteList NoteEditor:a NoteEditor:b');
});

// A tagGuid term leaves the text and becomes a filter with the tag's label, here "Tag 7", and
// "budget" remains. When the tag isn't found the text stays whole; a query with any: stays text
// too, with its curly quotes made straight.
test.each([
  ['tagGuid:7 budget', { searchRequest: 'budget', passedFilters: ['Tag 7'] }],
  ['“two words”', { searchRequest: '“two words”', passedFilters: [] }],
  ['any: tag:a “b c”', { searchRequest: 'any: tag:a "b c"', passedFilters: [] }],
  ['tagGuid:gone budget', { searchRequest: 'tagGuid:gone budget', passedFilters: [] }],
])('the saved search %s opens once, with its filters where they can be shown', async (text, expected) => {
  const { navigator, actions, where } = start(true);
  for (let tap = 0; tap < 2; tap++) actions.showSavedSearchResults(text, 'Mine');
  await expect.poll(where).toBe('NoteList SearchScreen');
  await wait(200);
  actions.showSavedSearchResults(text, 'Mine');
  await wait(50);
  expect(where()).toBe('NoteList SearchScreen');
  const { passedFilters, ...rest } = paramsOf(getNavigationData(navigator.state).currentRoute);
  expect({
    ...rest,
    passedFilters: (passedFilters as { label: string }[]).map(({ label }) => label),
  }).toEqual({
    ...expected,
    performSearch: true,
    savedSearch: { id: text, label: 'Mine', query: undefined },
  });
  // As a touch of the field does.
  navigator.root.setParams({ performSearch: false });
  actions.showSavedSearchResults(text, 'Mine');
  await expect.poll(() => paramsOf(getNavigationData(navigator.state).currentRoute).performSearch).toBe(true);
});
