/*
 * Tests the choice of templates from the button that is pressed to the bars that show it, and
 * checks the markup of every template. The main provider and the keyboard provider stand side by
 * side, so the choice can't reach the bars through a shared parent context. The stored choice
 * outlives a single test: the first test counts on nothing being stored yet, and the later ones
 * press Reset before they check anything.
 */
import { useContext } from 'react';
import { Pressable, Text } from 'react-native';
import { expect, test } from 'vitest';
import { parseQdml } from '../../../qdml';
import { show } from '../../kit/testScreen';
import { GoalPickers, UserPickers } from '../firstRun/choices';
import { initialState, PersonalizationOnboardingContext } from '../firstRun/personalization';
import { MicrotemplateKeyboardContext, MicrotemplateKeyboardProvider } from './MicrotemplateKeyboardProvider';
import { MicrotemplateMainContext, MicrotemplateMainProvider } from './MicrotemplateMainProvider';
import { fullMicrotemplateData } from './microtemplates';

function AllButtons() {
  const { getAllMicrotemplateButtons, toggleMicrotemplateSelected } = useContext(MicrotemplateMainContext);
  return getAllMicrotemplateButtons().map((button) => (
    <Pressable key={button.id} role="button" onPress={() => toggleMicrotemplateSelected(button)}>
      <Text>{button.buttonText}</Text>
    </Pressable>
  ));
}
/**
 * Reads the context of the keyboard provider and not that of the main one, so it shows what has
 * arrived at the bars. The ids are joined by spaces, which lets one text check both choice and
 * order.
 */
function Chosen() {
  const { selectedMicrotemplates } = useContext(MicrotemplateKeyboardContext);
  return <Text role="status">{selectedMicrotemplates.map(({ id }) => id).join(' ')}</Text>;
}

test('the bars hear which templates are chosen, in their own order, whenever they come', async () => {
  // A new key makes React throw away the old bars and mount new ones, while the main provider next
  // to them keeps its state.
  const bars = (key: string) => (
    <MicrotemplateKeyboardProvider key={key}>
      <Chosen />
    </MicrotemplateKeyboardProvider>
  );
  const app = (key: string) => (
    <>
      <MicrotemplateMainProvider>
        <AllButtons />
      </MicrotemplateMainProvider>
      {bars(key)}
    </>
  );
  const { getByRole, redraw } = await show(app('first'));
  const chosen = getByRole('status');
  await expect.element(chosen).toHaveTextContent('todoList ideaNote meetingNote');
  await getByRole('button', { name: 'Lecture notes' }).click();
  await getByRole('button', { name: 'To-do list' }).click();
  await expect.element(chosen).toHaveTextContent(/^ideaNote meetingNote lectureNotes$/);
  // These bars mount after the choice was announced, so they have to ask for it.
  await redraw(app('later'));
  // Chosen last, yet expected first: the order is that of the full list and not that of the
  // presses.
  await getByRole('button', { name: 'To-do list' }).click();
  await expect.element(chosen).toHaveTextContent(/^todoList ideaNote meetingNote lectureNotes$/);
});

function Reset({ isAgain }: { isAgain: boolean }) {
  const { resetMicrotemplates } = useContext(MicrotemplateMainContext);
  return (
    <Pressable role="button" onPress={() => resetMicrotemplates(isAgain)}>
      <Text>Reset</Text>
    </Pressable>
  );
}
// The middle value is the argument of a second reset, and undefined means that there is none. The
// last expected value is the first three of the list for school, since only that reset stays
// pending until the use changes.
test.each([
  ['keeps the choice', undefined, 'todoList meetingNote lectureNotes'],
  ['after a reset keeps the usual ones', false, 'todoList ideaNote meetingNote'],
  ['after a reset that reaches so far brings its own', true, 'lectureNotes essayResearch readingList'],
])('another use of the app %s', async (_, isAgain, expected) => {
  const usedFor = (userType: UserPickers) => {
    const value = {
      ...initialState,
      userType,
      currentGoal: GoalPickers.NONE,
      updateGoal() {},
      dispatch() {},
    };
    return (
      <PersonalizationOnboardingContext value={value}>
        <MicrotemplateMainProvider>
          <AllButtons />
          <Reset isAgain={isAgain ?? false} />
        </MicrotemplateMainProvider>
        <MicrotemplateKeyboardProvider>
          <Chosen />
        </MicrotemplateKeyboardProvider>
      </PersonalizationOnboardingContext>
    );
  };
  // Both draws have the same tree without keys, so the provider isn't mounted anew and sees
  // userType change while it runs.
  const { getByRole, redraw } = await show(usedFor(UserPickers.NONE));
  const chosen = getByRole('status');
  // What another test chose is still stored.
  await getByRole('button', { name: 'Reset' }).click();
  await getByRole('button', { name: 'Lecture notes' }).click();
  await getByRole('button', { name: 'Idea' }).click();
  await expect.element(chosen).toHaveTextContent(/^todoList meetingNote lectureNotes$/);
  if (isAgain !== undefined) await getByRole('button', { name: 'Reset' }).click();
  await redraw(usedFor(UserPickers.SCHOOL));
  await expect.element(chosen).toHaveTextContent(expected);
});

test('the chosen ones stand there in the same order after a restart, before the use of the app is known', async () => {
  const usedFor = (userType: UserPickers, run: string) => (
    <PersonalizationOnboardingContext
      value={{ ...initialState, userType, currentGoal: GoalPickers.NONE, updateGoal() {}, dispatch() {} }}
    >
      <MicrotemplateMainProvider key={run}>
        <Reset isAgain={false} />
      </MicrotemplateMainProvider>
      <MicrotemplateKeyboardProvider>
        <Chosen />
      </MicrotemplateKeyboardProvider>
    </PersonalizationOnboardingContext>
  );
  const { getByRole, redraw } = await show(usedFor(UserPickers.WORK, 'first'));
  await getByRole('button', { name: 'Reset' }).click();
  const chosen = getByRole('status');
  await expect.element(chosen).toHaveTextContent(/^meetingNote projectPlan todoList$/);
  await redraw(usedFor(UserPickers.NONE, 'second'));
  // Now the use becomes known. No reset is pending, so the buttons must stay as they are.
  await redraw(usedFor(UserPickers.WORK, 'second'));
  await expect.element(chosen).toHaveTextContent(/^meetingNote projectPlan todoList$/);
});

test.each(Object.entries(fullMicrotemplateData))(
  'the template %s is a whole note',
  (_, { title, content }) => {
    expect(title()).not.toBe('');
    const { hasRoot, children } = parseQdml(content());
    expect(hasRoot).toBe(true);
    expect(children.length).toBeGreaterThan(3);
    // A missing value that is put into a template string turns into this word, and the markup
    // would still parse.
    expect(content()).not.toContain('undefined');
  },
);
