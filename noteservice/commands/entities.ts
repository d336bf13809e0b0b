/**
 * Tasks, reminders, boards and the like, which commands write and the stream brings to devices. Each user has a feed
 * with the newest change of each instance. It contains what belongs to notes that the user can read.
 */

import { type ChangedInstances, DELETED_VERSION, instanceKey } from '../../protocol/commands';
import { ClientVantleTypes } from '../../protocol/vantle';
import type { UserRecord } from '../accounts/accounts';
import { badData } from '../failures';
import type { Change } from '../journal';
import type { Service } from '../service';
import { isOdd } from './commands';
import { type Cause, changeFields, isOvertaken, type Times } from './overtaken';
import { type LastReaders, Readers } from './readers';

const { SyncOperation, SyncInstanceType } = ClientVantleTypes;

export interface EntityRef {
  id: string;
  type: number;
}
export interface LinkRef {
  src: EntityRef;
  dst: EntityRef;
  type: number;
}
export interface Entity {
  ref: EntityRef;
  version: number;
  [field: string]: unknown;
}
/** All who can read the note, or a single user. */
export type Audience = { note: string } | { user: number };
interface Kept extends Times {
  /** Entity or association, by the stream's numbers. */
  type: number;
  ref: EntityRef | LinkRef;
  version: number;
  fields: Record<string, unknown>;
  audience: Audience;
  isGone?: boolean;
}
/** What a user could read of a note's tasks when the access to it ended: a text that the user takes along shows them. */
interface LostTasks {
  tasks: readonly Entity[];
  time: number;
}
interface FeedEntry {
  time: number;
  operation: number;
}
export interface StreamedDocument {
  updated: number;
  operation: number;
  instance: { type: number; ref: EntityRef | LinkRef; version: number; [field: string]: unknown };
}

export class Entities extends Readers {
  /** The instances that belong to each note. */
  private readonly ofNote = new Map<string, Set<string>>();
  /** Those that only one user has. */
  private readonly ofUser = new Map<number, Set<string>>();
  private lastTime: number;
  private answered: Map<string, Kept> | null = null;
  private command: Cause | null = null;
  private readonly listeners: ((userID: number, document: StreamedDocument) => void)[] = [];

  constructor(service: Service) {
    super(service);
    this.lastTime = service.journal.table<number>('streamTime').get('last') ?? 0;
    for (const [key, kept] of this.all) this.index(key, kept);
    service.journal.follow((changes) => this.followAccess(changes));
  }
  private get all(): ReadonlyMap<string, Kept> {
    return this.service.journal.table<Kept>('entities');
  }
  private get cause(): Cause {
    return this.command ?? { timestamp: this.service.now(), isLost: false };
  }
  private feed(userID: number): ReadonlyMap<string, FeedEntry> {
    return this.service.journal.table<FeedEntry>(`feed:${userID}`);
  }
  private keysOf(audience: Audience): Set<string> | undefined {
    return 'note' in audience ? this.ofNote.get(audience.note) : this.ofUser.get(audience.user);
  }
  private index(key: string, { audience }: Kept): void {
    const known = this.keysOf(audience) ?? new Set();
    if ('note' in audience) this.ofNote.set(audience.note, known);
    else this.ofUser.set(audience.user, known);
    if (known.has(key)) return;
    known.add(key);
    this.service.journal.onUndo(() => known.delete(key));
  }

  // ------------------------------------------------------------------------------------------ reading

  get(ref: EntityRef): Entity | undefined {
    const kept = this.all.get(instanceKey({ ...ref }));
    return kept && !kept.isGone ? { ...kept.fields, ref, version: kept.version } : undefined;
  }
  audienceOf(ref: EntityRef): Audience | undefined {
    return this.all.get(instanceKey({ ...ref }))?.audience;
  }
  /** The entities of a note, or of a single user. */
  list(audience: Audience, type: number): Entity[] {
    return [...(this.keysOf(audience) ?? [])].flatMap((key) => {
      const { type: kind, ref, version, fields, isGone, audience: own } = this.all.get(key)!;
      const isMeant =
        !isGone &&
        kind === SyncInstanceType.ENTITY &&
        (ref as EntityRef).type === type &&
        isSame(own, audience);
      return isMeant ? [{ ...fields, ref: ref as EntityRef, version }] : [];
    });
  }

  // ------------------------------------------------------------------------------------------ writing

