/*
 * Defines the mutators that change widgets: customizing, arranging, tabs, scratch pad text,
 * conflicts, deleting, restoring and unpinning. Each execute reads what it needs from the graph
 * and returns a plan of operations; it writes nothing itself. An error thrown on the way therefore
 * leaves no plan at all. Customizing and arranging share customizeOps, and the scratch pad uses
 * conflictOps to save a text before it is overwritten. Unpinning takes its plans from pins.
 */
import {
  GraphNodeError,
  InvalidOperationError,
  InvalidParameterError,
  NotFoundError,
} from '../../core/errors';
import type { Trace } from '../../core/trace';
import {
  AllTabsValues,
  BoardDeterministicIdGenerator,
  BoardEntityTypes,
  BoardType,
  DesktopLayout,
  isScratchPadConflict,
  scratchPadBlob,
  widgetCustomizeFields,
} from '../../protocol/boards';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphChangeOp, MutatorContext, MutatorDefinition, NodeRecord } from '../contracts/graph';
import type { PluginContext } from '../contracts/plugins';
import { link, modify, mutator, need, plain, ref, remove, update } from '../model/mutators/common';
import { getBoardPluginFeatures } from './features';
import { buildOpsPlanForUnpinNote, buildOpsPlanForUnpinNotes, toPinnedNotes } from './pins';

const { Board, Widget, WidgetContentConflict } = BoardEntityTypes;
const { Note } = CoreEntityTypes;
const type = 'CommandService';
const BUFFERING = { time: 1500 };
const MAX_COLUMNS = 3;

/** Checks a widget's width on the desktop, which depends on its board. */
async function checkWidth(trc: Trace, ctx: MutatorContext, widget: NodeRecord, width: number): Promise<void> {
  // A widget without any parent edges gives an empty list here and fails the count below, just
  // like one with two parents.
  const parents = Object.values(widget.inputs.parent ?? {});
  if (parents.length !== 1)
    throw new GraphNodeError(widget.id, widget.type, `Invalid number of parents: ${parents.length}`);
  const board = await need(trc, ctx, ref(Board, parents[0]!.srcID), 'Could not find parent board');
  const { layout } = board.NodeFields.desktop;
  if (layout !== DesktopLayout.ThreeColumnFlex) throw new InvalidParameterError(`Invalid layout: ${layout}`);
  // Written as a negated range so that NaN is refused as well: it fails both comparisons. With
  // three columns, 1 and 3 pass, while 0 and 4 throw.
  if (!(width >= 1 && width <= MAX_COLUMNS))
    throw new InvalidParameterError('Parameter width is out of range');
}

/**
 * One widget's changes. A field that is left out stays as it is in the graph.
 */
interface WidgetChanges {
  widget: string;
  noteToPin?: string;
  noteToUnpin?: string;
  isEnabled?: boolean;
  desktopSortWeight?: string;
  mobileSortWeight?: string;
  desktopWidth?: number;
}
async function customizeOps(
  trc: Trace,
  ctx: MutatorContext,
  changes: WidgetChanges,
): Promise<GraphChangeOp[]> {
  // Takes the pin changes and the id out, so that `given` holds just the plain settings.
  const { widget: id, noteToPin, noteToUnpin, ...given } = changes;
  const widget = await need(trc, ctx, ref(Widget, id), 'missing widget in widgetCustomize');
  const ops: GraphChangeOp[] = [];
  // Describes the edge from this widget to a note. The same description serves for adding, as
  // modify's first argument, and for removing, as its second.
  const pinTo = (noteID: string) => link(widget, 'contentProvider', ref(Note, noteID), 'contentHandler');
  let unpinned: string[] = [];
  // A new pin replaces whatever the widget shows. If it holds A and B is to be pinned, the plan
  // removes A, then adds B. Removal has to come first: when A is pinned again, the reverse order
  // would end without the pin.
  if (noteToPin) {
    unpinned = (await ctx.traverseGraph(trc, widget, [toPinnedNotes])).map((note) => note.id);
    if (unpinned.length) ops.push(modify([], unpinned.map(pinTo)));
    ops.push(modify([pinTo(noteToPin)]));
  }
  // Skips a note that the replacement above already removes. With A pinned, noteToPin B and
  // noteToUnpin A, there is one removal of A, not two.
  if (noteToUnpin && !unpinned.includes(noteToUnpin)) ops.push(modify([], [pinTo(noteToUnpin)]));

  const { isEnabled, desktopSortWeight, mobileSortWeight, desktopWidth } = given;
  const fields: Record<string, unknown> = {};
  // Compared with undefined because false is a real value here. The sort weights below are tested
  // for truth instead, so an empty string counts as not given.
  if (isEnabled !== undefined) fields.isEnabled = isEnabled;
  if (desktopSortWeight) fields['desktop.sortWeight'] = desktopSortWeight;
  if (mobileSortWeight) fields['mobile.sortWeight'] = mobileSortWeight;
  if (desktopWidth !== undefined) {
    // Has to run before the width is entered, as it throws for a wrong layout or range and so
    // stops the whole plan.
    await checkWidth(trc, ctx, widget, desktopWidth);
    fields['desktop.width'] = desktopWidth;
  }
  // A change of pins alone still updates the widget's timestamp. If nothing was asked for, the
  // plan stays empty and the timestamp is left alone.
  if (ops.length || Object.keys(fields).length)
    ops.push(update(ctx, widget, { ...fields, updated: ctx.timestamp }));
  return ops;
}
const widgetCustomize = mutator({
  type,
  needs: { widget: 'ID' },
  takes: widgetCustomizeFields,
  execute: async (trc, ctx, changes) => plain(...(await customizeOps(trc, ctx, changes))),
});
/** Several widgets in one step, so that nobody sees half of an arrangement. */
const widgetsArrange = mutator({
  type,
  needs: {},
  takes: { widgets: 'unknown' },
  async execute(trc, ctx, { widgets }) {
    const ops: GraphChangeOp[] = [];
    // The plans are collected one after another, and a failure in any widget rejects the whole
    // arrangement. Each plan is made before the operations of the earlier ones have been returned.
    for (const changes of widgets as WidgetChanges[]) ops.push(...(await customizeOps(trc, ctx, changes)));
    return plain(...ops);
  },
});

