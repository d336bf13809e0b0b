/** The stack "Evenings". */
import { notesOf } from './notesOf';

/**
 * Builds one flat array from four notebooks: Music, Books, Films and Night sky. Each text passes
 * through notesOf once, at module load, and the results are spread in the order of the calls, so
 * moving a call moves its whole notebook within the array. A note belongs to the notebook named in
 * the first argument, not to anything in its own text; moving a note means moving its title,
 * header and body together into another template string.
 */
export const evenings = [
  ...notesOf(
    'Music',
    `
=== Rehearsals this season
60 22:00 | changed 22 21:50 | #orchestra
Tuesdays, 19:30, school hall. Not on the 14th (parents’ evening). Dress rehearsal on the Saturday before, bring a cushion.

=== Who sits where
59 22:15 | #orchestra
![orchestra.png]
Second desk, inside. So I turn the pages. So I must know the piece better than the one who plays it.

=== Fingerings for the hard bar
42 07:00 | changed 20 06:52 | #practice
1 – 2 – 4, shift, 1 – 3. Or stay in fourth position and be brave. Brave sounds better and fails more often.

=== Strings: what is on it
390 18:12 | changed 4 18:20 | #orchestra
| String | Which | Since |
| A | steel, bright | 9 months, finished |
| D | steel | 9 months |
| G | wound, dark | 4 months |
| C | wound, dark | 4 months |

=== Concert in the fish hall
54 23:30 | #concerts
It smelled. It *sounded*. 300 people between the crates, and in the slow movement a gull walked in, looked at the first violins and left.

=== Pieces I want to play before I’m fifty
720 22:40 | changed 94 22:44 | #practice
- the one with the long first note
- the sad one in the major key
- anything with Juno

=== Rosin
151 19:10 | #practice
Less.

=== Bow to Yusra
8 12:30 | due 3 17:00 | #repairs
Rehair, 55, two days. She says that the stick is better than I think. I said: than I play.
`,
  ),
  ...notesOf(
    'Books',
    `
=== To read
860 21:00 | changed 3 22:31 | #reading
[ ] *The Lighthouse Keeper’s Holiday* (circle)
[ ] *Twelve Bridges*, lent by Sam
[ ] the thick one from Ines, with the bookmark she put in as a threat
[x] *A Short History of Doors*
[x] *Night Gulls*, on Juno’s orders

=== Borrowed, and from whom
280 20:20 | changed 27 20:22 | #borrowed
| Book | From | Since |
| Twelve Bridges | Sam | June |
| On Paste | the museum | longer than I’ll write down |
| Poems, the grey one | Mr Petrov | he doesn’t know |

=== Twelve Bridges
40 23:07 | #reading | #borrowed
Each chapter crosses one bridge, and on the other side somebody is missing. Read the seventh on a bridge if you can.

=== First sentences I would have liked to write
445 22:52 | changed 58 23:00 | #novels
“My mother sold the stairs first.”
“It was the kind of town that waves.”
“Nobody drowned that summer, and we have been looking for an explanation ever since.”

=== Poem for the hall
134 22:29 | #poems
*Come in. The cold may wait outside,*
*it has its coat on. You don’t.*
Found on a tile in the junk shop. 3, and a screw.

=== Given up at page
371 21:17 | changed 71 21:09 | #novels
| Eel | 140 |
| The Treaty Years | 61 |
| the bestseller | 12, on a train, and then I looked out of the window for three hours |

=== How I take notes while reading
225 21:38 | #ideas
Page and three words on the bookmark. Copy it here the same week, or it’s gone. Never the quotation alone: always *why*.

=== Reading aloud to Theo
33 20:25 | changed 12 20:30 | #stories
We are at chapter nine of the one with the bus that runs away. He corrects me when I skip. I skip to be corrected.

=== Second-hand shop, the shelf by the till
100 13:29 | #budget
Everything 2. New on Mondays. Today: tide tables (for the bindery), a guide to knots, a novel with somebody’s whole summer in the margins.

=== On margins
99 22:57 | #reading
She wrote in pencil, 1968, “Yes.” on page 31, “Yes!” on page 88, and on page 204 only “Oh, Karl.” I have now read the book twice and there is no Karl in it.

=== Library of things I would save first
610 23:23 | #ideas
The octopus drawing. The feather (if it’s mine by then). The grey poems. Ines says: “People, Robin.” People are not on the list because they carry the boxes.
`,
  ),
  ...notesOf(
    'Films',
    `
=== Film evenings, who chooses
176 21:55 | changed 13 21:47 | #family
Juno, Ines, Theo, me, and again. A veto costs you the next turn. *The Last Tram* has been vetoed four times and is now a legend.

=== The Beekeeper’s Year
85 23:18 | #ideas
Nothing happens, and then it’s winter. We talked until one.

=== Films for Theo that don’t frighten
148 19:59 | changed 46 20:07 | #family
- the one with the digger
- the digger again
- penguins, but switch off before the seal

=== Silent film with our orchestra?
39 22:36 | #events | #orchestra
There is a harbour film from 1926, 34 minutes, in the town archive. We could play to it in the fish hall. Ask: rights, screen, the gull.

=== Quotes that live in our kitchen
342 20:44 | changed 57 19:03 | #family
“That’s not a plan, that’s weather.”
“You can’t return soup.”
“One of us has to be the adult, and I was hoping for you.”

=== Open-air cinema
68 23:51 | #events
Bring: blankets, the thermos, less optimism about the temperature. The film stopped twice, both times at the right place.

=== The projector
194 17:42 | #repairs
Lamp: 1,400 hours of 2,000. Clean the filter in spring. The pink edge is the cable, wiggle it with love.

=== Seen this year
320 22:48 | changed 6 23:09 | #reading
| Film | Ines | Me |
| The Beekeeper’s Year | 9 | 9 |
| Two Coats | 4 | 7 |
| Harbour Lights | 8 | asleep |
| Whales, in 3D | 6 | sick |
`,
  ),
  ...notesOf(
    'Night sky',
    `
=== What one sees from the roof
415 23:05 | changed 25 22:58 | #sky
North: the harbour lamps, nothing else. South, over the school: everything. Wait for the ferry to leave, it takes half of the light with it.

=== Orion, for Juno
318 20:18 | #sky
![orion.png]
Three in a row is the belt. Upper left is red and old and may explode, “but not on a school day”.

=== Planets this winter
31 21:34 | #planets
| Planet | When | Where |
| Venus | after sunset until January | low, west |
| Jupiter | all night | high, don’t miss it |
| Saturn | early evening | south, needs the telescope |
| Mercury | ha | |

=== The telescope from the library of things
50 20:03 | due 16 17:00 | #borrowed
Two weeks, may be extended once. Put it out half an hour before, so that it gets as cold as the air. Moon first. Always the moon first: people say “oh”.

=== Shooting stars in August
128 01:40 | #sky
Grass, blankets, 2 a.m. Counted: Juno 31, Ines 28, me 26, Theo 400.

=== Satellites or planes?
262 22:21 | #sky
Blinks: plane. Doesn’t blink and hurries: satellite. Doesn’t blink and doesn’t hurry: wait.

=== Saturn
24 23:44 | #planets
Seen it. It looks exactly as they say and I still checked the front of the telescope for a sticker.

=== Lamps in our street, letter
107 18:00 | #ideas
Asked the town whether every second lamp could go out at midnight. They asked back which one. I rather like them.

=== Northern lights, nearly
232 02:13 | #sky
Green on the photo, grey to the eye. We drove for an hour, stood in a field, and came home with cold feet and the feeling of having been invited.
`,
  ),
];
