/** Sam Whitlow: a friend of Robin's who teaches swimming and collects maps. */
import type { DemoAccount } from './account';

/**
 * Describes a small account as plain data, with its notes written out as objects where Robin's are
 * parsed from text. The parts refer to each other by name: each note's notebook is one of the
 * three in notebooks, its tags are in the list of tags, and the shortcut points to Swimming, so a
 * renaming has to be made in all these places. Times are pairs of day and clock time: written [6,
 * '15:10'] with touched [1, '18:32'] means a change five days after the writing, while reminder
 * [11, '10:00'] lies ahead. Each text starts with the line break after its backtick, which nothing
 * here trims.
 */
export const sam: DemoAccount = {
  email: 'sam@quilldex.example',
  password: 'blue-ink-42',
  name: 'Sam Whitlow',
  since: '2021-01-12',
  hasUsedOldApp: true,
  notebooks: [{ name: 'Notes' }, { name: 'Swimming' }, { name: 'Maps' }],
  tags: [['pool'], ['beginners', 'pool'], ['to buy']],
  searches: [],
  shortcuts: [['Notebook', 'Swimming']],
  files: {},
  notes: [
    {
      title: 'Tuesday beginners',
      notebook: 'Swimming',
      tags: ['beginners'],
      written: [6, '15:10'],
      touched: [1, '18:32'],
      text: `
| Name | Can | Next |
| Theo | floats on his back, talks meanwhile | let go of the edge |
| Alma | dives for rings | breathing to the side |
| Jonte | jumps in | look first, then jump |
| Mina | everything, secretly | show it to the others |

Warm water days: Tuesday, Friday.`,
    },
    {
      title: 'First lesson, always the same',
      notebook: 'Swimming',
      tags: ['beginners'],
      written: [240, '11:00'],
      text: `
1. Sit on the edge. Feet say hello.
2. Blow a hole into the water.
3. Hold the gutter, legs like slow scissors.
4. Stop while it’s still fun.`,
    },
    {
      title: 'Map fair',
      notebook: 'Maps',
      tags: ['to buy'],
      written: [20, '20:44'],
      reminder: [11, '10:00'],
      text: `
Hall 2, opens at ten, the good things are gone by half past.
- the coast sheet from before the harbour was built
- anything with sea monsters
- limit: 60. Write it on your hand.`,
    },
    {
      title: 'Robin’s lantern thing',
      notebook: 'Notes',
      written: [4, '08:51'],
      text: `
I carry the long ladder, in exchange for soup. Friday, 14:00, yard behind the library.`,
    },
    {
      title: 'Locker code',
      notebook: 'Notes',
      written: [130, '06:30'],
      text: `
The year on the oldest map, backwards.`,
    },
    {
      title: 'Why old maps have empty corners',
      notebook: 'Maps',
      written: [72, '22:19'],
      text: `
Not because nobody had been there. Because the paper was expensive and the engraver was paid by the line. An empty corner says: nobody who lived here could pay.

Use this for the talk, with the two coast sheets side by side.`,
    },
  ],
};
