/** Runs documents: once, or again whenever something they have read changes. */
import {
  type DocumentNode,
  type ExecutionResult,
  execute,
  type GraphQLError,
  type GraphQLSchema,
  getOperationAST,
  Kind,
  parse,
  type SelectionSetNode,
} from 'graphql';
import { MultiError, serializeError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { Priority } from '../../../core/priority';
import { sleep, Turns } from '../../../core/promises';
import type { Answer } from '../../../protocol/bridge';
import { Teller, type Update } from '../../../protocol/updates';
import type { Watcher } from '../../contracts/graph';
import type { FieldSelection } from '../../contracts/plugins';
import type { Dependencies, Dependent } from '../graph/dependencies';
import { findMistakes } from './mistakes';
import type { RequestContext } from './schema';

const logger = createLogger('vellora:requests');
const LONGEST_WAIT_MS = 200;
/** An update with more characters keeps the page busy for `BUSY_MS`. Several such changes in a row are sent together. */
const LONG_UPDATE = 10_000;
const BUSY_MS = 250;
/** Even for a single changed row, the page draws a long list anew. On a slow phone, that takes about this long. */
const BUSY_WITH_ROWS_MS = 50;
/** The page may fall this far behind before updates are delayed. So people see the effects of their own actions at once. */
const LEEWAY_MS = 750;

interface Prepared {
  document: DocumentNode;
  selection: FieldSelection;
  isMutation: boolean;
  errors: readonly GraphQLError[];
}

export function selectionOf(
  document: Pick<DocumentNode, 'definitions'>,
  set: SelectionSetNode | undefined,
): FieldSelection {
  const fields: FieldSelection = {};
  for (const part of set?.selections ?? []) {
    if (part.kind === Kind.FIELD)
      fields[part.name.value] = { ...fields[part.name.value], ...selectionOf(document, part.selectionSet) };
    else if (part.kind === Kind.INLINE_FRAGMENT)
      Object.assign(fields, selectionOf(document, part.selectionSet));
    else {
      const fragment = document.definitions.find(
        (d) => d.kind === Kind.FRAGMENT_DEFINITION && d.name.value === part.name.value,
      );
      if (fragment?.kind === Kind.FRAGMENT_DEFINITION)
        Object.assign(fields, selectionOf(document, fragment.selectionSet));
    }
  }
  return fields;
}

type ContextMaker = (of: {
  watcher: Watcher | null;
  selection: FieldSelection;
  markStale(): void;
  addMissing(error: Error): void;
}) => RequestContext;

export class Requests {
  private readonly schema: GraphQLSchema;
  private readonly makeContext: ContextMaker;
  private readonly documents = new Map<string, Prepared>();

  constructor(schema: GraphQLSchema, makeContext: ContextMaker) {
    this.schema = schema;
    this.makeContext = makeContext;
  }

  private prepare(text: string): Prepared {
    let prepared = this.documents.get(text);
    if (!prepared) {
      const document = parse(text, { noLocation: true });
      const operation = getOperationAST(document);
      prepared = {
        document,
        errors: findMistakes(this.schema, document),
        selection: selectionOf(document, operation?.selectionSet),
        isMutation: operation?.operation === 'mutation',
      };
      this.documents.set(text, prepared);
    }
    return prepared;
  }

  async run(
    text: string,
    variables: Record<string, unknown> | undefined,
    watcher: Watcher | null,
  ): Promise<Answer> {
    let isStale = false;
    const missing: Error[] = [];
    let result: ExecutionResult;
    try {
      const { document, errors, selection } = this.prepare(text);
      if (errors.length) return { data: null, errors: errors.map(serializeError), isStale };
      const contextValue = this.makeContext({
        watcher,
        selection,
        markStale: () => {
          isStale = true;
        },
        addMissing: (error) => missing.push(error),
      });
      result = await execute({
        schema: this.schema,
        document,
        variableValues: variables ?? {},
        contextValue,
      });
    } catch (error) {
      return { data: null, errors: [serializeError(error)], isStale };
    }
    const failures = (result.errors ?? []).flatMap((error) => {
      const cause = error.originalError ?? error;
      return cause instanceof MultiError ? [...cause.errorList] : [toError(cause)];
    });
    const errors = [...failures, ...missing].map(serializeError);
    return { data: result.data ?? null, ...(errors.length && { errors }), isStale };
  }
}

/**
 * A subscription. It runs again when something that it has read changes, and reports what is different in the answer,
 * if anything is.
 */
export class LiveQuery implements Watcher, Dependent {
  readonly id: string;
  readonly priority: Priority;
  private readonly run: (watcher: Watcher) => Promise<Answer>;
  private readonly tell: (update: Update) => void;
  private readonly queue: LiveQueries;
  private readonly dependencies: () => Dependencies | null;
  private read = new Map<string, Dependencies>();
  private reading: Map<string, Dependencies> | null = null;
  private readonly teller = new Teller();
  private readonly turns = new Turns();
  private timer: ReturnType<typeof setTimeout> | undefined;
  private restTimer: ReturnType<typeof setTimeout> | undefined;
  private busyUntil = 0;
  isActive = true;
  isDirty = false;
  isEnded = false;

  constructor(
    id: string,
    priority: Priority,
    queue: LiveQueries,
    dependencies: () => Dependencies | null,
    run: (watcher: Watcher) => Promise<Answer>,
    tell: (update: Update) => void,
  ) {
    this.id = id;
    this.priority = priority;
    this.queue = queue;
    this.dependencies = dependencies;
    this.run = run;
    this.tell = tell;
  }

  dependOn(key: string): void {
    const into = this.reading ?? this.read;
    if (into.has(key) || this.isEnded) return;
    const dependencies = this.dependencies();
    if (!dependencies) return;
    into.set(key, dependencies);
    dependencies.add(key, this);
  }
  triggerAfterTime(milliseconds: number): void {
    clearTimeout(this.timer);
    if (!this.isEnded) this.timer = setTimeout(() => this.invalidate(), milliseconds);
  }
  invalidate(): void {
    if (this.isDirty || this.isEnded) return;
    this.isDirty = true;
    const rest = this.busyUntil - LEEWAY_MS - performance.now();
    if (rest > 0) this.restTimer = setTimeout(() => this.queue.schedule(this), rest);
    else this.queue.schedule(this);
  }

  /**
   * Works out the present answer, and depends from then on only on what was read for it. Runs don't overlap: an older
   * answer could be reported last, and their dependencies would get mixed up.
   */
  private refresh(): Promise<Answer> {
    return this.turns.take(async () => {
      this.isDirty = false;
      const reading = new Map<string, Dependencies>();
      this.reading = reading;
      const answer = await this.run(this);
      for (const [key, dependencies] of this.read) if (!reading.has(key)) dependencies.remove(key, this);
      this.read = reading;
      this.reading = null;
      if (this.isEnded) this.end();
      return answer;
    });
  }
  async first(): Promise<Answer> {
    const answer = await this.refresh();
    this.teller.start(answer);
    return answer;
  }
  async update(): Promise<void> {
    const answer = await this.refresh();
    if (this.isEnded) return;
    const news = this.teller.next(answer);
    if (!news) return;
    const busy = news.length > LONG_UPDATE ? BUSY_MS : news.update.lists ? BUSY_WITH_ROWS_MS : 0;
    if (busy) this.busyUntil = Math.max(this.busyUntil, performance.now()) + busy;
    this.tell(news.update);
  }
  end(): void {
    this.isEnded = true;
    clearTimeout(this.timer);
    clearTimeout(this.restTimer);
    for (const keys of [this.read, this.reading])
      for (const [key, dependencies] of keys ?? []) dependencies.remove(key, this);
    this.read.clear();
  }
}

/** Runs outdated queries again: urgent ones first, and each only once for all changes of a turn. */
export class LiveQueries {
  private readonly all = new Map<string, LiveQuery>();
  private readonly dirty = new Set<LiveQuery>();
  private isScheduled = false;
  private isPaused = false;
  /** Calls `run` once the work in progress is done, so that all changes until then cost a single run. */
  private readonly later: (run: () => void) => void;

  constructor(later: (run: () => void) => void = (run) => queueMicrotask(run)) {
    this.later = later;
  }

  add(query: LiveQuery): void {
    this.all.get(query.id)?.end();
    this.all.set(query.id, query);
  }
  end(id: string): void {
    const query = this.all.get(id);
    if (!query) return;
    query.end();
    this.all.delete(id);
    this.dirty.delete(query);
  }
  get size(): number {
    return this.all.size;
  }
  /** Runs all queries again, for example after a change of account. */
  invalidateAll(): void {
    for (const query of this.all.values()) query.invalidate();
  }
  setActive(id: string, isActive: boolean): void {
    const query = this.all.get(id);
    if (!query) return;
    query.isActive = isActive;
    if (isActive) this.wake();
  }
  pause(isPaused: boolean): void {
    this.isPaused = isPaused;
    if (!isPaused) this.wake();
  }
  schedule(query: LiveQuery): void {
    this.dirty.add(query);
    this.wake();
  }
  private wake(): void {
    if (this.isScheduled || this.isPaused || this.dirty.size === 0) return;
    this.isScheduled = true;
    this.later(() => void this.flush());
  }
  private async flush(): Promise<void> {
    this.isScheduled = false;
    const due = [...this.dirty].filter((query) => query.isActive);
    const urgent = due.filter((query) => query.priority !== Priority.LOW);
    const later = due.filter((query) => query.priority === Priority.LOW);
    for (const query of due) this.dirty.delete(query);
    const run = (query: LiveQuery) =>
      query.update().catch((error) => logger.error('A live query failed', error));
    // A query that waits for the network doesn't hold up the others.
    const answers = Promise.all(urgent.map(run));
    await (later.length ? Promise.race([answers, sleep(LONGEST_WAIT_MS)]) : answers);
    for (const query of later) {
      // Let other requests run in between.
      await new Promise((done) => setTimeout(done, 0));
      if (!query.isEnded) await Promise.race([run(query), sleep(LONGEST_WAIT_MS)]);
    }
  }
}
