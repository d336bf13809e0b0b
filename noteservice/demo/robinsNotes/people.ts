/** The stack "People", and the notebook "Family". */
import { notesOf } from './notesOf';

/**
 * Turns the notebooks Family, Juno, Theo, Grandpa and Friends into one array of notes, through one
 * call of notesOf for each. The calls don't depend on each other; their order here only sets the
 * order of the notes. Nothing in the array tells that Family stands apart from the stack, as its
 * notes have the same shape as the others and differ just in the notebook's name. Whoever needs
 * that difference has to take it from elsewhere. All times are relative days with a clock time, so
 * the notes keep their age whatever day the data is used.
 */
export const people = [
  ...notesOf(
    'Family',
    `
=== Birthdays
900 08:00 | changed 35 21:12 | #birthdays
| Who | When | Likes |
| Grandpa | 4 January | cigars (no), visits (yes) |
| Ines | 19 February | to be left alone until ten |
| Theo | 2 April | everything with wheels |
| Maren | 30 June | long letters |
| Juno | this month | see the plan |
| Mrs Okafor | won’t say | quinces |

=== Pocket money, the treaty
81 18:44 | #family | #money
Juno 4, Theo 2, every Friday. A third goes into the tin that can’t be opened. Advances are possible, with interest, payable in washing-up. Signed by all, and by the dog who isn’t ours yet.

=== Dog: for and against
24 19:50 | changed 5 20:45 | #family
**For**
- everybody would go outside
- Juno has read four books about it
- it would eat what Theo drops

**Against**
- Everything from November to March
- who does the mornings? *(“Me!” – both, for now)*

Borrow one first. Farah’s aunt goes away in autumn.

=== School holidays
145 09:30 | changed 38 10:15 | #school
| Holidays | From | Who is at home |
| Autumn | second week of October | Ines three days, me two |
| Winter | 23 December | all |
| Spring | two weeks | Grandpa, he insists |

=== Screen time, third attempt
63 20:20 | #family
Not by the clock, by the deed: once outside, once something with the hands, then an hour. It has worked for two weeks, which is a record by eleven days.

=== Family meeting, Sunday
10 11:30 | #meetings | #family
Chair: Theo, with a wooden spoon.
- Juno wants a door that can be locked. **Compromise:** a sign
- Fewer lentils. Noted, not promised
- Nobody sings before seven
[ ] Robin: sign
[x] Theo: return the spoon
`,
  ),
  ...notesOf(
    'Juno',
    `
=== Books Juno has finished
460 19:30 | changed 15 20:50 | #reading
- *The Octopus Who Kept Accounts*, three times
- *Eleven Ways to Cross a River*
- *Night Gulls*, “sad but correctly”
- all of the dog books
- *Grandfather’s Maps*, read aloud to Theo, with voices

=== How tall
1210 18:00 | changed 15 17:58 | #family
![door frame.png]
The left side is Juno, the right one is Theo. If we ever move, the door frame comes with us.

=== Parents’ evening, Ms Adeyemi
48 21:15 | #school
Reads two years ahead, spells two weeks behind. Explains long division to the others “as if it were gossip”. Wants to sit by the window; may, until Christmas. Nothing to worry about. I worried all the way there.

=== Shoe sizes
300 16:00 | changed 33 15:09 | #family
34, wide, since August. Rubber boots 35 with thick socks.

=== Maths she asked me, and I had to look up
109 20:05 | #school
Why can’t you divide by zero? *Because nobody can say how often nothing fits into your pocket.* She accepted it. I didn’t.

=== Swimming badge
57 17:40 | #family
Bronze: done. Silver needs 400 metres and a jump from three metres. She did the metres. We sat on the board together for a while and talked about lunch.

=== Letter to the mayor, by Juno
29 18:31 | #stories
Dear Mayor,
there is no bench at the end of the pier. Old people walk there and then they have to walk back without having sat. I have drawn one. It can be blue.
Yours faithfully, Juno Calder (9)

*She has an answer, with a stamp on it. There will be a bench.*

=== Cello or trumpet?
121 19:00 | #orchestra
She has tried both. The trumpet was louder. We thanked the trumpet.

=== Things to ask her when she is twenty
345 22:40 | #family
- Was the sign on the door enough?
- What did the octopus keep accounts *of*?
- Do you still count the gulls before you go to sleep?
`,
  ),
  ...notesOf(
    'Theo',
    `
=== Theo’s ears
93 08:20 | changed 46 16:30 | #health
Drops after swimming, two on each side, lie still for as long as one song. Next look at them in the spring. He hears the biscuit tin through two doors.

=== What is in his pockets
36 20:10 | #family
Monday: a chestnut, half a pencil, string. Tuesday: the same, wetter. Wednesday: a *very* alive beetle. From now on pockets are emptied outdoors.

=== Names for the marble run
11 19:25 | #ideas
The Long Way Down. Mrs Marble’s Bad Day. Express to Under the Sofa. He chose: “Kevin”.

=== Who may collect him
150 08:00 | changed 21 08:05 | #school
Ines, me, Grandpa, Mrs Okafor, Sam (Tuesdays). Password of the day is always the soup he likes least.

=== Brace: how it goes on
40 10:40 | due 26 14:30 | #teeth | #health
Every six weeks, the one with the fish tank. Bring the box, he takes it out and forgets it. New rubber bands: green. “Green is faster.”

=== Lost teeth
420 07:30 | changed 67 07:15 | #teeth
| Tooth | Where |
| first | apple, kitchen |
| second | bus, line 4, never found |
| third | in a waffle, nearly eaten |
| fourth | pulled by Juno, with a contract |

=== Questions before falling asleep
214 20:55 | changed 19 20:48 | #family
- Who tells the sea when to stop?
- Do teachers have Sundays?
- If I’m the smallest, who was the smallest before?
- Can a fish be thirsty?

=== The marble run from the toy library
6 16:22 | due 2 15:30 | #birthdays
Reserved until Saturday. 94 pieces, count them in front of the lady, she counts them again.

=== Allergies: none, but
260 12:00 | #health
Strawberries only if there are fewer than ten. It’s arithmetic, not medicine, says Dr Halloran.
`,
  ),
  ...notesOf(
    'Grandpa',
    `
=== His week
110 17:00 | changed 17 18:21 | #family
| Monday | cards at the harbour office |
| Wednesday | bath day, don’t ring before eleven |
| Thursday | soup with us |
| Saturday | market, buys too much fish |
| Sunday | “is a secret” |

=== Pills
76 11:11 | changed 16 11:30 | #health
White one in the morning, the halved one at night. **Not with grapefruit.** He has never eaten a grapefruit in his life and now wants one.

=== The goose, continued
41 21:37 | #stories
So: the goose. It got off at the north island like everybody else, with its ticket, and the lady sent a card every January for eleven years. “The goose is well.” In the twelfth year there came a feather in the envelope and nothing else.

He still has the feather. It’s in the drawer with the tax papers.

=== Hearing aid
53 10:20 | #health
Batteries 312, the brown ones. He says he switches it off for the news and for Uncle Henning.

=== Songs he hums
360 19:52 | changed 84 20:33 | #stories
The one with the three pilots. The one in the language that isn’t one. The slow one, only when he cuts onions; that was hers.

=== Papers, where they are
190 15:00 | #insurance
Blue folder, behind the encyclopaedia from M to P. He showed me twice and made me find it alone the third time. Then we had a schnapps.

=== Words from the ship
280 22:12 | changed 64 21:08 | #stories
**dog watch** from four to eight, when one tells the truth
**to swallow the anchor** to stay on land for good
**a soldier’s wind** one that brings even fools home

=== Ninety!
34 20:36 | due 9 18:00 | #birthdays
( ) Ring the cousins, all seven @6 18:00
( ) Ask the harbour office for the room with the window @4 12:00
( ) Find the concertina man, or his son
(x) Ask him whether he wants a party. He says no. So: a party
`,
  ),
  ...notesOf(
    'Friends',
    `
=== Maren, for the next call
68 22:00 | changed 8 22:19 | #family
- How did the operation on the old dog go?
- The bread recipe, again
- Does she still have the raclette thing (yes)
- Tell her about the lighthouse

=== Sam: things he forgets
270 13:13 | changed 31 09:54 | #family
His scarf. The date. Our sledge. That he has already told me the one about the cartographer. He never forgets anybody’s birthday.

=== Dinner with the new people on the second floor
14 23:05 | #dinner
Yusra and Emil, and the baby, Pim, who looked at the lamp for two hours. No pork, Emil nothing with walnuts. They brought the chairs themselves! She repairs violins.

=== Addresses
730 12:00 | changed 49 19:19 | #family
| Maren | Hay Lane 3, the yellow door |
| Sam | above the map shop, ring twice |
| Deniz | the garage, honestly |
| Mrs Amaral | see Porto |

=== What people take in their coffee
410 10:05 | changed 25 10:50 | #house
Maren black. Sam milk, then says he doesn’t take milk. Priya oat. Hanne none, tea, and don’t ask which.

=== Chess with Mr Petrov
98 22:31 | changed 18 22:45 | #ideas
| Month | He | I |
| March | 4 | 0 |
| April | 3 | 0 |
| May | 5 | 0 |
| June | 2 | ==1== |

=== Housewarming for Deniz
37 18:18 | done -30 19:00 | #birthdays
A plant that forgives, and a light bulb. Everybody else will bring salt.

=== A sentence from Maren’s letter
203 21:44 | #poems
“It’s not that the days are short here, they only begin late and leave early, like the good guests.”

=== The walk round the harbour with Priya
73 13:48 | #ideas
Forty minutes, she talks on the way out, I talk on the way back. Better than any meeting. Every second Wednesday, also when it rains.
`,
  ),
];
