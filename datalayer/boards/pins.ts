/** A note is pinned by an edge from a widget. Deleted notes lose their pins. */
import type { Trace } from '../../core/trace';
import { BoardEntityTypes, homeWidgetID, WidgetType } from '../../protocol/boards';
import { CoreEntityTypes } from '../contracts/constants';
import type {
  EdgeEntry,
  GraphChangeOp,
  MutationRule,
  MutatorContext,
  NodeRef,
  Step,
} from '../contracts/graph';
import { modify, ref } from '../model/mutators/common';

/**
 * This Widget is the node type from BoardEntityTypes. The WidgetType import is a separate thing:
 * it tells one kind of widget from another, as in WidgetType.Pinned below.
 */
const { Widget } = BoardEntityTypes;
const { Note, Notebook } = CoreEntityTypes;

export interface UnpinPlan {
  ops: GraphChangeOp[];
  /** The notes whose pins are removed. */
  idsToCommandService: string[];
}
/**
 * Without edges the ids are dropped too. The single-note plan hands over its note id before it
 * knows whether there was a pin, so a note with no pins must end as two empty lists, or
 * withCommand would send a command for it.
 */
const planOf = (edges: readonly EdgeEntry[], idsToCommandService: string[]): UnpinPlan =>
  edges.length ? { ops: [modify([], edges)], idsToCommandService } : { ops: [], idsToCommandService: [] };
/**
 * The step from a widget to its notes. Seen from the note, the same edge is found under inputs as
 * contentHandler, which is the direction buildOpsPlanForUnpinNote walks.
 */
export const toPinnedNotes: Step = { edge: ['outputs', 'contentProvider'], type: Note };

/** Removes a note's pins from all widgets. */
export async function buildOpsPlanForUnpinNote(
  trc: Trace,
  ctx: MutatorContext,
  note: NodeRef,
): Promise<UnpinPlan> {
  const pins = await ctx.traverseGraph(trc, note, [{ edge: ['inputs', 'contentHandler'], type: Widget }]);
  return planOf(
    pins.map(({ edge }) => edge),
    [note.id],
  );
}
/** Removes the pins of notes from the home board's "Pinned" widget. */
export async function buildOpsPlanForUnpinNotes(
  trc: Trace,
  ctx: MutatorContext,
  noteIDs: readonly string[],
  leftOut?: string | null,
): Promise<UnpinPlan> {
  const widget = ref(Widget, homeWidgetID(ctx.userID, WidgetType.Pinned));
  // Ids that aren't pinned drop out here. The widgetUnpinNote mutator passes its single note as
  // leftOut, because that note's edges are already in the other plan and would otherwise be
  // removed twice. Null or undefined leaves nothing out.
  const pins = (await ctx.traverseGraph(trc, widget, [toPinnedNotes])).filter(
    ({ id }) => noteIDs.includes(id) && id !== leftOut,
  );
  return planOf(
    pins.map(({ edge }) => edge),
    pins.map(({ id }) => id),
  );
}

/**
 * The command follows the edge changes and only exists if a pin was really removed. The
 * widgetUnpinNote mutator takes the bare ops instead, so it doesn't issue itself again.
 */
const withCommand = ({ ops, idsToCommandService: notes }: UnpinPlan): GraphChangeOp[] =>
  notes.length ? [...ops, { changeType: 'Custom', commandName: 'widgetUnpinNote', params: { notes } }] : ops;
export const buildOpsPlanForNoteDelete = async (trc: Trace, ctx: MutatorContext, note: NodeRef) =>
  withCommand(await buildOpsPlanForUnpinNote(trc, ctx, note));
export const buildOpsPlanForNotebookDelete = async (
  trc: Trace,
  ctx: MutatorContext,
  noteIDs: readonly string[],
) => withCommand(await buildOpsPlanForUnpinNotes(trc, ctx, noteIDs));

export const BoardRules: readonly MutationRule[] = [
  {
    on: 'Node:UPDATE',
    where: { type: Note },
    when: 'Always',
    // An update that leaves `deleted` unset or sets it to false adds nothing. The test of
    // changeType also narrows the union, which is what makes op.node readable.
    getExtraOps: async (trc, ctx, op) =>
      op.changeType === 'Node:UPDATE' && op.node.NodeFields?.deleted
        ? buildOpsPlanForNoteDelete(trc, ctx, op.nodeRef)
        : [],
  },
  {
    on: 'Node:DELETE',
    where: { type: Notebook },
    when: 'Always',
    async getExtraOps(trc, ctx, op) {
      if (op.changeType !== 'Node:DELETE') return [];
      // The notes are looked up through the notebook's children edges, since the operation itself
      // names only the notebook.
      const path: Step[] = [{ edge: ['outputs', 'children'], type: Note }];
      const notes = await ctx.traverseGraph(trc, op.nodeRef, path);
      return buildOpsPlanForNotebookDelete(
        trc,
        ctx,
        notes.map(({ id }) => id),
      );
    },
  },
];