/**
 * Quick switches on the same widget can be merged into one command, which keeps the last tab.
 * Switches on different widgets don't match and stay separate.
 */
const widgetSetSelectedTab = mutator({
  type,
  needs: { widget: 'ID', tabToSelect: AllTabsValues },
  buffering: BUFFERING,
  rollupStrategy: {
    ifParamsMatch: [{ prev: 'widget', next: 'widget' }],
    combineParams: { tabToSelect: 'last' },
  },
  async execute(trc, ctx, { widget: id, tabToSelect }) {
    const widget = await need(trc, ctx, ref(Widget, id), 'missing widget in update');
    return plain(update(ctx, widget, { selectedTab: tabToSelect, updated: ctx.timestamp }));
  },
});

/** Keeps the text that is about to be replaced, but only once if it is replaced repeatedly. */
async function conflictOps(
  trc: Trace,
  ctx: MutatorContext,
  widget: NodeRecord<'Widget'>,
): Promise<GraphChangeOp[]> {
  // The widget was read before the new text was planned, so this is the old text.
  const { content, hash, size } = widget.NodeFields.content;
  const path = [{ edge: ['outputs', 'conflicts'] as ['outputs', string], type: WidgetContentConflict }];
  const ids = (await ctx.traverseGraph(trc, widget, path)).map(({ id }) => id);
  const known = ids.length ? await ctx.fetchEntities(trc, WidgetContentConflict, ids) : [];
  // Compared by text, not by hash. The optional chaining lets entries pass that were not found or
  // have no content.
  const same = known.find((one) => one?.NodeFields.content?.content === content);
  // The text is already kept, so only its timestamp moves and no second record appears.
  if (same) return [update(ctx, same, { updated: ctx.timestamp })];
  // The generated id has several parts. The second is the node's own id, used for the reference,
  // while the create operation needs the id as a whole.
  const id = await ctx.generateID(trc, ctx.userID, WidgetContentConflict);
  const conflict = ref(WidgetContentConflict, id[1]);
  const fields = {
    created: ctx.timestamp,
    updated: ctx.timestamp,
    content: { size, hash, content, path: '', localChangeTimestamp: 0 },
  };
  // The node is created before the edge that links it to the widget, so the edge has both its
  // ends.
  return [
    {
      changeType: 'Node:CREATE',
      node: ctx.createEntity(conflict, fields, ctx.userID),
      id,
      remoteFields: {},
    },
    modify([link(widget, 'conflicts', conflict, 'parent')]),
  ];
}
/**
 * Builds the mutator with conflict detection fixed on or off. Merged edits keep the first previous
 * hash and the last text: edits based on hashes h1, h2 and h3 become one based on h1, so the check
 * compares with the text from before the whole run and doesn't take the user's own steps for a
 * conflict.
 */
