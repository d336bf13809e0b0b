/*
 * Tests the way from a picture of a card to a contact note: how the screen reads, saves and
 * leaves, what markup comes from a contact, and how phone numbers are written. The screen tests
 * start with `openCard`, which replaces the reading query and the note import and collects the
 * owner's callbacks in `answers`, so their order can be compared. The other tests call the
 * converting functions directly.
 */
import { expect, test, vi } from 'vitest';
import type { Contact } from '../../../pages/editor/protocol';
import { readContact } from '../../../qdml';
import { noteImportMutation } from '../../data';
import { show, wait } from '../../kit/testScreen';
import { noContact } from '../contact/ContactForm';
import { phoneFormat, shownPhone } from '../contact/phone';
import { BusinessCardScreen } from './BusinessCardScreen';
import { cardContactOf, generateQDMLFromContactInfo } from './cardNote';
import { processCardImageQuery } from './documents';

/**
 * Has a second name, which `readCard` drops, and a mobile number besides the phone, which has no
 * line of its own on the card and must turn up in the notes.
 */
const read = {
  name: ['Ann Miller', 'A. M.'],
  title: ['Smith'],
  company: ['Iron & Co'],
  phones: ['+46701234567'],
  mobile: ['12'],
  emails: ['ann@x.example'],
  addresses: [],
  urls: [],
  otherUrls: [],
  twitter: [],
};

/**
 * `answer` takes the place of the service's reply, so a test can let it succeed, reject or find
 * nothing. `params` overrides single route params.
 */
async function openCard(answer: () => Promise<unknown>, params = {}) {
  const asked = vi.spyOn(processCardImageQuery, 'execute').mockImplementation(answer as never);
  // Clears the calls counted so far, so that `calls[0]` and the number of calls belong to the
  // current test.
  const saved = vi.spyOn(noteImportMutation, 'execute').mockClear();
  saved.mockResolvedValue({ noteID: 'n', attachmentHashes: [] });
  const answers: string[] = [];
  const screen = await show(<BusinessCardScreen />, {
    params: {
      imageUrl: 'cache/card',
      imageMime: 'image/jpeg',
      shouldDoImageScan: true,
      onDone: () => answers.push('done'),
      onReturnToCamera: (reason: string) => answers.push(reason),
      // Reports the change at once, so the screen can leave without a wait.
      onChangeCurrentImageContentType: (type: number, done: () => void) => {
        answers.push(`type ${type}`);
        done();
      },
      onWrite: () => answers.push('written'),
      ...params,
    },
  });
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  return { ...screen, asked, saved, answers, press };
}

test('a card that was read becomes a note with what was corrected', async () => {
  const { asked, saved, answers, press, log, getByLabelText } = await openCard(async () => read);
  // The type sent is only the part behind the slash: 'image/jpeg' becomes 'jpeg'.
  expect(asked.mock.calls[0]![0]).toMatchObject({ imageUri: 'cache/card', imageType: 'jpeg' });
  await getByLabelText('Job title').fill('Farrier');
  await press('Save');
  await press('Done');
  // Takes the markup out, because it is read back as a contact below instead of being compared as
  // text.
  const [{ noteContent, ...note }] = saved.mock.calls[0]! as [{ noteContent: string }];
  expect(note).toMatchObject({
    label: 'Business Card',
    contentClass: 'business-card',
    attachments: [{ path: 'cache/card', mime: 'image/jpeg' }],
  });
  // `readCard` lists the phone before the mobile number. The first gets the phone line, and the
  // second goes below the card with its type in front, as 'Mobile: 12'.
  expect(readContact(noteContent)).toMatchObject({
    fullName: 'Ann Miller',
    title: 'Farrier',
    organization: 'Iron & Co',
    phone: [{ type: 'Phone', value: '+46701234567' }],
    notes: 'Mobile: 12',
  });
  // The first 'written' is for the reading and the second for the new job title. A single 'done'
  // shows that the cleanup doesn't answer again after the button.
  expect([log, answers]).toEqual([['pop'], ['written', 'written', 'done']]);
});

test('a card that can’t be read waits for what somebody types, and isn’t lost with the screen', async () => {
  const { saved, answers, device, press, getByText, getByLabelText, unmount } = await openCard(() =>
    Promise.reject(new Error('off')),
  );
  await expect
    .element(getByText('This card couldn’t be read. You can fill in the details yourself.'))
    .toBeVisible();
  await expect.element(getByLabelText('Name')).toHaveFocus();
  await getByLabelText('Name').fill('Ben');
  // The name was typed, so going back asks first. Cancel leaves the card open, and the unmount
  // that follows has to save it.
  device.goBack();
  await press('Cancel');
  await unmount();
  // The cleanup saves without anybody waiting for it, hence the poll. The failed reading wrote
  // nothing, so the one 'written' comes from the typed name.
  await expect.poll(() => answers).toEqual(['written', 'done']);
  expect(saved).toHaveBeenCalledTimes(1);
});

test('a note that can’t be made leaves everything where it is', async () => {
  const { saved, answers, press, getByText, getByLabelText } = await openCard(async () => read);
  // Fails just once. The second press gets the good result that `openCard` has set.
  saved.mockRejectedValueOnce(new Error('The disk is full'));
  await press('Save');
  await expect.element(getByText('The disk is full')).toBeVisible();
  await press('OK');
  await expect.element(getByLabelText('Name')).toHaveValue('Ann Miller');
  // Only the reading has been written: a failed save calls none of the owner's other callbacks.
  expect(answers).toEqual(['written']);
  // A press right behind the first would count as its second half.
  await wait(400);
  await press('Save');
  await press('Back to camera');
  expect(answers).toEqual(['written', 'Saved']);
});

