/*
 * Turns loosely typed contact data into a locked node whose source is the markup of a card. The
 * values are collected under several possible field names, made into lines and joined below the
 * name and role.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { escapeAttribute, escapeText } from '../../../../qdml';
import { N } from '../../core/schema';

/**
 * Takes one value or a list, each a string or an object with a `value`. Blank strings and anything
 * else are dropped, so a missing field gives an empty list.
 */
export const texts = (value: unknown): string[] =>
  (Array.isArray(value) ? value : [value])
    .map((entry) => (typeof entry === 'object' && entry ? (entry as { value?: unknown }).value : entry))
    .filter((entry): entry is string => typeof entry === 'string' && entry.trim() !== '');

/**
 * Inserts `content` as it is, so callers must escape it first.
 */
export const line = (marker: string, content: string) =>
  `<div style="x-quilldex:${marker};"><div style="x-quilldex:value;">${content}</div></div>`;

export const link = (text: string, href: string) =>
  `<a href="${escapeAttribute(href)}">${escapeText(text)}</a>`;

/** A contact card from the fields of the contact editor. Null when it holds none of them. */
export function contactCard(contact: unknown): PMNode | null {
  if (typeof contact !== 'object' || !contact) return null;
  const fields = contact as Record<string, unknown>;
  const get = (...names: string[]) => names.flatMap((name) => texts(fields[name]));
  const [name] = get('fullName', 'name');
  const role = [...get('title', 'jobTitle'), ...get('organization', 'company')];
  // Phone links keep only digits and plus signs: "+1 (20) 30" gives "tel:+12030". Web addresses
  // that don't start with http or https get https.
  const lines = [
    ...get('emails', 'email').map((text) => line('email', link(text, `mailto:${text}`))),
    ...get('phones', 'phone').map((text) => line('phone', link(text, `tel:${text.replace(/[^\d+]/g, '')}`))),
    ...get('addresses', 'address').map((text) => line('address', escapeText(text))),
    ...get('urls', 'url', 'web').map((text) =>
      line('web', link(text, /^https?:/i.test(text) ? text : `https://${text}`)),
    ),
  ];
  if (!name && !role.length && !lines.length) return null;
  const head =
    (name ? `<div style="x-quilldex:display-as;font-weight:bold;">${escapeText(name)}</div>` : '') +
    (role.length ? `<div style="x-quilldex:contact-title;">${escapeText(role.join(', '))}</div>` : '');
  return N.locked.create({
    source: `<div style="x-quilldex:contact;">${head}${lines.join('')}</div>`,
    kind: 'contact',
  });
}
