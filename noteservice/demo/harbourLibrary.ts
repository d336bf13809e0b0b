/** The library where Robin works: four people, what they keep together, and what they say to each other. */
import type { DemoBusiness } from './account';
import { robin } from './robin';

/** A colleague of Robin's who can sign in, too. */
export const hanne = {
  email: 'hanne@harbour-library.example',
  password: 'red-ink-42',
  name: 'Hanne Brandt',
};

/**
 * Everything here refers to other things by name, and seedBusiness looks them up without a check.
 * People are meant by the first word of their name, so first names must differ. A note's place is
 * the name of a space or notebook, a pin is the exact title of a note, and a note's tags should be
 * listed in tags. Times are days back and a time of day: [1, '17:02'] is yesterday. In a chat, the
 * author of the first message starts the thread, so "with" lists just the others. The demo test
 * expects several of these names, and the order of the first two spaces.
 */
export const harbourLibrary: DemoBusiness = {
  id: 70,
  name: 'Harbour Library',
  people: [
    { email: hanne.email, name: hanne.name, isAdmin: true },
    { email: 'priya@harbour-library.example', name: 'Priya Nair' },
    { email: 'tomasz@harbour-library.example', name: 'Tomasz Zielinski' },
    { email: robin.email, name: robin.name },
  ],
  files: robin.files,
  tags: ['lanterns', 'desk', 'building'],
  spaces: [
    {
      name: 'Lantern evening',
      description: 'Everything for the evening, so that nobody has to ask Robin in the street.',
      by: 'Robin',
      members: ['Hanne', 'Priya', 'Tomasz'],
      pinned: ['Who stands where', 'Lanterns, box by box'],
    },
    {
      name: 'Front desk',
      description: 'What the next person at the desk needs to know.',
      by: 'Priya',
      entry: 'open',
      members: ['Tomasz', 'Robin'],
      pinned: ['When the gate beeps'],
    },
    {
      name: 'Winter programme',
      description: 'Dates, rooms, ideas. Come in and read, the tea is free.',
      by: 'Hanne',
      entry: 'open',
      members: ['Priya'],
      pinned: [],
    },
    {
      name: 'Friends of the library',
      description: 'Who gives what, and whom we thank for it. Ask Hanne, she likes company.',
      by: 'Hanne',
      entry: 'onRequest',
      members: ['Priya'],
      pinned: [],
    },
  ],
  notebooks: [
    { name: 'Last year’s evening', by: 'Robin', space: 'Lantern evening' },
    { name: 'Money, in plain words', by: 'Hanne', sharedWith: ['Robin', 'Priya'] },
    {
      name: 'The building and its moods',
      by: 'Tomasz',
      published: 'Fuses, keys, the boiler: where it is and whom it obeys.',
    },
  ],
  notes: [
    // ------------------------------------------------------------------------------------ Lantern evening
    {
      title: 'Who stands where',
      by: 'Robin',
      place: 'Lantern evening',
      tags: ['lanterns'],
      written: [6, '15:20'],
      touched: [1, '16:12'],
      text: `
| | Before the walk | On the walk | After |
| Hanne | steps, door | at the very end, counts | bread |
| Priya | hall, lanterns | in the middle, spare batteries | hall, lanterns |
| Tomasz | yard, ladder | in front, slowly | soup |
| Robin | everywhere | wherever somebody cries | everywhere |

Vests are in the *second* cupboard. In the first one are the vests from before, which frighten people.`,
    },
    {
      title: 'Lanterns, box by box',
      by: 'Priya',
      place: 'Lantern evening',
      tags: ['lanterns'],
      written: [4, '10:05'],
      touched: [0, '08:20'],
      text: `
[x] Box 1: 38 whole, 2 fish without tails
[x] Box 2: 41 whole
[ ] Box 3: somebody has put the cable drum on it. 12 survivors, glue is drying
[ ] Box 4: the big moon. Needs two people and no wind

That makes 91, and 120 batteries. For the first time in history there are more batteries than lanterns.`,
    },
    {
      title: 'Letter to the street',
      by: 'Hanne',
      place: 'Lantern evening',
      written: [9, '12:30'],
      text: `
![poster.png]
Dear neighbours,

on Friday at seven some eighty children with lanterns will pass your windows, singing about as well as last year. It takes twelve minutes. If you switch off your lamp for that long, they will talk about it until spring.

Afterwards there is soup in the yard, for you as well.

*The Harbour Library*`,
    },
    {
      title: 'What we would do differently',
      by: 'Tomasz',
      place: 'Last year’s evening',
      written: [341, '09:15'],
      text: `
1. More batteries.
2. Nobody holds a speech on the ladder.
3. Soup needs a second pot, not a second queue.
4. Count the children *before* the harbour as well.
5. More batteries.`,
    },

    // ------------------------------------------------------------------------------------ Front desk
    {
      title: 'When the gate beeps',
      by: 'Priya',
      place: 'Front desk',
      tags: ['desk'],
      written: [120, '11:40'],
      touched: [13, '17:55'],
      text: `
Smile first. It is almost never the person.

- **Once, short:** a book from another library. Wave them through.
- **Twice:** one of ours that the machine hasn’t seen. Take it back to the desk, “return”, “lend”, done.
- **Without end:** the umbrella stand is too close again. Ten centimetres to the left.`,
    },
    {
      title: 'Opening, closing, in this order',
      by: 'Tomasz',
      place: 'Front desk',
      tags: ['desk'],
      written: [200, '08:10'],
      touched: [30, '08:02'],
      text: `
## Morning
1. Alarm off, you have 40 seconds and they are long
2. Light in the hall, *then* the reading room, or the fuse goes
3. Returns box. Wear the gloves, there was a sandwich once
4. Door at ten. Mrs Okafor has been waiting since quarter to

## Evening
1. Walk through all the rooms, also the one with the cushions. Somebody sleeps there
2. Heating to 16
3. Alarm on, and go. No going back for the scarf`,
    },
    {
      title: 'Lost and found',
      by: 'Robin',
      place: 'Front desk',
      tags: ['desk'],
      written: [40, '16:00'],
      touched: [2, '17:31'],
      text: `
| Found | Where | Whose |
| one red glove, left | atlas shelf | |
| reading glasses (4) | everywhere | Mr Petrov, all of them |
| a tooth, in a matchbox | children’s corner | collected, with joy |
| a chess queen | returns box | |`,
    },

    // ------------------------------------------------------------------------------------ Winter programme
    {
      title: 'Dates so far',
      by: 'Hanne',
      place: 'Winter programme',
      written: [3, '13:44'],
      text: `
| Week | What | Room |
| 1 | Reading in the dark | reading room |
| 2 | Letters by hand, with Mr Petrov | hall |
| 3 | Repair café | hall, three fuses! |
| 4 | Silent Saturday | the whole house |`,
    },

    // ------------------------------------------------------------------------------------ Friends of the library
    {
      title: 'Thank-you round',
      by: 'Hanne',
      place: 'Friends of the library',
      written: [22, '16:20'],
      touched: [5, '10:12'],
      text: `
[x] The bakery, for the bread of last year
[x] Mr Petrov, for the chess club
[ ] The harbour master, for switching off his lamp
[ ] Whoever leaves a box of mysteries at the door each spring`,
    },

    // ------------------------------------------------------------------------------------ notebooks of their own
    {
      title: 'What you may buy without asking',
      by: 'Hanne',
      place: 'Money, in plain words',
      written: [88, '09:00'],
      text: `
Up to 50: buy it, put the receipt into the blue box, tell me some day.
Up to 200: tell me first. I mostly say yes.
Above that the town wants three offers and a reason. I’m good at reasons.

Coffee counts as building maintenance.`,
    },
    {
      title: 'Fuses',
      by: 'Tomasz',
      place: 'The building and its moods',
      tags: ['building'],
      written: [150, '14:25'],
      touched: [1, '11:20'],
      text: `
The box is behind the coats, second floor.

- 1 to 3: reading room. **Never** the kettle and the projector together
- 4: hall, left wall, *and* for no known reason the street lamp
- 5: hall, right wall
- 6: nobody knows. We don’t touch 6`,
    },
    {
      title: 'Ask the electrician',
      by: 'Robin',
      written: [1, '11:10'],
      reminder: [1, '08:30'],
      tags: ['building'],
      text: `
- Three sockets in the hall on different fuses, for the repair café
- Can number 4 let go of the street lamp?
- What does number 6 do?`,
    },
    {
      title: 'Applications, in pairs',
      by: 'Priya',
      sharedWith: ['Robin', 'Hanne', 'Tomasz'],
      written: [1, '13:02'],
      touched: [0, '08:44'],
      text: `
Nineteen. Everybody reads ten, so that each is read twice. Only “talk to” or “no”, no marks: we aren’t a school.

| Numbers | Who | Read |
| 1 to 5 | Hanne and Priya | 3 |
| 6 to 10 | Priya and Tomasz | 5 |
| 11 to 15 | Tomasz and Robin | 0 |
| 16 to 19 | Robin and Hanne | 1 |

Number 7 has written a poem. Please read number 7.`,
    },
  ],
  chats: [
    {
      with: ['Priya', 'Tomasz', 'Robin'],
      messages: [
        ['Hanne', [1, '17:02'], 'The forecast says rain until five, then nothing. I choose to believe it.'],
        ['Tomasz', [1, '17:05'], 'I choose the tarpaulin.'],
        [
          'Priya',
          [1, '17:40'],
          '120 batteries have come. One hundred and twenty. I counted them twice, for the joy of it.',
        ],
        ['Robin', [1, '18:11'], 'You are wonderful. Has anybody seen the second soup pot?'],
        [
          'Hanne',
          [0, '07:31'],
          'In my kitchen. Where it has been since last year. I’ll bring it on Thursday.',
        ],
      ],
    },
    {
      with: ['Robin'],
      messages: [
        ['Hanne', [1, '09:12'], 'Do we have a key for the yard, or do we have a ladder?'],
        ['Robin', [1, '09:20'], 'We have Sam, and Sam has the ladder.'],
        ['Hanne', [1, '09:21'], 'Then I’ll count Sam as a key.'],
        ['Robin', [1, '09:31'], 'The real one hangs in the blue box, by the way. Since Tuesday.'],
      ],
    },
    {
      with: ['Robin'],
      messages: [
        ['Tomasz', [0, '07:02'], 'I was at fuse 6.'],
        ['Tomasz', [0, '07:03'], 'Could you look whether the harbour clock is still going?'],
      ],
    },
  ],
};
