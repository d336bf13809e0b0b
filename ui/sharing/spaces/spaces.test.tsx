/*
 * Checks the screens around spaces in a real browser: the sections of a space, the note beside it
 * in a wide window, the directory, the search, leaving, and the form that creates or edits one.
 * Each test that draws something first gives testDataLayer its answers by field name, then mounts
 * a component with show and acts through page as a user would. Where order or content of requests
 * matters, the handlers write into arrays that the test reads afterwards. Expectations that depend
 * on an answer are polled, since data arrives after the first drawing.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { BarFrame } from '../../app/navigation/BarFrame';
import { Navigator, NavigatorContext, RouteKeyContext } from '../../app/navigation/controller';
import { AppNavigationContext } from '../../app/shell/AppNavigation';
import { SplitViewContext } from '../../app/split/SplitView';
import { InFrontContext } from '../../base/back';
import { testDataLayer } from '../../data/testDataLayer';
import { SpaceIcon, useNavigation } from '../../kit';
import { show } from '../../kit/testScreen';
import { SpaceDirectory } from './directory/SpaceDirectory';
import { SpaceCreation } from './edit/SpaceCreation';
import { SpaceList } from './list/SpaceList';
import { LeaveSpaceActionSheetRow } from './space/LeaveSpaceActionSheetRow';
import { SpaceScreen } from './space/SpaceScreen';
import { removeDuplicates } from './space/WhatsNew';

/**
 * A name serves as id and label, its position as both times: Tides and Ropes get 0 and 1.
 */
const notesOf = (...names: string[]) => ({
  list: names.map((label, i) => ({ id: label, label, created: i, updated: i })),
});
const notebook = {
  id: 'b',
  label: 'Ideas',
  childrenCount: 4,
  shareCount: 0,
  created: 1,
  updated: 1,
  markedForOffline: false,
};
/**
 * Elements come in document order, so comparing with a list checks which headings there are and
 * also their sequence.
 */
const headings = () =>
  page
    .getByRole('heading')
    .elements()
    .map((heading) => heading.textContent);

// The first value names the case and doubles as the space's id; then come notes, notebooks, pinned
// entries and the expected headings. Notes alone still bring "0 NOTEBOOKS". In the last case Tides
// is pinned and also lies in the space, so it counts among the "2 NOTES" as well.
test.each([
  ['nothing', [], [], [], ['Yard', 'There are many ways to fill a space']],
  ['notes alone', ['Tides'], [], [], ['Yard', "WHAT'S NEW", '1 NOTE', '0 NOTEBOOKS']],
  [
    'some of everything',
    ['Tides', 'Ropes'],
    [notebook],
    [{ entity: { id: 'Tides', label: 'Tides', updated: 1 } }],
    ['Yard', "WHAT'S NEW", 'PINNED NOTES', '2 NOTES', '1 NOTEBOOK'],
  ],
])(
  'a space with %s has the sections that it needs',
  async (id, notes, notebooks, pinnedContents, expected) => {
    testDataLayer({
      Workspace: () => ({ label: 'Yard', shortcut: null, pinnedContents, CommandPolicy: {} }),
      // This and the next field get the same notes: this one fills the section of notes, the next
      // one the cards. With no names both are empty, and neither heading appears.
      NotesInParent: () => notesOf(...notes),
      NotesInWorkspace: () => notesOf(...notes),
      NotebooksInWorkspace: () => ({ list: notebooks }),
      Note: () => null,
    });
    await show(<SpaceScreen />, { params: { id } });
    await expect.poll(headings).toEqual(expected);
  },
);

/**
 * Claims a mounted split view and replaces the editor by a function that just writes the note's id
 * into the route's params. The output element has the role status and prints that id, so a test
 * can read which note stands beside the space. The button changes the id under the mounted screen
 * instead of opening another one.
 */
