/**
 * Plays a person who writes notes in the built app. At random they write, tick, delete, undo, leave, reload and kill the
 * app, while the network fails, the account fills up, another device changes the same notes, and other accounts sign in.
 * Each word is used only once. In the end, every word that wasn't deleted must be on the service, in the right account, and
 * only once in its note.
 */
import type { ConsoleMessage, Page } from 'playwright-core';
import { chanceOf } from '../core/chance';
import { Device, shownPage, startApp } from './device';

type Tell = (text: string) => void;

/** How often each thing has really happened. */
interface PlayerTally {
  words: number;
  deletions: number;
  undone: number;
  /**
   * Counts answered alerts, so one refusal that is tried again three times adds three or more.
   */
  refusals: number;
  conflicts: number;
  kills: number;
  reloads: number;
  tabs: number;
  outages: number;
  /**
   * Counts changes of account, with those made while settling.
   */
  accounts: number;
}
/**
 * Starts a tally at zero. `runPlayer` only adds to the one it is given, so several runs can share
 * it.
 */
export const emptyPlayerTally = (): PlayerTally => ({
  words: 0,
  deletions: 0,
  undone: 0,
  refusals: 0,
  conflicts: 0,
  kills: 0,
  reloads: 0,
  tabs: 0,
  outages: 0,
  accounts: 0,
});

const PASSWORD = 'secret1';
const PEOPLE = ['ann@example.com', 'bob@example.com'] as const;
/** How long a person waits. A busy machine needs that much. */
const TIMEOUT_MS = 40_000;
/** How often a person tries again to save what was refused. */
const MOST_TRIES = 5;
/** Letters are on disk after this time. */
const JOURNAL_MS = 300;

const pause = (ms: number) => new Promise<void>((done) => setTimeout(done, ms));
/**
 * The closing `x` keeps `w1x` from being found within `w12x`. Repeated words stay in the result,
 * which `problems` needs to find doubles.
 */
const wordsOf = (text: string): string[] => text.match(/w\d+x/g) ?? [];

interface ServiceNote {
  guid: string;
  title: string;
  content: string;
  deleted: number | null;
  attributes: { conflictSourceNoteGuid?: string | null };
}

class Player {
  private readonly chance: ReturnType<typeof chanceOf>;
  private readonly app: Awaited<ReturnType<typeof startApp>>;
  private readonly device: Device;
  private readonly tell: Tell;
  private readonly tally: PlayerTally;
  /**
   * From email to account id. `play` fills it before anything else, which is why `library` can
   * rely on finding an id.
   */
  private readonly ids = new Map<string, number>();
  /** The words that must be there, with the person who wrote them. */
  private readonly words = new Map<string, string>();
  /**
   * Pages that already have their listeners. A page that is new to the device needs its own, and
   * an old one must not report twice.
   */
  private readonly heard = new WeakSet<Page>();
  /** For each word in a title, the words around it when it was written. */
  private readonly titled = new Map<string, string[]>();
  /**
   * The number of the last word. Typing and the other device both draw from it, so no two words
   * are alike.
   */
  private count = 0;
  private person: string = PEOPLE[0];
  private isOnline = true;
  private isFull = false;
  /**
   * Stays true once a note was expunged, and lets `problems` excuse certain lost titles.
   */
  private hasExpunged = false;
  /** Whether nothing was changed elsewhere or refused, so that there is no reason for copies of notes. */
  private isAlone = true;

  /**
   * The rolls come from the seed, but which choices they fall on depends on what the app shows at
   * that moment. Two runs with one seed can therefore part ways.
   */
  constructor(
    seed: number,
    app: Awaited<ReturnType<typeof startApp>>,
    device: Device,
    tell: Tell,
    tally: PlayerTally,
  ) {
    this.chance = chanceOf(seed);
    this.app = app;
    this.device = device;
    this.tell = tell;
    this.tally = tally;
  }

