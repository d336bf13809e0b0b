/*
 * Follows a new note from the button that begins it to the request that creates it, inside the
 * app's providers. Pressing the button changes the navigator's state, Main then swaps the button
 * for an editor, and the first letter typed there makes the note. The data layer records or
 * answers the requests, and the device behind the host supplies chosen files. Other tests cover
 * letters typed before the editor is ready, notes begun with an attachment, and several editors in
 * one stack.
 */
import type { ReactNode } from 'react';
import { Pressable, Text } from 'react-native';
import { beforeAll, expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import type { Route } from '../base/tree';
import { NoteListQuery } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { loadPageText } from '../editor/page/pageText';
import { NoteEditorRoute } from '../editor/screen/NoteEditorRoute';
import { NoteEditorManagerProvider } from '../editor/session/NoteEditorManagerProvider';
import { claimTyping, setHost, ThemeProvider, TraitCollectionProvider } from '../kit';
import { wait } from '../kit/testScreen';
import { idleOnboarding } from '../onboarding/firstRun/OnboardingProvider';
import { Navigator, RouteKeyContext, useNavigationState, useNavigator } from './navigation/controller';
import { NavigationRoot } from './navigation/library';
import { namesOf } from './navigation/routes';
import { rootStackNavigatorRoutes } from './rootRoutes';
import { AppNavigationProvider, SetOnWillUpdateContext } from './shell/AppNavigation';
import {
  useShowCameraForNewNote,
  useShowDocumentPickerForNewNote,
  useShowNewNoteEditor,
  useShowRecorderForNewNote,
} from './shell/accessors';
import { getNavigationData } from './shell/appTree';
import { OnboardingContext } from './shell/later';
import { AppNavigationNewNoteEditorProvider, CameraCaptureMode } from './shell/NewNoteNavigation';

// It is built when it is first asked for. On a busy machine a test has no time for that.
beforeAll(async () => void (await loadPageText()));

function NewNoteButton() {
  const showNewNoteEditor = useShowNewNoteEditor();
  return <Pressable testID="new" onPress={() => void showNewNoteEditor()} />;
}
/** The button for new notes and, once it was pressed, the editor. */
function Main() {
  // The last main route decides what is drawn, so a press that opens NoteEditor replaces the
  // button.
  const top = useNavigationState((tree) => getNavigationData(tree).mainStackRoutes.at(-1)!);
  return top.name === 'NoteEditor' ? <Editor route={top} /> : <NewNoteButton />;
}
/**
 * Context and navigation are both tied to this route and not to whichever is in front, so several
 * editors can be drawn at once, as the last test does.
 */
const Editor = ({ route }: { route: Route }) => (
  <RouteKeyContext.Provider value={route.key}>
    <NoteEditorRoute navigation={useNavigator().at(route)} />
  </RouteKeyContext.Provider>
);

/**
 * Frames that have had their letter. A later call skips them and so waits for the editor of the
 * next note instead of typing into the one before.
 */
const written = new WeakSet<Element>();
/** A note is made with its first letter, for which the caret stands ready in a new editor. */
async function writeFirstLetter(before = () => {}) {
  // While the caret is inside a frame, the outer document reports the iframe element as its active
  // element.
  const editor = () => {
    const focused = document.activeElement;
    return focused?.tagName === 'IFRAME' && !written.has(focused) ? focused : null;
  };
  await expect.poll(editor).not.toBeNull();
  before();
  written.add(editor()!);
  await userEvent.keyboard('x');
}

const draw = (navigator: Navigator, content: ReactNode) =>
  render(
    <ThemeProvider themeName="Light">
      <TraitCollectionProvider>
        <NoteEditorManagerProvider>
          <NavigationRoot navigator={navigator}>
            <AppNavigationProvider>
              <OnboardingContext.Provider value={idleOnboarding}>
                <AppNavigationNewNoteEditorProvider>{content}</AppNavigationNewNoteEditorProvider>
              </OnboardingContext.Provider>
            </AppNavigationProvider>
          </NavigationRoot>
        </NoteEditorManagerProvider>
      </TraitCollectionProvider>
    </ThemeProvider>,
  );

// Without the right to create notes in the list's own notebook or space, the default notebook
// "usual" is taken. The tag "urgent" is in the context "me", like the notebooks, and goes with the
// note; "budget" is in "work" and is left out.
test.each([
  ['all notes', { query: NoteListQuery.allNotesQuery() }, { container: 'usual' }],
  ['a notebook', { query: NoteListQuery.notesInNotebookQuery('own') }, { container: 'own' }],
  [
    'a notebook that one may only read',
    { query: NoteListQuery.notesInNotebookQuery('shared') },
    { container: 'usual' },
  ],
  ['a tag', { query: NoteListQuery.notesInTagQuery('urgent') }, { container: 'usual', tags: ['urgent'] }],
  ['a tag of the business', { query: NoteListQuery.notesInTagQuery('budget') }, { container: 'usual' }],
  [
    'a tag that was tapped',
    {
      searchRequest: '',
      passedFilters: [{ id: 'urgent', label: 'Urgent', icon: 'tag', query: 'tagGuid:urgent' }],
    },
    { container: 'usual', tags: ['urgent'] },
  ],
  ['a space', { id: 'own' }, { container: 'own' }],
  ['a space that one may only read', { id: 'shared' }, { container: 'usual' }],
])('a note that is begun in the list of %s goes where the user expects it', async (_, params, expected) => {
  setHost(testHost().host);
  const made: Record<string, unknown>[] = [];
  testDataLayer({
    me: () => ({ defaultNotebook: { id: 'usual' } }),
    Notebook: ({ id }) => ({ syncContexts: ['me'], CommandPolicy: { canCreateNote: id === 'own' } }),
    Tag: ({ id }) => ({ label: id, syncContexts: [id === 'budget' ? 'work' : 'me'] }),
    Workspace: ({ id }) => ({ CommandPolicy: { canCreateNote: id === 'own' } }),
    noteCreate: (note) => {
      made.push(note);
      return { result: 'n1' };
    },
  });
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  // The shape of the parameters names the list: an id means a space, a query a note list, and
  // neither a search, so { id: 'own' } opens Space.
  const list = 'id' in params ? 'Space' : 'query' in params ? 'NoteList' : 'SearchScreen';
  navigator.root.push(list, params);
  const { getByTestId } = await draw(navigator, <Main />);
  // A second tap in a hurry doesn't make a second note.
  const button = getByTestId('new').element();
  // There is no await between the two events, so nothing that the first one started asynchronously
  // can have gone on when the second arrives.
  for (let tap = 0; tap < 2; tap++) button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  await writeFirstLetter(() => expect(made).toHaveLength(0));
  await expect.poll(() => made.length).toBeGreaterThan(0);
  await wait(200);
  expect(made).toHaveLength(1);
  const { container, tags } = made[0]!;
  // Tags are added to the comparison when noteCreate was given some, so tags where the table has
  // none fail the test.
  expect({ container, ...(tags ? { tags } : {}) }).toEqual(expected);
});

test('what is typed for a new note is on the disk before its editor is there', async () => {
  setHost(testHost().host);
  const { additions } = testDataLayer({ me: () => ({ defaultNotebook: { id: 'usual' } }) });
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  navigator.root.push('NoteList', { query: NoteListQuery.notesInTagQuery('urgent') });
  // Just the button is drawn, so no editor comes to take the typing, and the letter stays in
  // additions until claimTyping below.
  const { getByTestId } = await draw(navigator, <NewNoteButton />);
  getByTestId('new')
    .element()
    .dispatchEvent(new MouseEvent('click', { bubbles: true }));
  document.body.dispatchEvent(new KeyboardEvent('keydown', { key: 'M', bubbles: true }));
  await expect
    .poll(() => [...additions.values()])
    .toMatchObject([{ note: { tags: ['urgent'] }, markup: '<div>M</div>' }]);
  // As the editor does.
  claimTyping()();
  await expect.poll(() => additions.size).toBe(0);
});

test('what is written before the new note can take a key comes into it, in order', async () => {
  setHost(testHost().host);
  const kept: unknown[] = [];
  const content = { content: '<qd-note></qd-note>', hash: 'h' };
  const may = { canEditContent: true, canEditLabel: true };
  testDataLayer({
    noteCreate: () => ({ result: 'early' }),
    Note: () => ({
      Attributes: { Reminder: null, Source: { source: null } },
      id: 'early',
      label: '',
      isUntitled: true,
      tags: [],
      attachments: [],
      content,
      CommandPolicy: may,
    }),
    noteKeepDraft: ({ changes }) => ({ isKept: kept.push(changes) > 0 }),
  });
  const { getByTestId } = await draw(new Navigator(namesOf(rootStackNavigatorRoutes)), <Main />);
  const press = (...keys: string[]) => {
    for (const key of keys)
      document.activeElement!.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  };
  const button = getByTestId('new').element() as HTMLElement;
  // Dispatched clicks don't move the focus, so the button gets it here; the Enter that follows has
  // to reach it like a second press.
  button.focus();
  button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // It isn't there at once, so its button is pressed again.
  press('Enter', 'M');
  await expect.poll(() => document.querySelector('iframe')).toBeTruthy();
  // The frame exists but may not have the focus yet. After the M from before, i and k give Mik,
  // Backspace takes the k away, and l and k make it Milk.
  press('i', 'k', 'Backspace', 'l', 'k');
  await expect.poll(() => document.activeElement?.tagName).toBe('IFRAME');
  // Now the key goes into the frame itself. It must come after the earlier letters, giving Milk!,
  // and the early Enter must not have left a line break.
  await userEvent.keyboard('!');
  await expect.poll(() => JSON.stringify(kept)).toContain('Milk!');
  expect(JSON.stringify(kept)).not.toContain('<br');
});

/**
 * The hooks run in the same order on each render. The camera's function takes the mode first, so
 * bind fills it in and the three can be called alike, without arguments.
 */
const Buttons = () => {
  const buttons = {
    record: useShowRecorderForNewNote(),
    choose: useShowDocumentPickerForNewNote(),
    camera: useShowCameraForNewNote().bind(null, CameraCaptureMode.Photo),
  };
  return Object.entries(buttons).map(([name, open]) => (
    <Pressable key={name} testID={name} onPress={() => void open()}>
      <Text>{name}</Text>
    </Pressable>
  ));
};
test('a new note begins with a recording, with chosen files, or with what the camera took', async () => {
  const device = testHost();
  setHost(device.host);
  testDataLayer({ me: () => ({ defaultNotebook: { id: 'usual' } }) });
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  const { getByTestId } = await draw(navigator, <Buttons />);
  const begun = () => {
    const route = getNavigationData(navigator.state).currentRoute!;
    return [route.name, (route.params?.newNoteParams as { initialAttachment?: unknown })?.initialAttachment];
  };

  await getByTestId('record').click();
  await expect.poll(begun).toEqual(['NoteEditor', { attachmentType: 'NewAudioRecording' }]);
  expect(getNavigationData(navigator.state).currentRoute?.params?.newNoteParams).toMatchObject({
    container: { id: 'usual', type: 'Notebook' },
  });

  navigator.back();
  await wait(600);
  // At first the user changes their mind.
  await getByTestId('choose').click();
  // No documents have been set on the device yet, so choosing ends without a file and the list
  // must stay in front.
  await wait(50);
  expect(begun()[0]).toBe('NoteList');
  const file = { name: 'a.pdf', type: 'application/pdf', size: 3, uri: 'blob:a', fileCopyUri: 'blob:a' };
  device.state.documents = [file];
  await getByTestId('choose').click();
  await expect
    .poll(begun)
    .toMatchObject(['NoteEditor', { attachmentType: 'Attachment', attachment: [file] }]);

  navigator.back();
  await wait(600);
  await getByTestId('camera').click();
  await expect.poll(() => navigator.state.routes.at(-1)?.name).toBe('Camera');
  // The camera is a route at the root, and its parameters carry the callback through which the
  // pictures come back.
  const { cameraMode, callback } = navigator.state.routes.at(-1)!.params as {
    cameraMode: string;
    callback(error: unknown, pages: unknown): void;
  };
  expect(cameraMode).toBe('cameraCaptureModePhoto');
  // Without pages no note is begun and the list stays. The same callback then delivers an image,
  // which opens the editor.
  callback(null, null);
  expect(begun()[0]).toBe('NoteList');
  callback(null, { toAttachments: () => [{ path: 'p' }] });
  await expect.poll(begun).toEqual(['NoteEditor', { attachmentType: 'Image', attachment: [{ path: 'p' }] }]);
});

test('the pane beside a list makes one note for each that is begun, and none for one that is opened', async () => {
  setHost(testHost().host);
  let made = 0;
  testDataLayer({ noteCreate: () => ({ result: `made ${++made}` }) });
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  // Both keys are given, one of them undefined, so that neither the ID nor the parameters of the
  // note before can stand beside the new ones.
  const show = (noteID?: string) =>
    navigator.root.navigate('NoteEditor', { noteID, newNoteParams: noteID ? undefined : {} });
  const shown = () => getNavigationData(navigator.state).currentRoute?.params?.noteID;
  show();
  await draw(navigator, <Main />);
  await writeFirstLetter();
  await expect.poll(shown).toBe('made 1');
  show();
  // The first frame is already in written, so this succeeds when the second note gets a frame of
  // its own.
  await writeFirstLetter();
  await expect.poll(shown).toBe('made 2');
  for (const noteID of ['old', 'made 2']) {
    show(noteID);
    await wait(100);
  }
  expect([shown(), made]).toEqual(['made 2', 2]);
});

/**
 * slice(1) leaves out the list that the stack starts with; the other routes are drawn at the same
 * time, keyed by route.
 */
const Editors = () =>
  useNavigationState((tree) => getNavigationData(tree).mainStackRoutes)
    .slice(1)
    .map((route) => <Editor key={route.key} route={route} />);
test('a note has one editor, the one in front, and that is asked before another note takes its place', async () => {
  setHost(testHost().host);
  testDataLayer({});
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  // Above the starting list lie a, b and a again. Two frames appear, as the lower a gives way to
  // the upper one. Going back once leaves a and b, again with two frames; going back twice leaves
  // a alone, with one. Each change of the editor in front adds one call of asked.
  for (const noteID of ['a', 'b', 'a']) navigator.root.push('NoteEditor', { noteID });
  const asked = vi.fn<(finish: () => void) => void>();
  const { container } = await draw(
    navigator,
    <SetOnWillUpdateContext.Provider value={asked}>
      <Editors />
    </SetOnWillUpdateContext.Provider>,
  );
  const pages = () => container.querySelectorAll('iframe').length;
  await expect.poll(pages).toBe(2);
  expect(asked).toHaveBeenCalledTimes(1);
  navigator.back();
  await expect.poll(() => asked.mock.calls.length).toBe(2);
  await expect.poll(pages).toBe(2);
  navigator.back();
  await expect.poll(() => asked.mock.calls.length).toBe(3);
  await expect.poll(pages).toBe(1);
});
