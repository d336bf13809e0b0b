/** What Robin has photographed and drawn. */
import { blend, Canvas, type Paint } from './canvas';

const paper = '#fbf8f1';
const ink = '#3a4658';
/** Random numbers that are the same in each run. */
const chance = (seed: number) => {
  let state = seed;
  return () => {
    // Math.imul keeps the low 32 bits of the product and the shift makes the sum unsigned, so the
    // result lies from 0 up to but not including 1. Seed 0 gives 1013904223 / 2 ** 32, about
    // 0.236, first. Each call moves the state on, so an additional call in a picture changes all
    // random values after it.
    state = (Math.imul(state, 1664525) + 1013904223) >>> 0;
    return state / 2 ** 32;
  };
};
/**
 * Makes a paint that ignores x and runs through the colours from top to bottom: with a height of
 * 560, y = 280 asks for the middle of the range. The height is that of the gradient and may differ
 * from the canvas.
 */
const sky =
  (height: number, ...colors: string[]): Paint =>
  (_, y) =>
    blend(colors, y / height);

/** Squared paper with the plan of a small kitchen. */
export function kitchenPlan(): Uint8Array {
  const c = new Canvas(1000, 760, paper);
  for (let x = 0; x < 1000; x += 20) c.rect(x, 0, 1, 760, '#d8e3ee');
  for (let y = 0; y < 760; y += 20) c.rect(0, y, 1000, 1, '#d8e3ee');
  const wall = { alpha: 0.95 };
  // The inner faces of the side walls are at 134 and 866. These 732 points stand for the 4.20 m
  // written above, about 174 points to the metre, and the 532 points between the upper and lower
  // wall stand for 3.10 m at nearly the same scale.
  c.rect(120, 100, 760, 14, ink, 0, wall).rect(120, 100, 14, 560, ink, 0, wall);
  // The lower wall comes in two pieces, from 120 to 540 and from 660 to 880. The gap of 120 points
  // between them is the doorway.
  c.rect(866, 100, 14, 560, ink, 0, wall)
    .rect(120, 646, 420, 14, ink, 0, wall)
    .rect(660, 646, 220, 14, ink, 0, wall);
  // The window is cut out by painting paper colour over the finished wall, so this has to come
  // after it. Two thin lines then mark the panes.
  c.rect(380, 96, 240, 22, paper).rect(380, 100, 240, 3, ink).rect(380, 111, 240, 3, ink);
  // A quarter circle of radius 120 around the hinge at (540, 653). It starts at (540, 533), where
  // the open door ends, and finishes at (660, 653), the other side of the doorway.
  const arc = Array.from({ length: 13 }, (_, i): [number, number] => {
    const angle = (i / 12) * (Math.PI / 2);
    return [540 + 120 * Math.sin(angle), 653 - 120 * Math.cos(angle)];
  });
  c.line(
    [
      [540, 653],
      [540, 533],
    ],
    4,
    ink,
  ).line(arc, 2, ink, { alpha: 0.5 });
  // The fill is translucent, so the squares of the paper show through. The outline repeats its
  // first corner at the end because the line has to be closed by its points.
  const unit = (x: number, y: number, w: number, h: number, color: string) =>
    c.rect(x, y, w, h, color, 4, { alpha: 0.55 }).line(
      [
        [x, y],
        [x + w, y],
        [x + w, y + h],
        [x, y + h],
        [x, y],
      ],
      2.5,
      ink,
    );
  // The units along the upper wall join without gaps: 134 + 120 = 254, 254 + 390 = 644 and 644 +
  // 222 = 866, the inner face of the right wall. A change to one width moves the start of the
  // next.
  unit(134, 114, 120, 110, '#9fc3d9');
  unit(254, 114, 390, 110, '#e6cf9c');
  unit(644, 114, 222, 110, '#e6cf9c');
  unit(756, 224, 110, 260, '#e6cf9c');
  unit(134, 420, 110, 226, '#b9d3a6');
  c.rect(440, 136, 110, 62, '#ffffff', 10).line(
    [
      [495, 132],
      [495, 160],
    ],
    5,
    ink,
  );
  // Each hotplate is a dark disc with a smaller one in the worktop's colour over it, which leaves
  // a ring 5 points wide.
  for (const [x, y] of [
    [785, 300],
    [835, 300],
    [785, 350],
    [835, 350],
  ])
    c.ellipse(x!, y!, 16, 16, ink).ellipse(x!, y!, 11, 11, '#e6cf9c');
  c.ellipse(440, 420, 95, 95, '#d99c72', { alpha: 0.6 });
  // The stools stand 120 points from the middle of the table. With a radius of 26 they just touch
  // its edge at 95.
  for (const [x, y] of [
    [440, 300],
    [440, 540],
    [320, 420],
    [560, 420],
  ])
    c.ellipse(x!, y!, 26, 26, '#d99c72', { alpha: 0.45 });
  c.text(150, 160, 18, 'FRIDGE', ink).text(290, 160, 18, 'SINK', ink).text(668, 160, 18, 'OVEN', ink);
  c.text(152, 520, 18, 'BENCH', ink).text(403, 412, 18, 'TABLE', ink);
  c.text(410, 60, 22, '4.20 M', '#b5483a').text(24, 370, 22, '3.10', '#b5483a');
  c.line(
    [
      [134, 80],
      [380, 80],
    ],
    2,
    '#b5483a',
  ).line(
    [
      [560, 80],
      [866, 80],
    ],
    2,
    '#b5483a',
  );
  return c.text(620, 700, 16, 'WINDOW STAYS!', '#b5483a').png();
}