test('a step back keeps the picture as a page, and deleting asks first', async () => {
  // An answer of null leads to the same notice and empty form as a rejected one.
  const { answers, device, press, log, getByText } = await openCard(async () => null);
  await expect
    .element(getByText('This card couldn’t be read. You can fill in the details yourself.'))
    .toBeVisible();
  await press('Delete');
  await press('Cancel');
  // Not even 'written' is here, since the contact is still the untouched `noContact`.
  expect(answers).toEqual([]);
  device.goBack();
  // Nothing was typed, so going back asks nothing. The type comes before the reason, because the
  // screen leaves only when the change is reported as done.
  await expect.poll(() => answers).toEqual(['type 1', 'ChangedType']);
  expect(log).toEqual(['pop']);
});

/**
 * Holds just the two required fields, so the tests can add what they need.
 */
const bare = { name: 'Ann', resourceHash: 'card' };
test('a contact note has its places in order, also where nothing is known', () => {
  const note = generateQDMLFromContactInfo(bare);
  // Collects the names of the marker comments in the order in which they stand in the note.
  const comments = [...note.matchAll(/<!--x-quilldex:([\w-]+)-->/g)].map(([, name]) => name);
  const details = ['emails', 'phones', 'twitters', 'web', 'linkedin', 'facebook', 'place-address'];
  // The marker for attachments is missing from this list because the picture has taken its place.
  expect(comments).toEqual(['contact-url', ...details, 'note-body']);
  expect(note).toContain('<div style="display:block;width:130px;height:130px;">&nbsp;</div>');
  // No mime was given, so the type falls back to 'image/png'. The count shows that the picture was
  // put in once.
  expect(note.match(/<qd-media [^>]*hash="card" type="image\/png"\/>/g)).toHaveLength(1);
});
test('a contact note says the first of each kind, and names that look like commands stay names', () => {
  // In a replacement string `$&` means the match and `$'` the text behind it, so this name would
  // come out changed if it were ever used as one. Unescaped, its `<b>` would open a tag.
  const note = generateQDMLFromContactInfo({
    ...bare,
    name: "$& <b> $'",
    company: 'Iron & Co',
    emailFields: ['a@x.example', 'b@x.example'],
    phoneFields: [],
    linkedInProfileURL: '',
    urls: ['http://x.example'],
    otherUrls: ['http://a.example', 'b.example'],
    avatarImageHash: 'face',
  });
  // XML itself doesn't define `&nbsp;`, so it is replaced before the strict parser looks for
  // markup that isn't well formed.
  const page = new DOMParser().parseFromString(note.replaceAll('&nbsp;', ' '), 'text/xml');
  expect([page.documentElement.nodeName, page.querySelector('parsererror')]).toEqual(['qd-note', null]);
  expect(readContact(note)).toMatchObject({
    fullName: "$& <b> $'",
    organization: 'Iron & Co',
    email: [{ type: 'Email', value: 'a@x.example' }],
    phone: [],
    social: [],
    website: [{ type: 'web', value: 'x.example' }],
    notes: 'a.example\nb.example',
  });
  // Only the visible text is shortened; the link keeps the whole address.
  expect(note).toContain('<a href="http://x.example">x.example</a>');
});

test('nothing that was written on the form is missing in the note', () => {
  // The type is the value in capitals, such as 'P1' for 'p1'. The search below heeds case, so a
  // label alone can't pass for its value.
  const entries = (...values: string[]) => values.map((value) => ({ type: value.toUpperCase(), value }));
  const contact: Contact = {
    ...noContact,
    fullName: 'name',
    phone: entries('p1', 'p2', 'p3'),
    email: entries('e1', 'e2'),
    website: entries('w1', 'w2'),
    address: entries('a1', 'a2'),
    social: ['twitter', 'Facebook', 'Facebook'].map((type, i) => ({ type, value: `s${i}` })),
    notes: 'tall\nfriendly',
  };
  // `cardContactOf` moves the later entries of each list below the card, and also the second
  // Facebook profile, 's2', as that network has one line.
  const note = generateQDMLFromContactInfo({ ...cardContactOf(contact), resourceHash: 'card' });
  for (const text of [
    'p1',
    'p2',
    'p3',
    'e1',
    'e2',
    'w1',
    'w2',
    'a1',
    'a2',
    's0',
    's1',
    's2',
    'tall',
    'friendly',
  ])
    expect(note).toContain(text);
});

// Characters other than digits don't count, so 'abc' gives nothing. Eight digits leave one for the
// brackets, and of thirteen digits the last is dropped.
test.each([
  ['', ''],
  ['abc', ''],
  ['12', '12'],
  ['1234', '123-4'],
  ['555-1234', '555-1234'],
  ['12345678', '(1) 234-5678'],
  ['(234) 567-8901', '(234) 567-8901'],
  ['+1 (555) 011-9234', '+1 (555) 011-9234'],
  ['1234567890123', '+12 (345) 678-9012'],
])('the number %s is written as %s', (typed, shown) => {
  expect(phoneFormat(typed)).toBe(shown);
});
// Only the first number is regrouped. The others keep their spelling: the one with thirteen
// digits, for example, would lose its last digit in `phoneFormat`.
test.each([
  ['+15550119234', '+1 (555) 011-9234'],
  ['+49 30 1234567', '+49 30 1234567'],
  ['(+49) 30 1234567', '(+49) 30 1234567'],
  ['07911 123456', '07911 123456'],
  ['1234567890123', '1234567890123'],
  ['555 1234 ext 5', '555 1234 ext 5'],
])('the number %s is shown as %s, for it stays the same number', (typed, shown) => {
  expect(shownPhone(typed)).toBe(shown);
});
