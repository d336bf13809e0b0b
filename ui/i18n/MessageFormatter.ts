import { createLogger } from '../../core/logger';
import { pluralForm } from './plurals';

export type MessageParams = Readonly<Record<string, unknown>>;

export type Message = (string | Placeholder)[];

interface Placeholder {
  name: string;
  /** Undefined for a plain placeholder, which is replaced by the value itself. */
  options?: Message[];
}

const PLURAL = '_PLURAL';

const log = createLogger('i18n');

const parsed = new Map<string, Message>();

/** Thrown for unbalanced braces. The formatter then shows the text unchanged. */
class MalformedMessage extends Error {}

export function parseMessage(text: string): Message {
  const name = /(\w+)([:}])/y;
  let at = 0;

  /** Reads up to the end of the text, or, inside a selection, up to the bar or brace that ends an option. */
  function message(inSelection: boolean): Message {
    const parts: Message = [];
    const special = inSelection ? /[{}|]/g : /[{}]/g;
    for (;;) {
      special.lastIndex = at;
      const end = special.exec(text)?.index ?? text.length;
      if (end > at) parts.push(text.slice(at, end));
      at = end;
      if (text[at] !== '{') return parts;
      parts.push(placeholder());
    }
  }

  function placeholder(): Placeholder {
    name.lastIndex = at + 1;
    const found = name.exec(text);
    if (!found) throw new MalformedMessage();
    at = name.lastIndex;
    if (found[2] === '}') return { name: found[1]! };
    const options = [message(true)];
    while (text[at] === '|') {
      at++;
      options.push(message(true));
    }
    if (text[at++] !== '}') throw new MalformedMessage();
    return { name: found[1]!, options };
  }

  const whole = message(false);
  if (at < text.length) throw new MalformedMessage();
  return whole;
}

function parseOnce(text: string): Message {
  let message = parsed.get(text);
  if (!message) {
    try {
      message = parseMessage(text);
    } catch (error) {
      if (!(error instanceof MalformedMessage)) throw error;
      message = [text];
    }
    parsed.set(text, message);
  }
  return message;
}

/** A whole number from 0, also one written as plain digits; nothing for "1,024", -1 or 1.5. */
function wholeNumber(value: unknown): number | undefined {
  const n = typeof value === 'string' && /^\d+$/.test(value) ? Number(value) : value;
  return typeof n === 'number' && Number.isInteger(n) && n >= 0 ? n : undefined;
}

const reported = new Set<string>();

/** Logs once that a parameter is missing. The text is shown with a gap, which is still better than nothing. */
function reportMissing(name: string, text: string): void {
  const gap = `{${name}} in "${text}"`;
  if (reported.has(gap)) return;
  reported.add(gap);
  log.warn(`No value for ${gap}`);
}

/**
 * Fills the app's messages:
 * `{NAME}` is the value itself, never read as syntax again;
 * `{NAME_PLURAL:one|many}` the plural form for the number in `NAME`;
 * `{NAME:first|second|rest}` the option at the position in `NAME`, the last one from there on.
 * Forms and options are messages themselves. There is no escape.
 */
export class MessageFormatter {
  private readonly locale: string;

  constructor(locale: string) {
    this.locale = locale;
  }

  format(text: string, params: MessageParams): string {
    const value = (name: string): unknown => {
      if (!Object.hasOwn(params, name)) reportMissing(name, text);
      else return params[name];
    };
    /** A value that is no whole number, such as one already written with separators, takes the last option. */
    const choose = (name: string, options: Message[]): Message => {
      const last = options.length - 1;
      const plural = name.endsWith(PLURAL);
      const n = wholeNumber(value(plural ? name.slice(0, -PLURAL.length) : name));
      if (n === undefined) return options[last]!;
      return options[plural ? pluralForm(this.locale, n, options.length) : Math.min(n, last)]!;
    };
    const fill = (message: Message): string =>
      message
        .map((part) => {
          if (typeof part === 'string') return part;
          return part.options ? fill(choose(part.name, part.options)) : (value(part.name) ?? '');
        })
        .join('');
    return fill(parseOnce(text));
  }
}
