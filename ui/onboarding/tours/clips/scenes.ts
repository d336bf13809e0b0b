/** What the clips show: how a thing is done, in four moments. None has a word in it, so they serve every language. */
import { icons } from './icons';
import type { Part, Scene } from './scene';
import {
  box,
  confetti,
  dot,
  drawn,
  filled,
  ink,
  logo,
  photo,
  placed,
  ring,
  type Shape,
  spark,
  stack,
  symbol,
  wave,
  words,
} from './shapes';

/**
 * Each is the `d` of a path on a square of 24 units, which `symbol` scales to the size it is
 * given.
 */
const {
  clock,
  arrowLeft,
  bookmark,
  broom,
  camera,
  plan,
  ellipsis,
  file,
  footprints,
  graduation,
  hourglass,
  house,
  image,
  lightbulb,
  link,
  todo,
  mic,
  microscope,
  notebook,
  paperclip,
  pen,
  play,
  share,
  star,
  tag,
  people,
} = icons;

/**
 * Frames per second. The moments are in seconds and `frames` is a count, so the length of a clip
 * is `frames` divided by its rate: 299 frames at this rate last just under 10 seconds.
 */
const SLOW = 29.9700012207031;
/**
 * 348 frames at this rate last about 6 seconds. If a rate changes, the `frames` of its scenes have
 * to change with it, or the clips get longer or shorter while their moments stay where they were.
 */
const FAST = 58.0789947509766;

// Parts of the phone's screen

const bar = (isWriting = true): Shape[] => [
  symbol(arrowLeft, 16, 20, 24),
  isWriting ? words(326, 32, [42], ink.main) : symbol(ellipsis, 346, 20, 24),
];
/**
 * `words` draws strokes, so y is the middle of the bar and not its top. The gap of 1 has no effect
 * on a single line; it is only there to reach the thickness after it.
 */
const heading = (y = 92, w = 190): Shape => words(24, y, [w], ink.dark, 1, 14);
const fiveLines = [300, 340, 270, 320, 180];
/**
 * With the usual gap of 26, the five lines from 136 have their last at 240. What stands below them
 * in a note has to start lower than that.
 */
const lines = (y = 136, widths: readonly number[] = fiveLines): Shape => words(22, y, widths, ink.grey);
/**
 * The same objects stand in several scenes. They can be shared because `makeFilm` returns a copy
 * of all it was given.
 */
const openNote = [...bar(false), heading(), lines()];
/**
 * It reaches a point beyond the screen on every side, so that no uncovered rim is left at the
 * edges. It dims only the parts listed before it.
 */
const veil = box([-1, -1, 392, 674], ink.black, { opacity: 44 });
/**
 * Content counts from the sheet's own top: in a sheet of 330, which starts at 342, a row at 218
 * appears at 560 on the screen. The ground is 20 taller than h, which puts the lower rounded
 * corners out of sight.
 */
const sheet = (h: number, ...content: Shape[]): Shape =>
  placed({ y: 672 - h }, box([0, 0, 390, h + 20], ink.white, { radius: 14 }), ...content);
/**
 * Here y is the middle of the row: the sign of 26 starts 13 above it, and the bar runs along it.
 */
const item = (y: number, icon: string, w: number, colour: string = ink.dark): Shape =>
  stack(symbol(icon, 26, y - 13, 26, colour, 2), words(70, y, [w], ink.grey, 1, 10));
/**
 * Centred on the same y as an `item`, and to be listed before it, or it would cover it. Rows stand
 * 56 apart, so 2 points stay free between this and a neighbour of the same height.
 */
const chosen = (y: number): Shape => box([10, y - 27, 370, 54], ink.pale, { radius: 8 });
/**
 * Unlike in `item`, x and y are the upper left corner. The radius is half the height, which makes
 * the ends round, and the bar keeps 20 free on either side: 110 wide in a pill of 150.
 */
const pill = (x: number, y: number, w: number, isLit = false): Shape =>
  stack(
    box([x, y, w, 38], isLit ? '#EDF5F9' : ink.field, { radius: 19 }),
    words(x + 20, y + 19, [w - 40], isLit ? ink.link : '#A6A6A6', 1, 8),
  );
