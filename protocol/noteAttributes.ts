/**
 * What is known about a note beside its text. The graph, its converters, new notes, imports, exports and the index on the
 * device all read this table.
 */
import { isRecord } from '../core/immutable';
import type { TNoteAttributes } from './service/notes';

interface Entry<Value = string | number | boolean> {
  type: Value extends string ? 'string' : Value extends boolean ? 'boolean' : 'number' | 'timestamp';
  /** The record within `Attributes` that has it in the graph. */
  group?: string;
  /** Its name where notes are made, if that differs. Null if it can't be given there. */
  param?: string | null;
  /** Exported files have it as a date, and other times as numbers. */
  isDate?: true;
  /** Searches on the device find it as a whole, or by its words. */
  index?: 'exact' | 'words';
}
/** The graph has these elsewhere, or not at all. */
type Other =
  | ('applicationData' | 'classifications' | 'conflictSourceNoteGuid')
  | ('creatorId' | 'lastEditorId' | 'noteTitleQuality');
type Values = {
  [K in Exclude<keyof TNoteAttributes, Other>]: Exclude<TNoteAttributes[K], null | undefined>;
};

/** In the order of exported files. */
const table = {
  subjectDate: { type: 'timestamp', index: 'exact' },
  latitude: { type: 'number', group: 'Location' },
  longitude: { type: 'number', group: 'Location' },
  altitude: { type: 'number', group: 'Location' },
  placeName: { type: 'string', group: 'Location', index: 'words' },
  author: { type: 'string', group: 'Editor' },
  lastEditedBy: { type: 'string', group: 'Editor', param: null },
  source: { type: 'string', group: 'Source', index: 'exact' },
  sourceURL: { type: 'string', group: 'Source', param: 'sourceUrl', index: 'exact' },
  sourceApplication: { type: 'string', group: 'Source', index: 'exact' },
  reminderOrder: { type: 'timestamp', group: 'Reminder', index: 'exact' },
  reminderDoneTime: { type: 'timestamp', group: 'Reminder', isDate: true, index: 'exact' },
  reminderTime: { type: 'timestamp', group: 'Reminder', isDate: true, index: 'exact' },
  contentClass: { type: 'string', index: 'exact' },
  shareDate: { type: 'timestamp', group: 'Share', param: null },
  sharedWithBusiness: { type: 'boolean', group: 'Share', param: null },
} as const satisfies { [K in keyof Values]: Entry<Values[K]> };

type Table = typeof table;
type Name = keyof Table;
interface NoteAttribute extends Entry {
  name: Name;
  param: string | null;
}
export const noteAttributes = Object.entries(table).map(
  ([name, entry]): NoteAttribute => ({ param: name, ...entry, name: name as Name }),
);

/** Makes the `Attributes` of a note in the graph. */
export function attributesInGraph<T>(read: (attribute: NoteAttribute) => T) {
  const all: Record<string, T | Record<string, T>> = {};
  for (const attribute of noteAttributes) {
    const { name, group } = attribute;
    const record = group ? ((all[group] ??= {}) as Record<string, T>) : all;
    record[name] = read(attribute);
  }
  return all;
}
/** The other way round. Leaves out groups that are missing. */
export function attributesFromGraph(all: Readonly<Record<string, unknown>>): Pick<TNoteAttributes, Name> {
  const found: Record<string, unknown> = {};
  for (const { name, group } of noteAttributes) {
    const record = group ? all[group] : all;
    if (isRecord(record)) found[name] = record[name] ?? null;
  }
  return found;
}

type Given = { [K in Name]: Table[K] extends { param: null } ? never : K }[Name];
type ParamOf<K extends Name> = Table[K] extends { param: infer P extends string } ? P : K;
type ParamType<T> = T extends 'timestamp' ? 'number' : T;
/** With which parameters notes are made, and their types. */
export const noteAttributeParams = Object.fromEntries(
  noteAttributes.flatMap(({ param, type }) =>
    param ? [[param, type === 'timestamp' ? 'number' : type]] : [],
  ),
) as { [K in Given as ParamOf<K>]: ParamType<Table[K]['type']> };

type GroupOf<K extends Name> = Table[K] extends { group: infer G } ? G : '';
type Group<G> = { [K in Given as GroupOf<K> extends G ? K : never]: Values[K] | null };
/** What an exported note needs of its `Attributes` in the graph. */
export type GivenAttributes = Group<''> & { [G in Exclude<GroupOf<Given>, ''>]: Group<G> };

type Indexed = { [K in Name]: Table[K] extends { index: string } ? K : never }[Name];
export type IndexedAttributes = Partial<Pick<Values, Indexed>>;
export const indexedAttributes = noteAttributes.filter(({ index }) => index) as (NoteAttribute & {
  name: Indexed;
})[];