/** Six tiles on a table, each with its letter. */
export function tiles(): Uint8Array {
  const random = chance(7);
  // The grain is a sine over y, bent by a slower one over x. Halving it and adding 0.5 brings the
  // range from -1..1 to 0..1 for the blend.
  const c = new Canvas(1000, 700, (x, y) =>
    blend(['#c9a27a', '#b98f66', '#cfa982'], 0.5 + 0.5 * Math.sin(y / 37 + Math.sin(x / 210))),
  );
  const colors = ['#dfe7e4', '#7fa8a0', '#2f5d62', '#e9d8b4', '#c96f4a', '#f4f1ea'];
  colors.forEach((color, i) => {
    // Three tiles to a row: i = 4 is column 1 of row 1 and lands at (370, 360).
    const [x, y] = [70 + (i % 3) * 300, 50 + Math.floor(i / 3) * 310];
    // The soft shadow lies 8 points to the right and 12 below, and is drawn first so that the tile
    // covers most of it.
    c.rect(x + 8, y + 12, 250, 250, '#4c3722', 14, { alpha: 0.35, softness: 18 });
    c.rect(
      x,
      y,
      250,
      250,
      (px, py) => {
        // Two slow waves change the brightness by up to 7 percent, and i shifts them so that the
        // tiles differ. The random part adds fine grain of at most 0.75 percent; it takes a new
        // value each time the canvas asks for a colour.
        const light =
          1 + 0.07 * Math.sin((px - x) / 45 + i) * Math.cos((py - y) / 60) + (random() - 0.5) * 0.015;
        // Blending a colour with itself gives its red, green and blue as numbers to multiply.
        const [r, g, b] = blend([color, color], 0);
        // The light tiles need the limit: 244 * 1.07 would be 261.
        return [Math.min(255, r * light), Math.min(255, g * light), Math.min(255, b * light)];
      },
      8,
    );
    c.line(
      [
        [x + 14, y + 10],
        [x + 236, y + 10],
      ],
      3,
      '#ffffff',
      { alpha: 0.5, softness: 4 },
    );
    // The letter is picked by index, so the string needs as many letters as there are colours.
    c.ellipse(x + 214, y + 214, 24, 24, '#fffdf7').text(x + 207, y + 203, 21, 'ABCDEF'[i]!, ink);
  });
  return c.png();
}

