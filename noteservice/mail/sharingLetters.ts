/** Letters about what people share: invitations, copies of notes and requests for access. */
import { type TMessage, TMessageAttachmentType } from '../../protocol/service';
import { businessOf } from '../accounts/business';
import { Level, type SpaceRecord } from '../desk';
import type { NoteRecord } from '../library';
import { type Html, html } from '../pages/html';
import { noteHtml } from '../pages/noteHtml';
import type { Service } from '../service';

interface Letter {
  sent: number;
  text: Html;
}
/**
 * With no addresses the heading still appears, as “To :”, so a caller that wants no letter then
 * has to leave it out itself, as requestLetters does.
 */
export const letterTo = (addresses: readonly string[], text: Html | string): Html =>
  html`<p>To ${addresses.join(', ')}:<br>${text}</p>`;
/**
 * The break goes before each line but the first: "a\nb" gives `a` and `<br>b`. An empty text gives
 * one empty piece.
 */
const lines = (text: string): Html[] =>
  text.split('\n').map((line, i) => (i ? html`<br>${line}` : html`${line}`));

/** A message as it was typed: its markup is escaped once more within the message. */
const typed = (body: string): string =>
  body
    .replace(/<[^<>]*>/g, '')
    .replace(/&lt;br\/&gt;/g, '\n')
    .replace(/&(lt|gt|quot|apos|amp);/g, (_, name: string) => ENTITIES[name]!);
/**
 * The keys are just the names that the last pattern in `typed` captures, which is why the lookup
 * there is asserted to succeed. A name added to one has to be added to the other.
 */
const ENTITIES: Readonly<Record<string, string>> = { lt: '<', gt: '>', quot: '"', apos: "'", amp: '&' };

/** The newest invitations to notes and notebooks, each with the way to what it is about. */
function invitationLetters({ accounts, journal, people }: Service): Letter[] {
  const threads = journal.table<{ people: number[] }>('threads');
  // The journal's map keeps the order in which messages were written, so the end of this list
  // holds the newest. Messages without attachments invite nobody.
  const invitations = [...journal.table<TMessage>('messages').values()].filter(
    (one) => one.attachments?.length,
  );
  // The twenty are taken before unknown senders are dropped, so there may be fewer letters than
  // that.
  return invitations.slice(-20).flatMap(({ attachments, body, messageThreadId, senderId, sentAt }) => {
    const sender = accounts.byID(senderId ?? 0);
    if (!sender) return [];
    const own = people.ofUser(sender).id;
    // Threads list person ids, which differ from user ids, so the sender is translated first and
    // then left out of the addresses.
    const others = threads.get(String(messageThreadId))?.people.filter((id) => id !== own) ?? [];
    const addresses = others.flatMap((id) => people.byID(id)?.email ?? []);
    // A letter is about the first attachment alone: an invitation to three notes names one. The
    // filter above guarantees that there is one.
    const { type, title, guid, userId } = attachments![0]!;
    const link =
      type === TMessageAttachmentType.NOTE
        ? html`<a href="./nl/${userId}/${guid}">Open the note</a>`
        : html`<a href="/">Open the app</a>, where it stands under “Shared with Me”`;
    const about = `${sender.name || sender.username} shares “${title}” with you.`;
    // Tags go before entities are decoded, so a typed `<b>`, stored as `&lt;b&gt;`, stays readable
    // as text. Entities are decoded in a single pass: `&amp;lt;` becomes `&lt;` and not `<`.
    const words = typed(body ?? '');
    const text = html`${about}<br>${words && html`${lines(words)}<br>`}${link}`;
    return [{ sent: sentAt ?? 0, text: letterTo(addresses, text) }];
  });
}

/** A note that was sent as a letter, as it was then. */
export interface MailedNote {
  from: string;
  toAddresses?: string[] | null;
  ccAddresses?: string[] | null;
  subject?: string | null;
  message?: string | null;
  /**
   * The time of delivery: a copy that waited for its sender's confirmation has the time at which
   * it left.
   */
  sent: number;
  note: Pick<NoteRecord, 'title' | 'content'>;
}
/** Of each note. Nobody else is served while the page is made. */
const LONGEST_NOTE = 100_000;
const TOO_LONG = html`<p>The rest of this note is too long for this page.</p>`;
/**
 * The same list holds other mail, and the note is what tells a copy from it.
 */
const isMailedNote = (mail: unknown): mail is MailedNote => (mail as Partial<MailedNote>).note !== undefined;
const copyLetters = ({ mail }: Service): Letter[] =>
  mail
    .filter(isMailedNote)
    .slice(-20)
    .map(({ from, toAddresses, ccAddresses, subject, message, sent, note }) => ({
      sent,
      text: letterTo(
        [...(toAddresses ?? []), ...(ccAddresses ?? [])],
        html`<b>${subject || note.title}</b><br>${lines(
          [`${from} sends you a note.`, message].filter(Boolean).join('\n\n'),
        )}${noteHtml(note.content.slice(0, LONGEST_NOTE), { resources: [], files: '', link: () => null })}${
          note.content.length > LONGEST_NOTE && TOO_LONG
        }`,
      ),
    }));

/** Letters to those who manage a space, about colleagues who have asked for access and haven't been invited yet. */
function requestLetters(service: Service): Letter[] {
  const { accounts } = service;
  const members = accounts.all().flatMap(({ business }) => business ?? []);
  // Colleagues carry the same business, so the map keeps one entry for each id. Three members of
  // business 7 lead to one reading of its library; without this, each request would give three
  // letters.
  const businesses = new Map(members.map(({ id, vaultUserID }) => [id, vaultUserID]));
  const spaces = [...businesses.values()].flatMap((id) => [
    ...service.library(id).table<SpaceRecord>('workspace').values(),
  ]);
  return spaces.flatMap(({ workspace, members, requests }) =>
    Object.entries(requests).flatMap(([userID, sent]) => {
      const asking = accounts.byID(Number(userID));
      const managers = Object.keys(members).filter((id) => members[Number(id)]!.privilege >= Level.MANAGE);
      // A manager who has no business any more gets no letter, even if the space still lists them.
      const addresses = managers.flatMap((id) => {
        const user = accounts.byID(Number(id));
        return user && businessOf(user) ? user.email : [];
      });
      // Letters are worked out anew from the present state, so one disappears as soon as the
      // person who asked is a member.
      if (!asking || asking.isUnconfirmed || members[asking.id] || addresses.length === 0) return [];
      const who = `${asking.name || asking.username} (${asking.email})`;
      const text = `${who} asks for access to the space “${workspace.name}”. Invite them there to let them in.`;
      return [{ sent, text: letterTo(addresses, text) }];
    }),
  );
}

/**
 * These are grouped by kind and not by time; `sent` is there for whoever needs them in order.
 */
export const lettersAboutSharing = (service: Service): Letter[] => [
  ...invitationLetters(service),
  ...copyLetters(service),
  ...requestLetters(service),
];
