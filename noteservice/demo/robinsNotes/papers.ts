/** The stack "Papers". */
import { notesOf } from './notesOf';

/**
 * Builds the notes of the notebooks Money, Contracts, Health and Car and bikes as one flat array.
 * Each notebook is written as a single text that notesOf cuts into notes, and the spreads join the
 * results, so notes come out in the order they are written here. The stack's name is not stored in
 * the result: a note carries just the name of its notebook, taken from the first argument. The
 * parsing runs once, when the module is first loaded, so an entry that can't be read stops the
 * import and does not wait for a later call.
 */
export const papers = [
  ...notesOf(
    'Money',
    `
=== What a month costs
760 20:10 | changed 29 19:20 | #money
| Rent and heating | 1,180 |
| Food | 740 |
| School, club, swimming | 165 |
| Trains and the car | 230 |
| Insurance | 148 |
| “Nothing special” | 310 |

The last line is the interesting one.

=== Taxes: what is still missing
20 21:30 | due 38 18:00 | #taxes
[x] statement from the library
[x] donations
[ ] Ines’s travel to the branch on the island, 31 days
[ ] paper from the after-school club
[ ] the invoice for the attic. THE INVOICE

=== Savings, in jars
330 22:09 | changed 56 22:20 | #money
Roof: 2,400. Summer: 610. Dog: 38.50 (started by Juno, without asking). Emergency: don’t look, then it’s there.

=== Bank: the friendly one
185 11:22 | #money
Ms Okonjo, second counter. Appointment not needed before eleven. She explained the fee and then removed it.

=== Kitchen loan, yes or no
71 21:44 | #money | #kitchen
Bank: 3.9 %, 24 months, 212 a month. Grandpa: no interest, but he comments on the tiles. We take Grandpa.

=== Receipts to keep
402 18:59 | changed 44 19:13 | #taxes
Seven years: craftsmen, attic, cello. Two years: everything with a plug. One evening: everything else.

=== Phone contracts compared
113 20:55 | #money
| | Now | Other |
| Month | 24 | 14 |
| Data | more than we use | enough |
| At the hut | no signal | no signal |
Changed. Saves 240 a year, that’s a hat and a half times three.

=== Flea market takings
63 16:33 | #money
Curtains 12, the suitcase without the wheel 4, lemonade (Juno) 31. We should have sold lemonade from the start.

=== Child benefit, new form
27 09:35 | done -22 10:00 | #taxes
Page 4 asks whether Theo is “still” our child. Ticked yes.

=== Standing orders
510 19:49 | changed 90 19:31 | #money
1st: rent. 3rd: orchestra, 15. 10th: friends of the library, 5. 15th: Maren, who lent us something in 2016 and has forgotten. We haven’t.
`,
  ),
  ...notesOf(
    'Contracts',
    `
=== What runs when, and how to end it
690 10:44 | changed 41 10:30 | #insurance
| What | Until | Notice |
| Household insurance | 30 November | 3 months |
| Electricity | any time | 2 weeks |
| Internet | May | 1 month |
| Newspaper at the weekend | for ever, Ines decides | |

=== Broken window: how to claim
23 18:10 | changed 22 08:15 | #insurance
Harbour Mutual, 14 Sailmaker Street. Write to claims@harbour-mutual.example with two photos, before they ask for them.

The glazier wants €186, with the putty. They pay all but €50. Theo pays €2, he insists.

=== Household insurance: covered or not
322 20:15 | #insurance
Yes: water, fire, storm, theft from the cellar if it was locked. No: marbles in the drain. The lady asked me to repeat that.

=== The cello’s own policy
405 17:26 | changed 55 17:20 | #insurance | #orchestra
Value 6,800, trains included, ferries included, “leaving it on the bus” included since they heard about my colleague.

=== Internet: down again
18 20:42 | #house
Ticket 48-3317. They say it’s the cable in the street. The man in the street says it’s them. I had tea with the man in the street.

=== Rental agreement, important points
1100 12:00 | changed 210 12:10 | #house
§ 7: small repairs up to 100 are ours. § 11: pets “after a friendly talk”. § 14: no grand piano. Somebody must have tried.

=== Change of electricity supplier
87 18:08 | #money
From January, 100 % wind. On nights like this one I feel rich.

=== Library cards of the family
240 16:20 | #borrowed
Juno 22 books, Theo 9, Ines 4, me: let’s not talk about it, I work there.

=== Power of attorney, Grandpa
189 15:20 | #insurance
Signed, two copies: blue folder, notary on Mill Road. He said: “Now you can sell me.” Then he ordered cake for the notary.
`,
  ),
  ...notesOf(
    'Health',
    `
=== Vaccinations
830 09:30 | changed 95 09:41 | #health
| Who | What | Next |
| Juno | tetanus | at 14 |
| Theo | tick-borne | spring |
| Ines | tetanus | in 4 years |
| Me | ==overdue== | ring them |

=== My back
66 07:40 | changed 21 07:31 | #health
Cat, then cow, then the one like a dropped puppet. Six minutes. It only works on the days when I do it.

=== Doctors
700 08:50 | changed 82 08:44 | #health
| Dr Halloran | children | 555 0161, rings back |
| Dr Sato | us | 555 0165, before nine |
| Teeth | fish tank | 555 0170 |
| Eyes | above the bakery | follow the smell |

=== Headaches: is there a pattern?
74 19:16 | changed 26 19:00 | #health
Mon 12th: little sleep. Thu 22nd: little water. Sun 1st: little brothers, says Juno. Drink before coffee, see what happens.

=== New glasses
35 16:50 | due 6 16:00 | #health
Left 1.25, right 1.75. Ines chose the frame. I look like somebody who returns books on time.

=== What helps against a cough
290 22:06 | #health
Onion, cut up, honey over it, wait two hours, spoon. Smells like a punishment and works like an apology.

=== Check-up, questions
9 08:15 | due 15 08:15 | #health
( ) The knee on stairs, only down
( ) Is the tetanus really eight years old?
( ) Blood pressure: bring the little book @15 08:00

=== Sleep
157 06:12 | #health
Lights out at eleven, book not phone, window open. Awake at four: think of a walk, step by step. I’ve never got past the mill.

=== Night guard for the teeth
116 13:05 | #teeth
Apparently I grind. “What is it that you’re chewing on?” asked the dentist. The budget, I think.
`,
  ),
  ...notesOf(
    'Car and bikes',
    `
=== The car’s papers
540 12:15 | changed 19 17:55 | #insurance
Inspection: until next April. Insurance green card: glove box, under the biscuits. Spare key: Sam, if he remembers.

=== Tyre pressure
400 10:26 | #repairs
| | Front | Back |
| Car, empty | 2.2 | 2.0 |
| Car, summer holidays | 2.4 | 2.9 |
| My bike | 4.5 | 4.5 |
| Theo’s | by thumb | |

=== Fuel, km by km
270 18:03 | changed 37 18:09 | #money
6.1 litres in winter, 5.4 in summer, 4.9 when Ines drives.

=== Bike frame numbers
620 17:00 | changed 130 17:11 | #insurance
Mine: HK 20 4418. Ines: HK 19 0073. Juno: engraved with a fork, illegible, unique.

=== Winter tyres
13 17:39 | due 25 08:00 | #repairs
Deniz has them in the loft, behind the canoe. Ask for the Wednesday, he’s in a good mood on Wednesdays.

=== Cargo bike from the library of things
80 12:58 | #borrowed
For: sofa cushions, a Christmas tree, two children and a cello (not at once, we tried). Brake early. Earlier.

=== Puncture, back wheel, rain
52 09:27 | #repairs
Ten minutes with the good levers, thirty with spoons. It’s always the back wheel and it always rains.

=== Bus cards
25 07:45 | changed 7 07:50 | #trains
Juno’s is valid in all zones until she is twelve. Theo’s is a drawing of a bus card. The driver on line 4 accepts it.
`,
  ),
];