/** Four beds seen from above. */
export function gardenBeds(): Uint8Array {
  const random = chance(21);
  const c = new Canvas(1000, 720, '#cfdcb6');
  for (let i = 0; i < 900; i++) {
    const [x, y] = [random() * 1000, random() * 720];
    c.line(
      [
        [x, y],
        [x + 3, y - 8],
      ],
      2,
      i % 2 ? '#b9cb9a' : '#dbe6c6',
    );
  }
  c.rect(470, 0, 60, 720, '#e4d6b8').rect(0, 330, 1000, 50, '#e4d6b8');
  // Left, top, label, leaf colour and plant size. The size also sets the spacing, so larger plants
  // mean fewer in a row.
  const beds: [number, number, string, string, number][] = [
    [50, 60, 'BEANS + SQUASH', '#5f9a4b', 17],
    [580, 60, 'POTATOES', '#7b9f56', 21],
    [50, 430, 'SALAD, RADISH', '#9fd06f', 11],
    [580, 430, 'ONION, CARROT', '#4f8f6a', 9],
  ];
  for (const [x, y, name, green, size] of beds) {
    // The frame is 8 points wide on each side, hence 386 = 370 + 2 * 8 and 246 = 230 + 2 * 8.
    c.rect(x - 8, y - 8, 386, 246, '#9a7650', 8).rect(x, y, 370, 230, '#6d5138', 4);
    for (let row = 0; row < 4; row++)
      for (let plant = 0; plant < 360 / (size * 2.1) - 1; plant++) {
        const [px, py] = [x + 22 + plant * size * 2.1, y + 36 + row * 52];
        for (let leaf = 0; leaf < 5; leaf++) {
          // 1.257 is about a fifth of a full turn, so five leaves go round the plant, each turned
          // by up to one radian more.
          const angle = leaf * 1.257 + random();
          c.ellipse(
            px + Math.cos(angle) * size * 0.5,
            py + Math.sin(angle) * size * 0.5,
            size * 0.55,
            size * 0.4,
            green,
            { alpha: 0.85 },
          );
        }
        c.ellipse(px, py, size * 0.2, size * 0.2, '#f4e58a', { alpha: 0.7 });
      }
    // The label grows with its text at 17 points a letter: the eight letters of POTATOES make it
    // 148 wide.
    c.rect(x, y + 252, name.length * 17 + 12, 30, '#fffdf4', 6).text(x + 10, y + 259, 16, name, ink);
  }
  return c.text(486, 345, 18, 'TAP', ink).png();
}

/** Houses above a river at dusk, an iron bridge between the banks. */
export function riverCity(): Uint8Array {
  const random = chance(5);
  // The gradient ends at 560, shortly above the water that covers the canvas from 585 down.
  const c = new Canvas(1200, 800, sky(560, '#3d4f7c', '#8b6f9a', '#e59a7f', '#f9d9a0'));
  c.ellipse(860, 400, 46, 46, '#fff1c9').ellipse(860, 400, 120, 120, '#ffe2a8', {
    alpha: 0.3,
    softness: 110,
  });
  // Gives the height of the hillside at x; smaller values are higher up. Left of 420 the bank
  // climbs further, by 147 points at x = 0. The extra term is 0 at 420, so the two parts meet
  // without a step.
  const slope = (x: number) => 430 - 70 * Math.sin(x / 230) - (x < 420 ? (420 - x) * 0.35 : 0);
  // Rows of houses go from back to front, each 42 points lower, so that nearer ones cover those
  // behind. The inner loop has no step of its own because x moves on by the random width of each
  // house.
  for (let layer = 0; layer < 3; layer++)
    for (let x = -20; x < 1200; ) {
      const width = 34 + random() * 46;
      const top = slope(x) + layer * 42 + random() * 26;
      const wall = ['#a8677a', '#c98468', '#e0b184', '#8d6584', '#d9c1a4'][Math.floor(random() * 5)]!;
      // A dusky veil lies over each wall. Its alpha falls from 0.34 in the back row to 0.18 in the
      // front, which makes the distant houses darker and flatter.
      c.rect(x, top, width, 600 - top, wall).rect(x, top, width, 600 - top, '#392a4a', 0, {
        alpha: 0.34 - layer * 0.08,
      });
      c.polygon(
        [
          [x - 3, top],
          [x + width + 3, top],
          [x + width / 2, top - 16],
        ],
        '#8f4338',
      );
      for (let wy = top + 12; wy < Math.min(top + 90, 560); wy += 24)
        for (let wx = x + 8; wx < x + width - 9; wx += 16)
          c.rect(wx, wy, 7, 11, random() < 0.42 ? '#ffd98a' : '#54405f');
      x += width + 1;
    }
  // The walls reach down to 600, so the water has to be painted after them to give the bank a
  // straight edge at 585.
  c.rect(0, 585, 1200, 215, (x, y) => {
    const [r, g, b] = blend(['#e0a184', '#76618d', '#39466e'], (y - 585) / 215);
    // The ripple stays between 0.91 and 1.09. The brightest channel here is 224, which becomes 244
    // at most, so no limit at 255 is needed.
    const wave = 1 + 0.09 * Math.sin(y / 2.2 + Math.sin(x / 60) * 2) * Math.sin(x / 17 + y);
    return [r * wave, g * wave, b * wave];
  });
  // The sun's reflection: each strip lies 8 points lower, is 2.4 wider and starts one point
  // further left, so the streak spreads towards the viewer.
  for (let i = 0; i < 26; i++)
    c.rect(840 + random() * 50 - i, 592 + i * 8, 20 + i * 2.4, 3, '#ffe2a8', 1, { alpha: 0.5 });
  // 32 steps of 37.5 span the full width of 1200. The arch starts and ends at y = 600 and peaks at
  // 390 in the middle.
  const arch = Array.from({ length: 33 }, (_, i): [number, number] => [
    i * 37.5,
    600 - 210 * Math.sin((i / 32) * Math.PI),
  ]);
  c.rect(0, 448, 1200, 12, '#27253d').line(arch, 11, '#27253d');
  arch.forEach(([x, y], i) => {
    // Every second point of the arch is tied to 454, the middle of the deck. Near the banks the
    // arch is below the deck and the same line becomes a post under it.
    if (i % 2 === 0)
      c.line(
        [
          [x, y],
          [x, 454],
        ],
        4,
        '#27253d',
      );
  });
  return c.png();
}

