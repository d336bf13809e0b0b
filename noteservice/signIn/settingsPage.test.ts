/*
 * Posts forms to the settings page as a signed-in person and checks both the text of the answer
 * and what the accounts hold afterwards. `send` puts the person's token into the cookie, while the
 * `account` field says whom the form is meant for, so a test can make the two disagree. Each test
 * starts with a service of its own, which keeps names, passwords and counted mistakes from
 * reaching the next one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { QDRSErrorCode, TContactType } from '../../protocol/service';
import { joinBusiness } from '../accounts/business';
import { type TestPerson, type TestService, testService } from '../testClient';

let running: TestService;
beforeEach(async () => {
  running = await testService();
});
afterEach(() => running.end());

/** Sends a form of the page on which `person` is signed in. */
async function send(person: TestPerson | null, fields: Record<string, string | number>, headers = {}) {
  // Form values are text, so numeric ids are converted first. Without a person the cookie is
  // empty, which stands for nobody being signed in.
  const body = new URLSearchParams(Object.entries(fields).map(([name, value]) => [name, String(value)]));
  const cookie = person ? `auth="${person.token}"` : '';
  const answer = await fetch(`${running.url}/Settings.action`, {
    method: 'POST',
    body,
    headers: { cookie, ...headers },
  });
  return answer.text();
}
const nameOf = ({ id }: { id: number }) => running.service.accounts.byID(id)!.name;

test('people get the name that they enter, also in their business and in chats', async () => {
  const [ann, ben] = [await running.signIn(), await running.signIn('ben@example.com')];
  const { messages, accounts } = running.service;
  const [from, to] = [accounts.byID(ann.id)!, accounts.byID(ben.id)!];
  messages.create(from, [{ type: TContactType.EMAIL, id: to.email }], { body: 'Hello' }, false);
  // Taken before the renaming, so that the chunk read from here on has Ann's identity only if the
  // new name was sent out as a change.
  const known = messages.newest(ben.id);
  const { vaultUserID } = joinBusiness(accounts, ann.id, { id: 7, name: 'Harbour Works' });
  // The tab becomes a plain space, and the blanks and the line separator at the ends are cut off.
  expect(await send(ann, { account: ann.id, name: ' Ann\tBerg\u2028 ' })).toContain('value="Ann Berg"');
  expect([nameOf(ann), nameOf({ id: vaultUserID })]).toEqual(['Ann Berg', 'Ann Berg']);
  expect(messages.chunk(to, known).identities).toMatchObject([{ contact: { name: 'Ann Berg' } }]);
  const { authenticationToken } = await ann.user('authenticateToBusiness');
  const { name } = await running.withToken(authenticationToken!).note('getUserNotebook');
  expect(name).toBe('Ann Berg’s notebook');
});

test('a name keeps what scripts and emoji need, and nothing that turns the text around it', async () => {
  const ann = await running.signIn();
  // The name holds a zero-width non-joiner, a joiner inside an emoji and a variation selector, all
  // invisible but needed. The override and the isolate put around it below change the direction of
  // text and must go.
  const name = 'علی\u200cرضا 👩🏽\u200d🚀 ❤\ufe0f';
  await send(ann, { account: ann.id, name: `\u202e${name}\u2067` });
  expect(nameOf(ann)).toBe(name);
});

// Each row has the end of the test's title, the form to send and the text expected in the answer.
// The names without visible characters include a filler letter that isn't white space, so trimming
// alone wouldn't leave them empty.
test.each<[string, (ann: TestPerson, ben: TestPerson) => Promise<string>, said: string]>([
  ['without a sign-in', (ann) => send(null, { account: ann.id, name: 'Eve' }), 'Nothing was changed'],
  [
    'once another account is signed in',
    (ann, ben) => send(ben, { account: ann.id, name: 'Eve' }),
    'Nothing was changed',
  ],
  [
    'from another site',
    (ann) => send(ann, { account: ann.id, name: 'Eve' }, { origin: 'https://eve.example' }),
    'Not from a page of another origin',
  ],
  ['without a name', (ann) => send(ann, { account: ann.id, name: ' \t' }), 'Enter a name'],
  [
    'with a name that nobody can see',
    (ann) => send(ann, { account: ann.id, name: '\u200b\u3164 \u200d\u202e' }),
    'Enter a name',
  ],
  [
    'with a wrong old password',
    (ann) => send(ann, { account: ann.id, old: 'secret2', password: 'longer1', repeated: 'longer1' }),
    'The old password is not right',
  ],
])('a form that is sent %s changes nothing', async (_, submit, said) => {
  const [ann, ben] = [await running.signIn(), await running.signIn('ben@example.com')];
  const { accounts } = running.service;
  // Both accounts are compared, because in one row the form names Ann while Ben is the one signed
  // in.
  const before = [accounts.byID(ann.id), accounts.byID(ben.id)];
  expect(await submit(ann, ben)).toContain(said);
  expect([accounts.byID(ann.id), accounts.byID(ben.id)]).toEqual(before);
});

test('a new password signs out all devices but the one on which it is chosen', async () => {
  const [phone, laptop] = [await running.signIn(), await running.signIn()];
  const { accounts } = running.service;
  // The page has a token of its own, made from the phone's. Changing the password with it must
  // therefore spare the phone's session, while the laptop's ends.
  const page = { ...phone, token: accounts.pageToken(phone.token) };
  const passwords = { old: 'secret1', password: 'longer1', repeated: 'longer1' };
  expect(await send(page, { account: phone.id, ...passwords })).toContain('Your new password is set');
  await phone.user('getUser');
  await expect(laptop.user('getUser')).rejects.toMatchObject({ errorCode: QDRSErrorCode.INVALID_AUTH });
  expect(accounts.checkPassword(accounts.byID(phone.id)!, 'longer1')).toBe(true);
});

test('after too many wrong old passwords, people learn that they have to wait', async () => {
  const ann = await running.signIn();
  const choose = (old: string) =>
    send(ann, { account: ann.id, old, password: 'longer1', repeated: 'longer1' });
  // Ten wrong guesses, 0 to 9, still get the ordinary answer. The eleventh try has the right
  // password and is refused all the same.
  for (let i = 0; i < 10; i++) expect(await choose(`guess ${i}`)).toContain('The old password is not right');
  expect(await choose('secret1')).toContain('Try again in an hour');
});

test('the letter that confirms an address outlives a new password', async () => {
  const ann = { email: 'ann@example.com', password: 'secret1' };
  const post = (path: string, fields: Record<string, string>) =>
    fetch(running.url + path, { method: 'POST', body: new URLSearchParams(fields) });
  await post('/CreateUserJSON.action', ann);
  const phone = await running.signIn(ann.email);
  await send(phone, { account: phone.id, old: 'secret1', password: 'longer1', repeated: 'longer1' });
  // The link is read only after the password was changed, so the letter must still be there, and
  // posting to it must still confirm the address.
  const [, link] = /href="\.(\/ConfirmAddress[^"]+)"/.exec(await (await phone.get('/mail')).text())!;
  await post(link!, { password: 'longer1' });
  expect(running.service.accounts.byID(phone.id)!.isUnconfirmed).toBeUndefined();
});
