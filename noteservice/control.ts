/**
 * Lets tests and benchmarks control the service over HTTP: how the next call fails, changes "from elsewhere", many
 * notes at once.
 */
import { safeParse } from '../core/json';
import { MILLIS_IN_ONE_HOUR as HOUR } from '../core/time';
import { QDRSNotFoundException, QDRSSystemException, QDRSUserException } from '../protocol/service';
import { HttpFailure } from './failures';
import type { Service } from './service';
import type { Misfortune } from './switches';

/**
 * One shape for the bodies of all paths. Each path reads just the fields it needs, so all are
 * optional.
 */
interface Order {
  email?: string;
  /** The call that is to fail, "*" for any. */
  method?: string;
  misfortune?: Omit<Misfortune, 'exception'> & {
    /**
     * JSON can't carry an instance of a class, so the exception comes as a kind and its fields,
     * and `control` builds it.
     */
    exception?: { type: 'user' | 'system' | 'notFound' } & Record<string, unknown>;
  };
  how?: 'expired' | 'revoked';
  guid?: string;
  title?: string;
  content?: string;
  count?: number;
}
const EXCEPTIONS = {
  user: QDRSUserException,
  system: QDRSSystemException,
  notFound: QDRSNotFoundException,
} as const;

/** Null for other paths. */
export function control(service: Service, path: string, body: Uint8Array): object | null {
  const order = safeParse<Order>(new TextDecoder().decode(body)) ?? {};
  // A function, so that the account is looked up only where it is needed. Clearing works without
  // an email, and an unknown path gives null instead of a 404.
  const userID = () => {
    const user = service.accounts.find(order.email ?? '');
    if (!user) throw new HttpFailure(404);
    return user.id;
  };
  const { guid, title, content } = order;
  // A field that the order lacks is left out altogether, while an empty title is passed on as a
  // change.
  const change = { ...(title !== undefined && { title }), ...(content !== undefined && { content }) };
  switch (path) {
    case '/control/next': {
      const { exception, ...rest } = order.misfortune ?? {};
      service.switches.next(
        order.method ?? '*',
        { ...rest, ...(exception && { exception: new EXCEPTIONS[exception.type](exception as object) }) },
        order.email ? userID() : null,
      );
      return {};
    }
    case '/control/clear':
      service.switches.clear();
      return {};
    case '/control/sessions':
      service.accounts.endSessions(userID(), order.how ?? 'revoked');
      return {};
    case '/control/create':
      return { guid: service.library(userID()).createNote(change).guid };
    case '/control/edit':
      return { usn: service.library(userID()).updateNote({ guid: guid!, ...change }).usn };
    case '/control/notes':
      seedNotes(service, userID(), order.count ?? 1000);
      return { updateCount: service.library(userID()).meta.usn };
    default:
      return null;
  }
}

const WORDS =
  'harbour lantern kitchen recipe ticket garden meeting budget ferry shelf winter window letter plan summer bread list school river market'.split(
    ' ',
  );
/** Creates notes of a few lines, the same in each run, each an hour older than the last. */
export function seedNotes(service: Service, userID: number, count: number): void {
  const library = service.library(userID);
  // Numbers go on after the notes that are already there: with 50 of them, the next title ends in
  // 51. The words depend on this start too.
  const start = library.table('note').size;
  const newest = service.now();
  let state = 1 + start;
  const word = () => {
    // `>>> 0` makes the product unsigned. A negative state would give a negative index, and no
    // word.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return WORDS[state % WORDS.length]!;
  };
  const words = (many: number) => Array.from({ length: many }, word).join(' ');
  const notebooks = ['Archive', 'Projects', 'Diary'].map((name) => {
    // Notebooks are looked up by name first, so that seeding again reuses them.
    const known = [...library.table<{ name: string; guid: string }>('notebook').values()];
    return known.find((one) => one.name === name)?.guid ?? library.createNotebook({ name, seed: name }).guid!;
  });
  // A commit takes up to 1000 notes: 2500 are written as 1000, 1000 and 500.
  for (let from = 0; from < count; from += 1000)
    library.commit(() => {
      for (let i = from; i < Math.min(count, from + 1000); i++) {
        // Three notes in an empty library are dated 3, 2 and 1 hours ago. With 50 already there,
        // they are dated 53, 52 and 51 hours ago.
        const time = newest - (start + count - i) * HOUR;
        library.createNote({
          seed: `many ${start + i}`,
          title: `${words(3)} ${start + i + 1}`,
          content: `<qd-note><div>${words(12)}</div><div>${words(20)}</div></qd-note>`,
          notebookGuid: notebooks[i % notebooks.length]!,
          created: time,
          updated: time,
        });
      }
    });
}
