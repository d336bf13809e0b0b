import type { ContactEntry } from '../../../pages/editor/protocol';

/** Formats a number as it is written in countries with ten digits. Anything after the twelfth digit is dropped. */
export function phoneFormat<T extends string | undefined>(text: T): T | string {
  if (!text) return text;
  const digits = text.replace(/\D/g, '');
  const grouped = (from: number) => `${digits.slice(from, from + 3)}-${digits.slice(from + 3, from + 7)}`;
  const count = digits.length;
  if (count < 8) return count > 3 ? grouped(0) : digits;
  if (count < 11) return `(${digits.slice(0, count - 7)}) ${grouped(count - 7)}`;
  const country = count === 11 ? 1 : 2;
  return `+${digits.slice(0, country)} (${digits.slice(country, country + 3)}) ${grouped(country + 3)}`;
}

type Entry = { type: string; value?: string | undefined };
const phoneCleanup = <T extends Entry>(entry: T): T => ({
  ...entry,
  value: entry.value?.replace(/[^\d+]/g, ''),
});
export const nonEmpty = ({ value }: Partial<ContactEntry>): boolean => !!value?.trim();

/**
 * The formatted number, if it still has the same digits. All others are shown as they were typed, and those of countries
 * that group their digits in other ways.
 */
export function shownPhone(typed: string): string {
  if (/[^\d\s()+.-]|^[\s(]*\+(?!1)/.test(typed)) return typed;
  const formatted = phoneFormat(typed);
  const numberIn = (value: string) => phoneCleanup({ type: '', value }).value;
  return numberIn(formatted) === numberIn(typed) ? formatted : typed;
}
