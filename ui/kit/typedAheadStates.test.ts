/*
 * Plays short stories of typing against the state machine and compares what comes out with one
 * line of text. `play` stands in for the page and the browser: it holds the state, a clock moved
 * by hand and the place of the focus, and turns each part of a story into steps for `after`. What
 * the outcomes hand over goes into a log, together with the Space and Enter presses that were not
 * kept. No timer or real focus is involved, so a minute's wait costs nothing.
 */
import { expect, test } from 'vitest';
import { after, idle, lettersOf, type Piece, type Place, type Step } from './typedAheadStates';

const shown = (pieces: readonly Piece[]) =>
  pieces
    .map((one) => (typeof one === 'string' ? one : one instanceof File ? '[picture]' : `[${one.key}]`))
    .join('');
/**
 * Each entry of `places` is laid over this one and never over the place before, so `isOnTop` from
 * a menu doesn't linger once the focus is elsewhere.
 */
const body: Place = { focused: 'body', kind: 'other', isOnTop: false, isAnswered: false };
const places: Record<string, Partial<Place>> = {
  'in a field': { focused: 'field', kind: 'field' },
  'in a menu': { focused: 'menu', kind: 'button', isOnTop: true },
  'on a button': { focused: 'button', kind: 'button' },
  'on the page': body,
};

/**
 * Plays what somebody does, and answers with where their letters went, and which keys the browser answered. Between angle
 * brackets stand keys by name, seconds that pass, places of the focus and steps; all else is typed.
 */
function play(story: string): string {
  let ahead = idle;
  let now = 0;
  let place = body;
  let log = '';
  // Steps have to go through here, because each needs the state the last one left. An empty
  // `toPage` isn't logged, as a press may hand over nothing, but an empty field is logged as a
  // dash: that it got no letters is a result, too.
  const take = (step: Step) => {
    const outcome = after(ahead, step, now);
    ahead = outcome.ahead;
    const { toPage, toClaim, toField } = outcome;
    if (toPage?.length) log += ` page: ${shown(toPage)}`;
    if (toClaim) log += ` note: ${lettersOf(toClaim)}`;
    if (toField) log += ` field: ${toField.letters || '–'}${toField.isSent ? ' (sent)' : ''}`;
    return outcome;
  };
  const type = (name: string) => {
    // Reversed, the key comes first whether or not there is a modifier: `Ctrl+Backspace` gives
    // `Backspace` and `Ctrl`, while `a` gives `a` and undefined.
    const [key = '', control] = name.split('+').reverse();
    const pressed = {
      ...place,
      key: { key, ctrlKey: control !== undefined },
      isShortcut: name === 'Ctrl+b',
      isCommand: control !== undefined,
    };
    const isAnswered = place.isOnTop && (key === 'Escape' || key.startsWith('Arrow'));
    // A key is offered early and, only if that didn't keep it, once more as having reached the
    // focus. `some` stops at the first pass that keeps it; otherwise the Enter behind “secret”
    // would be added twice.
    const isKept = [true, false].some(
      (isEarly) => take({ step: 'key', ...pressed, isAnswered, isEarly }).isKept,
    );
    if (!isKept && (key === ' ' || key === 'Enter'))
      log += ` ${key === ' ' ? 'Space' : key} ${place.focused}`;
  };
  // The alternative in brackets has to come first, or `<` would count as a typed letter. `<11 s>`
  // moves the clock by 11000 ms, just past the 10000 that a press waits.
  for (const [, command, letter] of story.matchAll(/<(.+?)>|(.)/gsu)) {
    if (letter) type(letter);
    else if (places[command!]) place = { ...body, ...places[command!] };
    else if (/^\d+ s$/.test(command!)) now += Number.parseInt(command!, 10) * 1000;
    else if (command === 'picture') take({ step: 'paste', ...place, pasted: [new File([], 'a.png')] });
    else if (command === 'fill') take({ step: 'fill', isOneLine: true });
    else if (/^(press|expect|claim|fetch|offerPage|enterPage|focus|drop)$/.test(command!))
      take({ step: command as 'press' });
    else type(command!);
  }
  return log.trim();
}

// In the slow field, `m` leaves the deadline of the press at 10 s; `i` at 6 s moves it to 16 s,
// `l` at 12 s to 22 s and `k` at 18 s to 28 s, so all four letters are still there to fill in.
test.each([
  ['letters for a field that opens', '<press>mil<Backspace>lk<fill>', 'field: milk'],
  ['letters for which nothing opens', '<press>lost<press><fill>', 'field: –'],
  ['letters for which nothing opened in time', '<press>lost<11 s><expect>a<fill>', 'field: a'],
  ['letters for a slow field', '<press>m<6 s>i<6 s>l<6 s>k<fill>', 'field: milk'],
  ['a whole word taken back', '<press>an old<Ctrl+Backspace>oven<fill>', 'field: an oven'],
  ['a password with its Enter', '<press>secret<Enter><fill>', 'field: secret (sent)'],
  ['an Enter alone', '<press><Enter><fill>', 'field: –'],
  ['“Find and replace” in the menu of a note', '<press><expect>mi<press>l<fill>', 'field: mil'],
  ['the same while the note is given the focus', '<offerPage><expect>mil<enterPage><fill>', 'field: mil'],
  ['a title and an address', '<expect>shop<Tab>a.example<fill><fill>', 'field: shop field: a.example'],
  [
    'an address for which there is no field',
    '<expect>shop<Tab>a<Tab>b<fill><drop><fill>',
    'field: shop field: –',
  ],
  ['a text that is gone on with', '<press>a<Ctrl+b>b<picture><offerPage><enterPage>', 'page: a[b]b[picture]'],
  ['a press before that has the focus', '<press>a<offerPage><press>b<fill>', 'page: a field: b'],
  ['a new note', '<press><expect>fi<claim><press>rst<fill><60 s>!<fetch>', 'note: first!'],
  ['two new notes', '<expect>one<claim><expect>two<claim><fetch>', 'note: one note: two'],
  ['a menu over a new note', '<claim>a<in a menu>b<on the page>c<fetch>', 'note: ac'],
  ['a picture taken back', '<expect>a<picture><Backspace><Backspace>b<fill>', 'field: b'],
  ['keys in a field', '<press><in a field>a<Enter><fill>', 'Enter field field: –'],
  ['Space where nothing opens', '<press>  <11 s> ', 'Space body Space body Space body'],
  ['Enter on what an arrow has reached', '<press><in a menu>x<ArrowDown><Enter>', 'Enter menu'],
  ['Enter on what Tab has reached', '<press>x<on a button><Tab><Enter>', 'Enter button'],
  ['Space right after Escape has closed a menu', '<in a menu><Escape> on<fill>', 'field:  on'],
  ['Enter on what has taken the focus since', '<expect>a<on a button><Enter><fill>', 'Enter button field: a'],
])('%s: %s', (_, story, expected) => {
  expect(play(story)).toBe(expected);
});
