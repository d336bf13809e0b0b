/*
 * Shows the chat screens in a real browser page on a fake data layer, and uses them as a person
 * would, with clicks, keys, wheel and swipes. For a thread that exists, open sets up layer and
 * screen together; for the list and for new chats, a test sets its own layer and then calls
 * showScreen. The handlers read variables of the test, so a test changes those and calls push to
 * have the screen take in the new state. What went out is collected in arrays, which are polled
 * because sending takes time.
 */
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { RetryError, ServiceError } from '../../../core/errors';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { SplitViewContext } from '../../app/split/SplitView';
import { destroyWatcherCache } from '../../data/client';
import { FormDraftsProvider } from '../../data/formDrafts';
import { testDataLayer } from '../../data/testDataLayer';
import { drag, listen, show, wait } from '../../kit/testScreen';
import { Framed } from '../../notes/testFramed';
import { useReturnedMessages } from './drafts';
import { WorkChatThreadList } from './list/WorkChatThreadList';
import { WorkChatThreadCreation } from './new/WorkChatThreadCreation';
import { decodeXML } from './text';
import { WorkChatThreadView } from './thread/WorkChatThreadView';

// With spy, the module keeps its real code and its calls are recorded, so that a test can count
// which texts were decoded.
vi.mock('./text', { spy: true });

const me = { id: 'me', email: 'me@example.com', relatedIdentities: [] };
const ben = { id: 'ben', rootID: 'ben', name: 'Ben', email: 'ben@example.com' };
/**
 * A hook runs only within a component. This one draws nothing and stands beside the chat, under
 * the same navigator.
 */
const Returned = () => {
  useReturnedMessages();
  return null;
};
/**
 * Opens a thread of 30 messages, all of them read. The cache goes first, or results from the test
 * before could show up in this one.
 */
async function open() {
  destroyWatcherCache();
  // The value of created also becomes the id and gives the order: Message 1 has 0 and Message 30
  // has 29. A test adds a newer message with 30 and an older one with -1.
  const said = Array.from({ length: 30 }, (_, i) => ({
    created: i,
    creator: 'ben',
    label: `Message ${i + 1}`,
  }));
  // The handlers hold the array said itself, so tests have to change it in place. The list refused
  // is looked up on state at each call and may be replaced.
  const state = { said, refused: [] as object[] };
  const discarded: unknown[] = [];
  const sent: unknown[] = [];
  const layer = testDataLayer({
    // A message is recorded only after 100 ms, when it has arrived, so the order in sent is the
    // order of arrival. The new length is above 0, which makes success true.
    messageSendToThread: ({ content }) => wait(100).then(() => ({ success: sent.push(content) > 0 })),
    me: () => ({ profile: me }),
    Thread: () => ({
      id: 't',
      maxMessageID: `${said.length}`,
      maxReadMessageID: `${said.length}`,
      participants: [{ ...me, rootID: 'me' }, ben],
    }),
    // The page is answered with the newest first. It is the copy from map that is reversed, and
    // said keeps its order.
    MessagesInThread: () => ({
      nextPageKey: null,
      list: said.map((message) => ({ unindexed: { ...message, id: `${message.created}` } })).reverse(),
    }),
    RefusedMutations: () => state.refused,
    refusedMutationDiscard({ mutationID }) {
      discarded.push(mutationID);
      return { success: true };
    },
  });
  const { device } = await show(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <Framed Content={WorkChatThreadView} />
      <Returned />
    </NavigatorContext>,
    { params: { threadID: 't' } },
  );
  return { state, discarded, sent, device, push: layer.push };
}

test('the field takes no more than can be sent, where an apostrophe has the room of six letters', async () => {
  const { sent } = await open();
  await page.getByRole('textbox').fill("'".repeat(500));
  await page.getByRole('button', { name: 'Send' }).click();
  // Each apostrophe is sent as an entity of six characters, so 339 of the 500 take up 2034. The
  // field has to count the escaped length, not the typed one.
  await expect.poll(() => sent).toEqual(['&apos;'.repeat(339)]);
  // The keyboard stays for the next one.
  await expect.element(page.getByRole('textbox')).toHaveFocus();
});

