/*
 * Defines the node types for boards, their widgets and the conflicts of a widget's text, along
 * with the indexes and queries that read them. Parent edges form the tree: a board has widgets as
 * children, and a widget has conflicts; a widget may also link to a note. Index resolvers work out
 * values from a node's fields, and the queries filter, match and sort by the names of these
 * indexes, so a renamed index has to be renamed in the queries too. The widget configuration
 * depends on the features switched on, so a function builds it, while the other two are constants.
 */
import {
  AllTabsValues,
  BoardEntityTypes,
  BoardType,
  boardTypes,
  desktopLayouts,
  Feature,
  mobileLayouts,
  WidgetType,
  widgetTypes,
} from '../../protocol/boards';
import { CoreEntityTypes } from '../contracts/constants';
import {
  EdgeConstraint,
  EdgeType,
  type IndexResolver,
  type NodeIndexConfig,
  type NodeRecord,
  type NodeTypeDef,
  SyncSource,
} from '../contracts/graph';
import {
  buildNodeIndexConfiguration,
  getIndexByResolverForEdge,
  getIndexByResolverForPrimitives,
  sortKeys,
} from '../model/indexing';
import { BlobV2Schema, BlobV2SchemaWithContent } from '../model/types/blob';

const { Board, Widget, WidgetContentConflict } = BoardEntityTypes;
const common = { syncSource: SyncSource.VANTLE, vantleFeatureGroup: 'Home', fieldValidation: {} } as const;
const times = { created: 'timestamp', updated: 'timestamp' } as const;
/**
 * Makes an index with a computed yes or no, which a query can filter on. The value is wrapped in a
 * list because a resolver returns a list of values.
 */
const isSupported = (isMeant: (fields: Record<string, unknown>) => boolean): IndexResolver => ({
  schemaType: 'boolean',
  graphqlPath: 'isSupported',
  resolver: ({ NodeFields }: NodeRecord) => [isMeant(NodeFields)],
});

/**
 * Both feature versions are optional, as a board has none until the feature is added. The
 * bootstrap resolver reads them under the key that formFeatureKey builds, so these names have to
 * stay in step with it.
 */
export const boardTypeDef = {
  ...common,
  name: Board,
  schema: {
    ...times,
    boardType: boardTypes,
    headerBG: BlobV2Schema,
    headerBGMime: 'string?',
    headerBGFileName: 'string?',
    headerBGPreviousUpload: BlobV2Schema,
    headerBGPreviousUploadMime: 'string?',
    headerBGPreviousUploadFileName: 'string?',
    desktop: { layout: desktopLayouts },
    mobile: { layout: mobileLayouts },
    tasksVersion: 'number?',
    calendarVersion: 'number?',
  },
} as const satisfies NodeTypeDef;
/**
 * A board of a kind that this client doesn't know stays in the store but is left out of
 * HomeBoards. The minus sign sorts the newest board first.
 */
export const boardIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(boardTypeDef, {
  indexResolvers: {
    created: getIndexByResolverForPrimitives(boardTypeDef, ['NodeFields', 'created']),
    isSupported: isSupported(({ boardType }) => Object.hasOwn(BoardType, String(boardType))),
  },
  queries: {
    HomeBoards: { sort: sortKeys('-created'), filter: [{ field: 'isSupported', value: true }] },
  },
});

/**
 * The weight is text and not a number, so a place between two neighbours can be made by
 * lengthening the first: '105' fits between '10' and '11'.
 */
const WidgetFormFactorSchema = {
  panelKey: 'string?',
  sortWeight: 'string',
  width: 'number',
  height: 'number',
} as const;
/**
 * A widget must have a parent board and can hold at most one note, while the same note may be held
 * by many widgets. The denormalize names are the ports on the other side of each edge, and code
 * that creates links has to use the same ones, as the converter does with 'children'.
 */
export const widgetTypeDef = {
  ...common,
  name: Widget,
  schema: {
    ...times,
    boardType: boardTypes,
    isEnabled: 'boolean',
    softDelete: 'boolean?',
    widgetType: widgetTypes,
    mobile: WidgetFormFactorSchema,
    desktop: WidgetFormFactorSchema,
    selectedTab: [...AllTabsValues, '?'],
    content: BlobV2SchemaWithContent,
  },
  edges: {
    parent: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY_LINK,
      from: { type: Board, constraint: EdgeConstraint.MANY, denormalize: 'children' },
    },
    /** The note that is pinned there. */
    contentProvider: {
      constraint: EdgeConstraint.OPTIONAL,
      type: EdgeType.LINK,
      to: { type: CoreEntityTypes.Note, constraint: EdgeConstraint.MANY, denormalize: 'contentHandler' },
    },
  },
} as const satisfies NodeTypeDef;
/**
 * Joins the path with underscores, so ('mobile', 'sortWeight') is exposed as mobile_sortWeight,
 * the name that the queries sort by. Just the paths that end in sortWeight are marked as ranks.
 */