  /**
   * Asked from the device each time, because the `tab` step puts another page there.
   */
  private get page(): Page {
    return this.device.page;
  }
  private button(name: string) {
    return this.page.getByRole('button', { name, exact: true });
  }
  private get frame() {
    return this.page.locator(shownPage);
  }
  private get body() {
    return this.device.note.getByRole('textbox', { name: 'Note', exact: true });
  }
  private get title() {
    return this.device.note.getByPlaceholder('Title');
  }
  private library(person = this.person) {
    return this.app.service.library(this.ids.get(person)!);
  }
  /**
   * Reads the service directly, not what the app shows. Notes in the trash are included; callers
   * that don't want them filter by `deleted`.
   */
  private notes(person = this.person): ServiceNote[] {
    return [...this.library(person).table<ServiceNote>('note').values()];
  }

  /** How often something unexpected has covered what the player wanted to press. */
  private surprises = 0;
  /** Closes whatever the app shows or asks. */
  private async answer(): Promise<void> {
    const ok = this.button('OK').or(this.button('Try again')).first();
    // Each pass raises `surprises`, by which `play` knows that a failed step had a reason. Passes
    // with `tries` 0 to 5 press OK or Try again; from the seventh on, Discard is taken if it is
    // offered.
    for (let tries = 0; await ok.isVisible(); tries++) {
      this.tell('  an alert is answered');
      this.surprises++;
      this.tally.refusals++;
      // The title of a note that was deleted elsewhere can never arrive.
      if (tries > MOST_TRIES && (await this.button('Discard').isVisible())) await this.discard();
      else await ok.click({ timeout: 2000 }).catch(() => {});
      await pause(100);
    }
  }
  /** Gives up the titles that the app asks about. */
  private async discard(): Promise<void> {
    // The words must be read before the click, since the dialog goes away with it. They leave the
    // record only when the click has worked.
    const titles = wordsOf(await this.page.getByRole('alertdialog').innerText());
    this.tell(`  gives up ${titles.join(' ')}`);
    await this.button('Discard').click({ timeout: 2000 });
    for (const word of titles) this.words.delete(word);
  }
  /** Waits until the list or a note is visible. */
  private async look(): Promise<'list' | 'note'> {
    const { page } = this;
    if (!this.heard.has(page)) {
      this.heard.add(page);
      page.setDefaultTimeout(5000);
      page.on('console', (message: ConsoleMessage) => {
        const text = message.text();
        if (!/SyncManager|mounted|meta name/.test(text)) this.tell(`  > ${text.slice(0, 400)}`);
      });
      page.on('pageerror', (error) => this.tell(`  > ${error.stack}`));
    }
    const start = Date.now();
    // Alerts and vanished notes can come up at any moment, so every round deals with them before
    // it judges what is visible.
    while (Date.now() < start + TIMEOUT_MS) {
      // A step back from the list leads out of the app.
      if (!page.url().startsWith(this.app.url)) await page.goto(this.app.url);
      await this.answer();
      if (await page.getByText('This note no longer exists').isVisible()) {
        this.tell('  the note is gone');
        this.surprises++;
        await this.device.back().catch(() => {});
      }
      if (await this.frame.isVisible()) {
        if (await this.title.isVisible()) return 'note';
        // After 10 of the 40 seconds, a note that still shows no title is left with a step back,
        // and the rest of the time goes to finding the list.
        if (Date.now() > start + TIMEOUT_MS / 4) {
          this.tell('  the text of the note isn’t on the device');
          await this.device.back().catch(() => {});
        }
      } else if (await this.device.newNoteButton.isVisible()) return 'list';
      await pause(30);
    }
    throw new Error(`Neither the list nor a note is to be seen: ${await page.locator('body').innerText()}`);
  }
  private async seen(): Promise<Set<string>> {
    // The title is an input field, so its words are in its value and not in its text.
    const [title, text] = await Promise.all([this.title.inputValue(), this.body.innerText()]);
    return new Set(wordsOf(`${title} ${text}`));
  }

