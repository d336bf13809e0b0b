/** Identifies a node of the graph. */
export interface NodeRef<Type extends string = string> {
  id: string;
  type: Type;
}

/** An edge of the graph, the same record at both of its ends. */
export interface EdgeEntry {
  srcID: string;
  srcType: string;
  srcPort: string | null;
  dstID: string;
  dstType: string;
  dstPort: string | null;
}

/** The edges at one port of a node. Only the engine knows what the keys mean. */
export type Stash = Record<string, EdgeEntry>;

export function firstStashEntry(stash: Stash | null | undefined): EdgeEntry | null {
  for (const key in stash) return stash[key]!;
  return null;
}
export const isStashEmpty = (stash: Stash | null | undefined): boolean => firstStashEntry(stash) === null;
