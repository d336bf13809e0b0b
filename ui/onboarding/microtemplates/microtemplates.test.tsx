import { useContext } from 'react';
import { Pressable, Text } from 'react-native';
import { expect, test } from 'vitest';
import { parseQdml } from '../../../qdml';
import { show } from '../../kit/testScreen';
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
function Chosen() {
  const { selectedMicrotemplates } = useContext(MicrotemplateKeyboardContext);
  return <Text role="status">{selectedMicrotemplates.map(({ id }) => id).join(' ')}</Text>;
}

test('the bars hear which templates are chosen, in their own order, whenever they come', async () => {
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
  await getByRole('button', { name: 'Lecture' }).click();
  await getByRole('button', { name: 'To-do' }).click();
  await expect.element(chosen).toHaveTextContent(/^ideaNote meetingNote lectureNotes$/);
  await redraw(app('later'));
  await getByRole('button', { name: 'To-do' }).click();
  await expect.element(chosen).toHaveTextContent(/^todoList ideaNote meetingNote lectureNotes$/);
});

test.each(Object.entries(fullMicrotemplateData))(
  'the template %s is a whole note',
  (_, { title, content }) => {
    expect(title()).not.toBe('');
    const { hasRoot, children } = parseQdml(content());
    expect(hasRoot).toBe(true);
    expect(children.length).toBeGreaterThan(3);
    expect(content()).not.toContain('undefined');
  },
);
