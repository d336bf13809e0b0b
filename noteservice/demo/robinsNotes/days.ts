/** The notebooks without a stack. */
import { notesOf } from './notesOf';

/**
 * Gathers the notes of three notebooks, Everyday, Diary and Ideas, into one flat exported array.
 * Each call to notesOf gets a notebook name and one long text, and the spread puts its results
 * straight into the array, so there is no nesting by notebook. The calls run once, in the order
 * written, when the module is first loaded, so an error thrown while a text is being read would
 * make the import itself fail. Array order is therefore notebook by notebook, and not by age: the
 * first three Everyday notes start with 9, 260 and 11.
 */
export const days = [
  ...notesOf(
    'Everyday',
    `
=== Last week
9 07:05 | changed 5 18:30
[x] Posters to the bakery
[x] Fleece back into the shed
[x] Birthday card for Sam, in time, for once
[ ] Call Maren

=== Opening hours I always look up
260 09:15 | changed 30 16:10 | #house
| Post | until 18:00, Sat 12:00 |
| Recycling yard | Wed, Sat |
| Pharmacy with the bell | always, with a look |
| Fish | when the boat is in |

=== Plants to water for Mrs Okafor
11 08:00 | done -4 18:00 | #flowers
Tuesday and Friday. The big one by the window wants less than it says. She counts the leaves, I’m sure of it.

=== Parcel
4 12:20
At the kiosk, not at the post office, number 7719. Bring the card *and* a passport, he doesn’t believe in either alone.

=== Phone numbers on paper, in case
430 20:00 | changed 125 20:05 | #family
Ines 555 0101, Grandpa 555 0104, school 555 0140, Mrs Okafor: knock.

=== Lists I have lost
83 21:19 | #ideas
The one for today. The one with the good names for a boat. The list of lists.

=== Recycling, colour by colour
350 18:40 | #house
Yellow on Mondays, blue every second Thursday, brown always smells on Fridays. Pizza boxes are *not* paper. We had a whole evening about that.
`,
  ),
  ...notesOf(
    'Diary',
    `
=== The first warm evening
158 22:30 | #stories
Everybody came down to the harbour as if somebody had rung a bell. People with chairs. People with soup. The old men moved over by one place to let the evening sit down.

=== A Tuesday
99 22:12
Nothing. Rain, lentils, a good rehearsal, Ines asleep over the map. Write down the nothings, they are most of it.

=== Twelve years
133 23:02 | #family
We met in a queue for something neither of us wanted. Today we went back and stood there for a bit. They sell phones now. Nobody asked us anything.

=== The power cut
212 21:25 | #family
Four hours. By candlelight the children were polite and the kitchen looked finished. When the fridge began to hum again all of us said “oh”, and it wasn’t the glad one.

=== Storm
16 06:48
It took the fence, two tiles, and the sign that says “Private”. Mrs Okafor was out at six with a broom, sweeping leaves into the wind.

=== Juno read to me
46 21:04 | #reading
I lay there with the headache, she sat on the edge with *Night Gulls* and did all the voices quietly. At some point I was the child. I’ll remember the lamp.

=== Grandpa on the ferry
79 21:58 | #islands
He stood at the rail the whole way and named things. Not to us. When the engine changed its tone he put his hand flat on the wall, as you do with a horse.

=== New Year
358 01:15 | #family
Lead poured into water: Ines a boot, Juno an octopus, Theo “a crumb”, me something the others called a bill. Fog, so we heard the fireworks and saw nothing. The best ones yet.

=== The day the shelf held
24 22:50 | #house
Five boards, level, in an old house. I put one book on it and went out to come in again.

=== What I want to remember about this summer
61 22:25 | #family
Salt on the window. Theo’s shoes on the wrong feet, all of July, on purpose. That I wasn’t in a hurry on at least nine days.

=== Nineteen applications
3 22:03 | #work
One wrote: “I would like to work where people whisper because they want to.” I haven’t slept much, because I once wrote something like that, and Hanne kept it.

=== Snow, 9 centimetres
322 08:09
School shut, harbour white, buses thoughtful. We built a reader on the library steps, with a real book. Somebody had turned the page by noon.
`,
  ),
  ...notesOf(
    'Ideas',
    `
=== A bench that remembers
30 17:30 | changed 14 17:38 | #ideas
For the pier (Juno’s). A small drawer under the seat, a notebook in it, a pencil on a string. Who empties it? Us, on Thursdays, on the round.

=== Library of things: what else?
285 12:40 | changed 35 12:49 | #ideas
- a wheelbarrow
- 40 plates that match
- a very long extension lead
- a suit, size medium, for funerals and interviews
- patience (Tomasz’s idea)

=== Talk: what a list is for
52 12:02 | changed 43 23:11 | #ideas
1. To forget safely
2. To see how much it *isn’t*
3. To have something to cross out
End with Ada from the museum. “Eggs. Ring Ada. Forgive Ada.”

=== Names for a boat we don’t have
505 21:30 | changed 80 20:11 | #ideas
Second Helping. Late Return. Otto. *Not Ours Yet.*

=== Winter market stall
26 22:19 | due 40 12:00 | #budget | #preserves
Quince jelly 4.50, ginger biscuits 3, lanterns that survived 5. Table from the library. Who stands there? In shifts, with a hot brick.

=== Radio play with the story corner
117 18:25 | #ideas | #stories
Four voices, one door, one gull. Record it in the cellar, it has the right cold. Mr Petrov is the sea.

=== Things that should exist
540 23:40 | changed 66 23:27 | #ideas
- an umbrella that knows whose it is
- soup by subscription
- a door that says who was there
- one more hour, between six and seven

=== Swap a skill
167 10:05 | #ideas | #volunteers
A board with two columns: “I can” and “I’d like to”. Connect them with string. First pairs: bread against Portuguese, bicycle against tax return.

=== Map of quiet places in town
73 16:37 | #ideas
Draw with Sam. The steps behind the church, the third landing of the car park, our reading room on a Monday, the bus at 22:40.

=== Opening line for the grant
8 17:12 | due 5 12:00 | #budget
“Last year 55,127 people came in out of the rain.” Hanne: “Was it *always* raining?” Yes.

=== Alphabet of the harbour
139 19:36 | changed 22 19:45 | #stories
Anchor, bell, cat, dock, eel, fog … stuck at Q again. Quince doesn’t count, says Juno. “Quay, Papa.”
`,
  ),
];
