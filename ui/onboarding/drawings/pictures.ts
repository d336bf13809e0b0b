/*
 * Holds the pictures as data: a canvas size, and a function that returns pieces of SVG for the
 * inks it is given. `Drawing` looks one up by its key, joins the pieces and uses the size as the
 * view box. SVG paints in order, so each array runs from back to front, and moving a piece can
 * change what covers what. The numbers are units of the canvas, not of the screen.
 */
import {
  box,
  disc,
  dot,
  ground,
  type Ink,
  photo,
  plus,
  quill,
  sheet,
  spark,
  symbol,
  turned,
  wave,
  words,
} from './parts';

interface Picture {
  /**
   * Besides the view box this sets the proportions on screen, so changing it without moving the
   * pieces crops the picture or leaves it off centre.
   */
  size: readonly [width: number, height: number];
  /**
   * Has to depend on the inks alone: `Drawing` keeps the joined result until the picture or the
   * theme changes.
   */
  draw(p: Ink): string[];
}
/**
 * `satisfies` checks the entries and types `p`, yet keeps the exact keys, from which `DrawingName`
 * is made. Renaming an entry therefore shows up as a type error where the old name is used.
 */
export const pictures = {
  splash: {
    size: [280, 220],
    // The book is symmetric about x = 140, where its spine is drawn. The line on the right page
    // runs from 158 to 198, and the nib stands at 199 on the same height, as if it had just
    // written it.
    draw: (p) => [
      ground(p, 140, 124, 126, 84),
      `<path d="M140 68C118 50 84 48 50 54v104c34-6 68-4 90 14 22-18 56-20 90-14V54c-34-6-68-4-90 14z" fill="${p.paper}" stroke="${p.line}" stroke-width="3" stroke-linejoin="round"/>`,
      `<path d="M140 68v104" stroke="${p.line}" stroke-width="3"/>`,
      words(68, 80, [48, 54, 36, 50], p.mid, 15, 5),
      words(158, 82, [40], p.main, 15, 5),
      quill(p, 199, 82, 84, 6),
      spark(178, 126, 9, p.warm),
    ],
  },
  notify: {
    size: [203, 256],
    // The card comes after the phone and covers its middle, reaching 28 units beyond it on both
    // sides. The clock icon is 22 wide from 35, 116, so its centre is that of the dot, 46, 127.
    draw: (p) => [
      `<ellipse cx="101" cy="140" rx="98" ry="104" fill="${p.pale}"/>`,
      dot(14, 50, 5, p.mid),
      dot(186, 34, 7, p.mid),
      plus(186, 226, p.mid),
      `<rect x="44" y="12" width="116" height="226" rx="18" fill="${p.paper}" stroke="${p.line}" stroke-width="3"/>`,
      `<path d="M90 24h24" stroke="${p.mid}" stroke-width="4" stroke-linecap="round"/>`,
      words(76, 56, [52], p.mid, 12, 9),
      words(88, 74, [28], p.mid, 12),
      `<rect x="16" y="96" width="172" height="62" rx="12" fill="${p.paper}" stroke="${p.line}" stroke-width="3"/>`,
      dot(46, 127, 17, p.main),
      symbol('alarm-clock', 35, 116, 22, '#fff', 2),
      words(76, 118, [72], p.line, 14, 5),
      words(76, 135, [92], p.mid, 14, 5),
      words(64, 180, [76, 60, 70], p.mid, 15, 5),
      dot(186, 97, 9, p.warm),
    ],
  },
  introAudio: {
    size: [300, 200],
    // Eleven heights at a gap of 9.5 put the last line at 124 + 95 = 219, inside the sheet that
    // ends at 246. More heights need a smaller gap.
    draw: (p) => [
      ground(p, 150, 108, 134, 84),
      sheet(p, 54, 58, 192, 96, 12, 3),
      dot(90, 106, 20, p.main),
      symbol('mic', 79, 95, 22, '#fff', 2),
      wave(124, 106, [12, 26, 44, 22, 34, 54, 30, 16, 40, 24, 12], p.line, 9.5, 4.5),
      dot(246, 58, 9, p.warm),
    ],
  },
  introCamera: {
    size: [300, 200],
    // The sheet and its words are one string, so they turn together, while the frame stays
    // upright. The frame has three corners; the disc sits where the fourth would be.
    draw: (p) => [
      ground(p, 150, 108, 134, 84),
      turned(
        -5,
        150,
        100,
        `${sheet(p, 104, 34, 92, 124, 5, 2.5)}${words(118, 54, [40], p.line, 12, 5)}${words(118, 74, [64, 52, 64, 40], p.mid, 13)}`,
      ),
      `<path d="M76 52V36a8 8 0 0 1 8-8h16M200 28h16a8 8 0 0 1 8 8v16M100 166H84a8 8 0 0 1-8-8v-16" stroke="${p.main}" stroke-width="5" stroke-linecap="round"/>`,
      disc(p, 218, 150, 24, 'camera'),
    ],
  },
  introReminder: {
    size: [300, 200],
    // Boxes of 16 at 60, 90 and 120 have their middles at 68, 98 and 128, which is where the words
    // fall with a start of 68 and a gap of 30. The last dot covers the joint of the clock's hands.
    draw: (p) => [
      ground(p, 150, 108, 134, 84),
      sheet(p, 52, 36, 102, 132, 8, 2.5),
      box(p, 66, 60, 16, true),
      box(p, 66, 90, 16),
      box(p, 66, 120, 16),
      words(92, 68, [48, 34, 40], p.mid, 30, 5),
      `<circle cx="200" cy="112" r="40" fill="${p.paper}" stroke="${p.line}" stroke-width="3"/>`,
      `<path d="M200 88v24l16 10" stroke="${p.main}" stroke-width="5" stroke-linecap="round" stroke-linejoin="round"/>`,
      `<path d="M228 68l8 8" stroke="${p.warm}" stroke-width="6" stroke-linecap="round"/>`,
      `<path d="M172 68l-8 8" stroke="${p.warm}" stroke-width="6" stroke-linecap="round"/>`,
      dot(200, 112, 4, p.warm),
    ],
  },
  introSketch: {
    size: [300, 200],
    // The curve starts at 84, 140 and moves by 42, -6 and then 44, -12, so it ends at 170, 122,
    // beside the nib at 171, 121. Move them together. Shapes without a fill stay open because the
    // svg element sets it to none.
    draw: (p) => [
      ground(p, 150, 108, 134, 84),
      sheet(p, 64, 38, 160, 124, 8, 2.5),
      `<circle cx="106" cy="84" r="18" stroke="${p.mid}" stroke-width="5"/>`,
      `<rect x="150" y="66" width="44" height="34" rx="4" stroke="${p.mid}" stroke-width="5"/>`,
      `<path d="M126 84h20" stroke="${p.mid}" stroke-width="5" stroke-linecap="round"/>`,
      `<path d="M84 140c18-22 30-22 42-6s22 12 44-12" stroke="${p.main}" stroke-width="6" stroke-linecap="round"/>`,
      quill(p, 171, 121, 76, 8),
      dot(84, 140, 6, p.warm),
    ],
  },
  backWelcome: {
    size: [390, 400],
    // Each sheet is turned as one string with what lies on it. The second overlaps the first and
    // is painted later, so it lies on top; the quill comes after both.
    draw: (p) => [
      ground(p, 195, 220, 168, 150),
      turned(
        -8,
        150,
        210,
        `${sheet(p, 70, 110, 130, 176, 12, 3)}${photo(p, 84, 124, 102, 66, 6)}${words(86, 212, [70, 96, 80, 50], p.mid, 17, 6)}`,
      ),
      turned(
        6,
        260,
        210,
        `${sheet(p, 186, 96, 138, 188, 12, 3)}${words(204, 126, [74], p.line, 18, 8)}${box(p, 204, 150, 20, true)}${box(p, 204, 184, 20)}${box(p, 204, 218, 20)}${words(236, 160, [60, 48, 56], p.mid, 34, 6)}`,
      ),
      quill(p, 158, 344, 104, 2),
      spark(70, 92, 12, p.warm),
    ],
  },
  backCreate: {
    size: [390, 400],
    // The four discs straddle the sides of the sheet: the sheet spans 108 to 282, and the disc at
    // 90 with radius 30 reaches 120. They come last, so that the page doesn't cover them.
    draw: (p) => [
      ground(p, 195, 220, 168, 150),
      sheet(p, 108, 76, 174, 264, 16, 3),
      words(130, 110, [96], p.line, 18, 9),
      words(130, 136, [128, 104], p.mid, 17, 6),
      photo(p, 130, 174, 130, 76, 8),
      box(p, 130, 270, 20, true),
      box(p, 130, 302, 20),
      words(162, 280, [80, 64], p.mid, 32, 6),
      disc(p, 90, 138, 30, 'mic'),
      disc(p, 304, 180, 30, 'camera'),
      disc(p, 92, 286, 30, 'paperclip'),
      disc(p, 300, 302, 30, 'pen-line'),
      dot(282, 76, 10, p.warm),
    ],
  },
  backNavigate: {
    size: [390, 400],
    // Icons, words and the pale band share rows 38 apart, the first centred on 152. Only the icon
    // at index 0 gets the main ink, which together with the band makes that row look chosen.
    draw: (p) => [
      ground(p, 195, 220, 168, 150),
      `<rect x="92" y="66" width="206" height="284" rx="20" fill="${p.paper}" stroke="${p.line}" stroke-width="3"/>`,
      `<path d="M222 67.5V348.5" stroke="${p.mid}" stroke-width="3"/>`,
      words(238, 112, [36, 44, 30], p.mid, 20, 6),
      words(238, 198, [36, 44, 30], p.mid, 20, 6),
      dot(126, 104, 14, p.mid),
      words(150, 104, [48], p.line, 20, 7),
      `<rect x="104" y="134" width="108" height="36" rx="8" fill="${p.pale}"/>`,
      (['file-text', 'star', 'notebook-text', 'tag', 'users-round'] as const)
        .map((s, i) => symbol(s, 114, 141 + i * 38, 22, i ? p.line : p.main, 2))
        .join(''),
      words(146, 152, [52, 40, 56, 32, 48], p.mid, 38, 6),
      `<circle cx="206" cy="152" r="17" fill="${p.warm}" fill-opacity=".28" stroke="${p.warm}" stroke-width="3"/>`,
    ],
  },
  backSearch: {
    size: [390, 400],
    // Each row holds the width of its title, the width of its line and the x where the marked part
    // begins. The mark is 36 long, so the third number should stay between 100 and 64 plus the
    // second: 128 lies within 100 to 184.
    draw: (p) => [
      ground(p, 195, 220, 168, 150),
      `<rect x="70" y="92" width="250" height="52" rx="26" fill="${p.paper}" stroke="${p.line}" stroke-width="3"/>`,
      symbol('search', 88, 106, 24, p.line, 2.2),
      words(126, 118, [76], p.main, 18, 8),
      [
        [84, 120, 128],
        [56, 96, 150],
        [100, 64, 116],
      ]
        .map(([title = 0, line = 0, found], i) => {
          // Sheets of 48 at a step of 60 leave gaps of 12: they start at 164, 224 and 284. The
          // mark is painted over the line and is partly clear, so the line shows through.
          const y = 164 + i * 60;
          return [
            sheet(p, 84, y, 222, 48, 8, 2.5),
            words(100, y + 17, [title], p.line, 14, 6),
            words(100, y + 32, [line], p.mid, 14, 5),
            `<path d="M${found} ${y + 32}h36" stroke="${p.warm}" stroke-opacity=".75" stroke-width="9" stroke-linecap="round"/>`,
          ].join('');
        })
        .join(''),
    ],
  },
  split: {
    size: [320, 200],
    // The sheets mirror each other about x = 160 and turn by opposite angles. The line between
    // them is four strokes of 18 with gaps of 20.
    draw: (p) => [
      ground(p, 160, 112, 146, 82),
      turned(
        -5,
        96,
        110,
        `${sheet(p, 46, 54, 96, 118, 12, 3)}${dot(94, 92, 21, p.pale)}${symbol('building-2', 81, 79, 26, p.line, 2)}${words(68, 132, [52, 36], p.mid, 14, 6)}`,
      ),
      turned(
        5,
        224,
        110,
        `${sheet(p, 178, 54, 96, 118, 12, 3)}${dot(226, 92, 21, p.main)}${symbol('user-round', 213, 79, 26, '#fff', 2)}${words(200, 132, [52, 36], p.mid, 14, 6)}`,
      ),
      `<path d="M160 46v18M160 84v18M160 122v18M160 160v18" stroke="${p.mid}" stroke-width="4" stroke-linecap="round"/>`,
      spark(160, 26, 11, p.warm),
      dot(290, 132, 5, p.warm),
      dot(26, 96, 5, p.blue),
    ],
  },
  createButton: {
    size: [300, 190],
    // Icons of 20 at a step of 29 have their middles at 39, 68 and 97, level with the words. What
    // lies on the button is white in both themes, since the button itself has the main ink.
    draw: (p) => [
      ground(p, 150, 104, 134, 78),
      `<rect x="84" y="18" width="132" height="104" rx="14" fill="${p.paper}" stroke="${p.line}" stroke-width="3"/>`,
      (['pen-line', 'circle-check', 'camera'] as const)
        .map((s, i) => symbol(s, 100, 29 + i * 29, 20, i === 1 ? '#7C5CD6' : p.main, 2))
        .join(''),
      words(132, 39, [62, 46, 54], p.mid, 29, 6),
      `<rect x="74" y="130" width="152" height="44" rx="22" fill="${p.main}" stroke="${p.pale}" stroke-width="4"/>`,
      symbol('plus', 92, 141, 22, '#fff', 2.6),
      words(126, 152, [56], '#fff', 10, 7),
      `<path d="M196 148l6 6l6-6" stroke="#fff" stroke-width="3" stroke-linecap="round" stroke-linejoin="round"/>`,
      dot(216, 18, 9, p.warm),
    ],
  },
} satisfies Record<string, Picture>;
