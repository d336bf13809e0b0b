/**
 * Diffs: how the page hears of changes in an answer that it follows. Of a long list it is sent the rows that are new or
 * different, and where the others stood before.
 */
import type { Answer } from './bridge';

/** Shorter lists are sent as they are. */
const LONG_LIST = 20;

/** Rows that follow each other: from the list as it was before, or new ones. */
type Run = { from: number; count: number } | { rows: unknown[] };
interface ListChange {
  /** The names that lead to the list in the answer's data. */
  path: string[];
  runs: Run[];
}
export interface Update extends Answer {
  /** All long lists of the answer, in whose places the data has empty ones. Without it the answer is whole. */
  lists?: ListChange[];
  /** How many updates came before this one. If the page has had fewer, its rows are other ones. */
  after?: number;
}

/** Hands over each long list, and returns a copy of the data with the results in their places. */
function replaceLongLists(
  value: unknown,
  replace: (rows: readonly unknown[], path: string[]) => unknown[],
  path: string[] = [],
): unknown {
  if (typeof value !== 'object' || value === null || 'toJSON' in value) return value;
  if (Array.isArray(value)) return value.length < LONG_LIST ? value : replace(value, path);
  return Object.fromEntries(
    Object.entries(value).map(([name, below]) => [name, replaceLongLists(below, replace, [...path, name])]),
  );
}
const nameOf = (path: readonly string[]): string => JSON.stringify(path);

/** How a list comes about from the one before, and how long the new rows are. Texts stand for rows. */
function compare(rows: readonly unknown[], texts: readonly string[], before: readonly string[]) {
  const runs: Run[] = [];
  let length = 0;
  let places: Map<string, number> | undefined;
  let next = 0;
  for (const [i, text] of texts.entries()) {
    const last = runs.at(-1);
    let from: number | undefined = next;
    if (before[next] !== text) {
      places ??= new Map(before.map((old, place) => [old, place]));
      from = places.get(text);
    }
    if (from === undefined) {
      if (last && 'rows' in last) last.rows.push(rows[i]);
      else runs.push({ rows: [rows[i]] });
      length += text.length;
      // Most often a row has changed where it stands.
      next++;
    } else {
      if (last && 'from' in last && last.from + last.count === from) last.count++;
      else runs.push({ from, count: 1 });
      next = from + 1;
    }
  }
  return { runs, length };
}

/** The data layer's side: remembers what the page knows. It keeps texts, since data may change in place. */
export class Teller {
  private rest = '';
  private lists = new Map<string, string[]>();
  private count = 0;

  /** Takes note of the first answer, which the page gets whole. */
  start(answer: Answer): void {
    this.next(answer);
    this.count = 0;
  }
  /** What the page has to be told to have this answer, and about how long that is; null if it has it already. */
  next(answer: Answer): { update: Update; length: number } | null {
    const known = new Map<string, string[]>();
    const lists: ListChange[] = [];
    let length = 0;
    let isSame = true;
    const data = replaceLongLists(answer.data, (rows, path) => {
      const texts = rows.map((row) => JSON.stringify(row) ?? 'null');
      const before = this.lists.get(nameOf(path)) ?? [];
      const change = compare(rows, texts, before);
      known.set(nameOf(path), texts);
      lists.push({ path, runs: change.runs });
      length += change.length;
      if (change.length || change.runs.length > 1 || texts.length !== before.length) isSame = false;
      return [];
    });
    const rest = { ...answer, data } as Answer;
    const restText = JSON.stringify(rest);
    if (isSame && restText === this.rest && known.size === this.lists.size) return null;
    this.rest = restText;
    this.lists = known;
    const after = this.count++;
    const isPartKnown = lists.some(({ runs }) => runs.some((run) => 'from' in run));
    return { update: isPartKnown ? { ...rest, lists, after } : answer, length: length + restText.length };
  }
}

/** The page's side. Rows that haven't changed stay the same objects. */
export class Listener {
  /** Lists of its own, since screens may sort theirs in place. */
  private lists = new Map<string, readonly unknown[]>();
  private count = 0;

  start(answer: Answer): void {
    this.count = 0;
    this.keepLists(answer);
  }
  /** The whole answer; null if the update doesn't follow the last one, so that the page has to ask anew. */
  next({ lists, after, ...answer }: Update): Answer | null {
    const count = this.count++;
    if (lists) {
      if (after !== count) return null;
      for (const { path, runs } of lists) {
        const before = this.lists.get(nameOf(path)) ?? [];
        const rows = runs.flatMap((run) =>
          'rows' in run ? run.rows : before.slice(run.from, run.from + run.count),
        );
        let holder = answer.data as Record<string, unknown>;
        for (const name of path.slice(0, -1)) holder = holder[name] as Record<string, unknown>;
        holder[path.at(-1)!] = rows;
      }
    }
    this.keepLists(answer);
    return answer;
  }
  private keepLists({ data }: Answer): void {
    this.lists = new Map();
    replaceLongLists(data, (rows, path) => {
      this.lists.set(nameOf(path), [...rows]);
      return [];
    });
  }
}
