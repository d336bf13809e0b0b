/** Mutations of the home board that take more than one step. */
import {
  GraphQLBoolean,
  GraphQLInputObjectType,
  GraphQLInt,
  GraphQLList,
  GraphQLNonNull,
  GraphQLObjectType,
  GraphQLString,
} from 'graphql';
import { InternalError, InvalidParameterError, MissingParameterError } from '../../core/errors';
import {
  BoardEntityTypes,
  BoardFeatureSchemaManager,
  FormFactor,
  homeBoardID,
  WidgetType,
  widgetCustomizeFields,
} from '../../protocol/boards';
import type { NodeRecord } from '../contracts/graph';
import type { PluginContext, ResolverEntry } from '../contracts/plugins';
import { getCurrentUserNode, validateDB } from '../engine/surface/requestContext';
import { GenericMutationResult } from '../engine/surface/results';
import { enumType, schemaToGraphQLArgs, schemaToGraphQLType } from '../engine/surface/types';
import { ref } from '../model/mutators/common';
import { getBoardPluginFeatures } from './features';

const { Board, Widget } = BoardEntityTypes;
/**
 * The caller passes a name because type names must be unique within a GraphQL schema. In both uses
 * the result is the ID of a node: the board or the widget.
 */
const resultOf = (name: string) =>
  new GraphQLObjectType({
    name,
    fields: {
      success: { type: new GraphQLNonNull(GraphQLBoolean) },
      result: { type: new GraphQLNonNull(GraphQLString) },
    },
  });

/**
 * The ID is computed from the user's, so the board can be referred to before it exists.
 */
const boardOf = (user: NodeRecord<'User'>) => ref(Board, homeBoardID(user.NodeFields.internal_userID));

interface BootstrapArgs {
  resetLayout?: boolean | null;
  platform?: FormFactor | null;
  features?: Readonly<Record<string, number | null>> | null;
}
/** Creates the home board if it doesn't exist, and adds the requested features. */
export const createBoardBootstrapDefinition = (context: PluginContext): ResolverEntry => ({
  type: resultOf('BoardBootstrapResult'),
  args: {
    ...schemaToGraphQLArgs({ parent: 'EntityRef?' }),
    resetLayout: { type: GraphQLBoolean },
    platform: { type: enumType('BoardBootstrapPlatform', Object.values(FormFactor)) },
    features: {
      type: new GraphQLInputObjectType({
        name: 'BoardBootstrapFeatureArgs',
        fields: { calendar: { type: GraphQLInt }, tasks: { type: GraphQLInt } },
      }),
    },
  },
  // Runs the mutator only when the board is missing or the wanted features call for a change, so
  // it can be called repeatedly. With calendarVersion 1 stored, asking for calendar 1 without a
  // reset does nothing, while asking for 2 runs boardCreateHome.
  async resolve(_parent, args: BootstrapArgs | null, request) {
    if (!args) throw new MissingParameterError('Missing args for bootstrapBoard');
    const { schema } = getBoardPluginFeatures(context);
    const user = await getCurrentUserNode(request);
    const home = boardOf(user);
    const db = validateDB(request);
    const board = await db.getNode(request, home);
    // Features that aren't switched on are dropped before the check, so a bad version for one of
    // them raises no error.
    const wanted = Object.entries(args.features ?? {}).filter(([feature]) => schema[feature]);
    // Null, zero and negative versions are refused before anything is written.
    for (const [feature, version] of wanted)
      if (typeof version !== 'number' || version <= 0)
        throw new InvalidParameterError(`Invalid feature version for ${feature}`);
    const versions: Record<string, unknown> = board?.NodeFields ?? {};
    // A stored version that is missing, not a number or not positive counts as behind. The
    // assertion on version holds because the loop above has already thrown for null.
    const isBehind = wanted.some(([feature, version]) => {
      const stored = versions[BoardFeatureSchemaManager.formFeatureKey(feature)];
      return typeof stored !== 'number' || stored <= 0 || stored < version!;
    });
    const hasToChange = wanted.length > 0 && (isBehind || args.resetLayout);
    // The names and versions go out as parallel lists in the same order. The reset and the
    // platform are passed on only for a board that exists, as a new one has no layout to restore.
    if (!board || hasToChange)
      await db.runMutator(request.trc, 'boardCreateHome', {
        serviceLevel: user.NodeFields.serviceLevel,
        features: wanted.map(([feature]) => feature),
        featureVersions: wanted.map(([, version]) => version),
        ...(board && args.resetLayout != null && { resetLayout: args.resetLayout }),
        ...(board && args.platform != null && { platform: args.platform }),
      });
    return { success: true, result: home.id };
  },
});

