import { useRef, useState } from 'react';
import type { DrawnPoint, Mark, StrokePhase } from '../../../host/types';
import { extend, type Ink, isTouched, lineOf, type Marks, moved, Tool } from './marks';

/** The width of what rubs out, and of a finger that takes hold of a text. */
const FINGER = 24;

interface Stroke {
  way: readonly DrawnPoint[];
  /** All marks, as the stroke leaves them. */
  marks: Marks;
  /** The text that it moves. */
  held: Mark | undefined;
}
interface Options {
  marks: Marks;
  tool: Tool;
  ink: Ink;
  /** A stroke has ended and has changed something. */
  onChange(marks: Marks): void;
  /** A text is to be written there. */
  onText(at: DrawnPoint): void;
}
/** Makes marks of strokes. What a stroke does is seen at once, and done when it ends. */
export function useStrokes({ marks, tool, ink, onChange, onText }: Options) {
  /** Several points may come before the next one is drawn, so they aren't a state. */
  const current = useRef<Stroke>(undefined);
  const [seen, setSeen] = useState<{ draft?: Mark | undefined; marks?: Marks }>({});

  const onStroke = (phase: StrokePhase, points: readonly DrawnPoint[]): void => {
    if (phase === 'begin') {
      const at = points[0]!;
      const isUnderFinger = (mark: Mark) => 'text' in mark && isTouched(mark, at, at, FINGER);
      const held = tool === Tool.Text ? marks.findLast(isUnderFinger) : undefined;
      current.current = { way: [], marks, held };
    }
    const stroke = current.current;
    if (!stroke) return;
    const known = stroke.way.length;
    stroke.way = extend(stroke.way, points);
    const [first, last] = [stroke.way[0]!, stroke.way.at(-1)!];
    let draft: Mark | undefined;
    if (tool === Tool.Eraser) {
      const fresh = stroke.way.slice(Math.max(known - 1, 0));
      const isRubbedOut = (mark: Mark) =>
        fresh.some((point, i) => isTouched(mark, point, fresh[i + 1] ?? point, FINGER));
      if (stroke.marks.some(isRubbedOut)) stroke.marks = stroke.marks.filter((mark) => !isRubbedOut(mark));
    } else if (tool !== Tool.Text) draft = lineOf(tool, stroke.way, ink);
    else if (stroke.held && last !== first) {
      const text = moved(stroke.held, last[0] - first[0], last[1] - first[1]);
      stroke.marks = marks.map((mark) => (mark === stroke.held ? text : mark));
    }
    if (phase === 'begin' || phase === 'move') {
      setSeen({ marks: stroke.marks, draft });
      return;
    }
    current.current = undefined;
    setSeen({});
    if (phase === 'cancel') return;
    if (draft) onChange([...marks, draft]);
    else if (stroke.marks !== marks) onChange(stroke.marks);
    else if (tool === Tool.Text && !stroke.held) onText(first);
  };
  return { marks: seen.marks ?? marks, draft: seen.draft, onStroke };
}
