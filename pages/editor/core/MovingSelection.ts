import type { Node as PMNode } from 'prosemirror-model';
import { Selection, type SelectionBookmark, TextSelection } from 'prosemirror-state';
import type { Mappable, Mapping } from 'prosemirror-transform';
import { withWholeCells } from '../features/tables/selection';

/** Whole blocks side by side, such as all of a note but a line that has come since. */
class Blocks extends Selection {
  override map(doc: PMNode, mapping: Mappable): Selection {
    return Selection.near(doc.resolve(mapping.map(this.from)));
  }
  override eq(other: Selection): boolean {
    return other instanceof Blocks && other.from === this.from && other.to === this.to;
  }
  override toJSON() {
    return { type: 'blocks', from: this.from, to: this.to };
  }
}

interface Range {
  from: number;
  to: number;
}

/**
 * A selection that follows its content through later changes. What comes at its edges never becomes part of it, so whoever
 * deletes or replaces it takes nothing else along.
 */
export class MovingSelection {
  /** One, or one for each selected cell. An empty one stays in front of what is written there. */
  ranges: readonly Range[];
  /** Whether nothing within it has changed. */
  isWhole = true;
  readonly wasEmpty: boolean;
  private bookmark: SelectionBookmark;

  constructor(selection: Selection) {
    this.ranges = selection.ranges.map(({ $from, $to }) => ({ from: $from.pos, to: $to.pos }));
    this.wasEmpty = selection.empty;
    this.bookmark = selection.getBookmark();
  }

  map(mapping: Mapping): void {
    for (const map of mapping.maps) {
      // New words may be as long as the old ones.
      map.forEach((first, last) => {
        if (this.ranges.some(({ from, to }) => first < to && last > from)) this.isWhole = false;
      });
      this.ranges = this.ranges.map(({ from, to }) => ({
        from: map.map(from, from === to ? -1 : 1),
        to: map.map(to, -1),
      }));
    }
    this.bookmark = this.bookmark.map(mapping);
  }

  /** Absent when its content is gone, or when other cells have come between those that were selected. */
  in(doc: PMNode): Selection | undefined {
    const place = this.bookmark.resolve(doc);
    if (this.wasEmpty) return place;
    const selection = withWholeCells(place) ?? place;
    const found = this.isExactly(selection) ? selection : this.exactly(doc);
    return found?.empty ? undefined : found;
  }
  private isExactly({ ranges }: Selection): boolean {
    const isSame = ({ from, to }: Range, i: number) =>
      from === ranges[i]?.$from.pos && to === ranges[i].$to.pos;
    return ranges.length === this.ranges.length && this.ranges.every(isSame);
  }
  private exactly(doc: PMNode): Selection | undefined {
    const [range, ...others] = this.ranges;
    if (!range || others.length) return undefined;
    const [$from, $to] = [doc.resolve(range.from), doc.resolve(range.to)];
    const areBlocks = !$from.parent.inlineContent && $from.sameParent($to);
    return areBlocks ? new Blocks($from, $to) : TextSelection.between($from, $to);
  }
}