function SpaceInWideWindow() {
  const { getParam, setParams } = useNavigation<'Space'>();
  const showNoteEditor = async (noteID: string) => setParams({ noteID });
  return (
    <AppNavigationContext value={{ showNoteEditor } as never}>
      <SplitViewContext value={{ isSplitMounted: true, isFocusedFunc: () => true }}>
        <button type="button" aria-label="Go to the yard" onClick={() => setParams({ id: 'yard' })} />
        <output>{getParam('noteID')}</output>
        <SpaceScreen />
      </SplitViewContext>
    </AppNavigationContext>
  );
}
test('in a wide window, the first note of each space stands beside it, and none of the last one', async () => {
  testDataLayer({
    Workspace: () => ({ label: 'Yard', shortcut: null, pinnedContents: [], CommandPolicy: {} }),
    NotesInParent: () => notesOf(),
    // The note's name contains its space, which shows whether the note beside the list belongs to
    // the new space or was left from the old one.
    NotesInWorkspace: ({ spaceId }) => notesOf(`plan of ${spaceId}`),
    NotebooksInWorkspace: () => ({ list: [] }),
    Note: () => null,
  });
  const navigator = new Navigator({ Home: null });
  await show(
    <NavigatorContext value={navigator}>
      <RouteKeyContext value={navigator.state.routes[0]!.key}>
        <SpaceInWideWindow />
      </RouteKeyContext>
    </NavigatorContext>,
    { params: { id: 'harbour' } },
  );
  // Waiting here makes sure that a note of harbour is open before the switch; otherwise nothing
  // would have to be cleared, and the test would miss that step.
  await expect.element(page.getByRole('status')).toHaveTextContent('plan of harbour');
  await page.getByRole('button', { name: 'Go to the yard' }).click();
  await expect.element(page.getByRole('status')).toHaveTextContent('plan of yard');
});

test('only the first of several cards for one note stays', () => {
  // The field n tells the two elements with id a apart: 1 and 2 stay, 3 goes.
  const list = [
    { id: 'a', n: 1 },
    { id: 'b', n: 2 },
    { id: 'a', n: 3 },
  ];
  expect(removeDuplicates(list, 'id').map(({ n }) => n)).toEqual([1, 2]);
});

test('who asks for the directory once more sees that it is being fetched', async () => {
  let tries = 0;
  testDataLayer({
    WorkspaceDirectory() {
      tries++;
      throw new Error('The service is away');
    },
    WorkspaceList: () => ({ list: [] }),
  });
  await show(<SpaceDirectory />);
  // The match must be exact, as "Refresh" is also the beginning of "Refreshing", the name that the
  // button bears during a request.
  await page.getByRole('button', { name: 'Refresh', exact: true }).click();
  await expect.element(page.getByRole('button', { name: 'Refreshing' })).toBeDisabled();
  // Only the difference is checked, so it does not matter how many requests came before. The next
  // click has to wait until the button is called "Refresh" again.
  const before = tries;
  await page.getByRole('button', { name: 'Refresh', exact: true }).click();
  expect(tries).toBe(before + 1);
});

test('a search finds spaces by name and counts them', async () => {
  const list = ['Yard', 'Front desk', 'Back yard'].map((label) => ({ id: label, label, memberships: [] }));
  testDataLayer({ WorkspaceList: () => ({ list }) });
  await show(<SpaceList />, { params: { isSearchBarFocus: true } });
  await expect.element(page.getByText('3 SPACES')).toBeVisible();
  // Neither case nor position counts: "yard" finds "Yard" and "Back yard" but not "Front desk", so
  // 3 becomes 2.
  await page.getByPlaceholder('Find spaces').fill('yard');
  await expect.element(page.getByText('2 SPACES')).toBeVisible();
});

// The flag says whether someone else is a member. With others the dialog asks to give one of them
// permission and is closed with OK; alone, the user reads about the notes and can confirm with
// Leave.
test.each([
  ['stays while others need that', true, /Give someone else permission/, 'OK'],
  [
    'may leave it when nobody else is there, and hears what becomes of its notes',
    false,
    /stay yours/,
    'Leave',
  ],
])('the last who manages a space %s', async (_, hasOthers, words, button) => {
  // The privilege doubles as id, which works because the two members never share one.
  const member = (privilege: string, recipientIsMe: boolean) => ({
    id: privilege,
    privilege,
    recipientIsMe,
    hasAccepted: true,
  });
  const memberships = [member('MANAGE', true), ...(hasOthers ? [member('EDIT', false)] : [])];
  testDataLayer({
    Workspace: () => ({ label: 'Yard', memberships }),
    workspaceLeave: () => ({ success: true }),
  });
  await show(
    <LeaveSpaceActionSheetRow
      id={button}
      title="Leave space"
      image={SpaceIcon}
      onPress={() => {}}
      onLeaveScreen={() => {}}
    />,
  );
  await page.getByText('Leave space').click();
  await expect.element(page.getByText(words)).toBeVisible();
  await page.getByRole('button', { name: button, exact: true }).click();
});

