/** Robin Calder: runs the events of a harbour town's library, rebuilds a kitchen, plays the cello, has two children. */
import type { DemoAccount, DemoFile, DemoNote } from './account';
import { pdf, recording } from './papers';
import * as pictures from './pictures';
import { days } from './robinsNotes/days';
import * as drawings from './robinsNotes/drawings';
import { evenings } from './robinsNotes/evenings';
import { home } from './robinsNotes/home';
import { journeys } from './robinsNotes/journeys';
import { papers } from './robinsNotes/papers';
import { people } from './robinsNotes/people';
import { work } from './robinsNotes/work';

/**
 * The drawing function is handed over uncalled, so building the account object draws nothing; the
 * bytes come into being only when somebody calls make. The MIME type is fixed here, so make has to
 * return PNG data. Width and height are stated by hand and not read from the bytes, and nothing
 * here compares the two, so a change of canvas size in a drawing function needs the same change in
 * its entry. For example, picture(pictures.tiles, 1000, 700) gives an entry with image/png, the
 * tiles function itself, width 1000 and height 700.
 */
const picture = (make: () => Uint8Array, width: number, height: number): DemoFile => ({
  mime: 'image/png',
  make,
  width,
  height,
});

/**
 * The key is the file name that a note puts in its text: the note Tiles holds ![tiles.png], which
 * is the key here letter for letter, spaces and extension included. Keys are plain strings, so the
 * type checker won't notice when a rename touches only one side. The five entries from drawings
 * aren't mentioned by the notes in the array below; the imported note lists end up in the same
 * account, so search those too before removing one. The PDF, the WAV and the CSV are written out
 * in full because they have no width or height to give to picture.
 */
const files: Record<string, DemoFile> = {
  'kitchen plan.png': picture(pictures.kitchenPlan, 1000, 760),
  'tiles.png': picture(pictures.tiles, 1000, 700),
  'beds.png': picture(pictures.gardenBeds, 1000, 720),
  'river at dusk.png': picture(pictures.riverCity, 1200, 800),
  'lighthouse.png': picture(pictures.lighthouse, 900, 1100),
  'loaf.png': picture(pictures.loaf, 1100, 780),
  'our house by juno.png': picture(pictures.childsDrawing, 1000, 740),
  'hall shelf.png': picture(pictures.shelfSketch, 800, 1000),
  'whiteboard.png': picture(pictures.whiteboard, 1200, 800),
  'poster.png': picture(pictures.poster, 840, 1180),
  'door frame.png': picture(drawings.doorFrame, 640, 900),
  'sewing.png': picture(drawings.sewing, 900, 560),
  'islands.png': picture(drawings.islands, 1000, 700),
  'orchestra.png': picture(drawings.orchestra, 1000, 640),
  'orion.png': picture(drawings.orion, 800, 960),
  'boiler service.pdf': {
    mime: 'application/pdf',
    // The arrow function holds the call back until the file is wanted, as pdf needs its arguments
    // and can't be passed bare like a drawing function. The rows differ in length on purpose: the
    // heading and the five checks have three cells, while the blank spacer and the two closing
    // sentences have one, so pdf must go on accepting uneven rows. Readings are finished strings
    // with their units, and nothing is calculated from them. They agree with the note Boiler: 1.4
    // bar lies above the 1.0 at which that note says to top up.
    make: () =>
      pdf('Boiler service record', [
        ['Check', 'Reading', 'Result'],
        ['Water pressure, cold', '1.4 bar', 'in order'],
        ['Expansion vessel', '0.9 bar', 'refilled'],
        ['Flue gas', '9.1 % CO2', 'in order'],
        ['Ignition electrode', 'worn', 'replaced'],
        ['Hot water at the tap', '52 degrees', 'in order'],
        [''],
        ['The pump is twelve years old and audible. Plan for a new one within two winters.'],
        ['Next service: in twelve months.'],
      ]),
  },
  'slow movement, bars 1 to 8.wav': {
    mime: 'audio/wav',
    // Eleven pairs go to recording in the order written, and both numbers are interpreted there,
    // so look up their units in that function before changing one. The second number can be a
    // fraction, as in 1.5 and 0.5, and must not be treated as a whole number. The entry promises
    // audio/wav, so recording has to return a complete WAV file and not bare samples. The commas
    // and spaces in the file name are part of the key, and the note Slow movement, from Tuesday
    // repeats it in full.
    make: () =>
      recording([
        [19, 1.5],
        [21, 0.5],
        [24, 1],
        [21, 1],
        [19, 2],
        [14, 1],
        [16, 1],
        [17, 1.5],
        [16, 0.5],
        [14, 1],
        [12, 3],
      ]),
  },
  'meter readings.csv': {
    mime: 'text/csv',
    // Buffer is Node's subclass of Uint8Array, so it fits the type of make without conversion, but
    // it ties this entry to Node or a polyfill. Buffer.from encodes the string as UTF-8 and gives
    // a fresh buffer on each call. The CSV is one heading and six months, four fields to a line,
    // with a line break after the last. No field is quoted, so a value with a comma in it, such as
    // 1,312, would split in two and push the rest of its row one column to the right.
    make: () =>
      Buffer.from(
        'month,electricity kWh,gas m3,water m3\nJanuary,312,241,9\nFebruary,287,219,8\nMarch,270,164,9\nApril,236,97,10\nMay,221,41,12\nJune,214,22,14\n',
      ),
  },
};

