import { isEqual } from '../../../core/immutable';

type Method = (...args: unknown[]) => unknown;

/** Copies the contents of a collection, since it may be changed in place later. */
const listed = (value: unknown): unknown =>
  typeof value === 'object' && value !== null && Symbol.iterator in value
    ? [...(value as Iterable<unknown>)]
    : value;

/** Passes reads on to `source` and remembers the answers, to check later whether they are still true. */
export class Recording<T extends object> {
  readonly view: T;
  private readonly answers = new Map<string, { ask(): unknown; known: unknown }>();

  constructor(source: T) {
    this.view = new Proxy(source, {
      get:
        (target, name) =>
        (...args: unknown[]) => {
          const answer = (Reflect.get(target, name) as Method).apply(target, args);
          const known = listed(answer);
          const key = `${String(name)} ${JSON.stringify(args)}`;
          const ask = () => listed((Reflect.get(target, name) as Method).apply(target, args));
          if (!this.answers.has(key)) this.answers.set(key, { ask, known });
          return answer instanceof Map ? answer : known;
        },
    });
  }
  get isCurrent(): boolean {
    for (const { ask, known } of this.answers.values()) if (!isEqual(ask(), known)) return false;
    return true;
  }
}