test('who wants to leave a space is asked over the space itself, and leaves its screen first, then its notes', async () => {
  const steps: string[] = [];
  // Push returns the new length, which is at least 1, so this records the step and reports success
  // in one expression.
  const step = (name: string) => () => ({ success: steps.push(name) > 0 });
  testDataLayer({
    Workspace: () => ({ label: ' Yard ', memberships: [] }),
    workspaceLeave: step('left'),
    ForceDownsync: step('synchronized'),
  });
  await show(
    <LeaveSpaceActionSheetRow
      id="left"
      title="Leave space"
      image={SpaceIcon}
      onPress={() => steps.push('menu closed')}
      onLeaveScreen={() => steps.push('screen closed')}
    />,
  );
  await page.getByText('Leave space').click();
  await expect.element(page.getByRole('alertdialog')).toBeVisible();
  // While the question is open, only the menu has closed. Nothing has been sent, and the space's
  // screen is still there.
  expect(steps).toEqual(['menu closed']);
  await page.getByRole('button', { name: 'Leave', exact: true }).click();
  // The order is the point here: the screen closes before the request to leave goes out, and
  // synchronizing comes after it.
  await expect.poll(() => steps).toEqual(['menu closed', 'screen closed', 'left', 'synchronized']);
});

test('a space keeps its access when only its description changes', async () => {
  const sent: unknown[] = [];
  testDataLayer({
    WorkspaceList: () => ({
      list: [
        { id: 's', label: 'Yard' },
        { id: 't', label: 'Front desk' },
      ],
    }),
    // The access that the space already has. The same two values are expected in the update below,
    // although the test never touches them.
    Workspace: () => ({ description: 'Ropes', workspaceType: 'OPEN', defaultRole: 'EDIT' }),
    workspaceUpdate(vars) {
      sent.push(vars);
      return { success: true };
    },
  });
  await show(
    <BarFrame>
      <SpaceCreation />
    </BarFrame>,
    { params: { id: 's', label: 'Yard' } },
  );
  const save = page.getByRole('button', { name: 'Save' });
  // Once this text is there, the loaded access has reached the form. Save is still disabled, as
  // nothing has been changed.
  await expect.element(page.getByText('Can join with edit access')).toBeVisible();
  await expect.element(save).toBeDisabled();
  const name = page.getByLabelText('Space Name');
  // With the blanks around it this is still the name of the other space, so an alert is expected.
  // The space's own name, filled in next, has to be accepted again although it is in the list too.
  await name.fill(' Front desk ');
  await expect.element(page.getByRole('alert')).toBeVisible();
  await name.fill('Yard');
  await page.getByLabelText('Description (optional)').fill('Ropes and boats');
  await save.click();
  // Other fields may be in the request, since toMatchObject looks just at those listed. The array
  // must match in length, though, so a second update would fail the test.
  await expect
    .poll(() => sent)
    .toMatchObject([
      {
        spaceId: 's',
        spaceDescription: 'Ropes and boats',
        spaceType: 'OPEN',
        spaceDefaultPrivilegeLevel: 'EDIT',
      },
    ]);
});

test.each([
  ['opens', 'still waits for it', true],
  ['stays closed', 'has gone on meanwhile', false],
])('a space that was refused at first %s for who %s', async (_, __, isInFront) => {
  // Each creation leaves its promise open and stores a function that settles it: true resolves
  // with the id "new", false rejects with "No network". The test thereby chooses when the answer
  // comes.
  const answers: ((isMade: boolean) => void)[] = [];
  testDataLayer({
    WorkspaceList: () => ({ list: [] }),
    workspaceCreate: () =>
      new Promise((done, refuse) =>
        answers.push((isMade) => (isMade ? done({ result: 'new' }) : refuse(new Error('No network')))),
      ),
  });
  const opened: string[] = [];
  const actions = { showSpace: (id: string) => opened.push(id) };
  const form = (isInFront: boolean) => (
    <AppNavigationContext value={actions as never}>
      <InFrontContext value={isInFront}>
        <BarFrame>
          <SpaceCreation />
        </BarFrame>
      </InFrontContext>
    </AppNavigationContext>
  );
  const { log, redraw } = await show(form(true));
  await page.getByLabelText('Space Name').fill('Dock');
  const create = page.getByRole('button', { name: 'Create' });
  await create.click();
  await expect.poll(() => answers.length).toBe(1);
  // Pop takes the function out as it is called, so the array is empty again and the next wait for
  // a length of 1 can only be met by the second request.
  answers.pop()!(false);
  await expect.element(page.getByText('No network')).toBeVisible();
  await create.click();
  await expect.poll(() => answers.length).toBe(1);
  // Changes the context while the second request is still open, which stands for a user who has
  // moved on, or has not, before the answer.
  await redraw(form(isInFront));
  answers.pop()!(true);
  // The form closes in both cases, and only showing the space depends on being in front. Without
  // waiting for the pop, an empty list of opened spaces would prove nothing, as the answer might
  // not have been handled yet.
  await expect.poll(() => log).toContain('pop');
  expect(opened).toEqual(isInFront ? ['new'] : []);
});