  /**
   * Brings the note into editing and tells whether that worked. If neither Done nor Edit is there
   * after 3 seconds it returns false, and callers skip their step without an error.
   */
  private async edit(): Promise<boolean> {
    const done = this.button('Done');
    const edit = this.button('Edit');
    await done
      .or(edit)
      .first()
      .waitFor({ timeout: 3000 })
      .catch(() => {});
    if (await edit.isVisible()) await edit.click();
    else if (!(await done.isVisible())) return false;
    await done.waitFor({ timeout: 3000 });
    return true;
  }
  /**
   * Types new words at the end of the title or text and puts on record those that the page then
   * shows. With `count` at 7, two words are typed as ` w8x w9x`, each after a space so that it
   * stays apart from what is before it.
   */
  private async type(words: number, where: 'title' | 'text', start = ''): Promise<void> {
    if (!(await this.edit())) return;
    const place = where === 'title' ? this.title : this.body;
    await place.press(where === 'title' ? 'End' : 'ControlOrMeta+End');
    const written = Array.from({ length: words }, () => `w${++this.count}x`);
    this.tell(`writes ${written.join(' ')} into the ${where}`);
    await this.page.keyboard.type(`${start}${written.map((word) => ` ${word}`).join('')}`, {
      delay: this.chance.below(25),
    });
    const found = await this.seen();
    // Words that did get in are recorded before the error for the others is thrown. `play` may
    // forgive that error, and the words must be on record all the same.
    for (const word of written.filter((one) => found.has(one))) {
      this.words.set(word, this.person);
      // Keeps the words of title and text together, the new word among them; `isGone` takes that
      // one out again.
      if (where === 'title') this.titled.set(word, [...found]);
      this.tally.words++;
    }
    const missing = written.filter((word) => !found.has(word));
    if (missing.length) throw new Error(`${missing.join(' ')} didn't get into the page`);
  }
  /** Words that are gone from the page afterwards, or back in it, are so because the writer wanted it. */
  private async change(work: () => Promise<unknown>): Promise<string[]> {
    // Compares the page before and after the work. If it showed w1x and w2x and now shows w1x and
    // w3x, then w2x is no longer expected, and w3x is expected from the present person. The words
    // that went are returned for the tally.
    const before = await this.seen();
    await work();
    const after = await this.seen();
    const gone = [...before].filter((word) => !after.has(word));
    for (const word of gone) this.words.delete(word);
    const back = [...after].filter((word) => !before.has(word));
    for (const word of back) this.words.set(word, this.person);
    this.tell(`  gone: ${gone.join(' ')}, back: ${back.join(' ')}`);
    return gone;
  }

