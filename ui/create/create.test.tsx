/*
 * Tests creation from the button on the screen down to the log of what was opened. Several tests
 * render through showCreation, whose log gathers recorded events and opened screens in one list,
 * so that their order can be compared. The experiment test renders its own providers instead, to
 * change the service's answer between renders. The choice of actions and the size of the disc are
 * checked as plain functions, with tables.
 */
import { Pressable, StyleSheet } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import { Navigator } from '../app/navigation/controller';
import { NavigationRoot } from '../app/navigation/library';
import { NoteCreationLessonsContext } from '../app/shell/later';
import { testHost } from '../base/testHost';
import { ButtonAction, CadenzoContext, defaultProps, UserPreferenceKeys } from '../data';
import { setHost, ThemeProvider } from '../kit';
import { useCreateButtonActions } from './actions';
import { CreationButton } from './buttonChoice';
import { CreationButtonComponent } from './CreationButtonComponent';
import { panelActions } from './default/Panel';
import { discOf } from './NoteCreationAnimation';
import { menuActions } from './SplitNoteMenu';
import { showCreation } from './testFrame';

test('the main half begins a note and tells so; the arrow opens the menu, which a step back closes', async () => {
  const shown: unknown[] = [];
  const lessons = {
    afterFirstNote: { isEnabled: true, setAnimationAsShown: (result: unknown) => void shown.push(result) },
    afterSecondNote: { isEnabled: false, setAnimationAsShown() {} },
  };
  const { screen, device, log, stop } = await showCreation(
    <NoteCreationLessonsContext.Provider value={lessons}>
      <CreationButtonComponent />
    </NoteCreationLessonsContext.Provider>,
  );
  await screen.getByTestId('new-note-button').click();
  await expect.element(screen.getByText('Great! Now check out some other note types.')).toBeInTheDocument();

  await screen.getByRole('button', { name: 'New note options' }).click();
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('true');
  await expect.element(screen.getByRole('menuitem', { name: 'Blank note' })).toBeVisible();
  // The shade is found as the first child of the overlay, so the order of those children matters
  // to this test.
  const [shade] = screen.getByTestId('creation-overlay').element().children;
  expect(getComputedStyle(shade!).backgroundColor).toBe('rgb(0, 0, 0)');
  expect(shown).toEqual([{ finished: true }]);
  expect(device.goBack()).toBe(true);
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('false');
  // The whole log is compared, so an extra event fails too. One press on the main half gives two
  // create-text records: one under the button's label, one under the label that was handed to the
  // editor.
  expect(log).toEqual([
    'create-text create-button-split>quick-access',
    'editor {"noteViewEvent":{"category":"note","action":"create-text","label":"main-nav>new-note"}}',
    'create-text main-nav>new-note',
    'expand create-button-split',
    'dismiss create-button-split',
  ]);
  stop();
});

test('a tap on what is said after the first note puts that away, and reaches nothing behind it', async () => {
  const done: string[] = [];
  const lessons = {
    afterFirstNote: { isEnabled: true, setAnimationAsShown: () => void done.push('shown') },
    afterSecondNote: { isEnabled: false, setAnimationAsShown() {} },
    tellMenuOpened: () => void done.push('no hint to the menu'),
  };
  const { screen, stop } = await showCreation(
    <NoteCreationLessonsContext.Provider value={lessons}>
      <Pressable style={StyleSheet.absoluteFill} onPress={() => done.push('behind')} />
      <CreationButtonComponent />
    </NoteCreationLessonsContext.Provider>,
  );
  const disc = screen.getByRole('button', { name: 'Close' });
  await expect.element(disc).toBeInTheDocument();
  const x = disc.element().getBoundingClientRect().width / 2;
  // Half the width and 30 from the top: in a round disc this point is inside, where a corner of
  // its box is not.
  await disc.click({ position: { x, y: 30 } });
  // The list is exact, so a press that got through would show as "behind". It also fixes the
  // order: the menu hint is dealt with before the lesson is marked as shown.
  expect(done).toEqual(['no hint to the menu', 'shown']);
  stop();
});

test('by key, the menu is walked with arrows and answers to Space, and Escape closes it', async () => {
  const { screen, log, stop } = await showCreation(<CreationButtonComponent />);
  // Opens the menu by key alone: focus on the arrow button, Enter, and one ArrowUp, which must
  // land on the blank note. Both passes below start from that item.
  const openMenu = async () => {
    (screen.getByRole('button', { name: 'New note options' }).element() as HTMLElement).focus();
    await userEvent.keyboard('{Enter}');
    await expect.element(screen.getByRole('menu')).toBeVisible();
    await userEvent.keyboard('{ArrowUp}');
    expect(document.activeElement?.textContent).toBe('Blank note');
  };
  await openMenu();
  await userEvent.keyboard('{Escape}');
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('false');
  await openMenu();
  await userEvent.keyboard(' ');
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('false');
  // Both passes are counted together: Escape must have created nothing, and Space exactly one
  // note.
  expect(log.filter((entry) => entry.startsWith('editor'))).toHaveLength(1);
  stop();
});

/**
 * A hook can only run inside a component, so Caller renders nothing and leaves the handlers here
 * for the test to call.
 */