/**
 * y is the top of a row 92 high, and the rule at its foot is the top of the next. Whoever lists
 * several has to step by 92 to make them meet.
 */
const noteRow = (y: number, w: number): Shape =>
  stack(
    words(22, y + 24, [w], ink.dark, 1, 10),
    words(22, y + 48, [230, 190], ink.grey, 20, 8),
    drawn(`M0 ${y + 92}h390`, ink.grey, 1),
  );
/** The options of a note, the first of which is meant. */
const options = (...[first, ...others]: (readonly [string, number])[]): Part[] => [
  { shapes: [veil] },
  {
    comes: 'rises',
    shapes: [
      sheet(
        320,
        chosen(61),
        item(61, ...first!, ink.main),
        ...others.map(([icon, w], at) => item(117 + at * 56, icon, w)),
      ),
    ],
  },
];
/**
 * The sheet of `options` is 320 high and starts at 352, so its first row, at 61, lies at 413. A
 * change to either number has to be made here too.
 */
const onFirstOption = { at: 0, x: 40, y: 414 };

// Scenes

const heights = [16, 34, 22, 50, 30, 58, 26, 42, 18, 52, 34, 20, 44, 26, 14];
/**
 * The microphone is the fourth row, at 50 + 3 * 56 = 218, which is where `chosen` lies and, at 560
 * on the screen, where the finger presses. The sheet belongs to the first moment, so it is there
 * from the start, and its `rises` only makes it sink away. The last two moments are 0.7 seconds
 * apart, so the recording gives way at 4.9, and not at 4.2, when its button is pressed.
 */
const audio: Scene = {
  name: '03_Meetings_AudioNote',
  frameRate: FAST,
  frames: 348,
  moments: [0.3, 1.6, 4.2, 4.9],
  key: 1,
  parts: [
    { to: 3, shapes: [...bar(), heading()] },
    { from: 1, to: 2, comes: 'isWritten', shapes: [lines()] },
    {
      from: 1,
      to: 2,
      shapes: [
        drawn('M0 572h390', ink.grey, 1),
        dot(46, 622, 22, ink.red),
        box([38, 614, 16, 16], ink.white, { radius: 3 }),
      ],
    },
    { from: 1, to: 2, comes: 'isWritten', shapes: [wave(92, 622, heights, ink.red, 17)] },
    { shapes: [veil] },
    {
      comes: 'rises',
      shapes: [
        sheet(
          330,
          chosen(218),
          ...(
            [
              [camera, 96],
              [image, 80],
              [paperclip, 60],
              [mic, 72],
              [pen, 88],
            ] as const
          ).map(([icon, w], at) => item(50 + at * 56, icon, w, icon === mic ? ink.main : ink.dark)),
        ),
      ],
    },
    {
      from: 3,
      to: 3,
      shapes: [
        box([22, 126, 346, 76], ink.pale, { radius: 12 }),
        dot(60, 164, 21, ink.main),
        symbol(play, 50, 153, 22, ink.white, 2.4),
        wave(
          100,
          164,
          heights.map((h) => h * 0.7),
          ink.main,
          16,
        ),
        lines(240),
      ],
    },
  ],
  presses: [
    { at: 0, x: 40, y: 560 },
    { at: 2, x: 46, y: 624 },
  ],
};

/**
 * y is the middle of the box, as it is for the bar beside it, so both take the same row value.
 */
const openBox = (y: number): Shape =>
  box([22, y - 15, 30, 30], ink.white, { radius: 7.5, edge: [ink.line, 3.3] });
/**
 * It has the place and size of `openBox`, which stays beneath it, so the white inside is hidden
 * once this has grown.
 */
const doneBox = (y: number): Shape =>
  stack(box([22, y - 15, 30, 30], ink.main, { radius: 7.5 }), drawn(`M29 ${y}l6 6l10 -11`, ink.white, 3.75));
