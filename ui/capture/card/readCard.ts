/*
 * Asks the service to read a picture and turns its lists into a contact for the form. The answer
 * races against a time limit: a failure or a timeout rejects, while an empty reading gives null.
 */
import type { Contact, ContactEntry } from '../../../pages/editor/protocol';
import { getLocale, textsOf } from '../../i18n';
import { noContact } from '../contact/ContactForm';
import { processCardImageQuery } from './documents';

const text = textsOf('BusinessCardScreen');
const form = textsOf('ContactEditorScreen');

/** After this time, users can type the card faster than they get an answer. */
const PATIENCE_MS = 15_000;

/** What the service has read from the card; null when that was nothing. */
export async function readCard(imageUri: string, mime: string): Promise<Contact | null> {
  // Ends the waiting, not the request. If the answer comes first, the later rejection has no
  // effect.
  const patience = new Promise<never>((_, reject) =>
    setTimeout(() => reject(new Error('The card is still being read')), PATIENCE_MS),
  );
  // 'image/png' gives 'png', and a mime without a slash gives 'jpeg'.
  const [, imageType = 'jpeg'] = mime.split('/');
  const asked = processCardImageQuery.execute({ imageUri, locale: getLocale(), imageType });
  const said = await Promise.race([asked, patience]);
  if (!said) return null;
  const entries = (type: string, values: readonly string[]): ContactEntry[] =>
    values.map((value) => ({ type, value: value.trim() })).filter(({ value }) => value);
  // An empty list gives an empty string.
  const first = ([value = '']: readonly string[]) => value.trim();
  const contact: Contact = {
    ...noContact,
    fullName: first(said.name),
    title: first(said.title),
    organization: first(said.company),
    phone: [...entries(text('phone'), said.phones), ...entries(form('mobile'), said.mobile)],
    email: entries(text('email'), said.emails),
    website: entries('web', [...said.urls, ...said.otherUrls]),
    address: entries(text('address'), said.addresses),
    social: entries('twitter', said.twitter),
  };
  // Comparing as text works because spreading `noContact` first keeps the keys in the same order.
  return JSON.stringify(contact) === JSON.stringify(noContact) ? null : contact;
}
