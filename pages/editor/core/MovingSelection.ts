import type { Node as PMNode } from 'prosemirror-model';
import { Selection, type SelectionBookmark, TextSelection } from 'prosemirror-state';
import type { Mappable, Mapping } from 'prosemirror-transform';
import { isSpare } from './blocks';
import { withWholeCells } from './cellSelection';

/** A selection of whole neighbouring blocks, for example the whole note except a line that was added later. */
class Blocks extends Selection {
  override map(doc: PMNode, mapping: Mappable): Selection {
    return selectionOf(doc, mapping.map(this.from, 1), mapping.map(this.to, -1));
  }
  override eq(other: Selection): boolean {
    return other instanceof Blocks && other.from === this.from && other.to === this.to;
  }
  override toJSON() {
    return { type: 'blocks', from: this.from, to: this.to };
  }
}

function selectionOf(doc: PMNode, from: number, to: number): Selection {
  const [$from, $to] = [doc.resolve(from), doc.resolve(to)];
  if (from >= to) return Selection.near($from);
  const areBlocks = !$from.parent.inlineContent && $from.sameParent($to);
  return areBlocks ? new Blocks($from, $to) : TextSelection.between($from, $to);
}

interface Range {
  from: number;
  to: number;
}

/** Leaves out the empty line that is offered below the last block: it vanishes when somebody else writes there. */
function rangesOf({ ranges }: Selection): Range[] {
  return ranges.map(({ $from, $to }) => {
    const { lastChild, content } = $from.doc;
    const end = content.size - (lastChild && isSpare(lastChild) ? lastChild.nodeSize : 0);
    return { from: $from.pos, to: $from.pos < end ? Math.min($to.pos, end) : $to.pos };
  });
}

/**
 * A selection that follows its content through later changes. Text that is added at its edges never becomes part of it, so
 * deleting or replacing the selection affects nothing else.
 */
export class MovingSelection {
  /** One, or one for each selected cell. An empty one stays in front of what is written there. */
  ranges: readonly Range[];
  /** Whether nothing within it has changed. */
  isWhole = true;
  readonly wasEmpty: boolean;
  private bookmark: SelectionBookmark;

  constructor(selection: Selection) {
    this.ranges = rangesOf(selection);
    this.wasEmpty = selection.empty;
    this.bookmark = selection.getBookmark();
  }

  map(mapping: Mapping): void {
    for (const map of mapping.maps) {
      // Compare places, since new words may be as long as the old ones.
      map.forEach((first, last) => {
        if (this.ranges.some(({ from, to }) => first < to && last > from)) this.isWhole = false;
      });
      this.ranges = this.ranges.map((range) => {
        const to = map.map(range.to, -1);
        // If a larger part of the text was replaced, the new text isn't selected.
        return { from: Math.min(map.map(range.from, range.from === range.to ? -1 : 1), to), to };
      });
    }
    this.bookmark = this.bookmark.map(mapping);
  }

  /** Undefined if its content is gone, or if new cells are now between the selected ones. */
  in(doc: PMNode): Selection | undefined {
    const place = this.bookmark.resolve(doc);
    if (this.wasEmpty) return place;
    const selection = withWholeCells(place) ?? place;
    const found = this.isExactly(selection) ? selection : this.exactly(doc);
    return found?.empty ? undefined : found;
  }
  private isExactly(selection: Selection): boolean {
    const found = rangesOf(selection);
    const isSame = ({ from, to }: Range, i: number) => from === found[i]?.from && to === found[i].to;
    return found.length === this.ranges.length && this.ranges.every(isSame);
  }
  private exactly(doc: PMNode): Selection | undefined {
    const [range, ...others] = this.ranges;
    return range && !others.length ? selectionOf(doc, range.from, range.to) : undefined;
  }
}
