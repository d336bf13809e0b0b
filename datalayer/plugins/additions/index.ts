/**
 * Takes over what is to come into a note, and sees to it until the note has it. `protocol/additions.ts` says how to use it.
 *
 * If the note is open, its page brings the addition into the text, and names it together with the first change that contains
 * it. If the page doesn't, the addition is put at the end of the note here. Either way, the record of the addition is deleted
 * in the transaction that saves the text, so it comes into the note exactly once.
 */
import { GraphQLBoolean, GraphQLList } from 'graphql';
import { NotFoundError, RetryError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import type { Files } from '../../../host/types';
import type { Addition, AdditionResult } from '../../../protocol/additions';
import type { Plugin, ResolverContext } from '../../contracts/plugins';
import { storeOf } from '../../engine/surface/requestContext';
import { GenericMutationResult } from '../../engine/surface/results';
import { always, operation, schemaToGraphQLType } from '../../engine/surface/types';
import { isInJournal, noteRef } from '../draftJournal';
import { checkOwner } from '../drafts';
import { BringIn } from './bringIn';
import { clearCopies } from './copies';
import { LAST_CHANCE_MS, recordsOf, refusalsOf } from './records';
import { additionsOf } from './waiting';

const logger = createLogger('vellora:additions');

/** An addition that has waited longer is dropped. */
const LONGEST_UNFINISHED_MS = 90 * MILLIS_IN_ONE_DAY;

const waits: AdditionResult = { note: null, attachments: [], refused: [], limit: null };

export function getAdditionsPlugin(files: Files): Plugin {
  /** The additions that are being worked on in this run of the app. */
  const begun = new Set<string>();
  /**
   * The additions that had to wait. Their notes get them, even if the screen that has handed them over wants to end them.
   */
  const handedOver = new Set<string>();
  /** Forgets the copies of files that were made for the addition alone. */
  async function forgetCopies({ files: added = [] }: Addition, { refused }: AdditionResult): Promise<void> {
    for (const { path } of added)
      if (path.startsWith(`${files.cacheDir}/`) && !refused.some((file) => file.path === path))
        await files.unlink(path).catch(() => {});
  }
  const bringIn = (context: ResolverContext, id: string): Promise<AdditionResult | null> =>
    additionsOf(storeOf(context)).inTurn(async () => {
      const records = recordsOf(storeOf(context), context.trc);
      const addition = await records.read(id);
      if (!addition) return null;
      const result = await new BringIn(context, records, id).run(addition);
      await forgetCopies(addition, result);
      return result;
    });

  return {
    name: 'Additions',
    defineQueries: () => ({
      UnfinishedAdditions: {
        ...always,
        description:
          'What screens of this kind were making when they went, or the app ended; without a kind, what notes get.',
        ...operation(
          new GraphQLList(
            schemaToGraphQLType({ id: 'string', addition: 'unknown' }, 'UnfinishedAddition', false),
          ),
          { maker: 'string?' },
          async ({ maker }, context) => {
            const all = await recordsOf(storeOf(context), context.trc).list();
            return all.filter(({ addition }) => addition.maker === (maker ?? undefined));
          },
        ),
      },
      AdditionIsDone: {
        ...always,
        ...operation(GraphQLBoolean, { id: 'string' }, ({ id }, context) =>
          recordsOf(storeOf(context), context.trc).isDone(id),
        ),
      },
      RefusedFiles: {
        type: new GraphQLList(
          schemaToGraphQLType(
            { id: 'string', note: 'ID', files: 'unknown', limit: 'string?' },
            'RefusedFilesOfAddition',
            false,
          ),
        ),
        ...always,
        args: {},
        resolve: (_parent, _args, context) =>
          context.db ? refusalsOf(storeOf(context), context.trc, context.watcher) : [],
        description: 'Files that the last run of the app has left, and that are in no note.',
      },
    }),
    defineMutators: () => ({
      /** Keeps the latest state. Returns `isDone: true` if the addition is in its note already. */
      additionKeep: operation(
        schemaToGraphQLType({ isDone: 'boolean' }, 'AdditionKeepResult', false),
        { id: 'string', owner: 'number?', addition: 'unknown' },
        async ({ id, owner, addition }, context) => {
          const { trc } = context;
          const store = storeOf(context);
          await checkOwner(trc, store, owner);
          begun.add(id);
          const given = addition as Addition;
          const { note } = given;
          const title = typeof note === 'string' && store.combined.read(null, noteRef(note))?.label;
          const kept = { ...given, keptAt: Date.now(), ...(title && { title }) };
          return { isDone: !(await recordsOf(store, trc).keep(id, kept)) };
        },
      ),
      /** Brings it into its note now if that is possible, otherwise as soon as it is. */
      additionFinish: operation(
        schemaToGraphQLType(
          { note: 'ID?', attachments: 'ID[]', refused: 'unknown', limit: 'string?' },
          'AdditionFinishResult',
          false,
        ),
        { id: 'string' },
        async ({ id }, context) => {
          try {
            const result = await bringIn(context, id);
            if (result) return result;
          } catch (error) {
            logger.warn(`${id} waits`, toError(error));
            handedOver.add(id);
            additionsOf(storeOf(context)).waitFor(error instanceof RetryError ? error.timeout : undefined);
            return waits;
          } finally {
            begun.delete(id);
          }
          if (!(await recordsOf(storeOf(context), context.trc).isDone(id)))
            throw new NotFoundError(id, 'Nobody has kept this addition');
          return waits;
        },
      ),
      /**
       * Call it when the note has the addition, or the user has given it up. An addition that waits for its note is kept,
       * and the result is `success: false`.
       */
      additionEnd: operation(GenericMutationResult, { id: 'string' }, async ({ id }, context) => {
        const records = recordsOf(storeOf(context), context.trc);
        if (handedOver.has(id) && !(await records.isDone(id))) return { success: false };
        await records.end(id);
        await records.dropRefusal(id);
        begun.delete(id);
        return { success: true };
      }),
      /** Takes in what earlier runs have left, and what had to wait; with a note, only what is for that one. Files take longer. */
      additionsTakeIn: operation(
        schemaToGraphQLType({ waiting: 'int' }, 'AdditionsTakeInResult', false),
        { note: 'ID?', areWordsOnly: 'boolean?' },
        async ({ note: only, areWordsOnly }, context) => {
          const records = recordsOf(storeOf(context), context.trc);
          const later = new Set<Addition['note']>();
          const left = (await records.list()).filter(({ addition: { note, files, maker } }) => {
            // Words keep their place behind a file of the same note.
            if (areWordsOnly && (files?.length || maker)) later.add(note);
            return (!only || note === only) && !later.has(note);
          });
          // What was typed there comes first, since it builds on the text as it is.
          if (only && left.length && (await isInJournal(context.trc, storeOf(context), only)))
            return { waiting: left.length };
          let waiting = 0;
          for (const { id, addition } of left) {
            if (begun.has(id)) continue;
            if (addition.maker) {
              const now = Date.now();
              const { oldSince, ...kept } = addition;
              const isOld = now - (addition.keptAt ?? 0) > LONGEST_UNFINISHED_MS;
              if (isOld && oldSince && now - oldSince > LAST_CHANCE_MS) await records.end(id);
              else if (isOld !== Boolean(oldSince))
                await records.keep(id, isOld ? { ...kept, oldSince: now } : kept);
              continue;
            }
            try {
              const { note, refused = [], limit = null } = (await bringIn(context, id)) ?? {};
              if (note && refused.length) await records.addRefusal({ id, note, files: refused, limit });
            } catch (error) {
              waiting++;
              logger.warn(`${id} still waits`, toError(error));
            }
          }
          if (only || areWordsOnly) return { waiting };
          await records.forgetDone();
          const known = [
            ...(await records.list()),
            ...(await refusalsOf(storeOf(context), context.trc, null)),
          ];
          await records.keepOldCopies(
            await clearCopies(files, JSON.stringify(known), await records.oldCopies()),
          );
          return { waiting };
        },
      ),
    }),
  };
}
