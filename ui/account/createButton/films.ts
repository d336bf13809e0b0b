import { CreationButton } from '../../create';
import { Colors, fill, film, type Key, type LottieDocument, layer, rect, transform } from '../../kit';

const FRAMES = 60;
const HEIGHT = 500;
const MIDDLE = 423;

/** A rounded shape that comes up from the button at the given frame. */
function shape(ind: number, colour: string, size: [number, number], at: [number, number], from = 0) {
  const start: Key = [from, [at[0], HEIGHT - 70]];
  return layer(
    ind,
    FRAMES,
    4,
    `shape ${ind}`,
    transform([0, 0], {
      position: from ? [start, [from + 12, at]] : [[0, at]],
      opacity: from
        ? [
            [from, [0]],
            [from + 12, [100]],
          ]
        : [[0, [100]]],
    }),
    { shapes: [rect(0, 0, ...size, size[1] / 2, fill(colour))] },
  );
}

const button = shape(1, Colors.QuilldexGreen, [320, 84], [MIDDLE, HEIGHT - 70]);
const shapes: Partial<Record<CreationButton, object[]>> = {
  // A menu above the button.
  [CreationButton.SplitNote]: [0, 1, 2].map((row) =>
    shape(row + 2, Colors.Gray80, [320, 60], [MIDDLE, 330 - 80 * row], 10 + 5 * row),
  ),
  // Two wide items, and round ones below them.
  [CreationButton.Default]: [
    ...[-1, 1].map((side, i) =>
      shape(i + 2, Colors.Gray80, [230, 84], [MIDDLE + 125 * side, 180], 10 + 5 * i),
    ),
    ...[-1.5, -0.5, 0.5, 1.5].map((column, i) =>
      shape(i + 4, Colors.Gray80, [84, 84], [MIDDLE + 125 * column, 300], 20 + 4 * i),
    ),
  ],
};

/** How a style of the creation button opens. */
export const filmOf = async (style: CreationButton): Promise<LottieDocument> =>
  film('Create', FRAMES, HEIGHT, [], [button, ...(shapes[style] ?? [])]);