/** A white lighthouse on its rocks. */
export function lighthouse(): Uint8Array {
  const random = chance(11);
  const c = new Canvas(900, 1100, sky(700, '#6fa8d6', '#a9d0ea', '#e6f1f2'));
  for (const [x, y, size] of [
    [180, 190, 60],
    [620, 130, 46],
    [760, 320, 34],
  ])
    for (let i = 0; i < 7; i++)
      c.ellipse(
        x! + (i - 3) * size! * 0.6,
        y! + Math.sin(i * 2) * size! * 0.18,
        size! * (1 - Math.abs(i - 3) * 0.16),
        size! * 0.45,
        '#ffffff',
        { alpha: 0.75, softness: 14 },
      );
  // The sea begins 10 points above the end of the sky's gradient, so no gap opens between them.
  c.rect(0, 690, 900, 410, (x, y) => {
    const [r, g, b] = blend(['#7fb6c9', '#2f7796', '#1d5674'], (y - 690) / 410);
    // Foam appears just where both waves are near a peak or both near a trough, since the product
    // has to exceed 0.86. That leaves small separate flecks.
    const foam = Math.sin(x / 34 + y / 5) * Math.sin(y / 9 - x / 90) > 0.86 ? 55 : 0;
    return [r + foam, g + foam, b + foam];
  });
  const rock = (points: [number, number][], color: string) => c.polygon(points, color);
  rock(
    [
      [120, 1100],
      [210, 900],
      [330, 800],
      [470, 770],
      [620, 790],
      [740, 880],
      [860, 1100],
    ],
    '#5d5a57',
  );
  // The lighter face shares the points from (210, 900) to (470, 770) with the dark rock beneath,
  // so their upper left edges coincide.
  rock(
    [
      [210, 900],
      [330, 800],
      [470, 770],
      [520, 860],
      [400, 930],
      [300, 1100],
      [120, 1100],
    ],
    '#7b7670',
  );
  for (let i = 0; i < 70; i++)
    c.ellipse(
      230 + random() * 480,
      880 + random() * 200,
      6 + random() * 22,
      4 + random() * 7,
      random() < 0.5 ? '#8d877f' : '#4d4a48',
      { alpha: 0.5 },
    );
  c.polygon(
    [
      [405, 800],
      [430, 300],
      [530, 300],
      [555, 800],
    ],
    (x) => blend(['#dfe4e6', '#ffffff', '#c3ccd1'], (x - 405) / 150),
  );
  for (const y of [390, 560, 720]) {
    // The tower widens by 0.05 points per side for each point down from 300, and the bands follow
    // it: at y = 560 half the width is 63. Over the band's 62 points that adds about 3, as in the
    // lower corners.
    const half = 50 + (y - 300) * 0.05;
    c.polygon(
      [
        [480 - half, y],
        [480 + half, y],
        [480 + half + 3, y + 62],
        [480 - half - 3, y + 62],
      ],
      '#c2402f',
    );
  }
  c.rect(415, 286, 130, 16, '#2c3138', 3)
    .rect(446, 224, 68, 64, '#ffe9a3')
    .polygon(
      [
        [436, 226],
        [524, 226],
        [480, 176],
      ],
      '#c2402f',
    );
  // The bars are drawn over the glass, and the last ends at 514, flush with its right edge.
  for (const x of [446, 468, 490, 511]) c.rect(x, 224, 3, 64, '#2c3138');
  c.rect(466, 742, 30, 58, '#394551', 12).rect(470, 480, 20, 30, '#394551', 8);
  for (const [x, y] of [
    [250, 420],
    [300, 395],
    [660, 470],
    [620, 250],
  ])
    c.line(
      [
        [x! - 20, y! - 8],
        [x! - 6, y! - 12],
        [x!, y!],
        [x! + 6, y! - 12],
        [x! + 20, y! - 8],
      ],
      3.5,
      '#3b4752',
    );
  return c.png();
}

