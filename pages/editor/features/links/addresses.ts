import { completeAddress } from '../../../../core/urls';
import type { TypeBehind } from '../../protocol';

/** Addresses are single words, except telephone numbers, which may contain blanks. */
export const addresses: { rule: keyof TypeBehind; match: RegExp; href: (text: string) => string }[] = [
  { rule: 'email', match: /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/, href: completeAddress },
  { rule: 'url', match: /^(https?:\/\/\S+\.\S+|www\.\S+\.\S+)$/i, href: completeAddress },
  { rule: 'phone', match: /^\+(?:[ ().-]*\d){9,15}$/, href: (text) => `tel:${text.replace(/[^\d+]/g, '')}` },
];

/** The address of a link, if the text itself is one. */
export const addressOf = (text: string): string | undefined =>
  addresses.find(({ match }) => match.test(text))?.href(text);
