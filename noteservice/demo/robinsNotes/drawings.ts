/** What Robin has sketched for these notes. */
import { blend, Canvas } from '../canvas';

/**
 * Paints five pictures in code and hands each back as the bytes returned by png(). Every function
 * makes its own Canvas, so they share nothing but the three colour constants and can be called in
 * any order. Inside a function the order does matter: backgrounds and broad shapes come first,
 * then lines, then dots and lettering that must stay readable on top. Drawing calls return the
 * canvas, which is why they can be chained. Coordinates are pixels with y growing downwards, and
 * what looks irregular comes from sines and remainders instead of random numbers, so the shapes
 * are the same on each call.
 */
const paper = '#fbf8f1';
const ink = '#3a4658';
/**
 * The accent colour for whatever the eye should follow: the second child's marks, the sewing
 * thread, the ferry route and the marked chair. Changing it recolours all of these together.
 */
const red = '#b5483a';

/** Pencil marks on a door frame, two children side by side. */
export function doorFrame(): Uint8Array {
  // The wood grain. The outer sine is scaled from -1..1 to 0..1 for blend, and repeats about every
  // 195 pixels across. The inner sine shifts its phase by at most 1, which is 31 pixels sideways,
  // so the vertical stripes wander slowly down the door frame.
  const c = new Canvas(640, 900, (x, y) =>
    blend(['#e9dfc9', '#dccdb0', '#efe6d3'], 0.5 + 0.5 * Math.sin(x / 31 + Math.sin(y / 140))),
  );
  // Two bars of 70 pixels cover the left and right edges and leave x from 70 to 570 for the marks.
  c.rect(0, 0, 70, 900, '#7d98a1').rect(570, 0, 70, 900, '#7d98a1');
  // Draws one child's column on the shared canvas. The first number of each pair is the y position
  // of the mark, not a height, so a taller child has a smaller number.
  const marks = (x: number, color: string, heights: readonly (readonly [at: number, age: string])[]) => {
    for (const [at, age] of heights) {
      // Tilts each line by -3 to 3 pixels so that it looks drawn by hand, yet stays the same on
      // every run. For 700 the remainder is 0 and the tilt -3; for 452 it is 4 and the tilt 1.
      // Whole, non-negative positions keep it in that range.
      const tilt = (at % 7) - 3;
      c.line(
        [
          [x, at],
          [x + 120, at + tilt],
        ],
        4,
        color,
      ).text(x + 134, at - 10, 22, age, color);
    }
  };
  // This column's lines run from x 100 to 220 with the ages at 234, which leaves room before the
  // second column starts at 340.
  marks(100, ink, [
    [700, '4'],
    [612, '5'],
    [535, '6'],
    [452, '7'],
    [371, '8'],
    [290, '9'],
  ]);
  // Lines from 340 to 460 and ages at 474 stay clear of the right-hand bar at 570. A column
  // further right would run into it.
  marks(340, red, [
    [742, '3'],
    [655, '4'],
    [574, '5'],
    [498, '6'],
  ]);
  // The names stand at y 830, below the lowest mark at 742, each 4 pixels in from the start of its
  // column.
  return c.text(104, 830, 26, 'JUNO', ink).text(344, 830, 26, 'THEO', red).png();
}

/** Five holes in the fold of a sheet, and the way of the thread. */
export function sewing(): Uint8Array {
  const c = new Canvas(900, 560, paper);
  // The sheet reaches from y 90 to 470, so its middle is 280. The fold strip, 274 to 286, is
  // centred there, and the holes, tapes and thread below all rely on the same 280.
  c.rect(70, 90, 760, 380, '#efe3c8', 6).rect(70, 274, 760, 12, '#cdb88e');
  // The x positions of the holes, 160 apart and symmetrical around 450, the middle of the canvas.
  const holes = [130, 290, 450, 610, 770];
  // Only the three inner holes get a band, 48 wide and centred on the hole. The bands are drawn
  // before the thread so that the thread passes visibly over them.
  for (const x of [290, 450, 610]) c.rect(x - 24, 200, 48, 160, '#8fb0a4', 3, { alpha: 0.75 });
  holes.forEach((x, i) => {
    // The first hole has no predecessor, so a stretch of thread is drawn only from the second hole
    // on. This check is also what makes the non-null assertion on the previous hole hold.
    if (i) {
      const from = holes[i - 1]!;
      // Fifteen points make fourteen steps, so dividing by 14 lets part run from exactly 0 to
      // exactly 1 and the arc reach both holes. If you change the number of points, change the
      // divisor with it.
      const arc = Array.from({ length: 15 }, (_, step): [number, number] => {
        const part = step / 14;
        // Half a sine wave, flat at both holes and 46 pixels off the fold in the middle. Odd
        // stretches bend upwards and even ones downwards, which gives the in-and-out look of
        // sewing. For the first stretch the middle point is x 210, y 234.
        return [from + (x - from) * part, 280 + (i % 2 ? -46 : 46) * Math.sin(part * Math.PI)];
      });
      c.line(arc, 5, red);
    }
    // Drawn after the arc that ends here, so the dot covers the end of the thread. The label is i
    // + 1 because the holes are counted from 1.
    c.ellipse(x, 280, 9, 9, ink).text(x - 8, 400, 26, String(i + 1), ink);
  });
  return c.text(90, 500, 22, 'KETTLE STITCH AT BOTH ENDS', ink).png();
}