/** A round loaf on a board, from the side of the window. */
export function loaf(): Uint8Array {
  const random = chance(3);
  const c = new Canvas(1100, 780, sky(780, '#e9e4dc', '#d6cdbf'));
  c.rect(0, 470, 1100, 310, (x, y) =>
    blend(['#8a5f3c', '#a87749', '#966a42'], 0.5 + 0.5 * Math.sin(y / 11 + Math.sin(x / 160) * 1.4)),
  );
  c.ellipse(560, 640, 440, 66, '#2e1c0e', { alpha: 0.4, softness: 40 });
  c.rect(130, 560, 840, 74, '#c89c68', 30).rect(130, 560, 840, 34, '#dcb684', 16);
  c.ellipse(550, 420, 345, 200, (x, y) => {
    // Brightness is 1.1 at (430, 300), up on the left, and falls with the distance from there. The
    // two divisors stretch the falloff sideways like the loaf itself.
    const light = 1.1 - Math.hypot((x - 430) / 620, (y - 300) / 420) * 0.75;
    const [r, g, b] = blend(
      ['#7c431c', '#b56c2e', '#dca055', '#b56c2e'],
      0.5 + 0.3 * Math.sin(x / 60 + y / 40),
    );
    return [r * light, g * light, b * light];
  });
  for (const [left, top] of [
    [330, 392],
    [430, 466],
  ]) {
    // The sine runs to 1.9, a little past its peak at about 1.57, so each cut rises to the right
    // and just starts to bend down at its end.
    const cut = Array.from({ length: 13 }, (_, i): [number, number] => [
      left! + i * 30,
      top! - 120 * Math.sin((i / 12) * 1.9),
    ]);
    // The narrower light line over the wide dark one leaves a rim of dark crust along the cut.
    c.line(cut, 40, '#6b3715', { softness: 9 }).line(cut, 27, '#f0d3a1', { softness: 8 });
  }
  for (let i = 0; i < 1500; i++) {
    // The square root spreads the flour evenly over the area. Without it the grains would crowd in
    // the middle; with it a quarter of them lie within half the radius, which is a quarter of the
    // area.
    const [angle, far] = [random() * Math.PI * 2, Math.sqrt(random())];
    c.ellipse(540 + Math.cos(angle) * far * 300, 380 + Math.sin(angle) * far * 140, 1.3, 1.3, '#fff8ea', {
      alpha: 0.6,
    });
  }
  // The handle comes second and covers the first 20 points of the blade.
  c.rect(900, 668, 190, 14, '#d8dde0', 6).rect(770, 662, 150, 26, '#4a2f1c', 12);
  return c.png();
}

