import type { Contact, ContactEntry } from '../../../pages/editor/protocol';
import { emptyCard, escapeAttribute, QDML_DOCTYPE, writeContact } from '../../../qdml';
import { textsOf } from '../../i18n';

const text = textsOf('BusinessCardScreen');

/** The contents of a contact note. It shows only the first item of each list, but all `otherUrls`. */
interface CardContact {
  name: string;
  jobTitle?: string;
  company?: string;
  emailFields?: readonly string[];
  phoneFields?: readonly string[];
  twitterHandles?: readonly string[];
  linkedInProfileURL?: string;
  facebookProfileURL?: string;
  urls?: readonly string[];
  otherUrls?: readonly string[];
  addresses?: readonly string[];
  /** Of the portrait and of the card's own picture. */
  avatarImageHash?: string;
  avatarMime?: string;
  resourceHash: string;
  resourceMime?: string;
  /** Replace the usual names of the lines. */
  labels?: { email?: string; phone?: string; address?: string };
}

const ROOT_STYLE = 'color:#808080;font-family:Helvetica;font-size:14px;line-height:20px;padding-left:10px;';
const PICTURE_STYLE = 'width:93%;height:auto;margin-left:3.5%;';
const CARD_STYLE = 'x-quilldex:card-image;width: 500px; height:auto; padding: 20px; margin-bottom: 20px;';
const PICTURE_PLACE = '<!--x-quilldex:attachments-->';
const PLAIN_WEB = /^http:\/\//;

/** The text of a note that holds nothing but a business card. */
export function generateQDMLFromContactInfo(contact: CardContact): string {
  const {
    labels = {},
    avatarImageHash,
    avatarMime = 'image/png',
    resourceHash,
    resourceMime = 'image/png',
  } = contact;
  const line = (type: string, [value]: readonly (string | undefined)[] = []): ContactEntry[] =>
    value ? [{ type, value }] : [];
  const card = writeContact(
    emptyCard,
    {
      fullName: contact.name,
      title: contact.jobTitle ?? '',
      organization: contact.company ?? '',
      email: line(labels.email || text('email'), contact.emailFields),
      phone: line(labels.phone || text('phone'), contact.phoneFields),
      address: line(labels.address || text('address'), contact.addresses),
      website: line('web', contact.urls),
      social: [
        ...line('twitter', contact.twitterHandles),
        ...line('Linkedin', [contact.linkedInProfileURL]),
        ...line('Facebook', [contact.facebookProfileURL]),
      ],
      notes: (contact.otherUrls ?? [])
        .map((url) => url.replace(PLAIN_WEB, ''))
        .join('\n')
        .trim(),
    },
    avatarImageHash ? { hash: avatarImageHash, mime: avatarMime } : undefined,
  );
  const media = `<qd-media style="${PICTURE_STYLE}" hash="${escapeAttribute(resourceHash)}" type="${escapeAttribute(resourceMime)}"/>`;
  const picture = `<div style="${CARD_STYLE}">${media}</div>`;
  const root = `<qd-note style="${ROOT_STYLE}"><!-- begin span 1 -->`;
  // The text is escaped, so the placeholder occurs only once. Use a function, since "$" has a meaning in replacement texts.
  const content = card.replace(PICTURE_PLACE, () => picture);
  return `<?xml version="1.0" encoding="UTF-8"?>${QDML_DOCTYPE}${root}${content}</qd-note>`;
}

const typed = ({ type, value }: ContactEntry) => (type ? `${type}: ${value}` : value);

/** Converts the contents of the form. Details without a line on the card are added below it. */
export function cardContactOf(contact: Contact): Omit<CardContact, 'resourceHash'> {
  const { email, phone, address, website, social, notes } = contact;
  const profile = (network: string) => social.find(({ type }) => type.toLowerCase() === network);
  const [twitter, linkedIn, facebook] = ['twitter', 'linkedin', 'facebook'].map(profile);
  const others = social.filter((entry) => ![twitter, linkedIn, facebook].includes(entry));
  const more = [...phone.slice(1), ...email.slice(1), ...website.slice(1), ...address.slice(1), ...others];
  const values = (entries: readonly ContactEntry[]) => entries.map(({ value }) => value.trim());
  return {
    name: contact.fullName,
    jobTitle: contact.title,
    company: contact.organization,
    emailFields: values(email),
    phoneFields: values(phone),
    addresses: values(address),
    urls: values(website),
    twitterHandles: values(twitter ? [twitter] : []),
    ...(linkedIn && { linkedInProfileURL: linkedIn.value }),
    ...(facebook && { facebookProfileURL: facebook.value }),
    otherUrls: [...more.map(typed), ...(notes.trim() ? [notes.trim()] : [])],
    labels: { email: email[0]?.type ?? '', phone: phone[0]?.type ?? '', address: address[0]?.type ?? '' },
  };
}