/** The lists differ in the sign and colour of their head, and in the lengths of their lines. */
function tasks(name: string, at: number, icon: string, ground: string): Scene {
  // Lengths are derived from the list's number and not drawn by chance, so a clip comes out the
  // same each time. For list 1 this is 37, and the heading becomes 150 + 37 = 187 wide.
  const shift = at * 37;
  // The remainder keeps the widths from 150 to 269, so a bar starting at 70 ends before the margin
  // at 368. List 1 gets 187, 240, 173 and 226.
  const rows = [0, 1, 2, 3].map((row) => ({ y: 286 + row * 60, w: 150 + ((shift + row * 53) % 120) }));
  /** The moment from which each is done. */
  const doneFrom = [1, 2, 2, 3];
  // The first two moments are close together: the first tick comes at 0.6 + 0.7 = 1.3 seconds,
  // after the finger's press, since 1.2 - 0.7 would put it before. The line through a done row
  // starts 4 points before its bar and ends 4 after it. Everything lasts to moment 3, so ticks
  // gather and none is taken back.
  return {
    name,
    frameRate: SLOW,
    frames: 299,
    moments: [0.6, 1.2, 5, 7.8],
    key: 2,
    parts: [
      {
        to: 3,
        shapes: [
          ...bar(),
          box([22, 70, 346, 132], ground, { radius: 12 }),
          symbol(icon, 159, 100, 72, ink.line, 4),
          heading(236, 150 + (shift % 90)),
          ...rows.flatMap(({ y, w }) => [openBox(y), words(70, y, [w], ink.grey, 1, 10)]),
        ],
      },
      ...rows.flatMap(({ y, w }, row): Part[] => [
        {
          from: doneFrom[row]!,
          to: 3,
          comes: 'grows',
          middle: [37, y],
          shapes: [doneBox(y)],
        },
        { from: doneFrom[row]!, to: 3, comes: 'isWritten', shapes: [words(66, y, [w + 8], '#A6A6A6', 1, 3)] },
      ]),
      { from: 3, to: 3, comes: 'grows', middle: [195, 570], shapes: confetti(195, 570) },
    ],
    presses: [
      { at: 0, x: 60, y: 298 },
      { at: 2, x: 60, y: 418 },
    ],
  };
}

/**
 * The note stays beneath both sheets. Each sheet has a veil of its own, so one fades out while the
 * other fades in. In the month, day 17 falls in column 3 and row 2, at [195, 204], exactly where
 * the marked day is drawn over it. That sheet starts at 272, which puts the day at 476 on the
 * screen, under the second press. What comes at moment 3 brings a ground that covers the whole
 * screen.
 */
const reminders: Scene = {
  name: '03_Reminders',
  frameRate: FAST,
  frames: 584,
  moments: [0.8, 3, 5.6, 7.6],
  key: 1,
  parts: [
    { to: 1, shapes: openNote },
    ...options([clock, 130], [share, 84], [star, 150], [tag, 60]),
    { from: 1, shapes: [veil] },
    {
      from: 1,
      comes: 'rises',
      shapes: [
        sheet(
          400,
          words(140, 36, [110], ink.dark, 1, 11),
          ...Array.from({ length: 35 }, (_, day) =>
            dot(51 + (day % 7) * 48, 96 + Math.floor(day / 7) * 54, 7, day < 12 ? '#EFEFEF' : '#C9C9C9'),
          ),
          dot(195, 204, 21, ink.link),
          dot(195, 204, 7, ink.white),
        ),
      ],
    },
    {
      from: 2,
      shapes: [
        ...bar(false),
        heading(),
        box([22, 118, 170, 34], '#EDF5F9', { radius: 17 }),
        symbol(clock, 34, 124, 22, ink.link, 2),
        words(68, 135, [100], ink.link, 1, 8),
        lines(196),
      ],
    },
    { from: 2, comes: 'grows', middle: [214, 120], shapes: [spark(214, 120, 12, ink.warm)] },
    {
      from: 3,
      shapes: [
        box([-1, -1, 392, 674], '#07482B'),
        dot(195, 700, 300, ink.line, 50),
        words(120, 96, [150], ink.white, 1, 30),
        words(152, 140, [86], '#8FCFB0', 1, 9),
      ],
    },
    {
      from: 3,
      comes: 'slides',
      shapes: [
        box([20, 200, 350, 96], ink.white, { radius: 18 }),
        logo(38, 222, 50),
        words(108, 236, [150], ink.dark, 1, 11),
        words(108, 264, [220], ink.grey, 1, 9),
      ],
    },
  ],
  presses: [onFirstOption, { at: 1, x: 203, y: 486 }],
};

