import type { DrawnBox, OpenPicture, PictureView, Quarters, Sheet } from '../../../host/types';
import { mirrored, moved, turned } from './marks';

/** Everything that is drawn, and the visible part of the picture. */
export type Drawn = Pick<Sheet, 'width' | 'height' | 'view' | 'marks'>;

const wholeOf = ({ width, height }: OpenPicture): PictureView => ({
  crop: { x: 0, y: 0, width, height },
  turn: 0,
  isMirrored: false,
});
const quarters = (turn: number) => ((turn + 4) % 4) as Quarters;

export function turnRight(drawn: Drawn, picture: OpenPicture): Drawn {
  const view = drawn.view ?? wholeOf(picture);
  return {
    width: drawn.height,
    height: drawn.width,
    // If the sheet is mirrored, turn the picture the other way.
    view: { ...view, turn: quarters(view.turn + (view.isMirrored ? -1 : 1)) },
    marks: drawn.marks.map((mark) => turned(mark, drawn)),
  };
}
export const turnLeft = (drawn: Drawn, picture: OpenPicture): Drawn =>
  turnRight(turnRight(turnRight(drawn, picture), picture), picture);

export function flipAcross(drawn: Drawn, picture: OpenPicture): Drawn {
  const view = drawn.view ?? wholeOf(picture);
  return {
    ...drawn,
    view: { ...view, isMirrored: !view.isMirrored },
    marks: drawn.marks.map((mark) => mirrored(mark, drawn)),
  };
}
/** Flips the drawing upside down, which is the same as mirroring and turning it. Letters stay upright. */
export function flipDown(drawn: Drawn, picture: OpenPicture): Drawn {
  const flipped = flipAcross(drawn, picture);
  const view = { ...flipped.view!, turn: quarters(flipped.view!.turn + 2) };
  const marks = drawn.marks.map((mark) => {
    const sideways = { width: drawn.height, height: drawn.width };
    const back = (one: typeof mark) => turned(turned(turned(one, sideways), drawn), sideways);
    return back(mirrored(turned(mark, drawn), sideways));
  });
  return { ...flipped, view, marks };
}

/** Where a part of the sheet lies in the picture, in its pixels. */
function inPicture({ crop, turn, isMirrored }: PictureView, sheet: Drawn, box: DrawnBox): DrawnBox {
  let x = box.x / sheet.width;
  let y = box.y / sheet.height;
  let [across, down] = [box.width / sheet.width, box.height / sheet.height];
  if (isMirrored) x = 1 - x - across;
  for (let i = 0; i < turn; i++) {
    [x, y] = [y, 1 - x - across];
    [across, down] = [down, across];
  }
  // Round to whole pixels, so that nothing gets blurred.
  const left = Math.round(crop.x + x * crop.width);
  const top = Math.round(crop.y + y * crop.height);
  return {
    x: left,
    y: top,
    width: Math.max(1, Math.round(crop.x + (x + across) * crop.width) - left),
    height: Math.max(1, Math.round(crop.y + (y + down) * crop.height) - top),
  };
}
export function cropTo(drawn: Drawn, picture: OpenPicture, box: DrawnBox): Drawn {
  const view = drawn.view ?? wholeOf(picture);
  return {
    width: box.width,
    height: box.height,
    view: { ...view, crop: inPicture(view, drawn, box) },
    marks: drawn.marks.map((mark) => moved(mark, -box.x, -box.y)),
  };
}

/** How many pixels of the picture a point of the sheet has, so that it is written as sharply as it was. */
export function pixelsPerPoint({ view, width }: Drawn, picture: OpenPicture): number {
  const { crop, turn } = view ?? wholeOf(picture);
  return (turn % 2 ? crop.height : crop.width) / width;
}
