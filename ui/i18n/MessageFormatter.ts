import { pluralForm } from './plurals';

export type MessageParams = Readonly<Record<string, unknown>>;

type Message = (string | Placeholder)[];

interface Placeholder {
  name: string;
  /** Absent for a plain placeholder, which shows the value itself. */
  options?: Message[];
}

const PLURAL = '_PLURAL';

const parsed = new Map<string, Message>();

/** Thrown for unbalanced braces and never seen outside: such a text is shown as it stands. */
class MalformedMessage extends Error {}

function parse(text: string): Message {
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
      message = parse(text);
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
    return this.fill(parseOnce(text), params);
  }

  private fill(message: Message, params: MessageParams): string {
    let result = '';
    for (const part of message) {
      if (typeof part === 'string') result += part;
      else if (part.options) result += this.fill(this.choose(part.name, part.options, params), params);
      else result += params[part.name] ?? '';
    }
    return result;
  }

  /** A value that is no whole number, such as one already written with separators, takes the last option. */
  private choose(name: string, options: Message[], params: MessageParams): Message {
    const last = options.length - 1;
    const plural = name.endsWith(PLURAL);
    const n = wholeNumber(params[plural ? name.slice(0, -PLURAL.length) : name]);
    if (n === undefined) return options[last]!;
    return options[plural ? pluralForm(this.locale, n, options.length) : Math.min(n, last)]!;
  }
}
