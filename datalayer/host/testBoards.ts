/**
 * A minimal example of nodes that come on the stream alone: boards with a name, with their mutators and the service's
 * side.
 */

import type { Trace } from '../../core/trace';
import { ClientVantleTypes } from '../../protocol/vantle';
import type { GraphChangeOp, MutatorContext, MutatorDefinition } from '../contracts/graph';
import type { Plugin } from '../contracts/plugins';

/**
 * Turns each mutator's arguments into one graph operation for the device, while `boardCommands`
 * answers the same three names at the service by putting or removing the matching entity. The two
 * halves meet only through the mutator names, the parameter names and the board's id, so a change
 * to one of these has to be made on both sides. The device knows the type by the string in `type`,
 * the service by the number in `BOARD`.
 */
const type = 'Board';
const { BOARD } = ClientVantleTypes.EntityType;

type Execute = (
  trc: Trace,
  ctx: MutatorContext,
  params: { board: string; label: string },
) => Promise<{ result: string; op: GraphChangeOp }>;
const command = (
  requiredParams: MutatorDefinition['requiredParams'],
  execute: Execute,
): MutatorDefinition => ({
  type: 'CommandService',
  requiredParams,
  optionalParams: {},
  resultTypes: { result: 'ID' },
  async execute(trc, ctx, params) {
    const { result, op } = await execute(trc, ctx, params);
    return { results: { result }, ops: [op] };
  },
});
const mutatorDefs = {
  boardCreate: command({ label: 'string' }, async (trc, ctx, { label }) => {
    // The board's own id is the second element of what is generated. The node and the result use
    // that element, but the operation takes the whole value.
    const id = await ctx.generateID(trc, ctx.userID, type);
    const node = ctx.createEntity({ id: id[1], type }, { label }, ctx.userID);
    return { result: id[1], op: { changeType: 'Node:CREATE', node, id } };
  }),
  boardRename: command({ board: 'ID', label: 'string' }, async (_trc, _ctx, { board: id, label }) => ({
    result: id,
    op: { changeType: 'Node:UPDATE', nodeRef: { id, type }, node: { label } },
  })),
  boardDelete: command({ board: 'ID' }, async (_trc, _ctx, { board: id }) => ({
    result: id,
    op: { changeType: 'Node:DELETE', nodeRef: { id, type } },
  })),
};
export const testBoards: Plugin = {
  name: 'testBoards',
  mutatorDefs: () => mutatorDefs,
};

interface Call {
  service: {
    entities: {
      get(ref: { id: string; type: number }): object | undefined;
      put(
        entity: { ref: { id: string; type: number }; label: unknown; ownerId: number },
        audience: { user: number },
      ): number;
      remove(ref: { id: string; type: number }): void;
    };
  };
  user: { id: number };
  params: Record<string, unknown>;
  ids: Record<string, readonly unknown[]>;
}
const refOf = (id: unknown) => ({ id: String(id), type: BOARD });
/** The note service's side of these mutators. */
export const boardCommands = {
  // Takes the first entry of `ids`, whatever its key, and again its second element. With no entry
  // this throws.
  boardCreate({ service, user, params: { label }, ids }: Call) {
    const ref = refOf(Object.values(ids)[0]![1]);
    service.entities.put({ ref, label, ownerId: user.id }, { user: user.id });
    return {};
  },
  boardRename({ service, user, params: { board, label } }: Call) {
    const ref = refOf(board);
    // `put` also creates, so without this check a rename that arrives after a delete would bring
    // the board back.
    if (service.entities.get(ref)) service.entities.put({ ref, label, ownerId: user.id }, { user: user.id });
    return {};
  },
  boardDelete({ service, params }: Call) {
    service.entities.remove(refOf(params.board));
    return {};
  },
};