/** Felt pens on drawing paper: our house, the dog, the sun. */
export function childsDrawing(): Uint8Array {
  const random = chance(9);
  const c = new Canvas(1000, 740, '#fffefa');
  // Moves each point by up to 3.5 points either way, so lines wobble. A closed outline passes its
  // first point twice and gets two different offsets, which leaves the corner slightly open.
  const pen = (points: [number, number][], color: string, width = 9) =>
    c.line(
      points.map(([x, y]): [number, number] => [x + random() * 7 - 3.5, y + random() * 7 - 3.5]),
      width,
      color,
      { alpha: 0.88 },
    );
  const scribble = (x: number, y: number, w: number, h: number, color: string) => {
    // Strokes are 9 points apart and 7 wide, so paper shows between them. A height of 150 takes 17
    // strokes.
    for (let i = 0; i < h / 9; i++)
      pen(
        [
          [x, y + i * 9],
          [x + w, y + i * 9 + 5],
        ],
        color,
        7,
      );
  };
  ['#e5484d', '#f5a524', '#f7d94c', '#46a758', '#3e8ee0', '#8e5cc4'].forEach((color, i) => {
    pen(
      Array.from({ length: 17 }, (_, k): [number, number] => {
        // From half a turn to a full turn the sine is negative, and as y grows downwards this
        // gives the upper half of the ellipse. Each colour is 16 points further in than the last.
        const angle = Math.PI * (1 + k / 16);
        return [610 + (365 - i * 16) * Math.cos(angle), 560 + (440 - i * 16) * Math.sin(angle)];
      }),
      color,
      13,
    );
  });
  // Lawn and wall go over the feet of the rainbow, and the outlines of the house follow on top of
  // the fill.
  scribble(0, 590, 1000, 150, '#63b35c');
  scribble(330, 380, 290, 210, '#f3b6a0');
  pen(
    [
      [325, 590],
      [325, 375],
      [625, 375],
      [625, 590],
      [325, 590],
    ],
    '#a23b2a',
  );
  pen(
    [
      [290, 380],
      [475, 230],
      [660, 380],
      [290, 380],
    ],
    '#a23b2a',
    12,
  );
  pen(
    [
      [445, 590],
      [445, 480],
      [510, 480],
      [510, 590],
    ],
    '#3e6fb5',
  );
  // One stroke goes round the window and then straight on across it as a diagonal.
  for (const x of [355, 545])
    pen(
      [
        [x, 420],
        [x + 55, 420],
        [x + 55, 472],
        [x, 472],
        [x, 420],
        [x + 55, 472],
      ],
      '#3e6fb5',
      6,
    );
  pen(
    [
      [560, 300],
      [560, 240],
      [590, 240],
      [590, 325],
    ],
    '#a23b2a',
  );
  for (let i = 0; i < 4; i++)
    c.ellipse(590 + i * 22, 215 - i * 34, 12 + i * 5, 10 + i * 4, '#b9bec5', { alpha: 0.7 });
  c.ellipse(110, 110, 58, 58, '#f7d032');
  for (let i = 0; i < 12; i++)
    pen(
      [
        [110 + 72 * Math.cos(i / 1.91), 110 + 72 * Math.sin(i / 1.91)],
        [110 + 106 * Math.cos(i / 1.91), 110 + 106 * Math.sin(i / 1.91)],
      ],
      '#f7b032',
      7,
    );
  c.ellipse(790, 590, 74, 38, '#9a6b3f')
    .ellipse(868, 546, 34, 30, '#9a6b3f')
    .ellipse(893, 556, 8, 7, '#2b2320')
    .ellipse(872, 540, 5, 5, '#2b2320');
  for (const x of [738, 764, 816, 842])
    pen(
      [
        [x, 612],
        [x, 660],
      ],
      '#9a6b3f',
      12,
    );
  pen(
    [
      [718, 580],
      [690, 540],
      [700, 524],
    ],
    '#9a6b3f',
    11,
  );
  pen(
    [
      [850, 524],
      [838, 560],
    ],
    '#6d4523',
    14,
  );
  [
    [150, 1],
    [215, 0.72],
  ].forEach(([x, size], i) => {
    // Both figures stand on this line. Heights are subtracted from it after scaling, so the
    // smaller one, at 0.72, keeps its feet on the ground and has its head at 492 instead of 450.
    const y = 600;
    c.ellipse(x!, y - 150 * size!, 26 * size!, 27 * size!, '#f7cfae');
    pen(
      [
        [x!, y - 122 * size!],
        [x!, y - 50 * size!],
        [x! - 20, y],
      ],
      i ? '#3e8ee0' : '#8e5cc4',
      10,
    );
    pen(
      [
        [x!, y - 50 * size!],
        [x! + 20, y],
      ],
      i ? '#3e8ee0' : '#8e5cc4',
      10,
    );
    pen(
      [
        [x! - 36, y - 108 * size!],
        [x!, y - 92 * size!],
        [x! + 36, y - 112 * size!],
      ],
      i ? '#3e8ee0' : '#8e5cc4',
      9,
    );
  });
  return c.text(80, 690, 34, 'JUNO', '#e5484d', 8).png();
}

