import type { Node as PMNode, ResolvedPos } from 'prosemirror-model';
import { type EditorState, NodeSelection } from 'prosemirror-state';
import type { CommonEditorResource } from '../protocol';

/** What is selected, as the features look at it for the bars. */
export interface Selected {
  state: EditorState;
  $from: ResolvedPos;
  /** The object that is selected as a whole. */
  node?: PMNode;
  /** Whether the note may be changed. */
  edit: boolean;
  /** Whether lines begin at the right there. */
  isRightToLeft: (pos: number) => boolean;
  /** Whether letters there can have looks. */
  inText: boolean;
  annotate: boolean;
  ink: boolean;
  richlinks: boolean;
  resourceOf: (node: PMNode) => CommonEditorResource;
}

export function selectedIn(
  state: EditorState,
  allowed: Pick<Selected, 'isRightToLeft' | 'edit' | 'annotate' | 'ink' | 'richlinks' | 'resourceOf'>,
): Selected {
  const { selection } = state;
  const { $from } = selection;
  const node = selection instanceof NodeSelection ? selection.node : undefined;
  const inText = allowed.edit && !$from.parent.type.spec.code && !node?.isBlock;
  return { ...allowed, state, $from, node, inText };
}
