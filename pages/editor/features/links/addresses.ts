import { completeAddress } from '../../../../core/urls';
import type { TypeBehind } from '../../protocol';

/** A word, but for telephone numbers: people part their digits by blanks. */
export const addresses: { rule: keyof TypeBehind; match: RegExp; href: (text: string) => string }[] = [
  { rule: 'email', match: /^[\w.+-]+@[\w-]+(\.[\w-]+)+$/, href: completeAddress },
  { rule: 'url', match: /^(https?:\/\/\S+\.\S+|www\.\S+\.\S+)$/i, href: completeAddress },
  { rule: 'phone', match: /^\+(?:[ ().-]*\d){9,15}$/, href: (text) => `tel:${text.replace(/[^\d+]/g, '')}` },
];

/** Where a text leads that is an address itself. */
export const addressOf = (text: string): string | undefined =>
  addresses.find(({ match }) => match.test(text))?.href(text);