const scratchPadSetContent = (isDetecting: boolean) =>
  mutator({
    type,
    needs: { widget: 'ID', scratchPadContent: 'string' },
    takes: { previousContentHash: 'string' },
    derives: { hash: 'string', size: 'int' },
    words: ['scratchPadContent'],
    buffering: BUFFERING,
    rollupStrategy: {
      ifParamsMatch: [{ prev: 'widget', next: 'widget' }],
      combineParams: { previousContentHash: 'first', scratchPadContent: 'last', hash: 'last', size: 'last' },
    },
    async init(_trc, _ctx, { scratchPadContent }, stored) {
      // Hash and size are derived from the text at the start and stored with the command. When
      // commands merge, both follow the last text, so they keep matching it.
      const { hash, size } = scratchPadBlob(scratchPadContent);
      Object.assign(stored, { hash, size });
    },
    async execute(trc, ctx, { widget: id, scratchPadContent: next, previousContentHash: previousHash }) {
      const widget = await need(trc, ctx, ref(Widget, id), 'missing widget in update');
      const { content, hash } = widget.NodeFields.content;
      // With detection off this is false whatever the hashes say, and the new text simply replaces
      // the old one.
      const isConflict = isDetecting && isScratchPadConflict({ content, hash, next, previousHash });
      const updated = ctx.timestamp;
      // Somebody who empties the pad doesn't delete a text that they haven't seen.
      if (isConflict && !next) return plain(update(ctx, widget, { updated }));
      // In a conflict the old text is saved in the same plan that replaces it, so the two can't
      // come apart.
      return plain(
        ...(isConflict ? await conflictOps(trc, ctx, widget) : []),
        update(ctx, widget, { updated, content: scratchPadBlob(next) }),
      );
    },
  });

const widgetResolveConflict = mutator({
  type,
  needs: { conflict: 'ID', conflictHash: 'string' },
  async execute(trc, ctx, { conflict: id, conflictHash }) {
    const conflict = await need(trc, ctx, ref(WidgetContentConflict, id), 'missing conflict in update');
    // The hash shows which version the user has dealt with. If the record has changed since, it is
    // kept and the call fails.
    if (conflict.NodeFields.content.hash !== conflictHash)
      throw new NotFoundError(`Conflict hash of ${conflictHash} is out of date for conflict ${id}`);
    // Only the conflict record goes; the widget's own text isn't touched.
    return plain(remove(conflict));
  },
});

const widgetDelete = mutator({
  type,
  needs: { widget: 'ID' },
  async execute(trc, ctx, { widget: id }) {
    const widget = await need(trc, ctx, ref(Widget, id), 'Missing Widget to Update');
    // This test must come first. A widget with a deterministic id is merely marked, even on the
    // home board, which is what lets widgetRestore bring it back.
    if (BoardDeterministicIdGenerator.isDeterministicId(id))
      return plain(update(ctx, widget, { updated: ctx.timestamp, softDelete: true }));
    const { boardType } = widget.NodeFields;
    // Reached only with a non-deterministic id. Such a widget is removed for good on other boards,
    // but refused on the home board.
    if (boardType === BoardType.Home)
      throw new InvalidOperationError(
        `Cannot hard delete Home widget with id ${id} and boardtType ${boardType}`,
      );
    return plain(remove(widget));
  },
});
const widgetRestore = mutator({
  type,
  needs: { widget: 'ID' },
  async execute(trc, ctx, { widget: id }) {
    // The counterpart of the soft delete. Other ids are refused before the graph is read, since
    // their widgets are removed outright and leave nothing to restore.
    if (!BoardDeterministicIdGenerator.isDeterministicId(id))
      throw new InvalidOperationError(`Non-deterministic Widget with id '${id}' cannot be restored.`);
    const widget = await need(trc, ctx, ref(Widget, id), 'Missing Widget to Update');
    return plain(update(ctx, widget, { updated: ctx.timestamp, softDelete: false }));
  },
});

const widgetUnpinNote = mutator({
  type,
  clientAlias: 'noteUnpin',
  needs: {},
  takes: { note: 'ID', notes: 'ID[]' },
  async execute(trc, ctx, { note, notes }) {
    // Removes the single note from every widget, while the list below affects the home board's
    // Pinned widget only.
    const one = note ? await buildOpsPlanForUnpinNote(trc, ctx, ref(Note, note)) : null;
    // Passing `note` keeps it out of the second plan. With note A and notes [A, B], A comes from
    // the first plan and only B from this one. If neither parameter is given, the result is an
    // empty plan.
    const others = notes ? await buildOpsPlanForUnpinNotes(trc, ctx, notes, note) : null;
    return plain(...(one?.ops ?? []), ...(others?.ops ?? []));
  },
});

/**
 * The feature is read once, when the mutators are created. If it is undefined or null, the scratch
 * pad works without conflict detection.
 */
export const createWidgetMutators = (context: PluginContext): Record<string, MutatorDefinition> => ({
  widgetCustomize,
  widgetDelete,
  widgetResolveConflict,
  widgetRestore,
  widgetScratchPadSetContent: scratchPadSetContent(
    getBoardPluginFeatures(context).optimisticConflictDetectionEnabled ?? false,
  ),
  widgetSetSelectedTab,
  widgetUnpinNote,
  widgetsArrange,
});