/**
 * Listed from the lowest up: the hills lie over the picture's ground. Their steps add up to 390
 * across and 0 down, so they end at the right edge on the line where they began.
 */
const webPage: Shape[] = [
  box([0, 0, 390, 52], ink.field),
  box([48, 10, 294, 32], ink.white, { radius: 16 }),
  words(120, 26, [140], '#BFBFBF', 1, 7),
  box([0, 52, 390, 210], '#F3C9A5'),
  filled('M0 262l110 -96 76 60 66 -44 138 80z', '#B4637A'),
  dot(282, 112, 27, '#FFF0CF'),
  words(24, 300, [290, 200], ink.dark, 30, 15),
  lines(366, [344, 330, 344, 300, 344, 210]),
];
/**
 * One for each app in the sheets: Android shows all eight, Apple the first four. The place that
 * the logo takes needs an entry too, or those after it would move up.
 */
const colours = ['#D9D9D9', '#C9DDEB', '#D9D9D9', '#EBD9C9', '#D9E8D2', '#E3D9EB', '#D9D9D9', '#C9DDEB'];
/**
 * Both clips share their moments and most parts; they differ in the buttons, the sheet and where
 * the finger lands. A new position for the share button or the logo needs a new press as well.
 */
function clipper(isApple: boolean): Scene {
  // The order sets the places, 130 apart from 52. The share button thus starts at 182 on Apple and
  // at 312 on Android, and the first press follows it.
  const buttons = isApple ? [arrowLeft, share, bookmark] : [arrowLeft, house, share];
  // The second app is the logo, at 24 + 92 = 116. The sheet starts at 342, so the logo covers 412
  // to 474 on the screen, and the second press at [153, 452] falls on it.
  const appleSheet = [
    words(28, 34, [180], ink.dark, 1, 10),
    ...[0, 1, 2, 3].flatMap((at) => [
      at === 1 ? logo(116, 70, 62) : box([24 + at * 92, 70, 62, 62], colours[at]!, { radius: 14 }),
      words(34 + at * 92, 148, [42], ink.grey, 1, 7),
    ]),
    drawn('M0 176h390', ink.grey, 1),
    item(214, link, 110),
    item(266, bookmark, 150),
  ];
  // Two rows of four. The logo is the third, at [210, 44] in the sheet, so its middle is at [239,
  // 415] on the screen, close to the second press.
  const androidSheet = colours.flatMap((colour, at) => {
    const [x, y] = [34 + (at % 4) * 88, 44 + Math.floor(at / 4) * 124];
    // `logo` takes its upper left corner but `dot` its middle, so the dot is moved by half of 58
    // to fill the same square.
    return [
      at === 2 ? logo(x, y, 58) : dot(x + 29, y + 29, 29, colour),
      words(x + 8, y + 78, [42], ink.grey, 1, 7),
    ];
  });
  // At moment 2 a green bar is written over a grey one of the same size, which looks like
  // progress; the writing takes a second, five times the length set for it. The list of moment 3
  // has no ground of its own: it stands on the white of the film once page and veil have faded.
  return {
    name: isApple ? '031_Snarfer (iOS)' : '031_Snarfer (Android)',
    frameRate: FAST,
    frames: isApple ? 588 : 584,
    moments: [0.8, 2.6, 5, 7.4],
    key: 1,
    parts: [
      { to: 2, shapes: webPage },
      {
        shapes: [
          box([0, 616, 390, 56], '#F7F7F7'),
          ...buttons.map((icon, at) => symbol(icon, 52 + at * 130, 630, 28)),
        ],
      },
      { from: 1, to: 2, shapes: [veil] },
      { from: 1, comes: 'rises', shapes: [sheet(330, ...(isApple ? appleSheet : androidSheet))] },
      {
        from: 2,
        shapes: [
          box([45, 220, 300, 190], ink.white, { radius: 14 }),
          logo(163, 250, 64),
          words(89, 354, [212], ink.grey, 1, 8),
          words(150, 382, [90], ink.grey, 1, 8),
        ],
      },
      { from: 2, comes: 'isWritten', shapes: [words(89, 354, [212], ink.main, 1, 8)] },
      {
        from: 3,
        shapes: [
          words(24, 40, [90], ink.dark, 1, 15),
          box([0, 70, 390, 92], ink.main, { opacity: 7 }),
          ...[200, 150, 220, 120].map((w, at) => noteRow(70 + at * 92, w)),
          box([276, 84, 94, 66], '#F3C9A5', { radius: 6 }),
          filled('M276 150l30 -30 20 18 16 -12 28 24z', '#B4637A'),
        ],
      },
      { from: 3, comes: 'grows', middle: [262, 78], shapes: [spark(262, 78, 12, ink.warm)] },
    ],
    presses: [
      { at: 0, x: isApple ? 202 : 332, y: 650 },
      { at: 1, x: isApple ? 153 : 240, y: isApple ? 452 : 420 },
    ],
  };
}