/** A page of the lined block with the hall shelf on it. */
export function shelfSketch(): Uint8Array {
  const c = new Canvas(800, 1000, '#fdfcf5');
  for (let y = 90; y < 1000; y += 44) c.rect(0, y, 800, 2, '#c9dcf0');
  c.rect(90, 0, 2, 1000, '#e9a9a4');
  const wood = '#8a5a33';
  // The frame is drawn at 5 points to the centimetre: 420 is the 84 cm and 640 the 128 written
  // beside it. A new size needs new labels too.
  const [left, top, width, height] = [200, 150, 420, 640];
  c.line(
    [
      [left, top],
      [left + width, top],
      [left + width, top + height],
      [left, top + height],
      [left, top],
    ],
    7,
    wood,
  );
  for (const y of [330, 480, 630])
    c.line(
      [
        [left, y],
        [left + width, y],
      ],
      7,
      wood,
    );
  c.line(
    [
      [left + 250, 330],
      [left + 250, 480],
    ],
    7,
    wood,
  );
  // Top and height change together, so books of 110, 98 and 86 points all end at 476, on the board
  // at 480. The ninth ends at 417, left of the divider at 450.
  for (let i = 0; i < 9; i++)
    c.rect(
      left + 16 + i * 23,
      366 + (i % 3) * 12,
      17,
      110 - (i % 3) * 12,
      ['#d97b66', '#6f9fc0', '#e3bf6a', '#7fae85'][i % 4]!,
      3,
      { alpha: 0.75 },
    );
  c.ellipse(530, 440, 44, 34, '#7fae85', { alpha: 0.6 }).rect(500, 440, 60, 36, '#cc8a5c', 5, { alpha: 0.8 });
  for (const x of [240, 320, 400, 480, 560])
    c.line(
      [
        [x, 655],
        [x, 685],
        [x + 14, 698],
      ],
      5,
      ink,
    );
  const red = '#b5483a';
  c.line(
    [
      [left, 110],
      [left + width, 110],
    ],
    3,
    red,
  ).text(355, 66, 26, '84 CM', red);
  c.line(
    [
      [660, top],
      [660, top + height],
    ],
    3,
    red,
  ).text(674, 455, 26, '128', red);
  c.text(215, 235, 22, 'HATS, HELMETS', ink)
    .text(250, 740, 22, 'SHOES', ink)
    .text(210, 545, 22, 'POST + KEYS', ink);
  return c.text(120, 868, 26, 'OAK? OR BIRCH PLY', ink).text(120, 912, 26, '4 BRACKETS', ink).png();
}

