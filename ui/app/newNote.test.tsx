import { Pressable } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { NoteListQuery } from '../data';
import { testDataLayer } from '../data/testDataLayer';
import { NoteEditorManagerProvider } from '../editor/NoteEditorManagerProvider';
import { setHost, ThemeProvider, TraitCollectionProvider } from '../kit';
import { testHost } from '../kit/testHost';
import { wait } from '../kit/testScreen';
import { AppNavigationProvider } from './AppNavigation';
import { useShowNewNoteEditor } from './accessors';
import { getNavigationData } from './appTree';
import { AppNavigationNewNoteEditorProvider } from './NewNoteNavigation';
import { Navigator, useNavigationState, useNavigator } from './navigation/controller';
import { NavigationRoot } from './navigation/library';
import { namesOf } from './navigation/routes';
import { rootStackNavigatorRoutes } from './rootRoutes';
import { NoteEditorRoute } from './screens';

/** The button for new notes and, once it was pressed, the editor. */
function Main() {
  const navigator = useNavigator();
  const showNewNoteEditor = useShowNewNoteEditor();
  const top = useNavigationState((tree) => getNavigationData(tree).mainStackRoutes.at(-1)!);
  if (top.name === 'NoteEditor') return <NoteEditorRoute navigation={navigator.at(top)} />;
  return <Pressable testID="new" onPress={() => void showNewNoteEditor()} />;
}

test.each([
  ['all notes', NoteListQuery.allNotesQuery(), { container: 'usual' }],
  ['a notebook', NoteListQuery.notesInNotebookQuery('own'), { container: 'own' }],
  ['a notebook that one may only read', NoteListQuery.notesInNotebookQuery('shared'), { container: 'usual' }],
  ['a tag', NoteListQuery.notesInTagQuery('urgent'), { container: 'usual', tags: ['urgent'] }],
])('a note that is begun in the list of %s goes where the user expects it', async (_, query, expected) => {
  setHost(testHost().host);
  const made: Record<string, unknown>[] = [];
  testDataLayer({
    me: () => ({ defaultNotebook: { id: 'usual' } }),
    Notebook: ({ id }) => ({ CommandPolicy: { canCreateNote: id === 'own' } }),
    noteCreate: (note) => {
      made.push(note);
      return { result: 'n1' };
    },
  });
  const navigator = new Navigator(namesOf(rootStackNavigatorRoutes));
  navigator.root.push('NoteList', { query });
  const { getByTestId } = await render(
    <ThemeProvider themeName="Light">
      <TraitCollectionProvider>
        <NoteEditorManagerProvider>
          <NavigationRoot navigator={navigator}>
            <AppNavigationProvider>
              <AppNavigationNewNoteEditorProvider>
                <Main />
              </AppNavigationNewNoteEditorProvider>
            </AppNavigationProvider>
          </NavigationRoot>
        </NoteEditorManagerProvider>
      </TraitCollectionProvider>
    </ThemeProvider>,
  );
  // A second tap in a hurry doesn't make a second note.
  const button = getByTestId('new').element();
  for (let tap = 0; tap < 2; tap++) button.dispatchEvent(new MouseEvent('click', { bubbles: true }));
  // It is made with its first letter, for which the caret is ready.
  await expect.poll(() => document.activeElement?.tagName, { timeout: 10_000 }).toBe('IFRAME');
  expect(made).toHaveLength(0);
  await userEvent.keyboard('x');
  await expect.poll(() => made.length).toBeGreaterThan(0);
  await wait(200);
  expect(made).toHaveLength(1);
  const { container, tags } = made[0]!;
  expect({ container, ...(tags ? { tags } : {}) }).toEqual(expected);
});
