import { decodeEntities } from './entities';
import { Scanner } from './scanner';
import { isBlockName } from './tree';

/** Their content is no text for people. */
const silent = new Set(['style', 'script', 'title', 'qd-crypt']);

/**
 * The text that a reader of the note sees: one line for each block, a tab between table cells, no markup. With `limit`
 * it stops soon after that many characters, for a snippet.
 */
export function qdmlToPlainText(qdml: string, limit = Number.POSITIVE_INFINITY): string {
  let out = '';
  let pending = '';
  let skipped = '';
  let inPre = 0;
  /** Whether `out` ends in white space; looking at a long text that still grows would copy it each time. */
  let blank = true;
  const scanner = new Scanner(qdml);
  const write = (text: string) => {
    if (!text) return;
    if (out && pending) out += pending;
    pending = '';
    out += text;
    blank = /\s$/.test(text);
  };
  const breakLine = () => {
    if (!pending.includes('\n')) pending = '\n';
  };

  while (out.length < limit && scanner.next()) {
    const { kind, name } = scanner;
    if (skipped) {
      if (kind === 'close' && name === skipped) skipped = '';
      continue;
    }
    if (kind === 'text' || kind === 'cdata') {
      const raw = qdml.slice(scanner.start, scanner.end);
      let text = kind === 'cdata' ? raw.slice(9, -3) : decodeEntities(raw);
      if (!inPre) {
        text = text.replace(/[ \t\r\n]+/g, ' ');
        if (pending || blank) text = text.replace(/^ /, '');
      }
      write(text.replaceAll('\xa0', ' '));
    } else if (kind === 'open') {
      if (silent.has(name) && !scanner.selfClosing) skipped = name;
      else if (name === 'br') pending += '\n';
      else if (name === 'td' || name === 'th') pending ||= '\t';
      else if (isBlockName(name)) breakLine();
      if (name === 'pre' && !scanner.selfClosing) inPre++;
    } else if (kind === 'close') {
      if (name === 'pre') inPre = Math.max(0, inPre - 1);
      if (name !== 'td' && name !== 'th' && isBlockName(name)) breakLine();
    }
  }
  return out.trimEnd();
}
