/*
 * Builds the mutators that set up a user's home board and clear its header images. They write
 * nothing to the graph themselves, but return change operations. For the home board, the stored
 * board and its widgets are read first, `planHomeBoard` decides what has to change, and its plan
 * is then translated into operations.
 */
import {
  BoardEntityTypes,
  BoardFeatureSchemaManager,
  FormFactor,
  homeBoardID,
  planHomeBoard,
} from '../../protocol/boards';
import type { GraphChangeOp, IdTuple, MutatorDefinition } from '../contracts/graph';
import type { PluginContext } from '../contracts/plugins';
import { GenericMutatorResultsSchema, modify, mutator, plain, ref, update } from '../model/mutators/common';
import { getBoardPluginFeatures } from './features';

const { Board, Widget } = BoardEntityTypes;
const type = 'CommandService';

/**
 * Makes a mutator for one image field and the two named after it: `headerBG` also resets
 * `headerBGMime` and `headerBGFileName`. The image field itself gets an empty record with the time
 * of the change, not null.
 */
const clearImage = (field: 'headerBG' | 'headerBGPreviousUpload') =>
  mutator({
    type,
    needs: { board: 'ID' },
    execute: async (_trc, ctx, { board }) =>
      plain(
        update(ctx, ref(Board, board), {
          updated: ctx.timestamp,
          [`${field}Mime`]: null,
          [`${field}FileName`]: null,
          [field]: { localChangeTimestamp: ctx.timestamp, hash: ctx.md5(''), path: '', size: 0 },
        }),
      ),
  });

export function createBoardMutators(context: PluginContext): Record<string, MutatorDefinition> {
  const boardCreateHome = mutator({
    type,
    needs: { serviceLevel: ['BASIC', 'PLUS', 'PREMIUM', 'BUSINESS'] },
    takes: {
      features: 'string[]',
      featureVersions: 'number[]',
      resetLayout: 'boolean',
      platform: Object.values(FormFactor),
    },
    answers: GenericMutatorResultsSchema,
    async init(_trc, _ctx, { features = [], featureVersions = [] }, stored) {
      const manager = new BoardFeatureSchemaManager(getBoardPluginFeatures(context));
      // Only the features that the manager lets through, with their versions, go into `stored`.
      const kept = manager.filterFeaturesRequested(features, featureVersions);
      stored.features = kept.features;
      stored.featureVersions = kept.versions;
    },
    async execute(trc, ctx, { features = [], featureVersions: versions = [], resetLayout, platform }) {
      const { userID, timestamp } = ctx;
      // The ID is derived from the user's, so repeated calls for one user address the same board.
      const board = ref(Board, homeBoardID(userID));
      const path = [{ edge: ['outputs', 'children'] as ['outputs', string], type: Widget }];
      const ids = (await ctx.traverseGraph(trc, board, path)).map(({ id }) => id);
      // Without child widgets there is nothing to fetch. Entries that come back empty are left out
      // of the map below, and a board that doesn't exist yet is passed to the planner as null.
      const nodes = ids.length ? await ctx.fetchEntities(trc, Widget, ids) : [];
      const plan = planHomeBoard(new BoardFeatureSchemaManager(getBoardPluginFeatures(context)), {
        userID,
        timestamp,
        features,
        versions,
        ...(resetLayout !== undefined && { resetLayout }),
        ...(platform !== undefined && { platform }),
        board: (await ctx.fetchEntity(trc, board))?.NodeFields ?? null,
        widgets: new Map(nodes.flatMap((node) => (node ? [[node.id, node.NodeFields]] : []))),
      });
      const idOf = (id: string): IdTuple => ['', id, userID, userID];
      const ops: GraphChangeOp[] = [];
      // A plan without board fields leaves the board as it is. Otherwise `isNewBoard` chooses
      // between creating the node and updating it.
      if (plan.board)
        ops.push(
          plan.isNewBoard
            ? {
                changeType: 'Node:CREATE',
                node: ctx.createEntity(board, plan.board, userID),
                id: idOf(board.id),
              }
            : update(ctx, board, plan.board),
        );
      // Each new widget takes two operations, its node first and then the edge from the plan.
      for (const [id, { widget, edge }] of plan.created)
        ops.push(
          {
            changeType: 'Node:CREATE',
            node: ctx.createEntity(ref(Widget, id), widget, userID),
            id: idOf(id),
          },
          modify([edge]),
        );
      for (const [id, fields] of plan.updated) ops.push(update(ctx, ref(Widget, id), fields));
      // The answer is the board's ID even if the plan changes nothing and `ops` is empty.
      return { results: { result: board.id }, ops };
    },
  });
  return {
    boardCreateHome,
    boardDeleteHeaderBG: clearImage('headerBG'),
    boardDeletePreviousHeaderBG: clearImage('headerBGPreviousUpload'),
  };
}
