type TokenKind = 'text' | 'open' | 'close' | 'comment' | 'cdata' | 'declaration';

const isNameStart = (c: number) => (c >= 97 && c <= 122) || (c >= 65 && c <= 90) || c === 95;
const isNamePart = (c: number) => isNameStart(c) || (c >= 48 && c <= 58) || c === 45 || c === 46 || c >= 128;

/**
 * Cuts markup into tokens that follow each other without a gap, whatever the text. What looks like the start of a
 * tag, comment or declaration but never ends is text. One scanner is reused for all tokens: read its fields before
 * the next call of `next`.
 */
export class Scanner {
  kind: TokenKind = 'text';
  start = 0;
  end = 0;
  /** Lower-case element name of an `open` or `close` token. */
  name = '';
  /** What stands between name and end of an `open` token, as written, without the closing slash. */
  attributes = '';
  selfClosing = false;
  /** Terminators that don't occur in the rest of the text. Searching for them again and again would be slow. */
  private readonly missing = new Set<string>();
  /** Quotes from which no tag ends. Without them, a text with many unfinished tags would be read to its end for each. */
  private endless?: Set<number>;
  readonly source: string;

  constructor(source: string, start = 0) {
    this.source = source;
    this.end = start;
  }

  next(): boolean {
    const { source } = this;
    const start = this.end;
    if (start >= source.length) return false;
    this.start = start;
    if (source.charCodeAt(start) === 60 && this.markup(start)) return true;
    this.kind = 'text';
    let next = source.indexOf('<', start + 1);
    while (next !== -1 && !this.mayBegin(next)) next = source.indexOf('<', next + 1);
    this.end = next === -1 ? source.length : next;
    return true;
  }
  /** Whether this "<" may begin a tag, comment or declaration. A stranger may have written millions that don't. */
  private mayBegin(start: number): boolean {
    const c = this.source.charCodeAt(start + 1);
    return isNameStart(c === 47 ? this.source.charCodeAt(start + 2) : c) || c === 33 || c === 63;
  }

  private until(terminator: string, from: number, kind: TokenKind): boolean {
    if (this.missing.has(terminator)) return false;
    const at = this.source.indexOf(terminator, from);
    if (at === -1) {
      this.missing.add(terminator);
      return false;
    }
    this.kind = kind;
    this.end = at + terminator.length;
    return true;
  }

  private markup(start: number): boolean {
    const { source } = this;
    const c = source.charCodeAt(start + 1);
    if (isNameStart(c)) return this.tag(start + 1, 'open');
    if (c === 47) return isNameStart(source.charCodeAt(start + 2)) && this.tag(start + 2, 'close');
    if (c === 63) return this.until('?>', start + 2, 'declaration');
    if (c !== 33) return false;
    if (source.startsWith('<!--', start)) return this.until('-->', start + 4, 'comment');
    if (source.startsWith('<![CDATA[', start)) return this.until(']]>', start + 9, 'cdata');
    return this.declaration(start + 2);
  }

  /** A doctype may hold quoted addresses and, in one pair of brackets, declarations of its own. */
  private declaration(from: number): boolean {
    const { source } = this;
    let isInside = false;
    for (let i = from; i < source.length; i++) {
      const c = source.charCodeAt(i);
      if (c === 34 || c === 39) {
        i = source.indexOf(source[i]!, i + 1);
        if (i === -1) return false;
      } else if (c === 91) {
        // Without this, a text with many unfinished declarations would take forever.
        if (isInside) return false;
        isInside = true;
      } else if (c === 93) isInside = false;
      else if (c === 62 && !isInside) {
        this.kind = 'declaration';
        this.end = i + 1;
        return true;
      } else if (c === 60 && !isInside) return false;
    }
    return false;
  }

  private tag(nameStart: number, kind: 'open' | 'close'): boolean {
    const { source } = this;
    let i = nameStart + 1;
    while (isNamePart(source.charCodeAt(i))) i++;
    const nameEnd = i;
    // A ">" within a quoted value doesn't end the tag.
    for (; ; i++) {
      const c = source.charCodeAt(i);
      if (c === 62) break;
      if (c === 60 || Number.isNaN(c)) {
        this.endless ??= new Set();
        return false;
      }
      if ((c === 34 || c === 39) && /[=\s]/.test(source[i - 1]!)) {
        if (this.endless?.has(i)) return false;
        // Should this tag end after all, nobody comes back to its quotes.
        this.endless?.add(i);
        const close = source.indexOf(source[i]!, i + 1);
        if (close !== -1) i = close;
      }
    }
    const end = i;
    this.kind = kind;
    this.name = source.slice(nameStart, nameEnd).toLowerCase();
    this.end = end + 1;
    this.selfClosing = kind === 'open' && source.charCodeAt(end - 1) === 47 && end > nameEnd;
    this.attributes = source.slice(nameEnd, this.selfClosing ? end - 1 : end);
    return true;
  }
}