/**
 * Names just the fields that the resolver handles itself; the others from widgetCustomizeFields
 * travel along in the rest object.
 */
interface WidgetCustomizeInput {
  widget: string;
  noteToPin?: string | null;
  noteToUnpin?: string | null;
}
/** Applies everything that the user has changed on the screen for arranging the board. */
export const createBoardCustomizeDefinition = (): ResolverEntry => ({
  type: GenericMutationResult,
  args: {
    widgetMutations: {
      type: new GraphQLList(
        schemaToGraphQLType({ widget: 'ID', ...widgetCustomizeFields }, 'WidgetCustomizeInput', true, true),
      ),
    },
  },
  async resolve(
    _parent,
    args: { widgetMutations?: readonly (WidgetCustomizeInput | null)[] | null },
    context,
  ) {
    const db = validateDB(context);
    // The list type allows null items, which are skipped.
    const changes = (args.widgetMutations ?? []).filter((given) => given !== null);
    // Pins are split off so that the whole arrangement goes out as one mutation. Two widgets that
    // swap their weights therefore change together, and a pin that comes to nothing can't hold
    // back the layout.
    const widgets = changes.map(({ noteToPin, noteToUnpin, ...given }) => given);
    if (widgets.length) await db.runMutator(context.trc, 'widgetsArrange', { widgets });
    // If the note is gone by now, it isn't pinned, but everything else is applied.
    for (const { widget, noteToPin, noteToUnpin } of changes)
      if (noteToPin || noteToUnpin)
        await db.runMutator(context.trc, 'widgetCustomize', {
          widget,
          ...(noteToPin && { noteToPin }),
          ...(noteToUnpin && { noteToUnpin }),
        });
    return { success: true };
  },
});

/** Pins a note to the home board. It replaces the one that is pinned there. */
export const createNotePinDefinition = (): ResolverEntry => ({
  type: resultOf('NotePinResult'),
  args: { note: { type: new GraphQLNonNull(GraphQLString) }, widget: { type: GraphQLString } },
  // Looks for the Pinned widget among the children of the user's own board. A given widget ID
  // narrows the search but doesn't replace it: a widget of another kind, or from another board,
  // ends in the error.
  async resolve(_parent, { note, widget }: { note?: string; widget?: string | null }, context) {
    if (!note) throw new MissingParameterError('Missing Note for notePin');
    const db = validateDB(context);
    const home = boardOf(await getCurrentUserNode(context));
    const path = [{ edge: ['outputs', 'children'] as ['outputs', string], type: Widget }];
    const ids = (await db.traverseGraph(context, home, path)).map(({ id }) => id);
    // Nodes that couldn't be loaded are passed over. With no children the read is skipped and
    // nothing is found.
    const found = (ids.length ? await db.batchGetNodes(context, Widget, ids) : []).find(
      (one) => one && (!widget || one.id === widget) && one.NodeFields.widgetType === WidgetType.Pinned,
    );
    if (!found) throw new InternalError('Could not find Pinned Widget');
    // Enabling the widget in the same step brings it back if the user had switched it off, so the
    // new pin doesn't land in a disabled widget.
    const pin = { widget: found.id, isEnabled: true, noteToPin: note };
    await db.runMutator(context.trc, 'widgetCustomize', pin);
    return { success: true, result: found.id };
  },
});