test('whoever reads older messages stays there, and hears of a new one', async () => {
  const { state, push } = await open();
  await expect.element(page.getByText('Message 30')).toBeInViewport();
  // Scrolls away from the end, so that the chat has a reader whose place it must keep.
  await userEvent.wheel(page.getByText('Message 30'), { delta: { y: -600 } });
  const older = page.getByText('Message 20', { exact: true });
  await expect.element(older).toBeInViewport();
  // Measured before the message comes, to compare with the place afterwards.
  const { top } = older.element().getBoundingClientRect();
  state.said.push({ created: 30, creator: 'ben', label: 'The newest' });
  await push();
  const button = page.getByRole('button', { name: 'New message' });
  await expect.element(button).toBeVisible();
  // With 0 digits, less than half a pixel of difference is allowed. A list that grew without
  // holding its place would have moved the row.
  expect(older.element().getBoundingClientRect().top).toBeCloseTo(top, 0);
  // Long enough for the row to slide over it.
  await button.click({ delay: 300 });
  await expect.element(page.getByText('The newest')).toBeInViewport();
  // At the newest message there is nothing left to point to, so the button goes.
  await expect.element(button).not.toBeInTheDocument();
});

test('a new message draws none of the others again', async () => {
  const { state, push } = await open();
  await expect.element(page.getByText('Message 30')).toBeInViewport();
  // Forgets the calls of the first drawing, which has to be over by now. From here on, only what
  // the new message causes is counted.
  const drawn = vi.mocked(decodeXML).mockClear();
  state.said.push({ created: 30, creator: 'me', label: 'The newest' });
  await push();
  await expect.element(page.getByText('The newest')).toBeInViewport();
  // A call with any other label would mean that an old row decoded its text again.
  expect(drawn.mock.calls.filter(([label]) => label !== 'The newest')).toEqual([]);
});

test('who only hears a chat of two is told who writes, and what the other one adds, but nothing old or own', async () => {
  const { state, push } = await open();
  await expect
    .element(page.getByRole('listitem').filter({ hasText: 'Message 30' }))
    .toHaveTextContent('ben@example.com');
  // Begins once the chat stands there, so what is heard comes from the messages added below.
  const heard = listen();
  // Sorts in place, as the handlers hold this array, and waits until there are as many rows as
  // messages. Otherwise two additions could be drawn, and told, as one.
  const add = async (...messages: typeof state.said) => {
    state.said.push(...messages);
    state.said.sort((a, b) => a.created - b.created);
    await push();
    await expect.poll(() => page.getByRole('listitem').elements().length).toBe(state.said.length);
  };
  // With -1 it sorts before all the others, like an older page that is loaded late. It must not be
  // told as news.
  await add({ created: -1, creator: 'ben', label: 'An older one' });
  await add({ created: 30, creator: 'me', label: 'A rope?' });
  await add({ created: 31, creator: 'ben', label: 'Yes' });
  const last = { created: 33, creator: 'ben', label: 'Rope &amp; tent' };
  // Two messages come in one push. The first has the same text as the one before, so it would be
  // lost if news were told apart by text.
  await add({ created: 32, creator: 'ben', label: 'Yes' }, last);
  const yes = 'ben@example.com: Yes';
  // One entry for each push that brought something from Ben, with a line for each message and the
  // entity decoded. The older message and the user's own are missing from it.
  await expect.poll(() => heard).toEqual([yes, `${yes}\nben@example.com: Rope & tent`]);
});

test.each(['network', 'service'])(
  'who can’t be written to is marked once the %s is back, and keeps the message from going',
  async (what) => {
    destroyWatcherCache();
    let isDown = true;
    testDataLayer({
      me: () => ({ profile: me }),
      ProfileList: () => ({ list: [] }),
      // Only Cora is ever refused, and only once the service is back. Any other address gets the
      // RetryError to the end, so Ben is never confirmed, and that alone must not keep the message
      // from going.
      threadValidateRecipients({ emails }) {
        if (!isDown && String(emails).startsWith('cora'))
          throw new ServiceError('QDRSInvalidContactsException contacts', '');
        throw new RetryError('No network', 1, 'NO_CONNECTION');
      },
    });
    const { device } = await show(
      <NavigatorContext value={new Navigator({ Home: null })}>
        <FormDraftsProvider userID={what}>
          <Framed Content={WorkChatThreadCreation} />
        </FormDraftsProvider>
      </NavigatorContext>,
    );
    await page.getByPlaceholder('Type a message…').fill('Lunch?');
    const send = page.getByRole('button', { name: 'Send' });
    const choose = async (address: string) => {
      await page.getByLabelText('Enter name or email').fill(address);
      await userEvent.keyboard('{Enter}');
    };
    // The user's own address, in other letter case. The field takes it and empties, but it is no
    // recipient, so there is still nobody to send to.
    await choose('Me@Example.com');
    await expect.element(page.getByLabelText('Enter name or email')).toHaveValue('');
    await expect.element(send).toBeDisabled();
    await choose('ben@example.com');
    await expect.element(send).toBeEnabled();
    await choose('cora@example.com');
    await expect.element(page.getByRole('button', { name: 'Clear cora@example.com' })).toBeVisible();
    // In the other case the device stays reachable and only the service fails, so the screen can't
    // rely on the network alone to tell it when to ask again.
    if (what === 'network') device.setReachable(false);
    await expect.element(send).toBeEnabled();
    // This has to change before the network returns, or a check that begins at once would still
    // meet the RetryError.
    isDown = false;
    device.setReachable(true);
    await expect.element(page.getByRole('alert')).toHaveTextContent('invalid recipient');
    await expect.element(send).toBeDisabled();
    // Without Cora only Ben is left, who is unconfirmed but not refused, so the message may go.
    await page.getByRole('button', { name: 'Clear cora@example.com' }).click();
    await expect.element(send).toBeEnabled();
  },
);

