/*
 * Checks which addresses from outside the app are followed at once, which need the user's consent
 * and which are ignored. A blank note opens directly, while recording and the camera wait for OK.
 */
import { expect, test } from 'vitest';
import { show, wait } from '../../kit/testScreen';
import { followOutsideLink } from './outside';

test.each([
  ['quilldex://create-note/blank', null, ['note']],
  ['quilldex://create-note/audio', 'Record audio for a new note?', ['recorder']],
  ['quilldex://OPEN-camera', 'Open the camera?', ['camera']],
  ['https://example.org/', null, []],
  ['javascript:alert(1)', null, []],
])('%s from outside asks %s', async (address, question, expected) => {
  const done: string[] = [];
  const { getByText, device } = await show(null);
  // Would record a web address that is handed back to the system. The row for example.org expects
  // that this doesn't happen.
  Object.assign(device.host, { openURL: async () => void done.push('outside') });
  const note = (what: string) => async () => void done.push(what);
  await followOutsideLink(address, {
    showNoteEditor: note('editor'),
    showSpace: () => {},
    showNewNoteEditor: note('note'),
    showAddReminder: () => {},
    showRecorderForNewNote: note('recorder'),
    showCameraForNewNote: () => void done.push('camera'),
    navigate: () => {},
  });
  if (question) {
    await expect.element(getByText(question)).toBeVisible();
    // Nothing may have begun before the user answers.
    expect(done).toEqual([]);
    await getByText('OK', { exact: true }).click();
  }
  await wait(20);
  expect(done).toEqual(expected);
});
