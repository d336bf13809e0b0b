/** The stack "Work". */
import { notesOf } from './notesOf';

/**
 * Collects the notes of the notebooks Library, Events, Reading circle, Volunteers and Bindery in
 * one array, in the order written. notesOf reads each notebook's text and puts the name from the
 * first argument into every note it returns, so renaming a notebook here means changing that one
 * string, and any place that refers to the notebook by name has to follow. The array is built
 * while the module loads and is then shared by all importers: a change made to one of its notes by
 * one of them would be seen by the others.
 */
export const work = [
  ...notesOf(
    'Library',
    `
=== Opening and closing, for whoever has the key
350 09:12 | changed 39 08:58 | #work
1. Alarm first: you have 30 seconds, it feels like ten
2. Reading room windows, the left one lies about being shut
3. Returns box, before the rain finds it
4. Evening: count the readers *out*. Twice

=== Statistics for the council
88 14:20 | changed 23 10:48 | #budget
| | Last year | This year |
| Loans | 61,204 | 64,980 |
| Visitors | 48,310 | 55,127 |
| New cards | 812 | 1,046 |
| Laughter, complaints about | 0 | 1 |

Lead with the visitors. They always ask about the loans.

=== The lady with the atlases
115 16:55 | #stories
Every Thursday at three she takes the same atlas, opens it at the same page, and looks at it for twenty minutes. Today she showed me: a street, a corner, “here stood the piano”.

=== Priya’s holiday, what I take over
28 16:40 | changed 22 16:59 | #work
[x] Picture-book hour on Wednesday
[x] The order from the small publishers
[ ] Feed the fish. It’s called Index
[ ] Answer the man with the questions about tides

=== Lost property
205 17:15 | changed 10 17:32 | #work
11 umbrellas, 3 single shoes (how?), a set of teeth (collected, no questions), one love letter, used as a bookmark on page 212. We put it back.

=== Rules for the reading room, shorter
62 11:47 | #ideas
Old sign: 14 rules. New sign: “Please read.” Hanne laughed, then ordered it.
`,
  ),
  ...notesOf(
    'Events',
    `
=== Calendar of the year
295 09:40 | changed 45 09:22 | #events
| When | What | Lead |
| February | Reading aloud in the dark | Priya |
| April | Seed swap | Robin |
| June | Long table in the street | Tomasz |
| September | Lantern evening | Robin |
| December | Letters by hand | Hanne |

=== Seed swap: how it went
172 18:30 | #events | #flowers
70 people, 200 envelopes, one argument about a pumpkin. Label on the table, not on the envelope. Next time two tables, one for “I know what this is” and one for “grow it and see”.

=== Long table: numbers
82 22:10 | #events | #budget
31 tables, 214 chairs from 19 households, 3 dogs, 1 accordion. Cost: 186, of which 140 for the permission to put out what people carried themselves.

=== What went wrong last lantern evening
340 23:20 | #events
- Batteries
- The stairs, two prams at the same time
- Story corner next to the soup: nobody heard the wolf
- I forgot to thank the ferry people. **Never again**

=== Speakers and their fees
240 10:33 | changed 56 15:06 | #budget
| Who | Fee | Wants |
| the map woman | 150 | a large table |
| the storm man | 0 | a ride home |
| Professor Lind | 300 | silence while he eats |

=== Sound system, as explained by Tomasz
178 13:25 | #events
Red into red. The small box last. If it howls, **step back from the speaker, Robin**.

=== Lantern workshop with the school
30 12:05 | done -25 10:00 | #events | #school
26 children, 26 lanterns, 9 of them octopuses, for reasons that live in my house. Glue was enough, tissue paper wasn’t.

=== Thank-you letters
7 16:20 | due 12 09:00 | #events
( ) Ferry people, with the photo @12 12:00
( ) Bakery
( ) Orchestra friends @13 18:00
( ) Whoever lent the second soup pot

=== Rain plans, all of them
251 11:11 | changed 50 11:31 | #events
Hall: 90 people. Arcade by the market: 150, draughty, ask the fish stall. Ferry, if it lies in the harbour: 200 and unforgettable. Decide at noon, then *stop thinking about it*.

=== Story night: who reads
19 19:58 | changed 8 12:12 | #events | #stories
Northern corner: Mr Petrov, with beard. Stairs: Yusra, without a microphone. Children’s room: Priya and the fish. Yard: Grandpa, if nobody tells him that it’s “reading”.
`,
  ),
  ...notesOf(
    'Reading circle',
    `
=== What we have read
620 21:40 | changed 17 22:05 | #novels
1. *The Salt Path Home* – two cakes
2. *A Short History of Doors* – everybody
3. *Winter Accounts* – five of us, the rest pretended
4. *The Cartographer’s Daughter* – Sam came, as an expert
5. *Eel* – no

=== Suggestions from the box
9 10:14 | #novels
- something short (four slips)
- something funny (five slips, one of them underlined)
- “the one with the horse”
- a bus ticket

=== A Short History of Doors
118 22:18 | #novels | #borrowed
Essays, really. The one about hospital doors that open by themselves, and what that does to a visitor with both hands full of flowers, is eight pages long and I read it standing in the kitchen.

=== Winter Accounts
212 21:51 | #novels
A bookkeeper finds the same wrong sum in every year back to 1911. For a while one thinks it’s about money.

Mr Petrov wept at the appendix. It’s a table.

=== How to lead a talk without leading it
310 18:14 | changed 120 18:48 | #ideas
- First question: which page did you stop at?
- Let silence be. Count to nine
- The person who hates the book goes second, never first, never last
- Cake after the first hour, not before

=== Eel: in its defence
154 23:12 | #novels
Nobody liked it. I keep thinking of it when I see wet stone. That may be all that a book has to do.

=== New members
52 20:09 | changed 17 19:40 | #volunteers
Emil from the second floor. The nurse who works nights and reads in the ambulance bay. A man who has brought his own chair.

=== Poems we read aloud in June
89 21:33 | #poems
Three about rain, one about a kettle. Hanne knew the kettle by heart, and none of us had known that about Hanne.

=== Order for the next round
5 11:20 | due 10 12:00 | #novels
( ) 12 copies of The Lighthouse Keeper’s Holiday, 118 pages @10 12:00
( ) two in large print
(x) ask the branch on the island for theirs
`,
  ),
  ...notesOf(
    'Volunteers',
    `
=== Who can do what
275 15:31 | changed 24 15:02 | #volunteers
| Who | Good at | Not before |
| Mr Petrov | old handwriting, silence | 10:00 |
| Farah | any number of children | 15:00 |
| Ilja | ladders | dry weather |
| Yusra | strings, small screws | Thursday |
| Mrs Brandvold | fuses, frankness | ask |

=== First day: what to tell them
232 09:20 | #volunteers
Where the kettle is. That nobody has to know anything. That “I’ll go and ask” is the best sentence in the building.

=== Housebound readers, the Thursday round
128 12:36 | changed 11 16:44 | #volunteers
1. Ferry Street 12, crime, large print, no blood
2. Ferry Street 30, anything about the mountains
3. Mill Road 4, wants to talk, the books are an excuse. ==Plan half an hour==
4. Harbour home, second floor: poems, read the first one to her

=== Insurance for volunteers
180 10:10 | #volunteers | #insurance
Covered on the way there, inside, and on ladders up to three metres. Not covered: Ilja.

=== Summer party for the helpers
65 17:53 | #volunteers
34 came. Fish, potatoes, thanks in two sentences. Tomasz had counted the hours: 1,906. We all went quiet and then somebody dropped the salad.

=== Repair café, the first Saturday
21 15:47 | due 4 08:30 | #volunteers | #repairs
[ ] three sockets on three fuses
[x] table cloths that may be ruined
[ ] sign: “We try. We don’t promise”
[ ] coffee for people who wait with a toaster on their knees

=== Certificates of first aid
142 09:04 | changed 100 09:18 | #health
Valid: Priya, Farah, me (until March). Run out: Tomasz, who has used his more often than all of us.

=== Thursday drivers wanted
13 08:40 | #volunteers
“You like driving slowly and being told about grandchildren? We have a car with heating.” Put up at the harbour, the choir, the bakery.
`,
  ),
  ...notesOf(
    'Bindery',
    `
=== Paste
420 17:08 | changed 74 17:29 | #ideas
One part wheat flour, five parts water, stir until your arm knows it. A drop of clove oil against mould. Keeps for a week and makes everybody hungry.

=== Loose pages: how to decide
236 16:25 | #work
Fewer than three: tip them in. A whole section: sew. Spine gone: think of what the book costs, then of who last borrowed it, then do it anyway.

=== Patients, waiting
44 17:17 | changed 12 17:35 | #work
| Book | What it has |
| Tide tables 1931 | broken back |
| Fish, a family cookery book | butter |
| The big bird atlas | a child, in green crayon, from E to K |
| Parish register, copy | time |

=== Tools to ask for
96 13:40 | #budget
[x] bone folder, two
[ ] small press, second hand, the museum has three
[ ] linen thread 25/3
[ ] a lamp that shows yellow as yellow

=== The green crayon
12 18:01 | #stories
It doesn’t come off. We have decided to keep it and to add a label: “Coloured by a reader, about 1974”. The next day a man of fifty stood before it for a very long time.

=== Sewing on tapes, step by step
163 18:22 | #work
1. Fold, press, mark five holes
2. Through the first, round the tape, back
3. Kettle stitch at the end, the name alone is worth it
4. Pull *along* the fold, never across
![sewing.png]

=== Marbled paper, Saturday course
58 15:55 | done -52 10:00 | #events
Twelve people, twelve aprons, one ceiling. Carrageen needs a day to rest. So did we.

=== What we found between pages
505 17:00 | changed 33 17:44 | #stories
A tram ticket, a four-leaf clover, a recipe for soap, a photo of a dog on a bicycle, a pressed fly (accident), 20 of a currency that is gone.
`,
  ),
];