/**
 * It turns around its own middle, half of 92 and of 116 from the corner, so x and y can be chosen
 * as if it stood upright.
 */
const looseNote = (x: number, y: number, degrees: number, colour: string): Shape =>
  placed(
    { degrees, around: [x + 46, y + 58] },
    box([x, y, 92, 116], ink.white, { radius: 7, edge: [ink.line, 3] }),
    box([x + 14, y + 16, 50, 9], colour, { radius: 4 }),
    words(x + 17, y + 44, [56, 44, 56], ink.grey, 17, 6),
  );
/**
 * Spine and label are shares of the width and height, so the same drawing serves at 220 x 250 and
 * at 66 x 84. The rounding stays 10 at either size.
 */
const book = (x: number, y: number, w: number, h: number, colour: string): Shape =>
  stack(
    box([x, y, w, h], colour, { radius: 10 }),
    box([x, y, w * 0.15, h], ink.black, { radius: 10, opacity: 16 }),
    box([x + w * 0.34, y + h * 0.2, w * 0.48, h * 0.15], ink.white, { radius: 5 }),
  );
/**
 * The loose notes form two parts because three of them leave when moment 2 comes and two stay. The
 * big book is listed after the notes, so it rises in front of them. The books of moment 3 come at
 * 13.3 seconds, in time for the press at 14, which falls on the row of the first, from 84 to 168.
 */
const notebooks: Scene = {
  name: '04_Notebooks - Project To-dos',
  frameRate: FAST,
  frames: 1044,
  moments: [0.8, 4, 7, 14],
  key: 2,
  parts: [
    { to: 2, shapes: [looseNote(40, 60, -9, ink.main), looseNote(238, 50, 8, ink.blue)] },
    {
      to: 1,
      shapes: [
        looseNote(146, 170, 3, ink.warm),
        looseNote(46, 280, 7, ink.main),
        looseNote(246, 270, -7, ink.warm),
      ],
    },
    {
      from: 2,
      shapes: [
        looseNote(149, 260, 2, ink.main),
        drawn('M195 214v26M186 231l9 10 9 -10', ink.main, 5),
        box([97, 372, 200, 30], ink.white, { radius: 4, edge: [ink.line, 3] }),
      ],
    },
    { from: 1, to: 2, comes: 'rises', shapes: [book(85, 400, 220, 250, ink.main)] },
    {
      from: 3,
      comes: 'slides',
      shapes: [
        words(24, 40, [140], ink.dark, 1, 15),
        ...(
          [
            [ink.main, 130],
            [ink.blue, 96],
            [ink.warm, 150],
          ] as const
        ).flatMap(([colour, w], at) => [
          book(24, 84 + at * 112, 66, 84, colour),
          words(112, 112 + at * 112, [w], ink.dark, 1, 11),
          words(112, 140 + at * 112, [70], ink.grey, 1, 8),
          drawn(`M112 ${182 + at * 112}h278`, ink.grey, 1),
        ]),
      ],
    },
  ],
  presses: [{ at: 3, x: 200, y: 130 }],
};