/** The board after the workshop, photographed from the third row. */
export function whiteboard(): Uint8Array {
  const c = new Canvas(1200, 800, sky(800, '#b9bdb8', '#a3a7a3'));
  c.rect(50, 40, 1100, 690, '#8c9196', 12).rect(
    64,
    54,
    1072,
    662,
    (x, y) => blend(['#f2f5f5', '#ffffff', '#e9edee'], (x + y) / 1900),
    6,
  );
  const [blue, red, green, black] = ['#2d62b3', '#c8402f', '#2f8a55', '#30363c'];
  c.text(110, 96, 40, 'AUTUMN', black!, 6).line(
    [
      [110, 150],
      [350, 154],
    ],
    5,
    red!,
  );
  // A frame sized by its text: LANTERNS has 8 letters and gets 8 * 22 + 44 = 220 points. The
  // corners are off by two or three points, so the box looks drawn by hand.
  const box = (x: number, y: number, text: string, color: string) => {
    const w = text.length * 22 + 44;
    c.line(
      [
        [x, y],
        [x + w, y + 3],
        [x + w - 3, y + 78],
        [x + 2, y + 76],
        [x, y],
      ],
      5,
      color,
    ).text(x + 24, y + 26, 22, text, color, 4);
  };
  box(110, 220, 'LANTERNS', blue!);
  box(480, 180, 'READING CIRCLE', green!);
  box(480, 330, 'REPAIR CAFE', green!);
  box(110, 430, 'WHO COMES?', red!);
  box(700, 500, 'COFFEE!', black!);
  const arrow = (x0: number, y0: number, x1: number, y1: number, color: string) => {
    const angle = Math.atan2(y1 - y0, x1 - x0);
    c.line(
      [
        [x0, y0],
        [x1, y1],
      ],
      5,
      color,
    );
    // The two strokes of the head start at the tip and turn 2.6 radians, about 149 degrees, away
    // from the arrow's direction, so they point back along the shaft.
    for (const turn of [2.6, -2.6])
      c.line(
        [
          [x1, y1],
          [x1 + 24 * Math.cos(angle + turn), y1 + 24 * Math.sin(angle + turn)],
        ],
        5,
        color,
      );
  };
  // The ends are set by hand to fit the boxes: LANTERNS ends at 330 and the circle's box starts at
  // 480. Arrows don't follow when a box or its text changes.
  arrow(340, 250, 465, 220, blue!);
  arrow(340, 270, 465, 360, blue!);
  arrow(220, 420, 210, 312, red!);
  arrow(720, 420, 770, 490, green!);
  const notes: [number, number, string, string][] = [
    [930, 190, '#ffe27a', 'BUS?'],
    [1010, 310, '#a8dcf0', 'RAIN'],
    [930, 400, '#f6b8c4', 'KEYS'],
    [150, 560, '#ffe27a', 'TEENS'],
    [300, 575, '#b9e3b0', 'NEW'],
  ];
  for (const [x, y, color, text] of notes)
    c.rect(x + 5, y + 7, 106, 100, '#5c6266', 2, { alpha: 0.3, softness: 9 })
      .rect(x, y, 106, 100, color, 2)
      .text(x + 12, y + 42, 16, text, black!, 3);
  c.rect(420, 728, 360, 16, '#6f757a', 4);
  [blue, red, green].forEach((color, i) => {
    c.rect(460 + i * 92, 718, 70, 13, color!, 6);
  });
  return c.png();
}

/** The poster for the lantern evening. */
export function poster(): Uint8Array {
  const random = chance(13);
  const c = new Canvas(840, 1180, sky(1180, '#152244', '#2b3a6d', '#5d4a7e'));
  for (let i = 0; i < 130; i++)
    c.ellipse(random() * 840, random() * 700, 1 + random() * 1.6, 1 + random() * 1.6, '#ffffff', {
      alpha: 0.4 + random() * 0.5,
    });
  for (const [x, y, size, color] of [
    [200, 470, 92, '#f7a541'],
    [430, 380, 116, '#ef6f53'],
    [660, 500, 84, '#f9c74f'],
    [330, 660, 62, '#f9c74f'],
    [560, 700, 70, '#ef8a53'],
  ] as const) {
    // Glow, string, body, ribs and caps are laid over each other in this order for each lantern;
    // the glow is widest and has to stay beneath.
    c.ellipse(x, y, size * 2.3, size * 2.3, color, { alpha: 0.28, softness: size * 2.6 });
    c.line(
      [
        [x, 0],
        [x, y - size],
      ],
      2,
      '#8f97bd',
    );
    c.ellipse(x, y, size, size * 1.12, (px) =>
      blend([color, '#fff2c4', color], (px - x + size) / (2 * size)),
    );
    for (const k of [-0.6, -0.2, 0.2, 0.6])
      c.ellipse(x, y + k * size, size * Math.sqrt(1 - (k / 1.12) ** 2), 2, '#a1492c', { alpha: 0.4 });
    c.rect(x - size * 0.3, y - size * 1.2, size * 0.6, size * 0.16, '#3b2a3f', 4).rect(
      x - size * 0.3,
      y + size * 1.04,
      size * 0.6,
      size * 0.16,
      '#3b2a3f',
      4,
    );
  }
  c.text(118, 850, 78, 'LANTERN', '#fff2c4', 10).text(118, 960, 78, 'EVENING', '#fff2c4', 10);
  return c.text(120, 1078, 21, 'FRIDAY 18-21  HARBOUR LIBRARY', '#f7a541', 3).png();
}
