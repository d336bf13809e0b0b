/** Gives resolvers the sorted rows of a type, so that lists needn't read their nodes. */

import type { ResolverContext } from '../contracts/plugins';
import { type Selection, select } from '../engine/graph/query';
import type { Row, TypeRows } from '../engine/graph/rows';
import { storeOf } from '../engine/surface/requestContext';

/** The sorted rows. The query's watcher runs again when they change. */
export function readRows(
  context: ResolverContext,
  type: string,
  selection: Selection,
): { rows: TypeRows; found: readonly Row[] } {
  const rows = storeOf(context).rowsOf(type);
  const { found, dependency } = select(rows, selection);
  context.watcher?.dependOn(dependency);
  return { rows, found };
}