  /** Creates or replaces an entity. `said` are the fields that a command names. Returns its new version. */
  put(
    { ref, version: _, ...fields }: { ref: EntityRef; [field: string]: unknown },
    audience: Audience,
    said?: readonly string[],
  ): number {
    return this.write(SyncInstanceType.ENTITY, ref, fields, audience, said);
  }
  /** Creates an edge between two entities. */
  link(ref: LinkRef, audience: Audience): number {
    return this.write(SyncInstanceType.ASSOCIATION, ref, {}, audience);
  }
  private write(
    type: number,
    ref: Kept['ref'],
    fields: Record<string, unknown>,
    given: Audience,
    said: readonly string[] = [],
  ): number {
    const { journal } = this.service;
    // Also what a command has worked out of allowed values, such as the sum of a date and a distance.
    const odd = Object.keys(fields).find((name) => isOdd(fields[name]));
    if (odd !== undefined) throw badData(odd);
    return journal.commit(() => {
      const key = instanceKey({ ...ref });
      const before = this.all.get(key);
      // Others have deleted it since.
      if (before?.isGone && this.isOvertaken(ref)) return before.version;
      const audience = before && this.isOvertaken(ref, 'parentEntity') ? before.audience : given;
      const version = (before?.version ?? 0) + 1;
      const present = before?.isGone ? undefined : before;
      const state = changeFields(present, fields, said, this.cause);
      const kept: Kept = { type, ref, version, ...state, audience };
      const former = before && !before.isGone ? this.readers(before.audience) : [];
      journal.set('entities', key, kept);
      this.index(key, kept);
      if ('note' in audience) this.rememberReaders(audience.note);
      const readers = this.readers(audience);
      for (const user of readers) {
        const isKnown = former.includes(user);
        this.announce(user, key, isKnown ? SyncOperation.UPDATE : SyncOperation.CREATE);
      }
      for (const user of former) if (!readers.includes(user)) this.announce(user, key, SyncOperation.EXPUNGE);
      this.answered?.set(key, kept);
      return version;
    });
  }
  /** Whether a lost command is being carried out, and this has changed since its time. */
  isOvertaken(ref: EntityRef | LinkRef, field?: string): boolean {
    return isOvertaken(this.all.get(instanceKey({ ...ref })), this.cause, field);
  }
  remove(ref: EntityRef | LinkRef): void {
    const { journal } = this.service;
    journal.commit(() => {
      const key = instanceKey({ ...ref });
      const before = this.all.get(key);
      if (!before || before.isGone || this.isOvertaken(ref)) return;
      const { changed: _, ...last } = before;
      const { timestamp: at } = this.cause;
      const gone: Kept = { ...last, version: before.version + 1, fields: {}, isGone: true, at };
      journal.set('entities', key, gone);
      // For edges the operation is DELETE: EXPUNGE would mean that their ends are gone.
      const isEntity = before.type === SyncInstanceType.ENTITY;
      for (const user of this.readers(before.audience))
        this.announce(user, key, isEntity ? SyncOperation.EXPUNGE : SyncOperation.DELETE);
      this.answered?.set(key, gone);
    });
  }
  /** Does the work, and adds to its result what it has written, in the form that devices expect. */
  answering<T extends object>(command: Cause, work: () => T): T & ChangedInstances {
    const answered = new Map<string, Kept>();
    this.answered = answered;
    this.command = command;
    try {
      const result = work();
      const changed: ChangedInstances = {};
      for (const { type, ref, version, isGone, audience } of answered.values()) {
        // Without readers, the stream never brings it, so no device may wait for it.
        if (!isGone && !this.readers(audience).length) continue;
        const one = { ref: { ...ref }, version: isGone ? DELETED_VERSION : version };
        if (type === SyncInstanceType.ENTITY) (changed.entities ??= []).push(one);
        else (changed.associations ??= []).push({ ...one, ...(isGone && { deleted: true }) });
      }
      return { ...changed, ...result };
    } finally {
      this.answered = null;
      this.command = null;
    }
  }

  /** Updates an answer that is repeated later, so that no device waits for what has been deleted since. */
  asOfNow<T extends ChangedInstances>(answer: T): T {
    const asOfNow = <V extends NonNullable<ChangedInstances['entities']>[number]>(one: V): V =>
      this.all.get(instanceKey(one.ref))?.isGone ? { ...one, version: DELETED_VERSION } : one;
    const { entities, associations } = answer;
    return {
      ...answer,
      ...(entities && { entities: entities.map(asOfNow) }),
      ...(associations && { associations: associations.map(asOfNow) }),
    };
  }

  // ------------------------------------------------------------------------------------------ changes of access

