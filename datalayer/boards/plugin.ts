/*
 * Assembles the board plugin from its parts: mutators, queries, entity types and mutation rules.
 * Most members are functions, so their content is built when the host calls them, and those that
 * depend on features or context get the context passed in. Incoming entities reach the graph
 * through the converters, which are keyed by the service's entity type, while the entity types
 * themselves are keyed by the graph's node type. The pin rules are added here so that deleting
 * notes and notebooks also cleans up widgets.
 */
import { BoardEntityTypes } from '../../protocol/boards';
import { ClientVantleTypes } from '../../protocol/vantle';
import type { BlobUploadDef, EntityTypeEntry, Plugin } from '../contracts/plugins';
import { createBoardMutators } from './boardMutators';
import { getBoardNode, getWidgetContentConflictNodeAndEdges, getWidgetNode } from './converters';
import { getBoardPluginFeatures } from './features';
import {
  createBoardBootstrapDefinition,
  createBoardCustomizeDefinition,
  createNotePinDefinition,
} from './home';
import * as types from './nodeTypes';
import { BoardRules } from './pins';
import { createWidgetMutators } from './widgetMutators';

/**
 * Upper-case names are the service's entity types and the others are the graph's node types. Both
 * are used as keys below, so they can't be exchanged.
 */
const { BOARD, WIDGET, WIDGET_CONTENT_CONFLICT } = ClientVantleTypes.EntityType;
const { Board, Widget, WidgetContentConflict } = BoardEntityTypes;

/**
 * Derives the upload's parameter names from the field: 'headerBG' gives headerBGMime and
 * headerBGFileName. The command has to be given separately, because its name doesn't follow from
 * the field.
 */
const picture = (field: string, customCommandName: string): BlobUploadDef => ({
  customCommandName,
  paramIDName: 'board',
  maxSize: 7_182_747,
  mimeParam: `${field}Mime`,
  fileParam: `${field}FileName`,
  allowedMimeTypes: ['image/png', 'image/jpeg', 'image/webp'],
});

export const getQDBoardPlugin = (): Plugin => ({
  name: 'QDBoard',
  defineMutators: (context) => ({
    notePin: createNotePinDefinition(),
    boardBootstrap: createBoardBootstrapDefinition(context),
    boardCustomize: createBoardCustomizeDefinition(),
  }),
  defineQueries: ({ fileResolver }) => ({
    'Board.headerBG': fileResolver(Board, 'headerBG', false),
    'Board.headerBGPreviousUpload': fileResolver(Board, 'headerBGPreviousUpload', false),
  }),
  entityTypes: (context): Record<string, EntityTypeEntry> => ({
    [Board]: {
      typeDef: types.boardTypeDef,
      indexConfig: types.boardIndexConfig,
      vantleConverters: { [BOARD]: getBoardNode },
      blobUploadDefs: {
        headerBG: picture('headerBG', 'boardSetHeaderBG'),
        headerBGPreviousUpload: picture('headerBGPreviousUpload', 'boardSetPreviousHeaderBG'),
      },
    },
    [Widget]: {
      typeDef: types.widgetTypeDef,
      indexConfig: types.createWidgetIndexConfig(getBoardPluginFeatures(context).schema),
      vantleConverters: { [WIDGET]: getWidgetNode },
    },
    [WidgetContentConflict]: {
      typeDef: types.widgetContentConflictTypeDef,
      indexConfig: types.widgetContentConflictIndexConfig,
      vantleConverters: { [WIDGET_CONTENT_CONFLICT]: getWidgetContentConflictNodeAndEdges },
    },
  }),
  // If both groups had a mutator of the same name, the widget one would win, as it is spread last.
  mutatorDefs: (context) => ({ ...createBoardMutators(context), ...createWidgetMutators(context) }),
  // A fresh array for each call, so a caller that changes its list leaves BoardRules as it was.
  mutationRules: () => [...BoardRules],
});