  /**
   * What can be done while a note is open. A weight counts against the sum of all choices: these
   * come to 36 and those of `anywhere` to 21, so `write` is chosen 10 times in 57.
   */
  private readonly inNote: Record<string, [weight: number, work: () => Promise<unknown>]> = {
    write: [10, () => this.type(1 + this.chance.below(4), 'text')],
    line: [
      3,
      async () => {
        if (!(await this.edit())) return;
        await this.body.press('ControlOrMeta+End');
        await this.page.keyboard.press('Enter');
        await this.type(1 + this.chance.below(2), 'text');
      },
    ],
    title: [3, () => this.type(1, 'title')],
    task: [
      2,
      async () => {
        if (!(await this.edit())) return;
        await this.body.press('ControlOrMeta+End');
        await this.page.keyboard.press('Enter');
        await this.type(1, 'text', '[] ');
      },
    ],
    tick: [
      2,
      async () => {
        // A tick changes no words, so nothing goes on record.
        const box = this.device.note.getByRole('checkbox').first();
        if (await box.isVisible()) await box.click({ timeout: 3000 });
      },
    ],
    delete: [
      3,
      async () => {
        if (!(await this.edit())) return;
        await this.body.press('ControlOrMeta+End');
        // How many words go depends on the line, so `change` finds them, and the tally counts
        // words and not key presses.
        const gone = await this.change(() => this.body.press('ControlOrMeta+Backspace'));
        this.tally.deletions += gone.length;
      },
    ],
    undo: [
      2,
      async () => {
        const undo = this.button('Undo');
        if (!(await undo.isVisible()) || !(await undo.isEnabled())) return;
        await this.change(async () => {
          await undo.click();
          // Gives the page time to show the older text before `change` reads it again.
          await pause(100);
        });
        this.tally.undone++;
      },
    ],
    done: [
      2,
      async () => {
        if (await this.button('Done').isVisible()) await this.button('Done').click();
      },
    ],
    back: [7, () => this.device.back()],
    step: [2, () => this.page.evaluate(() => history.back())],
  };
  /**
   * What can be done in the list. The weights are 17 here and 21 in `anywhere`, so a note is
   * opened 12 times in 38.
   */
  private readonly inList: typeof this.inNote = {
    new: [
      5,
      async () => {
        await this.device.newNoteButton.click();
        await this.frame.waitFor();
        await this.title.waitFor();
        // Two new notes in three get a title and three in four a text, so about one in twelve is
        // left without any words.
        if (this.chance.below(3)) await this.type(1, 'title');
        if (this.chance.below(4)) await this.type(1 + this.chance.below(3), 'text');
      },
    ],
    open: [
      12,
      async () => {
        // An app that was started offline doesn't know that it is being tested.
        if (!(await this.page.evaluate(() => 'quilldex' in globalThis))) return;
        const list = await this.device.ask<{ label: string }[]>('{ NoteList { list { label } } }');
        // A title of spaces names no row: any button would do for it.
        const label = this.chance.of(list)?.label.trim();
        if (!label) return;
        this.tell(`  ${label}`);
        await this.device
          .row(label)
          .first()
          .click({ timeout: 5000 })
          .catch(() => this.tell('  no such row'));
      },
    ],
  };
  private readonly anywhere: typeof this.inNote = {
    wait: [4, () => pause(this.chance.below(2500))],
    reload: [
      2,
      async () => {
        // Lets the last letters reach the disk. Without the wait, a reload could lose words that
        // are already on record, and they would be reported as lost.
        await pause(JOURNAL_MS);
        await this.reload();
        this.tally.reloads++;
      },
    ],
    kill: [
      2,
      async () => {
        await pause(JOURNAL_MS);
        // The browser ends without a chance to save anything more, so what comes back after `open`
        // is what was on disk.
        await this.device.kill();
        await this.device.open();
        this.tally.kills++;
      },
    ],
    network: [3, () => this.setOnline(!this.isOnline)],
    room: [2, async () => this.setFull(!this.isFull)],
    elsewhere: [
      4,
      async () => {
        // The other device has no more room than this one.
        if (this.isFull) return;
        const note = this.chance.of(this.notes().filter(({ deleted }) => !deleted));
        if (!note) return;
        const word = `w${++this.count}x`;
        this.tell(`  ${word} into ${note.title}`);
        // Puts the word into a paragraph at the end: `<qd-note/>` becomes
        // `<qd-note><div>w5x</div></qd-note>`, and a note with content gets the `<div>` before its
        // closing tag.
        const content = note.content.replace(/<\/qd-note>$|\/>$/, (end) =>
          end === '/>' ? `><div>${word}</div></qd-note>` : `<div>${word}</div>${end}`,
        );
        this.words.set(word, this.person);
        this.isAlone = false;
        // Goes straight to the service, also while the player is offline. So both sides can change
        // one note without knowing of each other.
        this.library().updateNote({ guid: note.guid, content });
      },
    ],
    trash: [
      1,
      async () => {
        const note = this.chance.of(this.notes().filter(({ deleted }) => !deleted));
        if (!note) return;
        this.tell(`  ${note.title}`);
        this.isAlone = false;
        // The words stay on record: a note in the trash is still among `notes`, and they must be
        // found there.
        this.library().updateNote({ guid: note.guid, active: false });
      },
    ],
    expunge: [
      1,
      async () => {
        const note = this.chance.of(this.notes());
        if (!note) return;
        this.tell(`  ${note.title} ${note.content}`);
        // Only words that the service already has are given up. Those that the app hasn't sent yet
        // are still expected, apart from what `isGone` excuses.
        for (const word of wordsOf(`${note.title} ${note.content}`)) this.words.delete(word);
        this.library().expungeNotes([note.guid]);
        this.hasExpunged = true;
        this.isAlone = false;
      },
    ],
    account: [
      1,
      async () => {
        // Signing in needs the service, so an account is changed only while online.
        if (this.isOnline) await this.goOnAs(PEOPLE.find((person) => person !== this.person)!);
      },
    ],
    tab: [
      1,
      async () => {
        const former = this.page;
        // The new page belongs to the same browser context and so shares its storage with the
        // former one. From here on `this.page` means the new page, and the former must be
        // addressed by name.
        this.device.page = await former.context().newPage();
        await this.page.setViewportSize({ width: 390, height: 844 });
        await this.page.goto(former.url());
        await this.button('Use here').click();
        // The former page offers the button once it has given up its place. Only then is it
        // closed, so that the handover itself is played.
        await former.getByRole('button', { name: 'Use here' }).waitFor();
        await former.close();
        this.tally.tabs++;
      },
    ],
  };

