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
/** For a share that has ended: what offered it is new once more, without a way to join. */
export function endOffers(journal: Journal, userID: number, guid: string): void {
  const messages = journal.table<TMessage>('messages');
  const offers = [...journal.table(`events:${userID}`).keys()].filter((name) => {
    const [kind, id = ''] = name.split(' ');
    return kind === 'message' && messages.get(id)?.attachments?.some((each) => each.guid === guid);
  });
  tell(journal, userID, ...offers);
}