/**
 * Times are relative, which lets phrases like “Last Sunday” age well. The data reads as days back
 * for written and touched, and days ahead for reminder: Bike service, written at 33, has a
 * reminder at -9, already past and marked done. Keep touched no larger than written, as in 88 and
 * 86 for the night ferry. Each text opens with a line break, because the template literal starts
 * on the line above. Its lines stay at the left margin since indentation becomes content, and
 * nested lists depend on it. Inside a text, escape backticks and any dollar sign before a brace.
 */
const notes: DemoNote[] = [
  // ---------------------------------------------------------------------------------------- everyday
  {
    title: 'This week',
    notebook: 'Everyday',
    written: [2, '07:10'],
    touched: [0, '07:42'],
    text: `
[x] Hand in the lantern budget
[x] Swimming things for Theo, they start on Tuesday now
[ ] Ask Hanne who has the second key to the yard
[ ] Tile samples back to the shop, they charge from day 14
[ ] Strings for the cello, the A is done for
[ ] Book the train before the cheap seats go
[ ] Call Maren. Really call, not type`,
  },
  {
    title: 'Shopping',
    notebook: 'Everyday',
    written: [1, '18:05'],
    touched: [0, '08:15'],
    text: `
[ ] oats, the coarse ones
[ ] lemons (6)
[ ] rye flour
[ ] red lentils
[x] dishwasher salt
[x] plasters with animals on
[ ] something green`,
  },
  {
    title: 'Ring the dentist about Theo’s brace',
    notebook: 'Everyday',
    tags: ['health'],
    written: [1, '21:30'],
    reminder: [1, '09:00'],
    text: `
The wire at the top left has come loose again. They answer from 8:30, before ten is best.`,
  },
  {
    title: 'Wi-Fi for guests',
    notebook: 'Everyday',
    tags: ['house'],
    written: [212, '16:20'],
    text: `
Network: **Ropewalk Guests**
Password: three-gulls-one-chip

If it doesn’t reach the attic: open the door, the wall is the problem.`,
  },
  {
    title: 'Presents',
    notebook: 'Everyday',
    tags: ['ideas'],
    written: [160, '22:11'],
    touched: [6, '21:04'],
    text: `
- Ines
  - the blue enamel pot (the big one)
  - a day without anybody, and a train ticket
- Juno
  - proper watercolours, not the school ones
  - head torch
- Theo
  - ==the marble run from the toy library, he asks every week==
- Maren
  - bread and the good butter, by post
- Mrs Okafor next door
  - two jars of the quince`,
  },
  {
    title: 'Car: what the garage said',
    notebook: 'Everyday',
    tags: ['money'],
    written: [19, '17:48'],
    text: `
- Brake discs in front: ==do them before the holidays==, about 280 with the pads
- Rear tyres good for another year
- The rattle is the heat shield. Harmless. They bent it back for nothing.
- Ask for Deniz, he explains things`,
  },
  {
    title: 'Bike service',
    notebook: 'Everyday',
    written: [33, '08:02'],
    reminder: [-9, '17:30'],
    reminderDone: true,
    text: `
Collect before six, bring the lock key. New chain, new brake pads in front, light checked.`,
  },
  {
    title: 'Words I had to look up',
    notebook: 'Everyday',
    tags: ['reading'],
    written: [301, '23:15'],
    touched: [11, '22:50'],
    text: `
**gloaming** the light after the sun has gone and before the lamps are needed
**selvedge** the edge of a cloth that is woven so that it can’t fray
**to scumble** to soften a colour by brushing a thin dry one over it
**ullage** what is missing from a full barrel. Also: me on Mondays
**petrichor** everybody else knew this one`,
  },

  // ---------------------------------------------------------------------------------------- family
  {
    title: 'Juno turns ten: the plan',
    notebook: 'Family',
    tags: ['ideas'],
    written: [12, '20:30'],
    touched: [0, '06:58'],
    reminder: [5, '15:00'],
    text: `
Nine children, one garden, one cake that must look like an octopus. Rain plan: the hall, carpet up.

| When | What | Who |
| 14:30 | Coats, presents on the chest, apple juice | Ines |
| 15:00 | Treasure hunt, four stops, last one at Mrs Okafor’s hedge | Robin |
| 15:45 | Octopus | all |
| 16:15 | Kites, or the dark game in the cellar | Juno decides |
| 17:30 | Soup and bread, then home | parents at the gate |

## Still to do
[x] Write to the parents
[x] Borrow the long table from the library
[ ] Eight legs: bake two days before, they keep
[ ] Clue no. 3 is too hard, Theo cried
[ ] Ask about nuts (Milo? or was it Mina?)
[ ] Candles, ten plus one for luck`,
  },
  {
    title: 'Our house, by Juno',
    notebook: 'Family',
    written: [47, '17:22'],
    text: `
![our house by juno.png]
“The dog is not ours yet but you can draw things before they happen.”`,
  },
  {
    title: 'Things Theo says',
    notebook: 'Family',
    written: [420, '19:40'],
    touched: [3, '20:12'],
    text: `
“My feet are asleep but I am not finished with them.”
“When I’m big I’ll be a bus. Not the driver.”
“Is yesterday still somewhere?”
*(on being told to hurry)* “I am hurrying inside.”
“Soup is just a drink that gave up.”
“You can’t see the wind because it is always looking the other way.”`,
  },
  {
    title: 'The night ferry, as Grandpa tells it',
    notebook: 'Family',
    tags: ['stories'],
    written: [88, '21:05'],
    touched: [86, '22:40'],
    text: `
Written down the same evening, in his words as far as I could keep up. He had soup first and wouldn’t start before the plate was clean.

## The winter of the ice
I was nineteen and the cheapest pair of hands on the boat, so I got the night side. Four crossings a week, out at eleven, back with the milk. You think a ferry is about the sea. It isn’t. It is about doors. Doors that must be shut, doors that must never be shut, and one door, the one behind the galley, that nobody could shut, so it banged all the way to the islands, and when it stopped banging you woke up because something was wrong.

That January it stopped banging.

I sat up and hit my head, as I did every night, and I heard nothing at all. No engine. You can’t imagine how loud nothing is on a ship. I went up in my socks. Old Brandt stood at the window with his pipe, which he was not allowed to smoke there, and he said: “Good morning, boy. We have arrived in the middle.”

The ice had closed. Not thick, a hand’s breadth, but it was all round us, and the moon was on it, and it looked as if somebody had ironed the sea.

## Forty people and one goose
We had forty passengers, a doctor, a load of mail and a goose that belonged to a lady from the north island. The goose had a ticket. I had sold it to her myself, because the rules said that livestock pays and nobody had ever asked what livestock was.

By three in the morning it got cold below, because without the engine there was no heating, and Brandt said to bring everybody into the galley. So there were forty people in a room for twelve, and the cook, who was a hard man and spoke to nobody, looked at them all and started to make pancakes. He made pancakes until six. He made them for people who had paid for a cabin and for people who had slept on the mail sacks. I carried plates. I have never again been so popular.

There was a schoolteacher who knew songs. There was a man with a concertina who said that he could only play at funerals, and he played, and it turned out that if you play funeral music fast enough you can dance to it.

## The light
Around five the doctor asked Brandt, quietly, whether we were in danger. Brandt thought about it for as long as a pipe takes. “No,” he said. “But we are late.”

And then we saw the light. Very small, on the ice, moving. Somebody was *walking* towards us. It was the keeper from the lighthouse, with a lantern and a ladder. He had seen that we didn’t come past. He had a book in which he wrote down every ship, and our line was empty, and it annoyed him. So he put on his boots and came to see, two kilometres, pushing the ladder before him so that he could lie on it if the ice gave way.

They pulled him up. He looked at the people and the goose and the concertina, and took out the book and a pencil, and asked Brandt for the time.

## What became of it
The wind turned at seven and the ice went with it, with a noise like plates. We were in the harbour by nine. The newspaper wrote that there had been “no incidents”.

The schoolteacher was your grandmother. I thought you knew that.

---
*To ask next time: what happened to the goose. And whether the lantern in the hall is THE lantern.*`,
  },
  {
    title: 'Packing for the summer',
    notebook: 'Family',
    tags: ['travel'],
    written: [140, '20:00'],
    touched: [14, '19:31'],
    text: `
[ ] Tent
  [x] count the pegs
  [ ] seal the seam over Theo’s side
  [ ] the small hammer
[ ] Kitchen box
  [ ] stove, two cartridges
  [x] sharp knife (find the sheath)
  [ ] coffee. Do not forget the coffee again
[ ] Children
  [ ] rain trousers: do Juno’s still fit?
  [ ] one cuddly toy each. ONE
  [x] library books on the card, not on paper
[ ] First aid, tick card, the drops for Theo’s ears`,
  },
  {
    title: 'School: who is who',
    notebook: 'Family',
    written: [118, '09:12'],
    text: `
| Who | For what | Reach |
| Ms Adeyemi | Juno’s class | by the blue folder, every Thursday |
| Mr Lindqvist | Theo’s class | 555 0142, after two |
| Office | sick notes before 8:00 | 555 0140 |
| Farah | after-school club, she has the gate code | 555 0177 |`,
  },

  // ---------------------------------------------------------------------------------------- house
  {
    title: 'Kitchen: everything in one place',
    notebook: 'House',
    tags: ['kitchen', 'money'],
    written: [74, '20:45'],
    touched: [0, '07:20'],
    text: `
![kitchen plan.png]

## Decided
- The window stays where it is. Moving the sink costs less than moving the wall.
- Round table, so that nobody sits at a corner
- Bench with a lid: boots, blankets, the waffle iron
- No handles on the upper doors, Theo climbs

## What it costs
| What | Offer | Paid |
| Cupboards, worktop | 4,180 | 1,500 |
| Electrician | 960 | 960 |
| Plumber | 740 | |
| Floor, 13 square metres | 610 | 610 |
| Tiles | 385 | |
| **Together** | **6,875** | **3,070** |

## Open
[ ] Tiles: B or E, see the other note
[ ] Where does the bread live?
[ ] Lamp over the table, 60 cm at most
[x] Sockets: two by the window, one inside the bench
[x] Tell the neighbours about the drilling (cake!)`,
  },
  {
    title: 'Tiles',
    notebook: 'House',
    tags: ['kitchen'],
    written: [9, '13:02'],
    text: `
![tiles.png]
Ines: B. Juno: C, “like under water”. Theo: E, because it looks like tomato soup. Me: whichever is in stock.

Look at them again in the evening, with the lamp on. **A** is out, it shows every splash.`,
  },
  {
    title: 'Boiler',
    notebook: 'House',
    tags: ['repairs'],
    written: [31, '11:40'],
    reminder: [62, '08:00'],
    text: `
Serviced by the small firm from Tanner Street, friendly, on time, swept up afterwards.

![boiler service.pdf]

If the pressure falls below 1.0: the black tap under the box, a quarter turn, wait, close. Not while it is hot.`,
  },
  {
    title: 'Shelf for the hall',
    notebook: 'House',
    tags: ['ideas'],
    written: [26, '22:05'],
    touched: [25, '19:15'],
    text: `
![hall shelf.png]

| Piece | Size in cm | How many |
| Sides | 128 x 30 | 2 |
| Boards | 80.4 x 30 | 5 |
| Divider | 24 x 30 | 1 |
| Back, thin ply | 84 x 128 | 1 |

The wood yard cuts on Saturdays until noon. Birch ply: 96. Oak: 210. So, birch ply.`,
  },
  {
    title: 'Paint, room by room',
    notebook: 'House',
    tags: ['house'],
    written: [380, '15:10'],
    touched: [54, '10:27'],
    text: `
| Room | Colour | Tin |
| Hall | chalk | cellar, half full |
| Children | pale leek (walls), cloud (ceiling) | cellar, a rest |
| Bedroom | evening blue, two coats | empty |
| Bath | the moisture one, ivory | under the stairs |

Stir for longer than you think.`,
  },
  {
    title: 'Meter readings',
    notebook: 'House',
    tags: ['money'],
    written: [177, '08:30'],
    touched: [21, '08:34'],
    text: `
![meter readings.csv]
Gas is down by a sixth since the attic was insulated. It will have paid for itself when Juno moves out.`,
  },

  // ---------------------------------------------------------------------------------------- garden
  {
    title: 'Beds this year',
    notebook: 'Garden',
    tags: ['garden'],
    written: [95, '10:15'],
    text: `
![beds.png]
Everything moves on by one bed, clockwise. Beans where the potatoes were. Never onions after onions.`,
  },
  {
    title: 'Garden diary',
    notebook: 'Garden',
    tags: ['garden'],
    written: [99, '18:40'],
    touched: [2, '20:18'],
    text: `
## Last Sunday
First beans. Eleven of them, so three each and one discussion. The squash has climbed into the pear tree and looks pleased with itself.

## Two weeks ago
Slugs: 41. Hedgehog: at last. It came at a quarter past nine, ate, snored under the rhubarb and left a thank-you on the path.

Watered in the morning instead of the evening. It makes a difference, Mrs Okafor was right. She is always right about water, and usually about people.

## A month ago
Potatoes earthed up for the second time. Two plants with brown edges, taken out at once and *not* put on the compost.

The salad from the saved seed has come up in three colours, none of which I sowed.

## Six weeks ago
Late frost announced. Fleece over everything, old bed sheets over the rest. In the morning the garden looked like a very tidy ghost train. Nothing lost but one basil, and that was my fault, it was on the windowsill *outside*.

## Two months ago
Peas in. Theo put each one into the earth by hand and told it something. I didn’t ask.`,
  },
  {
    title: 'Seeds to order',
    notebook: 'Garden',
    tags: ['garden'],
    written: [7, '21:55'],
    reminder: [18, '19:00'],
    text: `
[ ] lamb’s lettuce, for after the potatoes
[ ] winter purslane
[ ] broad beans, the old sort with the red flowers
[ ] garlic: not from the supermarket, it rots
[x] green manure, 200 g`,
  },
  {
    title: 'Compost: what finally worked',
    notebook: 'Garden',
    tags: ['garden'],
    written: [230, '12:00'],
    text: `
Two parts brown, one part green, and leave it alone. That’s it. Three years to learn one sentence.`,
  },

  // ---------------------------------------------------------------------------------------- recipes
  {
    title: 'Everyday loaf',
    notebook: 'Recipes',
    tags: ['baking'],
    written: [350, '07:00'],
    touched: [4, '21:40'],
    text: `
![loaf.png]

| | Grams |
| wheat flour, strong | 400 |
| rye flour | 100 |
| water | 360 |
| sourdough, lively | 90 |
| salt | 11 |

1. Evening: mix everything but the salt, wait half an hour, add the salt.
2. Fold four times, every half hour. Wet hands.
3. Shape, into the basket, into the fridge. Go to bed.
4. Morning: oven to 250 with the pot inside, at least 40 minutes.
5. 25 minutes with the lid, 18 without.
6. **Wait an hour before cutting.** Nobody has ever managed this.

*Warm kitchen: 340 g of water are enough.*`,
  },
  {
    title: 'Soup for a cold',
    notebook: 'Recipes',
    tags: ['dinner'],
    written: [275, '18:20'],
    text: `
A mug of red lentils, two carrots, an onion, a thumb of ginger, a tin of tomatoes, one and a half litres of water. Twenty minutes. Lemon at the end, more than seems right. Chilli for the grown-ups.

Freezes well. Label it, or it will be strawberry ice cream for somebody.`,
  },
  {
    title: 'Lemon cake (Ines’s mother)',
    notebook: 'Recipes',
    tags: ['baking'],
    written: [190, '14:35'],
    touched: [41, '15:55'],
    text: `
- 4 eggs, and their weight in butter, sugar and flour
- peel of 2 lemons, juice of 3
- 1 spoon of baking powder
- a pinch of salt

Butter and sugar until pale, eggs one by one, then the rest. 45 minutes at 170. Prick it while it is hot and pour over the juice with five spoons of sugar.

She says: “If it looks too simple, you have read it correctly.”`,
  },
  {
    title: 'Pancakes for eleven people',
    notebook: 'Recipes',
    tags: ['baking', 'ideas'],
    written: [64, '09:05'],
    text: `
1 kg flour, 12 eggs, 2 litres milk, a good pinch of salt, 100 g melted butter. Let it stand while you look for the second pan.

Two pans: 55 minutes. One pan: don’t.`,
  },
  {
    title: 'When there is nothing in the house',
    notebook: 'Recipes',
    tags: ['dinner'],
    written: [143, '19:12'],
    text: `
- Pasta, garlic, oil, breadcrumbs fried until they sing
- Potatoes, quark, linseed oil
- Eggs in tomato sauce, bread
- Rice with an egg on it and everything from the little jars
- Toast, and an early night`,
  },

  // ---------------------------------------------------------------------------------------- travel
  {
    title: 'Porto, four days in May',
    notebook: 'Travel',
    tags: ['travel'],
    written: [37, '21:20'],
    touched: [1, '22:32'],
    reminder: [3, '12:00'],
    text: `
![river at dusk.png]
*From the upper deck of the bridge. We stood there until Theo was cold, and then a bit longer.*

## Getting there
Night train to the border, then the slow one along the coast. Seats on the **left**. Booking opens 90 days ahead; the family compartment goes first.

| Day | Morning | Afternoon |
| Thu | arrive 10:40, leave the bags, breakfast with custard tarts | walk down to the river, boat across |
| Fri | tram to the sea, sandcastles | the old bookbinder’s workshop (ring first) |
| Sat | market, buy lunch, eat it on the steps | cellars for one of us, playground for the other, then change over |
| Sun | the garden with the peacocks | sleep. Really |

## Where
Small flat above a hat shop, third floor, no lift, a balcony for exactly two chairs. Mrs Amaral lets us in and likes to be rung the evening before. [Her page](https://flats.example/hat-shop)

## To bring
[x] Passports (Juno’s runs out in August, enough)
[ ] Cards for the grandparents, with stamps from there
[ ] The little speaker? No.
[ ] Shoes for stairs. It is all stairs.

## Words
- *bom dia* until noon, *boa tarde* until it gets dark
- *uma meia de leite*: half coffee, half milk, happiness
- *obrigado* for me, *obrigada* for Ines`,
  },
  {
    title: 'Sleeping on trains: a beginner’s guide',
    notebook: 'Travel',
    tags: ['travel', 'reading'],
    written: [38, '23:02'],
    clippedFrom: 'https://slow-travel.example/sleeping-on-trains',
    text: `
## Pick the right bed
The lower berth is warmer and closer to the bags. The upper one is quieter and yours alone. The middle one exists so that the other two have something to be glad about. If you are tall, ask for a compartment in the middle of the carriage: over the wheels every joint in the track arrives in person.

## Pack for the night, not for the journey
Put what you need between nine in the evening and seven in the morning into one small bag: toothbrush, water, socks, something to read that isn’t exciting. The suitcase goes under the berth and stays there. People who open their suitcase at midnight are remembered.

## The noises
A night train talks. There is the long sigh when the brakes let go, the click of the couplings, a door that somebody will shut in a moment. After an hour you stop listening; after two you miss it when it stops. Earplugs help with neighbours, not with trains.

## Borders and breakfast
Give your papers to the attendant in the evening and nobody will wake you. Breakfast comes half an hour before you arrive, which is half an hour earlier than you would like. Say yes to the coffee. Then stand in the corridor, forehead against the window, and watch a country that you haven’t met yet get up.`,
  },
  {
    title: 'Lighthouse walk',
    notebook: 'Travel',
    written: [52, '18:55'],
    text: `
![lighthouse.png]
Eleven kilometres there and back, low tide only. The keeper’s hut sells tea from a window, coins only. Theo counted the steps: 139, “and one that is broken but still counts”.`,
  },

  // ---------------------------------------------------------------------------------------- library
  {
    title: 'Lantern evening: running order',
    notebook: 'Library',
    tags: ['events'],
    written: [24, '09:30'],
    touched: [0, '08:05'],
    reminder: [9, '14:00'],
    text: `
| Time | Where | What | Who |
| 14:00 | yard | tables, ropes, the long ladder | Tomasz, Robin |
| 16:30 | hall | lanterns: last repairs, batteries in | Priya |
| 18:00 | steps | doors, welcome in two sentences | Hanne |
| 18:15 | everywhere | stories for small ears, in four corners | readers |
| 19:00 | street | the walk to the harbour and back | all, vests on! |
| 20:00 | yard | soup, music | orchestra friends |
| 21:00 | yard | lights out, together, on three | the youngest |

![poster.png]

[x] Permission for the street (it’s in the green folder)
[x] Posters to the bakery, the school, the ferry
[ ] 120 batteries. Last year we had 80 and a very dark end
[ ] Who brings the second soup pot?
[ ] Rain: decide at noon, tell the readers first`,
  },
  {
    title: 'Team meeting, Monday',
    notebook: 'Library',
    tags: ['meetings'],
    written: [1, '10:58'],
    text: `
Hanne, Priya, Tomasz, me. Coffee machine: still no.

- **Opening hours:** Thursday until eight from next month, as a trial for three months. Tomasz counts heads.
- **Returns shelf:** works, but the labels fall off when it’s damp. New ones, see the note with the script.
- **Trainee:** nineteen applications! We read them in pairs, until Friday.
- **Repair café:** the hall on the first Saturday. They need three sockets on different fuses, or we sit in the dark again.

[ ] Robin: ask the electrician about the fuses
[ ] Priya: table of applications
[ ] Tomasz: sign for the door, large
[x] Hanne: tell the council before they read it in the paper`,
  },
  {
    title: 'Team meeting, two weeks ago',
    notebook: 'Library',
    tags: ['meetings'],
    written: [15, '11:03'],
    text: `
- Lantern budget: 640 from the town, 200 from the friends of the library. Fits.
- The heating in the reading room ticks. It’s not the clock.
- Complaint about “too much laughter” on Wednesday. Framed, hung in the kitchen.

[x] Robin: running order
[x] Hanne: heating`,
  },
  {
    title: 'After the workshop',
    notebook: 'Library',
    tags: ['events', 'ideas'],
    written: [44, '16:47'],
    text: `
![whiteboard.png]
Nobody argued about *what*. Everybody argued about *who comes*. So start there next time.`,
  },
  {
    title: 'Ideas for the winter programme',
    notebook: 'Library',
    tags: ['ideas', 'events'],
    written: [29, '08:20'],
    touched: [5, '12:41'],
    text: `
- Reading aloud in the dark
  - one lamp, one voice, no pictures
  - 20 places, cushions from the gym
- Letters
  - write one by hand, we pay the stamp
  - somebody who can teach the old handwriting: ask Mr Petrov
- Lend a thing
  - sewing machine, telescope, the big drill
  - ==who is liable for the drill?==
- Silent Saturday
  - no talks, no phones, soup at one`,
  },
  {
    title: 'Questions for the trainee interviews',
    notebook: 'Library',
    tags: ['meetings'],
    written: [3, '14:15'],
    text: `
1. Which book did you give up on, and why?
2. Somebody has been asleep at the window table for three hours. What do you do?
3. Explain to my grandfather how to borrow an audio book.
4. What would you change on your first day? And on your hundredth?
5. What should we have asked you?

Listen for: do they ask *us* anything?`,
  },
  {
    title: 'Labels for the returns shelf',
    notebook: 'Library',
    written: [1, '15:20'],
    text: `
Prints one sheet with 24 labels. Paper in the *lower* tray, the shiny side up.

\`\`\`
shelf = ["children", "crime", "travel", "music"]

for place, name in enumerate(shelf, start=1):
    for row in range(6):
        print(f"{place}-{row + 1}  {name.upper()}")
\`\`\`

Priya has the file. If the umlauts look odd: save as UTF-8, not as “text”.`,
  },
  {
    title: 'Reading circle: what we said about “The Salt Path Home”',
    notebook: 'Library',
    tags: ['reading'],
    written: [17, '21:48'],
    text: `
Fourteen people, two cakes, one who had only seen the cover and said so.

**For:** the first hundred pages. The mother, who never explains herself. Everybody underlined the sentence about the two cups.

**Against:** the letters in the middle. Mr Petrov: “Nobody writes to a brother like that, unless he wants to be published.” And the end comes by telephone, which three of us found cowardly and five of us found true.

**What stayed:** that you can leave a house and go on hearing its doors.

Next: something short, something funny. Suggestions until Friday in the box by the stairs.`,
  },

  // ---------------------------------------------------------------------------------------- music
  {
    title: 'Slow movement, from Tuesday',
    notebook: 'Music',
    tags: ['orchestra'],
    written: [8, '21:37'],
    text: `
![slow movement, bars 1 to 8.wav]
Recorded from my chair, so it’s mostly me. Listen to bar 5: late again. Breathe *with* the violas, not after them.`,
  },
  {
    title: 'Practice, ten minutes',
    notebook: 'Music',
    tags: ['orchestra'],
    written: [56, '06:40'],
    touched: [8, '21:45'],
    text: `
1. Open strings, the whole bow, eyes shut (2 min)
2. The scale of the piece, slowly (2 min)
3. The one bar that doesn’t work. Only that one (5 min)
4. Something for fun, badly (1 min)

Ten minutes every day beat an hour on Sunday. Also, the neighbours can plan.`,
  },

  // ---------------------------------------------------------------------------------------- trash
  {
    title: 'Letter to the council (draft)',
    notebook: 'Library',
    written: [61, '17:30'],
    inTrash: true,
    text: `
Dear Sir or Madam,

It has come to our attention that the street lamp outside the library

*(Hanne rang them. Done in five minutes.)*`,
  },
  {
    title: 'Shopping, last week',
    notebook: 'Everyday',
    written: [9, '17:12'],
    inTrash: true,
    text: `
[x] milk
[x] candles
[x] the other milk`,
  },
];