  /** A step back that is still under way would stop the reload. */
  private async reload(): Promise<void> {
    await this.page.reload().catch(() => this.page.reload());
  }
  private async setOnline(isOnline: boolean): Promise<void> {
    // `settle` asks for the network whatever its state, and the app must not be stopped or resumed
    // twice.
    if (this.isOnline === isOnline) return;
    this.isOnline = isOnline;
    this.tell(isOnline ? '  online' : '  offline');
    if (!isOnline) {
      await this.app.stop();
      this.tally.outages++;
      return;
    }
    // The app has to answer again before the device tries to reconnect.
    await this.app.resume();
    await this.device.reconnect();
  }
  private setFull(isFull: boolean): void {
    this.isFull = isFull;
    // Isn't taken back when there is room again, because copies may have been made by then.
    if (isFull) this.isAlone = false;
    const full = this.chance.below(2) ? { noteSizeMax: 150 } : { uploadLimit: 0 };
    // Being full means either that notes may hold no more than 150 or that nothing can be
    // uploaded. Making room sets both limits, since either may have been lowered.
    const now = isFull ? full : { noteSizeMax: 5_000_000, uploadLimit: 1_000_000_000 };
    this.tell(`  ${JSON.stringify(now)}`);
    const { accounts } = this.app.service;
    // All accounts get the same limits, so a change of person doesn't change whether there is
    // room.
    for (const id of this.ids.values()) {
      const { limits } = accounts.byID(id)!;
      accounts.update(id, { limits: { ...limits, ...now } });
    }
  }
  private async goOnAs(person: string): Promise<void> {
    this.tell(`  as ${person}`);
    await this.device.ask(
      `mutation ($email: String!) {
        clientLogin(email: $email, password: "${PASSWORD}", serviceHost: "https://www.quilldex.example") { state }
      }`,
      { email: person },
    );
    // Set only after the sign-in has gone through, because new words are recorded under this name.
    this.person = person;
    this.tally.accounts++;
    // The former person's note must be gone first. Otherwise `look` could take it for the new
    // person's, and words would be recorded under the wrong owner.
    await this.frame.waitFor({ state: 'hidden', timeout: TIMEOUT_MS });
    await this.look();
  }

  /**
   * Creates both accounts, signs in the first person, plays the steps one by one and then checks
   * the result. Each step first looks where the app is, since the last one may have ended
   * elsewhere.
   */
  async play(steps: number): Promise<void> {
    for (const email of PEOPLE)
      this.ids.set(email, this.app.service.accounts.create({ email, password: PASSWORD }).id);
    await this.device.signIn(this.person, PASSWORD);
    for (let step = 0; step < steps; step++) {
      const where = await this.look();
      const choices = Object.entries({ ...(where === 'note' ? this.inNote : this.inList), ...this.anywhere });
      let roll = this.chance.below(choices.reduce((sum, [, [weight]]) => sum + weight, 0));
      // Takes weights off the roll until it falls below zero. In the list, 0 to 4 gives `new` and
      // 5 to 16 gives `open`: a roll of 16 leaves 11 after `new` and -1 after `open`.
      const [name, [, work]] = choices.find(([, [weight]]) => (roll -= weight) < 0)!;
      this.tell(`${step} ${where}: ${name}`);
      // Kept from before the work, because the step and the `look` after an error can both raise
      // the count. An error is passed on only if the place is the same and nothing unexpected came
      // up.
      const { surprises } = this;
      try {
        await work();
      } catch (error) {
        // An alert may have covered a button, or the note was just closing.
        if ((await this.look()) === where && this.surprises === surprises) throw error;
        this.tell(`  something else came first: ${(error as Error).message.split('\n')[0]}`);
      }
    }
    await this.settle();
  }