const widgetField = (...path: string[]): IndexResolver => ({
  ...getIndexByResolverForPrimitives(widgetTypeDef, ['NodeFields', ...path]),
  graphqlPath: path.join('_'),
  ...(path.at(-1) === 'sortWeight' && { isRank: true }),
});
/**
 * The answer depends on the schema, so the schema is part of the index version below: calendar
 * adds 1, tasks adds 2, and each kind beyond the first ten adds 4. With both features and eleven
 * kinds that makes 7, and no two combinations share a number.
 */
const isKnownWidget = (schema: Readonly<Record<string, boolean | undefined>>) =>
  isSupported(({ widgetType, boardType, softDelete }) => {
    // Only a literal true hides the widget; a missing or null softDelete counts as not deleted.
    if (softDelete === true || !Object.hasOwn(BoardType, String(boardType))) return false;
    // The two optional kinds have to be decided before the last line, which would accept them as
    // known kinds whatever the schema says. A feature missing from the schema counts as switched
    // off.
    if (widgetType === WidgetType.Calendar) return Boolean(schema[Feature.Calendar]);
    if (widgetType === WidgetType.Tasks) return Boolean(schema[Feature.Tasks]);
    return Object.hasOwn(WidgetType, String(widgetType));
  });
/** Each kind beyond these raises the version: devices may have the widget already, indexed as one that isn't shown. */
const FIRST_KINDS = 10;
/** Widgets that this client doesn't show are still on the board, for other clients. */
export const createWidgetIndexConfig = (
  schema: Readonly<Record<string, boolean | undefined>>,
): NodeIndexConfig =>
  buildNodeIndexConfiguration(widgetTypeDef, {
    version:
      (schema[Feature.Calendar] ? 1 : 0) +
      (schema[Feature.Tasks] ? 2 : 0) +
      4 * (widgetTypes.length - FIRST_KINDS),
    indexResolvers: {
      parent: getIndexByResolverForEdge(widgetTypeDef, ['edges', 'parent']),
      contentProvider: getIndexByResolverForEdge(widgetTypeDef, ['edges', 'contentProvider']),
      mobile_sortWeight: widgetField('mobile', 'sortWeight'),
      desktop_sortWeight: widgetField('desktop', 'sortWeight'),
      created: widgetField('created'),
      widgetType: widgetField('widgetType'),
      isEnabled: widgetField('isEnabled'),
      selectedTab: widgetField('selectedTab'),
      isSupportedV2: isKnownWidget(schema),
    },
    queries: {
      WidgetsInBoard: {
        traversalName: 'platformWidgets',
        filter: [{ field: 'isSupportedV2', value: true }],
        params: {
          board: { match: { field: 'parent' } },
          platform: {
            sort: {
              mobile: sortKeys('mobile_sortWeight', '-created'),
              desktop: sortKeys('desktop_sortWeight', '-created'),
            },
            defaultValue: 'mobile',
          },
        },
        includeFields: [
          ...['widgetType', 'isEnabled', 'selectedTab', 'contentProvider'],
          ...['mobile_sortWeight', 'desktop_sortWeight'],
        ],
      },
    },
  });

/** A text of the scratch pad that was replaced by somebody who didn't know it. */
export const widgetContentConflictTypeDef = {
  ...common,
  name: WidgetContentConflict,
  schema: { ...times, content: BlobV2SchemaWithContent },
  edges: {
    parent: {
      constraint: EdgeConstraint.REQUIRED,
      type: EdgeType.ANCESTRY_LINK,
      from: { type: Widget, constraint: EdgeConstraint.MANY, denormalize: 'conflicts' },
    },
  },
} as const satisfies NodeTypeDef;
/**
 * Lists a widget's conflicts with the one updated longest ago first. The content hash is included
 * in the query, so a client has at hand what widgetResolveConflict asks for as proof of the text
 * it saw.
 */
export const widgetContentConflictIndexConfig: NodeIndexConfig = buildNodeIndexConfiguration(
  widgetContentConflictTypeDef,
  {
    indexResolvers: {
      parent: getIndexByResolverForEdge(widgetContentConflictTypeDef, ['edges', 'parent']),
      content_hash: {
        ...getIndexByResolverForPrimitives(widgetContentConflictTypeDef, ['NodeFields', 'content', 'hash']),
        graphqlPath: 'content_hash',
      },
      updated: getIndexByResolverForPrimitives(widgetContentConflictTypeDef, ['NodeFields', 'updated']),
    },
    queries: {
      ContentConflictsInWidget: {
        traversalName: 'contentConflicts',
        sort: sortKeys('updated'),
        params: { widget: { match: { field: 'parent' } } },
        includeFields: ['content_hash'],
      },
    },
  },
);

/**
 * Merges the fields of these types into the graph's own interface, so that records of them are
 * typed by name. A further type definition has to join this union; it affects type checking and
 * nothing at run time.
 */
declare module '../contracts/graph' {
  interface FieldsByType
    extends FieldsOf<typeof boardTypeDef | typeof widgetTypeDef | typeof widgetContentConflictTypeDef> {}
}
