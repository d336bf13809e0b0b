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

const MENU = Colors.Gray80;
const GREEN = Colors.QuilldexGreen;
const BASE = HEIGHT - 70;
const ROUND = 96;
const ITEM = 76;
const wide = shape(1, GREEN, [320, 84], [MIDDLE, BASE]);
const round = shape(1, GREEN, [ROUND, ROUND], [MIDDLE, BASE]);
/** Later shapes lie below earlier ones. */
const shapes: Record<CreationButton, object[]> = {
  // A menu above the button.
  [CreationButton.SplitNote]: [
    wide,
    ...[0, 1, 2].map((row) => shape(row + 2, MENU, [320, 60], [MIDDLE, 330 - 80 * row], 10 + 5 * row)),
  ],
  // Two wide items, and round ones below them.
  [CreationButton.Default]: [
    wide,
    ...[-1, 1].map((side, i) => shape(i + 2, MENU, [230, 84], [MIDDLE + 125 * side, 180], 10 + 5 * i)),
    ...[-1.5, -0.5, 0.5, 1.5].map((column, i) =>
      shape(i + 4, MENU, [84, 84], [MIDDLE + 125 * column, 300], 20 + 4 * i),
    ),
  ],
  // A fan of round items.
  [CreationButton.Crescent]: [
    round,
    ...[173, 131, 90, 49, 7].map((degrees, i) => {
      const angle = (degrees * Math.PI) / 180;
      const at: [number, number] = [MIDDLE + 210 * Math.cos(angle), BASE - 210 * Math.sin(angle)];
      return shape(i + 2, MENU, [ITEM, ITEM], at, 10 + 3 * i);
    }),
  ],
  // Narrow rows, which follow each other upwards.
  [CreationButton.Pancake]: [
    round,
    ...[0, 1, 2, 3].map((row) => shape(row + 2, MENU, [270, 60], [MIDDLE, 330 - 74 * row], 8 + 5 * row)),
  ],
  // A sheet with two rows of round items.
  [CreationButton.BottomsUp]: [
    ...[0, 1, 2, 3, 4, 5, 6, 7].map((i) =>
      shape(
        i + 2,
        i ? MENU : GREEN,
        [ITEM, ITEM],
        [MIDDLE + 130 * ((i % 4) - 1.5), i < 4 ? 270 : 390],
        12 + 2 * i,
      ),
    ),
    round,
  ],
  // Three that act at once.
  [CreationButton.Orbs]: [
    shape(1, GREEN, [110, 110], [MIDDLE, BASE]),
    shape(2, MENU, [ROUND, ROUND], [MIDDLE - 140, BASE], 8),
    shape(3, Colors.Gray45, [ROUND, ROUND], [MIDDLE + 140, BASE], 14),
  ],
  // At the side, with a name beside each item.
  [CreationButton.AndroidFab]: [
    shape(1, GREEN, [ROUND, ROUND], [2 * MIDDLE - 80, BASE]),
    ...[0, 1, 2, 3].flatMap((row) => {
      const y = BASE - 94 - 86 * row;
      return [
        shape(2 * row + 2, MENU, [ITEM, ITEM], [2 * MIDDLE - 80, y], 8 + 4 * row),
        shape(2 * row + 3, MENU, [160, 52], [2 * MIDDLE - 220, y], 8 + 4 * row),
      ];
    }),
  ],
};

/** How a style of the creation button opens. */
export const filmOf = async (style: CreationButton): Promise<LottieDocument> =>
  film('Create', FRAMES, HEIGHT, [], shapes[style]);