  /** The tasks of a note to which the user has lost access, as they were then. */
  lostTasks({ id }: Pick<UserRecord, 'id'>, noteID: string): readonly Entity[] | undefined {
    return this.service.journal.table<LostTasks>('lostTasks').get(`${noteID}/${id}`)?.tasks;
  }
  /** For what the user writes for a note that they can no longer change. No device gets it from here. */
  lateAudience({ id }: Pick<UserRecord, 'id'>, noteID: string): Audience {
    return { note: `${noteID}/${id}` };
  }
  /** Removes what belonged to notes that were deleted for good, or lost, before that time. */
  forgetNotes(before: number): void {
    const { journal } = this.service;
    for (const [note, keys] of this.ofNote)
      for (const key of note.includes('/') ? keys : []) {
        const { ref, fields } = this.all.get(key)!;
        if (Number(fields.updated) < before) this.remove(ref);
      }
    for (const [key, { time }] of [...journal.table<LostTasks>('lostTasks')])
      if (time < before) journal.set('lostTasks', key, null);
    for (const [note, { time }] of [...journal.table<LastReaders>('lastReaders')]) {
      if (time >= before) continue;
      for (const key of this.ofNote.get(note) ?? []) {
        const { ref, audience } = this.all.get(key)!;
        if (isSame(audience, { note })) this.remove(ref);
      }
      journal.set('lastReaders', note, null);
    }
  }
  /** New readers of a note get everything that belongs to it. Former readers lose all of it. */
  private followAccess(changes: readonly Change[]): void {
    const notes = new Set<string>();
    const libraries = new Set<number>();
    for (const [table, key] of changes) {
      const [, kind, library] = /^(note|noteShare|share|notebook|workspace):(-?\d+)$/.exec(table) ?? [];
      if (kind === 'note') {
        if (this.ofNote.has(key)) notes.add(key);
      } else if (kind) libraries.add(Number(library));
      // The user may have left the business.
      const business = table === 'users' && this.service.accounts.byID(Number(key))?.business;
      if (business) libraries.add(-business.id);
    }
    if (libraries.size)
      for (const note of this.ofNote.keys()) if (libraries.has(this.libraryOf(note) ?? 0)) notes.add(note);
    for (const note of notes) this.updateReaders(note);
  }
  private updateReaders(note: string): void {
    const before = this.readers({ note });
    this.rememberReaders(note);
    const after = this.readers({ note });
    if (before.length && !after.length) {
      const last: LastReaders = { readers: before, time: this.service.now() };
      this.service.journal.set('lastReaders', note, last);
    }
    const current = [...(this.ofNote.get(note) ?? [])].filter((key) => {
      const { isGone, audience } = this.all.get(key)!;
      return !isGone && isSame(audience, { note });
    });
    // Those of a note that was deleted for good stay with it, and others may still come.
    const lost = this.noteOf(note) ? before.filter((user) => !after.includes(user)) : [];
    if (lost.length) {
      const tasks = this.list({ note }, ClientVantleTypes.EntityType.TASK);
      const time = this.service.now();
      for (const user of lost)
        this.service.journal.set('lostTasks', `${note}/${user}`, { tasks, time } satisfies LostTasks);
    }
    for (const user of after)
      if (this.lostTasks({ id: user }, note)) this.service.journal.set('lostTasks', `${note}/${user}`, null);
    for (const key of current) {
      for (const user of after)
        if (!before.includes(user)) this.announce(user, key, SyncOperation.ACCESS_FANOUT);
      for (const user of before) if (!after.includes(user)) this.announce(user, key, SyncOperation.EXPUNGE);
    }
  }

  // ------------------------------------------------------------------------------------------ the feeds

  private announce(userID: number, key: string, operation: number): void {
    const { journal, now } = this.service;
    // Two changes must not have the same time, since devices ask for what came after a time.
    this.lastTime = Math.max(now(), this.lastTime + 1);
    journal.set('streamTime', 'last', this.lastTime);
    journal.set(`feed:${userID}`, key, { time: this.lastTime, operation } satisfies FeedEntry);
    const document = this.document(key, { time: this.lastTime, operation });
    journal.afterCommit(() => {
      for (const listen of this.listeners) listen(userID, document);
    });
  }
  private document(key: string, { time, operation }: FeedEntry): StreamedDocument {
    const { type, ref, version, fields } = this.all.get(key)!;
    const isVisible = operation !== SyncOperation.EXPUNGE;
    return { updated: time, operation, instance: { ...(isVisible && fields), type, ref, version } };
  }
  /** The user's changes since a time, the oldest first. */
  since(userID: number, time: number): StreamedDocument[] {
    return [...this.feed(userID)]
      .filter(([, entry]) => entry.time > time)
      .sort(([, a], [, b]) => a.time - b.time)
      .map(([key, entry]) => this.document(key, entry));
  }
  newest(userID: number): number {
    let newest = 0;
    for (const { time } of this.feed(userID).values()) newest = Math.max(newest, time);
    return newest;
  }
  onDocument(listener: (userID: number, document: StreamedDocument) => void): void {
    this.listeners.push(listener);
  }
}

export const isSame = (a: Audience, b: Audience): boolean =>
  'note' in a ? 'note' in b && a.note === b.note : 'user' in b && a.user === b.user;
