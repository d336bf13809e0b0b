/*
 * Mounts CommandManager over a fake data layer and checks what the widget would hear. run collects
 * the calls of onFinishAction in heard and returns at once, so most tests poll that list until it
 * equals the expected one. The codes are those of CommandReturnCode: -1 for OK and -2 for ERROR.
 */
import { expect, test } from 'vitest';
import type { StartProperties } from '../../../host/types';
import { AuthStateEnum, destroyWatcherCache } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import { CommandManager } from './CommandManager';

type Answers = Parameters<typeof testDataLayer>[0];
/**
 * Used as an answer, it makes the request that asks for it fail.
 */
const gone = () => {
  throw new Error('Not there');
};
/**
 * The default notebook, to which a command falls back when the place it names can't be found.
 */
const home = { defaultNotebook: { id: 'home', label: 'Home' } };

/** What the home screen hears. */
async function run(command: unknown, answers: Answers = {}, authState: string = AuthStateEnum.Authorized) {
  // The test before may have had another user.
  destroyWatcherCache();
  // The test's own answers are spread last so that they replace the defaults, as { me: gone }
  // does.
  const { asked } = testDataLayer({ clientAuthState: () => ({ authState }), me: () => home, ...answers });
  const heard: [number, string][] = [];
  // A string is passed on untouched, which lets '{' arrive as broken JSON. Undefined stays
  // undefined through JSON.stringify and so stands for a missing command.
  const properties = { command: typeof command === 'string' ? command : JSON.stringify(command) };
  const onFinishAction = (...answer: [number, string]) => void heard.push(answer);
  const screen = await show(
    <CommandManager {...(properties as StartProperties)} onFinishAction={onFinishAction} />,
  );
  return { heard, asked, screen };
}
/**
 * Answers are compared as strings, so the order of the keys must match containerRecord. JSON
 * leaves out an undefined flag: container('Trips', 'n') is
 * {"notebook":"Trips","notebook_guid":"n"}.
 */
const container = (notebook: string, id: string, isSpace?: boolean) =>
  JSON.stringify({ notebook, notebook_guid: id, is_workspace: isSpace });

// The poll comes first, so that the check for noteCreate is made after the command has been
// refused.
test('nothing is done for somebody who has signed out', async () => {
  const { heard, asked } = await run({ action: 'insert_text_note', text: 'a' }, {}, AuthStateEnum.NoAuth);
  await expect.poll(() => heard).toEqual([[-2, 'Login required. You must be signed in to Quilldex.']]);
  expect(asked).not.toContain('noteCreate');
});

// A row holds a name, the command, the data layer's answers and the expected answer. 'constructor'
// is chosen because plain objects inherit that name, so a lookup without an own-key check would
// find it. The notebook that is gone yields the default one with is_workspace false, while a place
// that is found keeps the flag as the command had it.
test.each<[string, unknown, Answers, [number, string]]>([
  ['no command', undefined, {}, [-2, 'Command execution internal error.']],
  ['no JSON', '{', {}, [-2, 'Command execution internal error.']],
  ['an unknown action', { action: 'constructor' }, {}, [-2, 'Command execution internal error.']],
  ['a note without words', { action: 'insert_text_note' }, {}, [-2, 'Command execution internal error.']],
  [
    'a note that can’t be saved',
    { action: 'insert_text_note', text: 'a' },
    { noteCreate: gone },
    [-2, 'Save note error'],
  ],
  ['whether somebody is signed in', { action: 'check_auth' }, {}, [-1, '{}']],
  [
    'a notebook that is there',
    { action: 'verify_notebook', notebook_guid: 'n' },
    { Notebook: () => ({ label: 'Trips' }) },
    [-1, container('Trips', 'n')],
  ],
  [
    'a space',
    { action: 'verify_notebook', notebook_guid: 's', is_workspace: true },
    { Workspace: () => ({ label: 'Quay' }) },
    [-1, container('Quay', 's', true)],
  ],
  [
    'a notebook that is gone',
    { action: 'verify_notebook', notebook_guid: 'n' },
    { Notebook: gone },
    [-1, container('Home', 'home', false)],
  ],
  ['no notebook at all', { action: 'verify_notebook' }, { me: gone }, [-1, '{}']],
])('a widget that asks for %s is answered once', async (_name, command, answers, expected) => {
  const { heard } = await run(command, answers);
  await expect.poll(() => heard).toEqual([expected]);
});

// The text must be escaped before it is put into markup: the typed <b> becomes &lt;b&gt;, while
// the line break becomes a real <br />. The missing title arrives as an empty label.
test('a note is written as typed, into the notebook that the widget names', async () => {
  let made: Record<string, unknown> = {};
  const { heard } = await run(
    { action: 'insert_text_note', text: 'a <b>\nc', notebook_guid: 'n' },
    {
      noteCreate: (vars) => {
        made = vars;
        return { result: 'new' };
      },
      noteSetSource: () => ({ success: true }),
    },
  );
  await expect.poll(() => heard).toEqual([[-1, '{}']]);
  expect(made).toMatchObject({ container: 'n', label: '' });
  expect(made.noteContent).toContain('<div>a &lt;b&gt;<br />c</div>');
});

// 'Closed' doesn't allow new notes, so the picker must not offer it. The answer to the click
// carries is_workspace false, which the chosen place supplies and not the command.
test('the person chooses a notebook, or none', async () => {
  const place = { inWorkspace: false, CommandPolicy: { canCreateNote: true } };
  const lists = {
    NotebookList: () => ({ list: [{ id: 'n', label: 'Trips', ...place }] }),
    WorkspaceList: () => ({ list: [{ id: 's', label: 'Closed', CommandPolicy: { canCreateNote: false } }] }),
  };
  const { heard, screen } = await run({ action: 'select_notebook' }, lists);
  await screen.getByText('Trips').click();
  expect(heard).toEqual([[-1, container('Trips', 'n', false)]]);
  expect(screen.getByText('Closed').query()).toBeNull();
});
