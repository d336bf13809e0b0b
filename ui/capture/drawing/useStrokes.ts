import { useRef, useState } from 'react';
import type { DrawnPoint, Mark, StrokePhase } from '../../../host/types';
import { extend, isCaught, isTouched, type Marks } from './marks';
import { type Ink, isFreehand, isStamp, markOf, Tool } from './tools';

/** The width of the eraser, and of a finger that selects a mark, in points of the screen. */
const FINGER = 24;
/** If a finger moves less than this, it is a tap. */
const TAP = 6;

interface Stroke {
  way: readonly DrawnPoint[];
  /** All marks, including the effect of the stroke. */
  marks: Marks;
}
export interface StrokeOptions {
  marks: Marks;
  tool: Tool;
  ink: Ink;
  /** The number of screen points for one point of the sheet. */
  scale: number;
  isSnapping: boolean;
  /** A stroke has ended and has changed something. */
  onChange(marks: Marks): void;
  /** A text is to be written there. */
  onText(at: DrawnPoint): void;
  /** These are selected now; an empty list deselects all. */
  onSelect(marks: Marks): void;
}
const lassoLook = { color: 'rgb(2, 111, 172)', width: 1.5 };

/** Turns strokes into marks. The effect of a stroke is visible at once, but only applied when it ends. */
export function useStrokes(options: StrokeOptions) {
  const { marks, tool, ink, scale, isSnapping, onChange, onText, onSelect } = options;
  /** Not a state, since several points may arrive before the next drawing. */
  const current = useRef<Stroke>(undefined);
  const [seen, setSeen] = useState<{ draft?: Mark | undefined; marks?: Marks }>({});
  const finger = FINGER / scale;
  const isUnder = (mark: Mark, at: DrawnPoint) => isTouched(mark, at, at, finger);

  const onStroke = (phase: StrokePhase, points: readonly DrawnPoint[]): void => {
    if (phase === 'begin') current.current = { way: [], marks };
    const stroke = current.current;
    if (!stroke) return;
    const known = stroke.way.length;
    stroke.way = extend(stroke.way, points);
    const [first, last] = [stroke.way[0]!, stroke.way.at(-1)!];
    let draft: Mark | undefined;
    if (tool === Tool.Eraser) {
      const fresh = stroke.way.slice(Math.max(known - 1, 0));
      const isRubbedOut = (mark: Mark) =>
        fresh.some((point, i) => isTouched(mark, point, fresh[i + 1] ?? point, finger));
      if (stroke.marks.some(isRubbedOut)) stroke.marks = stroke.marks.filter((mark) => !isRubbedOut(mark));
    } else if (tool === Tool.Lasso)
      draft = { ...lassoLook, width: lassoLook.width / scale, points: stroke.way };
    else if (tool !== Tool.Text) draft = markOf(tool, stroke.way, ink, isSnapping && phase === 'end');
    if (phase === 'begin' || phase === 'move') {
      setSeen({ marks: stroke.marks, draft });
      return;
    }
    current.current = undefined;
    setSeen({});
    if (phase === 'cancel') return;
    const isTap = stroke.way.every(([x, y]) => Math.hypot(x - first[0], y - first[1]) * scale < TAP);
    const picked =
      isTap && (tool === Tool.Lasso || !isFreehand(tool)) && marks.findLast((mark) => isUnder(mark, last));
    if (picked) return onSelect([picked]);
    if (tool === Tool.Lasso) onSelect(marks.filter((mark) => isCaught(mark, stroke.way)));
    else if (tool === Tool.Text) onText(first);
    else if (draft && (!isTap || isFreehand(tool) || isStamp(tool))) onChange([...marks, draft]);
    else if (stroke.marks !== marks) onChange(stroke.marks);
  };
  return { marks: seen.marks ?? marks, draft: seen.draft, onStroke };
}