/**
 * Its corners are fixed points of the screen around [195, 344]. The part that shows it grows from
 * there and the confetti is scattered around it, so all three have to move together.
 */
const goldenStar = stack(
  filled('M195 284l20 42 46 6 -34 32 9 46 -41 -22 -41 22 9 -46 -34 -32 46 -6z', '#EDC34C', [ink.gold, 4]),
);
/**
 * The open note lasts through the whole clip, and the others come and go above it. The side panel
 * belongs to moment 2 alone, so it slides back to the left at 11.3 seconds and uncovers the note,
 * where star and picture appear. The picture starts at 286, below the last line at 240.
 */
const shortcuts: Scene = {
  name: 'Shortcuts',
  frameRate: SLOW,
  frames: 480,
  moments: [0.8, 3, 7, 12],
  key: 1,
  parts: [
    { to: 3, shapes: openNote },
    ...options([star, 150], [share, 84], [clock, 130], [tag, 60]),
    {
      from: 1,
      comes: 'grows',
      middle: [195, 344],
      shapes: [goldenStar, ...confetti(195, 344)],
    },
    { from: 2, shapes: [veil] },
    {
      from: 2,
      comes: 'slides',
      shapes: [
        box([0, -1, 310, 674], ink.white),
        dot(46, 50, 22, ink.mid),
        words(84, 50, [110], ink.dark, 1, 11),
        item(122, file, 70),
        item(178, star, 96, ink.gold),
        box([54, 204, 246, 48], '#FBF3DF', { radius: 8 }),
        words(72, 228, [150], ink.dark, 1, 9),
        item(284, notebook, 110),
        item(340, tag, 50),
      ],
    },
    { from: 3, shapes: [symbol(star, 340, 78, 28, ink.gold, 2.4), photo(22, 286, 346, 190)] },
  ],
  presses: [onFirstOption, { at: 2, x: 196, y: 234 }],
};

/**
 * Each row is centred on 195 with keys 38 apart. Ten keys start at 8 and nine at 27, half a step
 * further in, as on a real keyboard. Rows are 50 apart, so the space bar, at 614, comes as the
 * fourth.
 */
const keys = [10, 9, 7].flatMap((count, row) =>
  Array.from({ length: count }, (_, at) =>
    box([195 - count * 19 + at * 38 + 3, 464 + row * 50, 32, 40], ink.white, { radius: 5 }),
  ),
);
/**
 * The middle of the tag sign is at [312, 32], where the first press of `tags` falls.
 */
const noteWithTags = [...openNote, symbol(tag, 300, 20, 24, ink.main)];
/**
 * The note is listed twice, since a part has only one span: it is there at moment 0, makes room
 * for the tag page at 1, and is back at 2. The lit pill grows around [97, 303], which is the
 * middle of a pill 150 wide and 38 high at [22, 284]. The keyboard's ground reaches 20 below the
 * screen.
 */
const tags: Scene = {
  name: '03_Tags_TimeManagement',
  frameRate: FAST,
  frames: 817,
  moments: [0.8, 3, 6.4, 10.5],
  key: 2,
  parts: [
    { shapes: noteWithTags },
    {
      from: 1,
      shapes: [
        heading(60, 110),
        box([22, 96, 346, 56], ink.field, { radius: 28 }),
        pill(22, 176, 120),
        pill(152, 176, 90),
      ],
    },
    { from: 1, comes: 'isWritten', shapes: [words(46, 124, [96], ink.dark, 1, 10)] },
    {
      from: 1,
      comes: 'rises',
      shapes: [
        box([0, 452, 390, 240], '#D6D8DC'),
        ...keys,
        box([100, 614, 190, 40], ink.white, { radius: 5 }),
      ],
    },
    { from: 2, shapes: [...noteWithTags, pill(182, 284, 110)] },
    {
      from: 2,
      comes: 'grows',
      middle: [97, 303],
      shapes: [pill(22, 284, 150, true)],
    },
    { from: 2, comes: 'grows', middle: [316, 290], shapes: [spark(316, 290, 12, ink.warm)] },
    {
      from: 3,
      shapes: [pill(22, 24, 150, true), ...[200, 150, 230, 170].map((w, at) => noteRow(80 + at * 92, w))],
    },
  ],
  presses: [
    { at: 0, x: 313, y: 34 },
    { at: 1, x: 214, y: 536 },
  ],
};

