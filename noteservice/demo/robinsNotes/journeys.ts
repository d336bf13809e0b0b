/** The stack "Journeys". */
import { notesOf } from './notesOf';

/**
 * Puts the notebooks Travel, Day trips, Islands and Walks into one flat array. As each notesOf
 * call is spread in place, the array holds all notes of one notebook before the first of the next,
 * and a notebook that yielded nothing would simply add nothing. All of this happens once at module
 * load, so importers share the same array, and a change one of them makes to it is seen by the
 * others.
 */
export const journeys = [
  ...notesOf(
    'Travel',
    `
=== The packing list that works
980 20:40 | changed 62 21:00 | #packing
One bag each, carried by its owner. Two of everything that touches the skin, one of everything that doesn’t. A clothes line. A sharp small knife, not in the hand luggage (twice!). String.

=== Places somebody said we would like
530 22:26 | changed 16 22:14 | #ideas
- The valley behind the second pass (Maren)
- Any harbour in February (Sam)
- The town where all the clocks are five minutes late, on purpose (Mr Petrov)
- “Home, but with the kettle already on” (Ines)

=== Train numbers to remember
130 08:33 | changed 36 20:01 | #trains
| Train | Good | Bad |
| 19:52 night train | family compartment | the couplings |
| 07:14 coast | left side, all of it | no coffee |
| 11:30 fast | fast | nothing to see but speed |

=== If we lose each other
124 12:00 | #travel
The last place where all of us were together. Stay there. Sing, if it takes long. My number is written inside the caps.

=== What four days cost us last time
410 19:05 | #money | #budget
| Trains | 412 |
| Bed | 360 |
| Food | 268 |
| Ice cream | 71 |
| The hat | 45 |
The hat was worth it.

=== Tram to the sea, with sandcastles
2 21:14 | #trains
Line 1 from the bridge, every 20 minutes, sit on the right. Get off where everybody gets off. Bring the good spade; beaches sell bad ones.
`,
  ),
  ...notesOf(
    'Day trips',
    `
=== Quarry lake
75 20:30 | #family
Bus 7 to the end, then the path behind the sheds. Cold even in August. One flat rock for four people, if all four like each other.

=== Steam railway
299 18:47 | #trains
The stoker let Theo pull the whistle. He hasn’t been quite the same since and neither have our mornings. Runs on the first Sunday of the month, coal in the eyes is included.

=== The museum of ordinary things
143 17:50 | #ideas
A room of doorknobs. A room of lists. In the room of lists I stood longer than in any cathedral. “Eggs. Ring Ada. Forgive Ada.”

=== Picnic: a method
210 12:22 | changed 87 13:01 | #dinner
1. Bread, cheese, something sour
2. Half of what you think
3. Sit down *before* you are hungry
4. The knife is in the other bag

=== Bird hide at the estuary
47 16:11 | #ideas
Go at half tide. Seen: avocets, one spoonbill, a man asleep. Juno wrote all three down.

=== Mushrooms, with Ilja
69 14:00 | #dinner
He points, I pick, he throws half of it away. What I know for certain now: two. What I thought I knew: nine.

=== Windmill, open day
166 15:37 | #family
Flour still warm, in paper bags, and a miller who hates bakers. 2 kg for Otto.

=== Ideas for wet Sundays
365 10:20 | changed 23 10:41 | #family
- the ferry there and back, without getting off
- indoor market, everyone buys one thing under 2
- the lift in the tall hotel (be polite)
- stay in bed and call it a ship

=== Canoe
51 19:29 | #family
Two boats, one paddle lost, one found (not ours). Ines steers. That’s the whole lesson.

=== The orchard walk, in blossom
189 17:24 | due 204 09:00 | #flowers
Last week of April, weekday, before ten. Eight kilometres, flat, ends at a café with three chairs.
`,
  ),
  ...notesOf(
    'Islands',
    `
=== Ferry line, all stops
640 13:10 | changed 78 13:22 | #islands
![islands.png]
North island has the school and the goose. Middle island has the shop. South island has nothing, and that’s where we go.

=== Tides for the crossing on foot
80 21:42 | #islands
Leave two hours before low water, never later, never alone, shoes on. If fog comes: **stand still and listen for the bell.** Ask the keeper first, he looks at the sky and at your shoes.

=== The hut
405 10:00 | changed 79 18:38 | #islands
Key under the third stone, counted from the sea. Gas: open it outside first. Water from the pump, ten strokes until it’s clear. Leave wood for the next. Write into the book.

=== From the hut’s book
77 22:22 | #islands | #stories
“Came for two days, stayed for nine. Nobody has noticed yet.” – 1986
“It rained. We played cards. It rained. We got engaged.” – 1994
“There is a mouse. Its name is Captain.” – 2011
“Captain sends his regards.” – us

=== Shop on the middle island
78 09:09 | #islands
Open when the flag is up. Bread on Tuesdays and Fridays. She sells rope by the arm’s length, so send someone tall.

=== Birds that nest there, keep away
82 12:28 | #islands
Western beach from April to July. The terns aim well.

=== Summer dates for the hut
17 20:02 | due 30 08:00 | #islands
( ) Write to the association, they draw lots @30 18:00
( ) Ask Maren for the second week
( ) A new rope for the bucket

=== What we didn’t miss there
76 20:20 | #islands
Mirrors. The news. Knowing what time it is. *(Theo: “My train set. But it was all right.”)*

=== Weather signs, according to the keeper
81 17:45 | #islands
Gulls inland: storm. Gulls on the water: none. Gulls on the roof: your sandwich.
`,
  ),
  ...notesOf(
    'Walks',
    `
=== The ridge, two days
480 19:11 | changed 101 20:29 | #packing
| Day | Km | Up | Sleep |
| 1 | 17 | 820 m | hut with the blue shutters |
| 2 | 14 | 310 m | own bed |
Water at the chapel, and then none for three hours.

=== Boots
230 18:30 | #packing
Resoled in March, 62. The cobbler said that they would outlive me and looked me up and down to check.

=== Walking with children
325 17:07 | changed 102 17:13 | #family
Distance is not the problem, sense is. A walk needs a well, a dog, a ruin or a secret. Two of them for more than six kilometres.

=== Night walk by the full moon
49 23:41 | #planets
No lamps. After ten minutes you see colours, after twenty you hear your own coat. Theo held my thumb, not my hand.

=== Path closed behind the mill
15 12:49 | #travel
Bridge is gone since the storm. Way round by the fields, 25 minutes, cows, friendly but many.

=== Snacks, ranked by the summit
322 14:14 | #dinner
1. boiled egg with salt in a twist of paper
2. dried pears
3. whatever somebody else has brought

=== Blisters
103 21:21 | #health
Stop at the first warm spot, not at the first pain. Tape, dry socks, and a story from whoever’s feet are fine.

=== The pilgrims’ stretch, some day
570 22:33 | changed 110 22:01 | #ideas
Ten days alone. Ines says: “Go.” I say: next year. We have both been saying it for a while, and it has become a way of being kind.

=== Stones in the pocket
188 16:02 | #stories
One from each walk. They live in the blue bowl. I know eleven of them by name and the rest by feel.
`,
  ),
];
