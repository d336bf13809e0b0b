/** What is new to a user in their conversations: each object is in the list once, with its newest number. */
import type { TMessage } from '../../protocol/service';
import type { Journal } from '../journal';

export function tell(journal: Journal, userID: number, ...names: string[]): void {
  for (const name of names) {
    const event = journal.numbers.next();
    journal.set('events', String(userID), event);
    journal.set(`events:${userID}`, name, null);
    journal.set(`events:${userID}`, name, event);
  }
}
/**
 * What offered these things is new once more, as it is now: without a way to join if the share has ended. The latest message of
 * the conversation comes after it, since devices take the last one that they hear of for the latest.
 */
export function renewOffers(journal: Journal, userID: number, isMeant: (guid: string) => boolean): void {
  const messages = journal.table<TMessage>('messages');
  const known = [...journal.table(`events:${userID}`).keys()].flatMap((name) => {
    const [kind, id = ''] = name.split(' ');
    return (kind === 'message' && messages.get(id)) || [];
  });
  known.sort((a, b) => a.id! - b.id!);
  const latest = new Map(known.map((message) => [message.messageThreadId, message]));
  const offers = known.filter(({ attachments }) => attachments?.some(({ guid }) => guid && isMeant(guid)));
  const renewed = new Set([...offers, ...offers.map((offer) => latest.get(offer.messageThreadId)!)]);
  tell(journal, userID, ...[...renewed].map(({ id }) => `message ${id}`));
}