test('without a network the first message of a chat stays in its box', async () => {
  destroyWatcherCache();
  testDataLayer({
    me: () => ({ profile: me }),
    ProfileList: () => ({ list: [] }),
    // It waits for the service, for as long as the app runs.
    threadCreate: () => new Promise(() => {}),
  });
  const { device } = await show(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <Framed Content={WorkChatThreadCreation} />
    </NavigatorContext>,
  );
  // Goes offline only after the screen is up. The mutation would never answer, so the screen has
  // to speak up by itself instead of waiting for it.
  device.setReachable(false);
  const message = page.getByPlaceholder('Type a message…');
  await message.fill('Lunch?');
  await page.getByLabelText('Enter name or email').fill('ben@example.com');
  await userEvent.keyboard('{Enter}');
  await page.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(message).toHaveValue('Lunch?');
});

test('a message that the service refuses stands in its box again, before what was typed since', async () => {
  const { state, discarded, push } = await open();
  const box = page.getByRole('textbox');
  await box.fill('and tea');
  // The content is escaped, as it was sent. It has to be decoded before it goes back into the box.
  state.refused = [
    {
      mutationID: 'r',
      chatMessage: { thread: 't', content: 'Rope &amp; tent' },
      isKept: true,
    },
  ];
  await push();
  await page.getByRole('button', { name: 'OK' }).click();
  // The returned text comes first, with a line break before what was already typed, so neither is
  // lost.
  await expect.element(box).toHaveValue('Rope & tent\nand tea');
  // The refusal is discarded once its text is back in the box; if it stayed, the same message
  // could be returned again.
  expect(discarded).toEqual(['r']);
});

test('a second message that comes while the first is on its way goes after it, and on its own', async () => {
  const { sent } = await open();
  const box = page.getByRole('textbox');
  // The first message takes 100 ms to arrive, so the second is sent off while that is still
  // pending. Two entries in this order show that they were neither joined nor swapped.
  for (const message of ['Rope', 'Tent']) {
    await box.fill(message);
    await page.getByRole('button', { name: 'Send' }).click();
  }
  await expect.poll(() => sent).toEqual(['Rope', 'Tent']);
  await expect.element(box).toHaveValue('');
});

// The columns are the name of the test, whether there is a mouse, what is sent, and what stays in
// the box.
test.each([
  ['with a mouse and keys, Enter sends and Shift begins a line', true, ['Rope'], 'Tent\nTea'],
  ['on a phone, Enter begins a line', false, [], 'Rope\nTent\nTea'],
])('%s', async (_, hasMouse, expected, left) => {
  const { sent, device } = await open();
  device.host.device.hasMouse = hasMouse;
  const box = page.getByRole('textbox');
  // Filling with nothing puts the focus into the box, where the keys that follow have to go.
  await box.fill('');
  // Shift is held for the second Enter only. With a mouse, the first Enter sends Rope and the
  // second breaks the line; on a phone both break it.
  await userEvent.keyboard('Rope{Enter}Tent{Shift>}{Enter}{/Shift}Tea');
  await expect.poll(() => sent).toEqual(expected);
  await expect.element(box).toHaveValue(left);
});

