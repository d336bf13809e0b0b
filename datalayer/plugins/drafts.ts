/**
 * The journal of the editor: what is typed reaches the disk within a moment and long before it is saved. A save takes it
 * out again; what is left at the next start is made up for then.
 */
import { NotFoundError } from '../../core/errors';
import { createLogger } from '../../core/logger';
import { md5 } from '../../core/md5';
import type { Trace } from '../../core/trace';
import { applyBlockChanges, type BlockChanges } from '../../qdml';
import { DRAFT_TABLE } from '../engine/graph/keyValue';
import type { GraphStore } from '../engine/graph/store';
import { schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import type { NodeRecord } from '../engine/types';
import { CoreEntityTypes } from '../model/constants';
import { validateDB } from './requestContext';
import { GenericMutationResult } from './results';
import type { GraphDatabase, Plugin, ResolverContext } from './types';

const logger = createLogger('vellora:drafts');

/** The text that the first record builds on, and its hash. */
interface Base {
  text: string;
  hash: string;
  label: string;
}
const baseKey = (note: string) => `${note} base`;
const recordKey = (note: string, { base, revision }: BlockChanges) =>
  `${note} ${[base, revision].map((n) => String(n).padStart(9, '0')).join(' ')}`;
const noteOf = (key: string) => key.slice(0, key.indexOf(' '));

const contentOf = (store: GraphStore, id: string): { text: string; hash: string; label: string } | null => {
  const ref = { id, type: CoreEntityTypes.Note };
  const note: NodeRecord | null = store.combined.read(null, ref);
  const text = store.combined.readCached(null, ref, 'content.content')?.values['content.content'];
  const { hash } = (note?.NodeFields.content ?? {}) as { hash?: string };
  return note && typeof text === 'string' && hash ? { text, hash, label: note.label } : null;
};
const storeOf = (context: ResolverContext) => validateDB(context).storage as GraphStore;

interface KeepArgs {
  note: string;
  baseHash: string;
  baseText?: string | null;
  changes: BlockChanges;
}
interface DropArgs {
  note: string;
  revision: number;
  hash: string;
}

export const draftsPlugin: Plugin = {
  name: 'Drafts',
  defineMutators: () => ({
    /** Answers false when it doesn't know the text that the changes build on, which must then be given. */
    noteKeepDraft: {
      type: schemaToGraphQLType({ isKept: 'boolean' }, 'NoteKeepDraftResult', false),
      args: schemaToGraphQLArgs({ note: 'ID', baseHash: 'string', baseText: 'string?', changes: 'unknown' }),
      async resolve(_parent, { note, baseHash, baseText, changes }: KeepArgs, context) {
        const store = storeOf(context);
        const isKept = await store.keyValues.transact(context.trc, 'keepDraft', async (tx) => {
          if (!(await tx.getValue(context.trc, null, DRAFT_TABLE, baseKey(note)))) {
            const stored = contentOf(store, note);
            const text = baseText ?? (stored?.hash === baseHash ? stored.text : null);
            if (text === null) return false;
            const base: Base = { text, hash: baseHash, label: stored?.label ?? '' };
            await tx.setValue(context.trc, DRAFT_TABLE, baseKey(note), base);
          }
          await tx.setValue(context.trc, DRAFT_TABLE, recordKey(note, changes), changes);
          return true;
        });
        return { isKept };
      },
    },
    /** Saves what the journal holds of a note whose editor is gone. */
    noteSaveDraft: {
      type: GenericMutationResult,
      args: schemaToGraphQLArgs({ note: 'ID' }),
      async resolve(_parent, { note }: { note: string }, context) {
        const db = validateDB(context);
        await recoverDrafts(
          context.trc,
          storeOf(context),
          (trc, name, params) => db.runMutator(trc, name, params),
          note,
        );
        return { success: true };
      },
    },
    /** The text of that revision is saved. */
    noteDropDraft: {
      type: GenericMutationResult,
      args: schemaToGraphQLArgs({ note: 'ID', revision: 'number', hash: 'string' }),
      async resolve(_parent, { note, revision, hash }: DropArgs, context) {
        const store = storeOf(context);
        const { trc } = context;
        await store.keyValues.transact(trc, 'dropDraft', async (tx) => {
          const keys = (await tx.getKeys(trc, null, DRAFT_TABLE)).filter((key) => noteOf(key) === note);
          const records = await tx.batchGetValues<BlockChanges>(trc, null, DRAFT_TABLE, keys);
          records.delete(baseKey(note));
          const isNewer = [...records.values()].some((record) => record.base >= revision);
          const saved = contentOf(store, note);
          // Newer changes need the saved text below them; without it the whole chain stays.
          if (isNewer && saved?.hash !== hash) return;
          for (const [key, record] of records)
            if (record.base < revision) await tx.removeValue(trc, DRAFT_TABLE, key);
          if (isNewer) await tx.setValue(trc, DRAFT_TABLE, baseKey(note), saved);
          else await tx.removeValue(trc, DRAFT_TABLE, baseKey(note));
        });
        return { success: true };
      },
    },
  }),
};

/** Saves what the last run had no time for. */
export async function recoverDrafts(
  trc: Trace,
  store: GraphStore,
  runMutator: GraphDatabase['runMutator'],
  only?: string,
): Promise<void> {
  const keys = await store.keyValues.transact(trc, 'findDrafts', (tx) => tx.getKeys(trc, null, DRAFT_TABLE));
  for (const note of new Set(keys.map(noteOf))) {
    if (only !== undefined && note !== only) continue;
    const own = keys.filter((key) => noteOf(key) === note).sort();
    try {
      await recover(trc, store, runMutator, note, own);
    } catch (error) {
      logger.error(`What was typed into ${note} couldn't be saved; it is kept for the next start`, error);
      continue;
    }
    await store.keyValues.transact(trc, 'dropDraft', async (tx) => {
      for (const key of own) await tx.removeValue(trc, DRAFT_TABLE, key);
    });
  }
}

async function recover(
  trc: Trace,
  store: GraphStore,
  runMutator: GraphDatabase['runMutator'],
  note: string,
  keys: readonly string[],
): Promise<void> {
  const values = await store.keyValues.transact(trc, 'readDraft', (tx) =>
    tx.batchGetValues(trc, null, DRAFT_TABLE, keys),
  );
  const base = values.get(baseKey(note)) as Base | undefined;
  const records = keys.flatMap((key) => (key === baseKey(note) ? [] : [values.get(key) as BlockChanges]));
  if (!base || records.length === 0) return;
  const stored = contentOf(store, note);
  let { text } = base;
  let prevNoteHash = base.hash;
  for (const start of new Set(records.map((record) => record.base))) {
    text = applyBlockChanges(
      text,
      records.filter((record) => record.base === start),
    );
    // A save that came through before the end is what the rest was written on.
    if (stored && md5(text) === stored.hash) prevNoteHash = stored.hash;
  }
  if (md5(text) === stored?.hash) return;
  logger.info(`Saving what was typed into ${note} before the last run ended`);
  try {
    await runMutator(trc, 'noteSetContent', { note, noteContent: text, prevNoteHash });
  } catch (error) {
    const isGone = !store.combined.read(null, { id: note, type: CoreEntityTypes.Note });
    if (!isGone || !(error instanceof NotFoundError)) throw error;
    // The note was deleted elsewhere; the words that were written here are worth a note of their own.
    await runMutator(trc, 'noteCreate', { label: base.label, noteContent: text });
  }
}