/** Three islands and the stops of the ferry. */
export function islands(): Uint8Array {
  // Waves that run across the picture: the outer sine repeats about every 100 pixels down the
  // page, and the inner one moves the crests up or down by at most 32 pixels.
  const c = new Canvas(1000, 700, (x, y) =>
    blend(['#bcd9df', '#a9cdd6', '#c8e0e3'], 0.5 + 0.5 * Math.sin(y / 16 + Math.sin(x / 80) * 2)),
  );
  // x and y are the centre of an island, while width and height count from the centre to the
  // shore, not from side to side. The stops rely on this when they take x - width as the western
  // shore.
  const land: [x: number, y: number, width: number, height: number, name: string][] = [
    [690, 150, 130, 70, 'NORTH'],
    [760, 360, 105, 62, 'MIDDLE'],
    [600, 570, 90, 48, 'SOUTH'],
  ];
  // The mainland: three corners lie on the left edge of the canvas, and the others form an uneven
  // coast between x 170 and 250.
  c.polygon(
    [
      [0, 0],
      [220, 0],
      [170, 160],
      [250, 330],
      [190, 520],
      [240, 700],
      [0, 700],
    ],
    '#d9cf9f',
  );
  // The route starts at the harbour, 14 pixels inside the coast corner at 250, 330, and then calls
  // at the western shore of each island in the order of land: 560, 150, then 655, 360, then 510,
  // 570. Reordering land therefore changes the route. The cast is needed because the mixed literal
  // would otherwise be typed as plain number arrays.
  const stops = [[236, 330], ...land.map(([x, y, width]) => [x - width, y])] as [number, number][];
  // Each island is a sand-coloured ellipse with a green one 14 pixels smaller on top, so the rim
  // shows as a beach. The name is centred roughly by moving it 9 pixels left per letter, 45 for
  // NORTH and 54 for MIDDLE.
  for (const [x, y, width, height, name] of land)
    c.ellipse(x, y, width + 14, height + 14, '#f3ecd2')
      .ellipse(x, y, width, height, '#93b37c')
      .text(x - name.length * 9, y - 9, 18, name, ink);
  // The route comes after the islands so that no beach hides it, and before the stops so that they
  // cover its corners.
  c.line(stops, 5, red, { alpha: 0.8 });
  // A smaller paper-coloured disc on a red one leaves a ring 6 pixels wide at every stop.
  for (const [x, y] of stops) c.ellipse(x, y, 13, 13, red).ellipse(x, y, 7, 7, paper);
  return c.text(40, 320, 26, 'HARBOUR', ink).text(40, 360, 18, '7.40 / 17.10', red).png();
}

