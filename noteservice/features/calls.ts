/** Functions that all commands for entities of the stream use. */
import { misfit, type Schema } from '../../core/fieldTypes';
import { lexoRank } from '../../core/ranks';
import type { CommandCall } from '../commands/commands';
import { keepForLater } from '../commands/earlyCommands';
import type { Audience, Entity, EntityRef } from '../commands/entities';
import { Level } from '../desk';
import { badData, conflict, denied, missing } from '../failures';

/** Reads the parameters that the schema names, and checks their types. Absent ones stay absent. */
export function read(params: Readonly<Record<string, unknown>>, schema: Schema): Record<string, unknown> {
  const values: Record<string, unknown> = {};
  for (const [name, type] of Object.entries(schema)) {
    const value = params[name];
    if (value === undefined) continue;
    const wrong = misfit(type, name, value);
    if (wrong) throw badData(wrong);
    values[name] = value;
  }
  return values;
}
export function readText(params: Readonly<Record<string, unknown>>, name: string): string {
  const value = params[name];
  if (typeof value !== 'string' || !value) throw badData(name);
  return value;
}
export function readTexts(params: Readonly<Record<string, unknown>>, name: string): string[] {
  const value = params[name];
  if (!Array.isArray(value) || !value.every((one) => typeof one === 'string')) throw badData(name);
  return value;
}

export function needReadable({ service, user }: CommandCall, noteID: string): number {
  const level = service.entities.levelOf(user, noteID);
  if (level === Level.NONE) throw missing('Note.guid', noteID);
  return level;
}
/** Throws unless the user may change the note. */
export function needEditable(call: CommandCall, noteID: string): Audience {
  if (needReadable(call, noteID) < Level.EDIT) throw denied('Note');
  return { note: noteID };
}

/** With many at one place, each key is longer than the one before. Later ones stay equal, which devices can order, too. */
const LONGEST_WEIGHT = 300;
/**
 * Finds a free sort key. Two devices may have put something at the same place, and there is no room between two equal
 * keys. Then the later one goes right behind.
 */
export function freeWeight(weight: string, taken: readonly string[]): string {
  const isRank = (text: string) => /^\d+$/.test(text);
  if (!isRank(weight) || !taken.includes(weight)) return weight;
  const isNearer = (other: string, next: string) =>
    other > weight && (!next || other < next) && isRank(other);
  const next = taken.reduceRight((nearest, other) => (isNearer(other, nearest) ? other : nearest), '');
  const free = lexoRank(weight, next);
  return free.length > LONGEST_WEIGHT ? weight : free;
}

/** The id that the device has given to the new entity. It can't replace an existing one. */
export function newRef({ service, ids }: CommandCall, name: string, type: number): EntityRef {
  const [, tuple] = Object.entries(ids ?? {}).find(([key]) => key.startsWith(`${name}|`)) ?? [];
  const id = tuple?.[1];
  if (typeof id !== 'string' || !id) throw badData(`${name}.id`);
  const ref = { id, type };
  if (service.entities.audienceOf(ref)) throw conflict(`${name}.id`);
  return ref;
}

/** What the command is about. Null if it was deleted, or isn't there yet. */
export function subjectOf(call: CommandCall, param: string, type: number): Entity | null {
  const { entities } = call.service;
  const ref = { id: readText(call.params, param), type };
  if (!entities.audienceOf(ref)) keepForLater(call, ref);
  return entities.get(ref) ?? null;
}
/** Changes these fields of an entity. */
export function change(
  { service, timestamp }: CommandCall,
  entity: Entity,
  fields: Record<string, unknown>,
  audience: Audience = service.entities.audienceOf(entity.ref)!,
): Entity {
  service.entities.put({ ...entity, updated: timestamp, ...fields }, audience, Object.keys(fields));
  return service.entities.get(entity.ref)!;
}