test('the Enter that takes over a composed word doesn’t send it, also where it comes after the composition', async () => {
  const { sent, device } = await open();
  device.host.device.hasMouse = true;
  const box = page.getByRole('textbox');
  await box.fill('寿司');
  // Makes the key event by hand, since the two cases differ only in keyCode. Browsers give 229 for
  // a key that the input method has taken, and 13 for a plain Enter.
  const press = (keyCode: number) =>
    box.element().dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter', keyCode, bubbles: true }));
  press(229);
  // Another text than before, so that sent shows which of the two presses sent it. Had the first
  // one done so, the shorter word would be there too.
  await box.fill('寿司と茶');
  press(13);
  await expect.poll(() => sent).toEqual(['寿司と茶']);
});

const everybody = () => ({ profile: { ...me, rootID: 'me', username: 'me', name: 'Me' } });
/**
 * Shows any screen in its frame, with the params it would get from navigation. The data layer has
 * to be set before this is called, since the screen asks for its data when it is drawn.
 */
const showScreen = (Content: Parameters<typeof Framed>[0]['Content'], params = {}) => {
  destroyWatcherCache();
  return show(
    <NavigatorContext value={new Navigator({ Home: null })}>
      <Framed Content={Content} />
    </NavigatorContext>,
    { params },
  );
};

test('a new chat waits for who is still being written down, and says what is no address', async () => {
  const sent: unknown[] = [];
  testDataLayer({
    me: everybody,
    ProfileList: () => ({ list: [] }),
    threadValidateRecipients: () => ({ success: true }),
    // The new length of sent serves as the id of the thread, so the first chat gets the id 1.
    threadCreate: ({ emails }) => ({ result: String(sent.push(emails)) }),
  });
  await showScreen(WorkChatThreadCreation);
  const field = page.getByLabelText('Enter name or email');
  await field.fill('ben@example.com');
  await userEvent.keyboard('{Enter}');
  // Has no at sign and no Enter after it, so it is still in the field when the user goes on to the
  // message.
  await field.fill('cora.example.com');
  await page.getByPlaceholder('Type a message…').fill('Lunch?');
  await expect.element(page.getByRole('alert')).toHaveTextContent("You've entered an invalid recipient.");
  // Forced, because a click would otherwise wait for the button to be enabled. It must have no
  // effect.
  await page.getByRole('button', { name: 'Send' }).click({ force: true });
  await field.fill('cora@example.com');
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
  // A whole address needs no Enter.
  await page.getByRole('button', { name: 'Send' }).click();
  // A single entry shows that the forced click sent nothing, and that the address left in the
  // field went along with the entered one.
  await expect.poll(() => sent).toEqual([['ben@example.com', 'cora@example.com']]);
});

test('an address to which no message may go is marked when that was refused', async () => {
  // Serves for the check and for the sending, so the address is refused whichever of them comes
  // first.
  const refuse = () => {
    throw new ServiceError('QDRSInvalidContactsException contacts', '');
  };
  testDataLayer({
    me: everybody,
    ProfileList: () => ({ list: [] }),
    threadValidateRecipients: refuse,
    threadCreate: refuse,
  });
  await showScreen(WorkChatThreadCreation);
  await page.getByLabelText('Enter name or email').fill('cora@example.com');
  await page.getByPlaceholder('Type a message…').fill('Lunch?');
  await page.getByRole('button', { name: 'Send' }).click();
  await page.getByRole('button', { name: 'OK' }).click();
  await expect.element(page.getByRole('alert')).toHaveTextContent("You've entered an invalid recipient.");
  // A refused message isn't lost: the text stays while the user corrects the address.
  await expect.element(page.getByPlaceholder('Type a message…')).toHaveValue('Lunch?');
});

test('what is typed while the first message of a chat is on its way stands in that chat’s box', async () => {
  const kept: Record<string, unknown> = {};
  // Will hold the function that answers threadCreate, so that the test decides how long the first
  // message is on its way.
  let answer = (_: object) => {};
  testDataLayer({
    me: everybody,
    ProfileList: () => ({ list: [] }),
    threadValidateRecipients: () => ({ success: true }),
    threadCreate: () =>
      new Promise((done) => {
        answer = done;
      }),
    // Keeps the latest draft for each key, so the test can see under which chat a text is stored.
    formDraftKeep({ key, draft }) {
      kept[String(key)] = draft;
      return { success: true };
    },
  });
  const { log } = await showScreen(WorkChatThreadCreation);
  await page.getByLabelText('Enter name or email').fill('ben@example.com');
  await userEvent.keyboard('{Enter}');
  const message = page.getByPlaceholder('Type a message…');
  await message.fill('Lunch?');
  await page.getByRole('button', { name: 'Send' }).click();
  // The box empties at the sending, not at the answer, so there is room to type on.
  await expect.element(message).toHaveValue('');
  await message.fill('At one');
  answer({ result: 'u' });
  // The thread u exists only now. The text typed meanwhile moves to the draft of that thread, and
  // the one for a new chat is cleared, or it would turn up in the next new chat.
  await expect.poll(() => kept).toMatchObject({ 'new chat': null, 'message u': 'At one' });
  expect(log).toContain('pop');
});