  /** Ends all disturbances, and waits. What is still missing after a while is lost. */
  private async settle(): Promise<void> {
    this.tell('settles');
    // Room comes before the network, so that the app finds it when it reconnects.
    this.setFull(false);
    await this.setOnline(true);
    // The present person comes first, which needs no sign-in.
    for (const person of [this.person, ...PEOPLE.filter((one) => one !== this.person)]) {
      if (person !== this.person) await this.goOnAs(person);
      let problems: string[] = [];
      // What was refused is tried again at the next start; by then the account must have heard that it has room.
      for (let start = 0; start < 3; start++) {
        await pause(JOURNAL_MS);
        await this.reload();
        while ((await this.look()) === 'note') {
          await this.device.back().catch(() => {});
          await pause(300);
        }
        // Asks for a full exchange again and again for up to 7 seconds. Only the latest answer
        // counts, since a word missing now may arrive by the next round.
        for (const end = Date.now() + 7000; Date.now() < end; await pause(300)) {
          await this.device.ask('mutation { ForceDownsync(wait: true, flushMutations: true) { success } }');
          problems = this.problems(person);
          if (!problems.length) break;
        }
        if (!problems.length) break;
        this.tell(`not there yet: ${problems.join('; ')}`);
      }
      // Counted before the verdict, so that a run that fails still adds its conflicts.
      this.tally.conflicts += this.notes().filter((n) => n.attributes.conflictSourceNoteGuid).length;
      if (!problems.length) continue;
      // Both accounts are written out, as a missing word may have ended up with the other person.
      for (const who of PEOPLE)
        for (const note of this.notes(who)) this.tell(`${who} has ${JSON.stringify(note)}`);
      throw new Error(`${person}: ${problems.join('; ')}`);
    }
  }
  /**
   * Compares the notes on the service with the record, for one person. An empty list means that
   * all is well.
   */
  private problems(person: string): string[] {
    const problems: string[] = [];
    const there = new Set<string>();
    for (const { title, content } of this.notes(person)) {
      // Only the text is searched for doubles, so a word may stand in title and text. For w1x,
      // w2x, w1x the first place of w1x is 0 and the last is 2, which is reported.
      const inText = wordsOf(content);
      for (const word of new Set(inText))
        if (inText.indexOf(word) !== inText.lastIndexOf(word)) problems.push(`${word} is twice in ${title}`);
      for (const word of inText)
        if (this.isAlone && there.has(word)) problems.push(`${word} is in two notes`);
      // Added after the check above, so that `there` holds only the words of earlier notes while a
      // note is checked.
      for (const word of wordsOf(`${title} ${content}`)) there.add(word);
    }
    // A new title alone doesn't bring back a note that was deleted elsewhere.
    const isGone = (word: string) => {
      // Say w9x was written into a title beside w3x and w4x. If a note was expunged and neither of
      // these is left, w9x may be missing too; if w3x is still there, w9x counts as lost. A word
      // that stood alone isn't excused.
      const around = this.titled.get(word)?.filter((other) => other !== word);
      return this.hasExpunged && around?.length && !around.some((other) => there.has(other));
    };
    // Only words on record are judged, in both directions: the person's own must be there, and the
    // other person's must not.
    for (const [word, owner] of this.words)
      if (owner === person && !there.has(word) && !isGone(word)) problems.push(`${word} is lost`);
      else if (owner !== person && there.has(word)) problems.push(`${word} belongs to ${owner}`);
    return problems;
  }
}

/**
 * Plays one run with an app and a browser of its own, and rejects if a word is lost, doubled or in
 * the wrong account. Both are closed in any case, the browser first, even if it never opened
 * properly. `steps` doesn't include the settling at the end.
 */
export async function runPlayer(seed: number, tell: Tell, tally: PlayerTally, steps = 40): Promise<void> {
  const app = await startApp({ isKept: true });
  const device = new Device(app.url);
  try {
    await device.open();
    await new Player(seed, app, device, tell, tally).play(steps);
  } finally {
    await device.close();
    await app.close();
  }
}
