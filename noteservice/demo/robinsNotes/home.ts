/** The stack "Home". */
import { notesOf } from './notesOf';

/**
 * Collects five notebooks, House, Garden, Recipes, Repairs and Cellar and attic, into one flat
 * array, one notesOf call after the other while the module loads. The texts are template strings,
 * so line breaks reach notesOf exactly as typed, including the one right after the opening
 * backtick. A backtick or a dollar sign followed by a brace inside a note would end the text or
 * start an expression, and a backslash would be read as an escape, so none of these can be typed
 * plainly.
 */
export const home = [
  ...notesOf(
    'House',
    `
=== Which key is which
512 18:10 | changed 70 08:12 | #house
| Key | Mark | Opens |
| long, brass | red thread | cellar |
| short | none | letter box |
| flat | blue cap | Mrs Okafor’s front door |
| the odd one | green thread | ==nothing we have found so far== |

=== Moving the sofa
66 19:24 | #house
It goes through the door on its back, feet first, with the door off its hinges. We forget this every time, so: hinges first, then the argument.

=== Quiet hours, agreed with downstairs
133 20:02 | #house
- Cello until half past eight, on Sundays until seven
- Washing machine not after ten
- They may use our parking space on Thursdays
- Drilling: a note under the door the day before

=== Measurements for everything
490 11:20 | changed 28 12:33 | #house
| What | Wide | High |
| Kitchen window | 118 | 104 |
| Bedroom window | 96 | 130 |
| Front door, inside | 88 | 201 |
| Gap beside the fridge | 17 | 180 |
| Stairs at the bend | 74 | |

All in centimetres. The bend decides what we can own.

=== The smoke alarms
91 09:00 | due 88 09:00 | #house | #repairs
Four of them: hall, stairs, both bedrooms. Battery on the first weekend of the quarter. Warn the children first, and the cat of the people opposite.

=== Insulating the attic: what we learned
702 16:40 | changed 420 10:11 | #house | #money
1. Two layers, the second across the first
2. The hatch loses more than the whole roof. Seal it
3. Masks. The itching lasts three days
4. The grant needs the invoice *and* a photo from before. We had neither photo nor before

=== What the house does at night
264 23:48 | #stories
One o’clock: the pipes. Two o’clock: the third stair, although nobody is on it. Half past three: the fridge gives up and starts again. At five the gulls walk over the roof in shoes.
`,
  ),
  ...notesOf(
    'Garden',
    `
=== What grows well here
610 20:15 | changed 26 19:40 | #garden | #vegetables
- Beans of every kind, they like the wall
- Chard. Nobody asked for so much chard
- Squash, if it may climb
- Currants on the north side

**Doesn’t:** tomatoes outside, aubergines, anything that came with a photo of the south on the bag.

=== Roses, from Mrs Okafor
318 17:30 | changed 96 11:02 | #flowers
Cut above an eye that looks outward. Then step back and look at it for as long as you were cutting. She does both with a cigarette, which I leave out.

=== Rain barrel
58 18:22 | #garden
200 litres, full after one good night of rain from the shed roof. A lid, because of the midges and because of Theo.

=== Sowing, month by month
395 21:10 | changed 40 20:30 | #vegetables
| Month | Window sill | Bed |
| February | leek, celery | |
| March | kohlrabi | broad beans, spinach |
| April | squash | carrots, radishes, peas |
| May | | beans, after the last cold nights |
| June | | second carrots |
| August | | winter salad |

=== Soil test
222 15:00 | #soil
Slightly sour, pH 6.1. Enough potash, too little humus in bed three. The man at the counter smelled at the bag and knew it before the machine did.

=== The pear tree
801 10:30 | changed 112 16:16 | #garden
Planted by the people before us when their daughter was born. She rang the bell last autumn, forty-one years old, and asked whether she might have a pear. She took two.

=== Slugs: a ranking
154 22:06 | #garden | #vegetables
1. Going out with a lamp at ten
2. A board to hide under, turned over in the morning
3. Copper tape, half of it works
4. Coffee grounds: they are now awake slugs
5. Beer. They come from the neighbours for it

=== Tulips to plant
12 20:20 | due 44 10:00 | #flowers
[ ] 30 of the late white ones, along the path
[ ] 20 dark ones between them
[ ] something small and wild under the pear tree
Twice as deep as they are high. Pointed end up, also when in a hurry.
`,
  ),
  ...notesOf(
    'Recipes',
    `
=== Feeding the sourdough
404 21:00 | changed 18 07:10 | #sourdough
One spoon of the old, three of flour, three of water. Warm place, four hours, fridge. Once a week, on Thursday, and it forgives two.

Its name is Otto. Juno decided that and now nobody dares to let him die.

=== Quince jelly
431 17:45 | changed 60 18:03 | #preserves
1. Rub off the fluff, cut up with skin and core, cover with water, one hour
2. Through a cloth, overnight. **Don’t squeeze.** It turns cloudy and so does Ines
3. 750 g of sugar for a litre of juice, lemon, boil until a drop stands on a cold plate
Makes eleven jars. Two go next door.

=== Beans in oil
86 16:12 | #preserves | #vegetables
Boil 8 minutes, dry well, into the jar with garlic and one chilli, warm oil over it. Fridge, ten days at most. Not longer, whatever Grandpa says about the ship.

=== Bread that failed, and why
248 09:50 | changed 32 08:41 | #sourdough | #baking
| What it looked like | Why |
| flat, with a crust like a roof tile | risen too long |
| one big hole, baker asleep inside | shaped without care |
| pale | oven opened, “only quickly” |
| grey in the middle | cut at once |

=== Waffles, Sunday
139 08:30 | #baking
250 g flour, 125 g butter, 3 eggs, a quarter of a litre of milk, 2 spoons of sugar. The first one is for the cook, that is the law.

=== Fish on Friday
171 18:50 | #dinner
From the boat at the second bridge, after three, cash. Whatever she has. Flour, butter, four minutes on the skin, one on the other side. Potatoes. Say nothing and eat.

=== Packed lunches they really eat
45 07:05 | changed 13 07:20 | #dinner | #school
- Cold pancakes, rolled up
- Carrots, cut lengthwise, **not** round
- Bread with butter and cress
- Noodles from yesterday in the flask
- Apple, whole. Cut apples come home

=== Barley with mushrooms
283 19:33 | #dinner
Fry the mushrooms alone until they squeak. Take them out. Onion, barley, stock, 35 minutes. Mushrooms back, hard cheese, parsley. Good on the second day, better on the third.

=== Ginger biscuits for the post
355 15:20 | changed 340 20:00 | #baking
They keep for six weeks and survive the stairs of every post office. 300 g flour, 150 g butter, 120 g sugar, syrup, two spoons of ginger, one of courage. 11 minutes at 180.

=== Plum cake with too many plums
92 14:10 | #baking
The dough is only there to hold the plums up. Stand them in rows, like people in a lift. Sugar on top *after* baking or it weeps.

=== Menu for a week without ideas
77 20:40 | changed 20 18:15 | #cooking
| Mon | soup |
| Tue | pasta with whatever is green |
| Wed | eggs |
| Thu | leftovers, called “buffet” |
| Fri | fish |
| Sat | somebody else cooks |
| Sun | pancakes at four, count as dinner |

=== Apple juice: who presses
104 12:44 | due 71 09:00 | #preserves
The press is at the allotments, Saturdays in autumn, 50 kg at least. Bring your own crates and take a number. Last year: 31 litres.
`,
  ),
  ...notesOf(
    'Repairs',
    `
=== Dripping tap, bathroom
16 20:13 | #repairs
Not the seal, the seat. Ground it with the little tool from the library of things. Quiet since Tuesday. One misses it a little.

=== Whom to ring
540 10:00 | changed 30 09:09 | #repairs | #house
| For | Who | Number |
| Heating | the firm from Tanner Street | 555 0118 |
| Roof | Ilja, comes when it rains, that is the point | 555 0126 |
| Electricity | Mrs Brandvold | 555 0133 |
| Locks | don’t. Ask Tomasz first | |

=== The third stair
260 18:35 | #repairs
Two screws from below, talcum powder from above. It still creaks, but in a lower voice.

=== Washing machine says E4
119 21:52 | #repairs
Switch off, door open, small flap at the bottom, **towel first**, then turn. Found so far: a sock, 3 coins, the lost chess queen.

=== Gutters
47 11:00 | due 60 10:00 | #repairs
[ ] borrow the ladder from the library
[ ] ask Tomasz to hold it
[ ] leaves out, hose through, look for the crack above the kitchen
[ ] soup for Tomasz

=== Window frames, south side
377 17:27 | changed 51 13:30 | #repairs | #house
( ) Scrape and sand the two upper ones @21 10:00
( ) Buy linseed putty, the grey one @14 17:00
( ) Prime on a dry day
(x) Order the paint

=== Chairs
208 20:48 | #repairs
Four of six wobble. Take them apart completely, clean the old glue off, warm glue in, a belt round the legs, a night in peace. Glue on top of old glue holds for exactly one dinner party.

=== What the electrician said about the cellar
72 16:05 | #repairs | #money
The fuse box is from 1971 and “not dangerous, but an antique”. New one: 1,150, half a day without power. Could be done together with the kitchen, then 900.
`,
  ),
  ...notesOf(
    'Cellar and attic',
    `
=== Where things are
588 14:00 | changed 22 17:47 | #house
| Shelf | What |
| cellar, left | jars, jam, the big pots |
| cellar, right | paint, tools that we lend |
| cellar, floor | bicycles that fit nobody |
| attic, front | winter clothes, by age |
| attic, back | Christmas, the tent, ==the box we don’t open== |

=== Lent to others
330 19:05 | changed 9 20:33 | #borrowed
- The big drill: Tomasz, since March
- Raclette thing: Maren, possibly for ever
- Cot: the new people on the second floor
- Sledge: Sam. He says no. It is in his hall, I saw it

=== Jars
61 18:00 | #preserves
23 empty with lids, 9 without. Quince 7, plum 12, beans 4, and one without a label that everybody is being brave about.

=== To give away
27 12:10 | due 8 10:00 | #house
[ ] baby bath
[ ] two suitcases with one wheel
[ ] curtains from the old flat
[x] the exercise bike, collected by somebody very hopeful
[ ] school books from before the spelling changed

=== The box we don’t open
479 22:30 | #stories
Letters from my father to my mother, 1978 to 1981. She said: after me. So they stand there and are patient, and we put the Christmas things in front.

=== Winter clothes: who has grown out of what
55 15:38 | #family
Juno’s boots go to Theo, he likes them, they have a lightning bolt. Theo’s snowsuit goes to Alma. Ines needs gloves again. Where do all her left gloves go?

=== Wine, a modest list
197 20:58 | changed 43 21:20 | #dinner
Six of the red from the hill, drink now. Two from the year Juno was born: wait for her. One from the year Theo was born, which was a terrible year for wine and a very good one otherwise.
`,
  ),
];
