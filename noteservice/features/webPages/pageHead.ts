import { decodeEntities, getAttribute, Scanner } from '../../../qdml';

/** Only this much of a page is read. The head of an honest page is shorter. */
export const LONGEST_HEAD = 64 * 1024;

/** The best first. */
const ICON_NAMES = [
  'apple-touch-icon',
  'apple-touch-icon-precomposed',
  'apple-touch-startup-image',
  'icon',
  'shortcut icon',
];
/** Elements that contain plain text, even if it looks like tags. */
const HOLDS_TEXT = new Set(['title', 'script', 'style']);
export interface PageHead {
  /** What the page calls itself; empty if it doesn't say. */
  title: string;
  /** Address of the picture by which people know the site. */
  icon: string;
}

/** Reads what stands before the page's text, without building a page. */
export function headOf(page: string, address: string): PageHead {
  const begin = page.slice(0, LONGEST_HEAD);
  const inSmall = begin.toLowerCase();
  const scanner = new Scanner(begin);
  const icons = new Map<string, string>();
  let title = '';
  while (scanner.next()) {
    const { kind, name, attributes, end } = scanner;
    if (kind !== 'open' && kind !== 'close') continue;
    if (name === 'body' || (kind === 'close' && name === 'head')) break;
    if (kind === 'close') continue;
    if (HOLDS_TEXT.has(name)) {
      const close = inSmall.indexOf(`</${name}`, end);
      if (close < 0) break;
      if (name === 'title') title ||= decodeEntities(begin.slice(end, close)).replace(/\s+/g, ' ').trim();
      scanner.end = close;
    } else if (name === 'link') {
      const [rel, href] = [getAttribute(attributes, 'rel'), getAttribute(attributes, 'href')];
      if (rel && href && !icons.has(rel.toLowerCase())) icons.set(rel.toLowerCase(), href);
    }
  }
  const icon = ICON_NAMES.flatMap((rel) => icons.get(rel) ?? [])[0] ?? '/favicon.ico';
  return { title, icon: URL.canParse(icon, address) ? new URL(icon, address).href : '' };
}
