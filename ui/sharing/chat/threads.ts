import { causesOf } from '../../../core/errors';
import { includeCompare } from '../../data/labels';
import { formatProfileNames } from '../../data/people';
import type { Message, OwnProfile, Participant, Thread } from './documents';

export const isUnread = (thread: Pick<Thread, 'maxMessageID' | 'maxReadMessageID'>): boolean =>
  !!thread.maxMessageID && thread.maxMessageID !== thread.maxReadMessageID;

/** Everybody in the thread but the user. */
export function othersOf(participants: readonly Participant[], me: OwnProfile): Participant[] {
  const own = new Set([me.id, ...(me.relatedIdentities ?? []).map(({ id }) => id)]);
  return participants.filter(
    ({ id, rootID, email }) => !own.has(id) && !own.has(rootID) && email !== me.email,
  );
}
export const titleOf = (others: readonly Participant[]): string =>
  formatProfileNames(others.map(({ name, label, email, username }) => name || label || email || username));

/** How a single person is called beside what they have written. */
export const senderName = (sender: Participant | undefined): string =>
  sender?.label || sender?.username || sender?.email || '';

interface Blockable {
  id: string;
  isBlocked: boolean | null;
  relatedIdentities: readonly { id: string }[] | null;
}
export const blockedIDs = (profiles: readonly Blockable[]): Set<string> =>
  new Set(
    profiles
      .filter(({ isBlocked }) => isBlocked)
      .flatMap(({ id, relatedIdentities }) => [id, ...(relatedIdentities ?? []).map((one) => one.id)]),
  );

/**
 * Unread threads come first. Threads without a message that the chat shows aren't listed, nor are those whose only other
 * member is blocked.
 */
export function shownThreads(threads: readonly Thread[], blocked: ReadonlySet<string>): Thread[] {
  const shown = threads.filter(
    ({ maxMessageID, participants }) =>
      maxMessageID && (participants.length > 2 || !participants.some(({ id }) => blocked.has(id))),
  );
  return [...shown.filter(isUnread), ...shown.filter((thread) => !isUnread(thread))];
}

/** Threads with a matching message come before those with a matching person. */
export function matchingThreads(
  threads: readonly Thread[],
  search: string,
  withMessage: ReadonlySet<string>,
): readonly Thread[] {
  if (!search.trim()) return threads;
  const isMatch = ({ username, label, name, email }: Participant) =>
    [username, label, name, email].some((text) => text && includeCompare(text, search));
  return [
    ...threads.filter(({ id }) => withMessage.has(id)),
    ...threads.filter(({ id, participants }) => !withMessage.has(id) && participants.some(isMatch)),
  ];
}

export interface ShownMessage extends Message {
  sender: Participant | undefined;
  /** True for the last message of a run by one person, in a list that begins with the newest. */
  hasPicture: boolean;
}
export const groupMessagesBySender = (
  messages: readonly Message[],
  participants: readonly Participant[],
): ShownMessage[] =>
  messages.map((message, i) => ({
    ...message,
    sender: participants.find(({ id, rootID }) => id === message.creator || rootID === message.creator),
    hasPicture: messages[i - 1]?.creator !== message.creator || i === messages.length - 1,
  }));

/** What was asked for has gone, and nothing else went wrong. */
export const isOnlyNotFoundErrors = (error: unknown): boolean =>
  error instanceof Error && causesOf(error).every(({ name }) => name === 'NotFoundError');
