/** What is new to a user in their conversations: each object is in the list once, with its newest number. */
import type { TMessage } from '../protocol/service';
import type { Journal } from './journal';

export function tell(journal: Journal, userID: number, ...names: string[]): void {
  for (const name of names) {
    const event = journal.numbers.next();
    journal.set('events', String(userID), event);
    journal.set(`events:${userID}`, name, null);
    journal.set(`events:${userID}`, name, event);
  }
}
/** What offered these things is new once more, as it is now: without a way to join if the share has ended. */
export function renewOffers(journal: Journal, userID: number, isMeant: (guid: string) => boolean): void {
  const messages = journal.table<TMessage>('messages');
  const offers = [...journal.table(`events:${userID}`).keys()].filter((name) => {
    const [kind, id = ''] = name.split(' ');
    return kind === 'message' && messages.get(id)?.attachments?.some(({ guid }) => guid && isMeant(guid));
  });
  tell(journal, userID, ...offers);
}
