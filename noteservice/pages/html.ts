/** Markup for the service's pages and letters. */

/** Not exported: only `html` makes markup, and it escapes whatever is put in. */
class Markup {
  readonly text: string;
  constructor(text: string) {
    this.text = text;
  }
}
export type Html = Markup;
type Part = Html | string | number | false | null | undefined | readonly Part[];

const ESCAPED: Readonly<Record<string, string>> = {
  '&': '&amp;',
  '<': '&lt;',
  '>': '&gt;',
  '"': '&quot;',
  "'": '&#39;',
};
const write = (part: Part): string => {
  if (part instanceof Markup) return part.text;
  // `join` would copy deeply nested parts once for each level.
  if (Array.isArray(part)) return part.reduce<string>((all, one: Part) => all + write(one), '');
  return typeof part === 'number' ? String(part) : String(part || '').replace(/[&<>"']/g, (c) => ESCAPED[c]!);
};

/**
 * A template whose values may come from anybody: html`<p>${name}</p>`. Attributes must stand in quotes. Other markup and
 * lists of it are put in as they are, and missing values leave nothing.
 */
export const html = (texts: TemplateStringsArray, ...parts: readonly Part[]): Html =>
  new Markup(texts.reduce((all, text, i) => all + write(parts[i - 1]) + text));