const given: { actions?: ReturnType<typeof useCreateButtonActions> } = {};
function Caller() {
  given.actions = useCreateButtonActions('here');
  return null;
}
test('everything that can be created is recorded under its button before it opens', async () => {
  const { log, stop } = await showCreation(<Caller />);
  const actions = given.actions!;
  const { TaskNote, Task, Camera, Scan, Audio, Attachment, Template, Calendar, Reminder, SwapSides } =
    ButtonAction;
  // The expected log repeats this order. Reminder and SwapSides have no entry in the lookup and
  // leave no line, so the one reminder in the log comes from the direct call after the loop.
  for (const action of [
    TaskNote,
    Task,
    Camera,
    Scan,
    Audio,
    Attachment,
    Template,
    Calendar,
    Reminder,
    SwapSides,
  ])
    actions.getActionInefficient(action)();
  actions.reminder();
  expect(log).toEqual([
    ...['create-task-note here', 'editor {"taskNote":true}'],
    ...['add-task-click here', 'create-task here', 'task editor'],
    ...['create-camera here', 'camera "cameraCaptureModePhoto"'],
    ...['create-scan here', 'camera "cameraCaptureModeAuto"'],
    ...['create-audio here', 'recorder'],
    ...['create-attachment here', 'files'],
    ...['create-template here', 'templates'],
    'create-calendar here',
    ...['create-reminder here', 'reminder'],
  ]);
  stop();
});

test('a single action that was chosen for the button can be begun', async () => {
  const { screen, log, stop } = await showCreation(<CreationButtonComponent />, {
    [UserPreferenceKeys.CreationButtonSelection]: CreationButton.SplitNote,
    [UserPreferenceKeys.CreationButtonSelectedButtons]: [ButtonAction.Attachment],
  });
  await screen.getByRole('button', { name: 'New note options' }).click();
  // No name is given: a click fails if several elements match, so this also checks that the stored
  // list left a single row.
  await screen.getByRole('menuitem').click();
  expect(log.at(-1)).toBe('files');
  stop();
});

/**
 * Turns numbers into key names by position, which holds while the values count from 0 in the order
 * of the keys: 1 gives Task, 9 gives Reminder.
 */
const names = (actions: readonly ButtonAction[]) =>
  actions.map((action) => Object.keys(ButtonAction)[action]).join(' ');
// Rows are what the menu offers, pills and circles what the panel does. An empty list brings the
// usual actions, but one that holds only 11 leaves nothing. The panel passes over Reminder, takes
// the first two of the rest as pills and up to four more as circles, so Attachment, the seventh of
// the long list, is in the menu alone.
test.each([
  [
    'none',
    [],
    'Reminder Audio Sketch Attachment Camera Scan NewNote',
    'NewNote Task',
    'Camera Sketch Attachment Audio',
  ],
  ['a list with a reminder', [1, 9, 3], 'Task Reminder Camera', 'Task Camera', ''],
  ['a list of what creates nothing', [11], '', '', ''],
  [
    'a long list',
    [0, 1, 2, 3, 4, 5, 6],
    'NewNote Task TaskNote Camera Audio Template Attachment',
    'NewNote Task',
    'TaskNote Camera Audio Template',
  ],
])('who has chosen %s is offered what fits', (_, stored, rows, pills, circles) => {
  const isThere = () => true;
  expect(names(menuActions(stored, isThere))).toBe(rows);
  const panel = panelActions(stored as ButtonAction[], isThere);
  expect([names(panel.pills), names(panel.circles)]).toEqual([pills, circles]);
});

test('the arm of the experiment about the button is told once, as soon as the service has named it', async () => {
  setHost(testHost().host);
  const recorded: unknown[] = [];
  const stop = applyTelemetryDestination({ recordEvent: (event) => void recorded.push(event) });
  const navigator = new Navigator({ Home: null });
  const cadenzo = (props: object) => ({ cadenzoProps: { ...defaultProps, ...props } }) as never;
  const draw = (props: object) => (
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <CadenzoContext.Provider value={cadenzo(props)}>
          <CreationButtonComponent />
        </CadenzoContext.Provider>
      </NavigationRoot>
    </ThemeProvider>
  );
  const screen = await render(draw({}));
  expect(recorded).toEqual([]);
  // The service names a second arm later, yet the record must stay with the first.
  for (const arm of ['A_Control', 'B_Default_Button'])
    await screen.rerender(
      draw({
        create_button_default_v10_6: {
          experiment_info: { experiment_name: 'Create_Button', arm_name: arm },
        },
      }),
    );
  expect(recorded).toEqual([{ category: 'split-test', action: 'Create_Button', label: 'A_Control' }]);
  stop();
});

// In the second row the diameter is twice a sum that includes the text's height of 100, which
// makes 656.8. With a height of 0 that sum would give 456.8, less than the 480 that the first row
// expects.
test.each([
  ['a phone', { width: 400, height: 800 }, true, false, 0, 480],
  ['a phone with a long text', { width: 400, height: 800 }, true, false, 100, 2 * (94 + 57.6 + 100 + 76.8)],
  ['a tablet', { width: 1000, height: 800 }, false, false, 0, 640],
])('the disc of %s leaves room for its text and the button', (_, window, x, y, textHeight, diameter) => {
  const traits = { isHorizontalSizeCompact: x, isVerticalSizeCompact: y };
  expect(discOf(window, traits, 94, textHeight).diameter).toBeCloseTo(diameter);
});