/**
 * The sheet has to stay first: the last moment of `cameraScene` takes everything after it, to set
 * the content into a note without its paper.
 */
const paper: Shape[] = [
  box([95, 150, 200, 272], '#FDFDFB', { radius: 3 }),
  words(118, 184, [104], ink.dark, 1, 12),
  words(118, 214, [150, 132, 150, 96], '#BDBDB8', 24, 7),
  ring(160, 346, 34, ink.main, 7),
  drawn('M200 330h64M200 354h44', ink.main, 7),
];
/**
 * Shared by the paper and the green frame around it. With one angle and one point for both, the
 * frame keeps its 5 points of distance on each side.
 */
const tilted = { degrees: -7, around: [195, 290] } as const;
/**
 * The ground is black, so once the table fades the straightened paper stands on black, and the
 * note of moment 3 has to bring a white box of its own. The frame appears at 2.1 seconds, before
 * the finger presses the shutter at 2.8. The shutter is a part by itself because it outlasts the
 * table by a moment.
 */
const cameraScene: Scene = {
  name: '02_Camera - MeetingNotes',
  frameRate: SLOW,
  frames: 391,
  moments: [0.8, 2.8, 5, 8],
  key: 1,
  ground: ink.black,
  parts: [
    {
      to: 1,
      shapes: [
        box([0, 60, 390, 472], '#7A5B45'),
        drawn('M0 160h390M0 290h390M0 420h390', '#6A4E3B', 3),
        placed(tilted, ...paper),
      ],
    },
    { to: 2, shapes: [ring(195, 602, 34, ink.white, 5), dot(195, 602, 26, ink.white)] },
    { shapes: [drawn('M70 130V96h34M320 130V96h-34M70 462v34h34M320 462v34h-34', ink.white, 5)] },
    {
      from: 1,
      shapes: [
        placed(tilted, box([90, 145, 210, 282], '#34B27B', { radius: 4, opacity: 18, edge: ['#34B27B', 6] })),
      ],
    },
    { from: 2, shapes: paper },
    {
      from: 3,
      shapes: [
        box([-1, -1, 392, 674], ink.white),
        ...bar(),
        heading(92, 170),
        box([22, 130, 346, 330], ink.white, { radius: 8, edge: [ink.grey, 2] }),
        placed({ x: -15, y: 10 }, ...paper.slice(1)),
      ],
    },
    { from: 3, comes: 'isWritten', shapes: [lines(500, [300, 340, 210])] },
  ],
  presses: [{ at: 1, x: 200, y: 606 }],
};

/**
 * The keys are the names callers use, and differ from the `name` inside a film. `satisfies` checks
 * each scene yet keeps the keys; a plain annotation would turn `ClipName` into any string. The
 * number given to `tasks` only varies the lengths of the bars, so two lists with the same number
 * would have equal ones.
 */
export const scenes = {
  audio,
  projectPlan: tasks('Task-Project Plan', 0, plan, '#E6F1F8'),
  classNotes: tasks('Task-Class assignments', 1, graduation, '#F1ECFB'),
  research: tasks('Task-Research Plan', 2, microscope, '#E9F4EE'),
  timeManagement: tasks('Task-Exam Prep List', 3, hourglass, '#FBF3DF'),
  writing: tasks('Task-Idea List', 4, lightbulb, '#FBF3DF'),
  planning: tasks('Task-Plans for marathon', 5, footprints, '#FCEEE2'),
  organizing: tasks('Task-Chores List', 6, broom, '#E6F1F8'),
  meetingNote: tasks('Task-Meeting Note', 7, people, '#F1ECFB'),
  todo: tasks('Task-ToDoList', 8, todo, '#E9F4EE'),
  reminders,
  clipperApple: clipper(true),
  clipperAndroid: clipper(false),
  notebooks,
  shortcuts,
  tags,
  camera: cameraScene,
} satisfies Record<string, Scene>;