/**
 * Tells the list that a chat stands beside it. The cast is there because the other fields of the
 * context are left out.
 */
const ListBesideChat = () => (
  <SplitViewContext value={{ isSplitMounted: true } as never}>
    <WorkChatThreadList />
  </SplitViewContext>
);

test('the list marks the chat that is open beside it, and a search that finds none says so', async () => {
  const thread = { id: 't', maxMessageID: '1', maxReadMessageID: '1', lastMessageSentAt: 1 };
  testDataLayer({
    me: everybody,
    Threads: () => ({ list: [{ ...thread, participants: [{ ...me, rootID: 'me' }, ben] }] }),
    ProfileList: () => ({ list: [] }),
    // The search of the service finds nothing in either case, so the row that comes back for Be
    // has to be found by the name of its participant.
    SearchEx: () => ({ results: [{ results: [] }], meta: null }),
    MessagesInThread: () => ({ nextPageKey: null, list: [] }),
  });
  // The threadID is that of the only thread in the list, which makes it the open one.
  await showScreen(ListBesideChat, { isSearchBarFocus: true, threadID: 't' });
  const row = page.getByText('Ben', { exact: true });
  await expect.element(row).toBeVisible();
  await expect.element(page.getByRole('button', { name: /^Ben/ })).toHaveAttribute('aria-current', 'true');
  await page.getByPlaceholder('Search chats').fill('Lisa');
  await expect.element(page.getByText('No chats found')).toBeVisible();
  await expect.element(row).not.toBeInTheDocument();
  await page.getByPlaceholder('Search chats').fill('Be');
  await expect.element(row).toBeVisible();
});

test('who opens the chats before all have come sees that, and not that there are none', async () => {
  let isChatComing = true;
  const { push } = testDataLayer({
    me: everybody,
    // The list is empty throughout. Only isChatComing tells whether that means not yet or none.
    Threads: () => ({ list: [] }),
    ProfileList: () => ({ list: [] }),
    SyncState: () => ({ isChatComing }),
  });
  await showScreen(WorkChatThreadList);
  const [coming, none] = ['Syncing…', 'Start a conversation'].map((words) => page.getByText(words));
  await expect.element(coming!).toBeVisible();
  await expect.element(none!).not.toBeInTheDocument();
  isChatComing = false;
  await push();
  await expect.element(none!).toBeVisible();
  await expect.element(coming!).not.toBeInTheDocument();
});

test('a chat that was swiped open closes at a touch beside it, but not at one on its button', async () => {
  testDataLayer({
    me: everybody,
    Threads: () => ({ list: [{ id: 't', maxMessageID: '1', participants: [{ ...me, rootID: 'me' }, ben] }] }),
    ProfileList: () => ({ list: [] }),
  });
  await showScreen(WorkChatThreadList);
  const row = page.getByText('Ben', { exact: true });
  await expect.element(row).toBeVisible();
  // Measured anew at each call, since the row moves.
  const left = () => row.element().getBoundingClientRect().left;
  const before = left();
  const button = page.getByRole('button', { name: 'Delete' });
  const swipe = async () => {
    await drag(row.element(), [
      [-20, 0],
      [-60, 0],
      [-90, 0],
    ]);
    // The finger goes 90 pixels to the left, but the row comes to rest at 75.
    await expect.poll(() => left()).toBe(before - 75);
    // Until then, the row counts as moving.
    await wait(300);
  };
  await swipe();
  // A drag without any steps is a mere touch, here on the heading and so outside the row.
  await drag(page.getByRole('heading').element(), []);
  await expect.poll(left).toBe(before);
  await swipe();
  // Long enough for the row to slide over it.
  await button.click({ delay: 300 });
  // The question shows that the touch reached the button, and did not just close the row as the
  // one on the heading did.
  await expect.element(page.getByText('Delete chat?')).toBeVisible();
});
