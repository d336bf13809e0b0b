/*
 * Covers how chats are listed, searched and named by their members, how messages are grouped, and
 * which failures count as something gone. The builders below fill in just the fields that these
 * functions read.
 */
import { expect, test } from 'vitest';
import { MultiError, NotFoundError } from '../../../core/errors';
import type { Message, Participant, Thread } from './documents';
import {
  groupMessagesBySender,
  isOnlyNotFoundErrors,
  matchingThreads,
  othersOf,
  shownThreads,
} from './threads';

const person = (id: string, email = `${id}@example.com`) =>
  ({ id, rootID: `root ${id}`, name: id, email }) as Participant;
/**
 * An unread thread was read up to '1' while its newest message is '9'; a null maxMessageID stands
 * for a thread without messages.
 */
const thread = (id: string, isRead: boolean, people = ['me', 'ben'], maxMessageID: string | null = '9') =>
  ({
    id,
    maxMessageID,
    maxReadMessageID: isRead ? maxMessageID : '1',
    participants: people.map((name) => person(name)),
  }) as Thread;
const idsOf = (threads: readonly Thread[]) => threads.map(({ id }) => id).join('');

test('unread chats come first; those without a message or with somebody blocked alone are left out', () => {
  const list = [
    thread('A', true),
    thread('B', false),
    thread('C', true),
    thread('D', false),
    thread('empty', true, ['me', 'ben'], null),
    thread('blocked', false, ['me', 'zoe']),
    thread('E', true, ['me', 'ben', 'zoe']),
  ];
  // B and D are unread and come first, and both groups keep the order of the list. E stays
  // although zoe is blocked, because ben is in it too.
  expect(idsOf(shownThreads(list, new Set(['zoe'])))).toBe('BDACE');
});

test('a search finds messages before people, in any case and without accents', () => {
  const list = [thread('A', true, ['me', 'Ann']), thread('B', true, ['me', 'Łucía']), thread('C', true)];
  // C comes first through its message, though it is last in the list; A matches by its email.
  expect(idsOf(matchingThreads(list, ' ANN@ex', new Set(['C'])))).toBe('CA');
  expect(idsOf(matchingThreads(list, 'lucia', new Set()))).toBe('B');
  expect(idsOf(matchingThreads(list, '  ', new Set()))).toBe('ABC');
});

test('the user is not among the others, whichever identity the chat knows', () => {
  const me = { id: 'root me', email: 'me@work.example', relatedIdentities: [{ id: 'work' }] };
  // 'work' is found among the related identities and 'me' by its rootID; the emails all differ
  // from the user's.
  const others = othersOf([person('work'), person('me'), person('ben')], me as never);
  expect(others.map(({ id }) => id)).toEqual(['ben']);
});

test('the picture stands where somebody’s messages end', () => {
  const messages = ['x', 'x', 'y', 'y', 'y'].map((creator) => ({ creator }) as Message);
  // The fifth message has a picture only because it is the oldest in the list; its run ends at the
  // third.
  expect(groupMessagesBySender(messages, []).map(({ hasPicture }) => hasPicture)).toEqual([
    true,
    false,
    true,
    false,
    true,
  ]);
});

test('a failure besides what has gone is one', () => {
  const gone = new NotFoundError('1', 'gone');
  expect(isOnlyNotFoundErrors(new MultiError([gone, gone]))).toBe(true);
  expect(isOnlyNotFoundErrors(new MultiError([gone, new Error('disk')]))).toBe(false);
});
