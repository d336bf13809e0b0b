import type { Pixels } from './geometry';

/** Of the paper around a point: what is darker than the first share is black, what is lighter than the second is white. */
const BLACK = 0.62;
const WHITE = 0.86;
/** Large dark areas stay dark: nothing is compared with less light than this share of what the paper has on average. */
const DARKEST_PAPER = 0.4;
/** Nor with less than this share of the paper around a stamp. Shadows of that size aren't as dark. */
const DARKEST_AROUND = 0.65;
/** Cells along the longer side of the page, and how many a stamp may reach to each side of its middle. */
const CELLS = 64;
const STAMP = 8;

/** For each cell the brightest or darkest one around it. */
function extreme(cells: Float32Array, columns: number, pick: (a: number, b: number) => number): Float32Array {
  const along = (from: Float32Array, step: number, length: number) =>
    from.map((_, at) => {
      const place = Math.floor(at / step) % length;
      let found = from[at]!;
      for (let i = Math.max(-STAMP, -place); i <= Math.min(STAMP, length - 1 - place); i++)
        found = pick(found, from[at + i * step]!);
      return found;
    });
  return along(along(cells, 1, columns), columns, cells.length / columns);
}

/** Adaptive thresholding: makes paper white and writing black, whatever light and shadow lie on the page. */
export function blackOnWhite({ data, width, height }: Pixels): void {
  const grey = new Uint8Array(width * height);
  // An integral image: sums over all points above and to the left. They stay exact: 255 times 16 million points fit.
  const sums = new Uint32Array((width + 1) * (height + 1));
  for (let y = 0; y < height; y++) {
    let row = 0;
    for (let x = 0; x < width; x++) {
      const at = y * width + x;
      const i = at * 4;
      const value = (77 * data[i]! + 151 * data[i + 1]! + 28 * data[i + 2]!) >> 8;
      grey[at] = value;
      row += value;
      sums[(y + 1) * (width + 1) + x + 1] = sums[y * (width + 1) + x + 1]! + row;
    }
  }
  const meanOf = (left: number, top: number, right: number, bottom: number) => {
    const above = top * (width + 1);
    const below = bottom * (width + 1);
    const sum = sums[below + right]! - sums[below + left]! - sums[above + right]! + sums[above + left]!;
    return sum / ((right - left) * (bottom - top));
  };
  const reach = Math.max(8, Math.round(Math.max(width, height) / 48));
  const least = (sums.at(-1)! / (width * height)) * DARKEST_PAPER;
  const size = Math.ceil(Math.max(width, height) / CELLS);
  const columns = Math.ceil(width / size);
  const lightOf = (cell: number) => {
    const [left, top] = [(cell % columns) * size, Math.floor(cell / columns) * size];
    return meanOf(left, top, Math.min(width, left + size), Math.min(height, top + size));
  };
  const cells = new Float32Array(columns * Math.ceil(height / size)).map((_, cell) => lightOf(cell));
  // What is dark and small takes the light of its surroundings; what is larger, such as a shadow, keeps its own.
  const surroundings = extreme(extreme(cells, columns, Math.max), columns, Math.min);
  const columnOf = Uint8Array.from({ length: width }, (_, x) => x / size);
  const scale = 255 / (WHITE - BLACK);
  for (let y = 0; y < height; y++) {
    const top = Math.max(0, y - reach);
    const bottom = Math.min(height, y + reach + 1);
    const row = Math.floor(y / size) * columns;
    for (let x = 0; x < width; x++) {
      const left = Math.max(0, x - reach);
      const right = Math.min(width, x + reach + 1);
      const around = surroundings[row + columnOf[x]!]! * DARKEST_AROUND;
      const paper = Math.max(least, around, meanOf(left, top, right, bottom));
      const at = y * width + x;
      const light = (grey[at]! / paper - BLACK) * scale;
      data[at * 4] = data[at * 4 + 1] = data[at * 4 + 2] = light;
    }
  }
}
