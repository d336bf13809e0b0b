import { expect, test } from 'vitest';
import type { Contact } from '../../../pages/editor/protocol';
import { BarFrame } from '../../app/navigation/BarFrame';
import { show } from '../../kit/testScreen';
import { ContactEditorScreen } from './ContactEditorScreen';
import { ContactPhotoScreen } from './ContactPhotoScreen';

/**
 * 'Satellite' is none of the names that the app offers, so the tests also show that foreign names
 * are kept.
 */
const ann: Contact = {
  fullName: 'Ann',
  title: '',
  organization: '',
  phone: [
    { type: 'Phone', value: '1' },
    { type: 'Satellite', value: '2' },
  ],
  email: [],
  website: [],
  address: [],
  social: [],
  notes: '',
};

/**
 * A submission is recorded as the list of its arguments and a cancellation as a word, so one array
 * shows both what was answered and how often.
 */
async function edit(contact?: Contact) {
  const answers: unknown[] = [];
  // Without a contact the key is left out altogether, which makes the editor start from noContact.
  const info = { correlationId: 'a', ...(contact && { contact }) };
  const onSubmit = (...answer: unknown[]) => answers.push(answer);
  const onCancel = () => answers.push('cancelled');
  const screen = await show(
    <BarFrame>
      <ContactEditorScreen />
    </BarFrame>,
    { params: { info, onSubmit, onCancel, onEdit() {} } },
  );
  return { ...screen, answers, save: screen.getByRole('button', { name: 'Save', exact: true }) };
}

test('an untouched contact goes back as it came', async () => {
  const { answers, save } = await edit(ann);
  await save.click();
  expect(answers).toEqual([[ann, undefined]]);
});

test('a changed contact goes back with its changes', async () => {
  const { answers, save, getByRole, getByLabelText, getByText } = await edit(ann);
  // This removes the first of two lines, so 'Satellite' remains. The line added next stays blank
  // and must be missing from the answer.
  await getByRole('button', { name: 'Remove, Phone' }).click();
  await getByText('Add phone').click();
  // The new line is the last one labelled 'Phone', and it should be ready for writing without
  // another tap.
  await expect.element(getByLabelText('Phone', { exact: true }).last()).toHaveFocus();
  await getByLabelText('Email', { exact: true }).last().fill('ann@x.example');
  await getByLabelText('Other').fill('tall');
  await save.click();
  const phone = [{ type: 'Satellite', value: '2' }];
  const email = [{ type: 'Email', value: 'ann@x.example' }];
  expect(answers).toEqual([[{ ...ann, phone, email, notes: 'tall' }, undefined]]);
});

test('a new contact needs a word to be saved, and is given up only when the person means it', async () => {
  const { answers, save, getByLabelText, getByRole, device } = await edit();
  // A blank contact equals noContact, which keeps the button disabled.
  await expect.element(save).toBeDisabled();
  await getByLabelText('Name').fill('Ben');
  await expect.element(save).toBeEnabled();
  // With 'Ben' written, going back asks first, and only 'Discard' gives the cancellation.
  device.goBack();
  await getByRole('button', { name: 'Discard' }).click();
  await expect.poll(() => answers).toEqual(['cancelled']);
  // The screen is still mounted after its pop here, so the test goes on with it. Once the name is
  // erased nothing differs from the start, and going back cancels without a question.
  await getByLabelText('Name').fill('');
  device.goBack();
  await expect.poll(() => answers).toEqual(['cancelled', 'cancelled']);
});

test('what was written isn’t lost when something else closes the screen', async () => {
  const { answers, getByLabelText, unmount } = await edit(ann);
  await getByLabelText('Other').fill('tall');
  // No button is pressed: the answer comes from the cleanup of the editor's effect.
  await unmount();
  expect(answers).toEqual([[{ ...ann, notes: 'tall' }, undefined]]);
});

test('a picture that can’t be drawn here isn’t offered for cutting', async () => {
  const { getByRole, getByText, device, log } = await edit(ann);
  // A width of 0 is how a picture without a known size arrives.
  device.pictures.picked = [{ path: 'a', mime: 'image/svg+xml', filename: 'a.svg', width: 0, height: 0 }];
  await getByRole('button', { name: 'Choose photo…' }).click();
  await expect.element(getByText('This picture can’t be used')).toBeVisible();
  await getByRole('button', { name: 'OK' }).click();
  // Navigation would leave an entry in the log, so an empty one shows that the cropping screen
  // wasn't opened.
  expect(log).toEqual([]);
});

test('a chosen photo is cut to what a card shows', async () => {
  const path = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
  const photo = { path, mime: 'image/png', filename: 'a.png', width: 300, height: 200 };
  const { save, getByRole, device, log } = await edit(ann);
  device.pictures.picked = [photo];
  await getByRole('button', { name: 'Choose photo…' }).click();
  await expect.poll(() => log).toEqual(['navigate ContactPhotoStack']);
  await expect.element(save).toBeEnabled();

  const chosen: unknown[] = [];
  const onChange = (portrait: unknown) => chosen.push(portrait);
  const cropping = await show(<ContactPhotoScreen />, { params: { photo, onChange } });
  await cropping.getByRole('button', { name: 'Done' }).click();
  // The largest centred square of 300 × 200 has sides of 200 and starts at x = (300 - 200) / 2 =
  // 50.
  const crop = { x: 50, y: 0, width: 200, height: 200 };
  await expect.poll(() => cropping.device.pictures.changes).toMatchObject([{ crop, maxWidth: 512 }]);
  // The photo came in as 'image/png', but the portrait is handed on as a JPEG.
  expect(chosen).toMatchObject([{ path: `${path}, changed`, mime: 'image/jpeg' }]);
});