/**
 * Everything is linked by name, so renaming means searching all the lists. A tag pair is name and
 * parent, with parents listed first: cooking, then baking, then sourdough. A stack exists only as
 * a field on its notebooks, so the shortcut to Journeys depends on Travel and its three
 * neighbours. Note shortcuts use the exact title; a second note called Shopping would make that
 * one ambiguous. The search for tag:kitchen tag:money needs both tags, which among the notes above
 * only the big kitchen note has. The spreads put those notes first, then the imported lists,
 * without removing duplicates.
 */
export const robin: DemoAccount = {
  email: 'robin@quilldex.example',
  password: 'green-ink-42',
  name: 'Robin Calder',
  notebooks: [
    { name: 'Everyday' },
    { name: 'Family' },
    { name: 'Diary' },
    { name: 'Ideas' },
    { name: 'House', stack: 'Home' },
    { name: 'Garden', stack: 'Home' },
    { name: 'Recipes', stack: 'Home' },
    { name: 'Repairs', stack: 'Home' },
    { name: 'Cellar and attic', stack: 'Home' },
    { name: 'Juno', stack: 'People' },
    { name: 'Theo', stack: 'People' },
    { name: 'Grandpa', stack: 'People' },
    { name: 'Friends', stack: 'People' },
    { name: 'Library', stack: 'Work' },
    { name: 'Events', stack: 'Work' },
    { name: 'Reading circle', stack: 'Work' },
    { name: 'Volunteers', stack: 'Work' },
    { name: 'Bindery', stack: 'Work' },
    { name: 'Travel', stack: 'Journeys' },
    { name: 'Day trips', stack: 'Journeys' },
    { name: 'Islands', stack: 'Journeys' },
    { name: 'Walks', stack: 'Journeys' },
    { name: 'Music', stack: 'Evenings' },
    { name: 'Books', stack: 'Evenings' },
    { name: 'Films', stack: 'Evenings' },
    { name: 'Night sky', stack: 'Evenings' },
    { name: 'Money', stack: 'Papers' },
    { name: 'Contracts', stack: 'Papers' },
    { name: 'Health', stack: 'Papers' },
    { name: 'Car and bikes', stack: 'Papers' },
  ],
  tags: [
    ['house'],
    ['kitchen', 'house'],
    ['repairs', 'house'],
    ['garden', 'house'],
    ['vegetables', 'garden'],
    ['flowers', 'garden'],
    ['soil', 'garden'],
    ['cooking'],
    ['baking', 'cooking'],
    ['sourdough', 'baking'],
    ['dinner', 'cooking'],
    ['preserves', 'cooking'],
    ['work'],
    ['events', 'work'],
    ['budget', 'events'],
    ['meetings', 'work'],
    ['volunteers', 'work'],
    ['ideas'],
    ['reading'],
    ['novels', 'reading'],
    ['poems', 'reading'],
    ['borrowed', 'reading'],
    ['stories'],
    ['travel'],
    ['trains', 'travel'],
    ['islands', 'travel'],
    ['packing', 'travel'],
    ['orchestra'],
    ['practice', 'orchestra'],
    ['concerts', 'orchestra'],
    ['money'],
    ['insurance', 'money'],
    ['taxes', 'money'],
    ['health'],
    ['teeth', 'health'],
    ['family'],
    ['school', 'family'],
    ['birthdays', 'family'],
    ['sky'],
    ['planets', 'sky'],
  ],
  searches: [
    ['Octopus', 'octopus'],
    ['Kitchen and money', 'tag:kitchen tag:money'],
  ],
  shortcuts: [
    ['Note', 'This week'],
    ['Note', 'Shopping'],
    ['Notebook', 'Recipes'],
    ['Note', 'Kitchen: everything in one place'],
    ['Tag', 'events'],
    ['Stack', 'Journeys'],
  ],
  files,
  notes: [...notes, ...home, ...people, ...work, ...journeys, ...evenings, ...papers, ...days],
};