/** Half circles of chairs before the conductor; one is marked. */
export function orchestra(): Uint8Array {
  const c = new Canvas(1000, 640, paper);
  // The four sections from left to right. The captions at the end take their colours from the same
  // array, so a caption always matches its chairs.
  const groups = ['#c9804f', '#d9a866', '#7fa08a', '#6b87a6'];
  // Rows of 8, 12, 16 and 20 chairs from the inside out. Each count divides by four, so every
  // section gets equally many chairs in a row: 2, 3, 4 and 5. A count that does not divide by four
  // would make the sections uneven.
  for (let row = 0; row < 4; row++)
    for (let seat = 0, seats = 8 + row * 4; seat < seats; seat++) {
      // The half puts a chair in the middle of its share of the arc. In the first row part runs
      // from 0.0625 to 0.9375; because it stays below 1, part * 4 rounds down to at most 3 and the
      // colour lookup stays within groups.
      const part = (seat + 0.5) / seats;
      // From π to 2π the sine is negative, and since y grows downwards the half circle opens above
      // the conductor, with seat 0 at the left.
      const angle = Math.PI * (1 + part);
      const radius = 170 + row * 95;
      // All rows share the centre 500, 570 and are stretched a little more in height than in
      // width. The outermost radius is 455, so even the highest chair has its centre near y 70 and
      // the widest ones stay between x 36 and 964.
      const [x, y] = [500 + radius * 1.02 * Math.cos(angle), 570 + radius * 1.1 * Math.sin(angle)];
      c.ellipse(x, y, 20, 20, groups[Math.floor(part * 4)]!);
      // The second chair from the right end of the second row. With 12 chairs that is seat 10,
      // part 0.875, at about x 750, y 458. The red disc is larger than the chair already drawn
      // there and hides it, and the lettering is paper-coloured to stand out on red.
      if (row === 1 && seat === seats - 2) c.ellipse(x, y, 30, 30, red).text(x - 18, y - 9, 18, 'ME', paper);
    }
  // The conductor's stand is 64 wide from x 468, so it sits centred under the middle of the arcs
  // at 500.
  c.rect(468, 560, 64, 44, ink, 6).text(24, 604, 20, 'VIOLINS', groups[0]!);
  return c.text(846, 604, 20, 'CELLOS', groups[3]!).png();
}

/** The winter constellation with its names. */
export function orion(): Uint8Array {
  // The sky depends on height only: y / 960 runs from 0 at the top to just under 1 at the bottom,
  // so the colour gets lighter towards the horizon.
  const c = new Canvas(800, 960, (_, y) => blend(['#0d1730', '#1a2b4d', '#33466b'], y / 960));
  for (let i = 0; i < 240; i++) {
    // Scatters the small stars without a random source. Multiplying and taking the remainder keeps
    // x below 800 and y below 960, and the square in y breaks up the regular rows. Star 5 lands at
    // x 186.5, y 697.5.
    const [x, y] = [(i * 197.3) % 800, (i * i * 13.7 + i * 71) % 960];
    // Remainders by 3 and by 5 vary size and brightness separately: sizes 1, 1.5 and 2, opacity
    // from 0.35 to 0.75.
    c.ellipse(x, y, 1 + (i % 3) * 0.5, 1 + (i % 3) * 0.5, '#dfe8ff', { alpha: 0.35 + (i % 5) * 0.1 });
  }
  // The keys are not labels for the picture but the names by which the paths below look up their
  // stars. Renaming one means changing the paths too.
  const stars: Record<string, [x: number, y: number, size: number, color: string]> = {
    shoulder: [250, 250, 11, '#ffb08a'],
    other: [530, 280, 8, '#dfe8ff'],
    belt1: [350, 500, 7, '#eaf0ff'],
    belt2: [400, 480, 7, '#eaf0ff'],
    belt3: [450, 460, 7, '#eaf0ff'],
    knee: [300, 730, 7, '#dfe8ff'],
    foot: [560, 700, 11, '#cfe0ff'],
  };
  // Each path is a list of star names divided by single spaces. The first ends where it began,
  // which closes the outline, and runs through both ends of the belt; the second adds the belt
  // itself with its middle star.
  const ways = ['shoulder other belt3 foot knee belt1 shoulder', 'belt1 belt2 belt3'];
  // The non-null assertion only satisfies the type checker. A name that is not a key of stars
  // would give undefined, and reading its first element would throw.
  for (const way of ways)
    c.line(
      way.split(' ').map((name): [number, number] => [stars[name]![0], stars[name]![1]]),
      1.5,
      '#9fb4dd',
      { alpha: 0.6 },
    );
  // Stars are painted after the lines so that they cover the line ends. Each gets a faint, soft
  // halo of 2.6 times its size first and the solid disc on top: 28.6 under 11 for the two largest.
  for (const [x, y, size, color] of Object.values(stars))
    c.ellipse(x, y, size * 2.6, size * 2.6, color, { alpha: 0.25, softness: size * 3 }).ellipse(
      x,
      y,
      size,
      size,
      color,
    );
  // Captions repeat the colour of the stars they belong to, except for the belt, whose caption is
  // slightly darker than its stars.
  c.text(90, 200, 20, 'RED AND OLD', '#ffb08a').text(490, 446, 20, 'THE BELT', '#dfe8ff');
  return c.text(590, 740, 20, 'HIS FOOT', '#cfe0ff').png();
}
