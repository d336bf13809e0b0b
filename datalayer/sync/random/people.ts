/** What people do in a storm. Each thing they write gets a unique word, so that it can be found again. */
import type { Chance } from '../../../core/chance';
import { md5 } from '../../../core/md5';
import { MILLIS_IN_ONE_DAY } from '../../../core/time';
import { pause, setClock } from './clock';
import { type Deeds, wordsOf } from './deeds';
import { type Device, linesOf, type OpenNote } from './device';
import type { StormService } from './service';
import { taking } from './tasks';
import type { Tally } from './trouble';

export interface Life {
  seed: number;
  chance: Chance;
  tally: Tally;
  deeds: Deeds;
  person: { email: string; password: string };
  userID: number;
  service: StormService['service'];
  newWord(): string;
  tell(text: string): void;
  /** Makes somebody else change something in a shared notebook. Null if none is shared. */
  neighbour: ((word: string) => Promise<void>) | null;
}
export type Act = (device: Device) => Promise<unknown>;
export type Weighted = readonly [weight: number, name: string, act: Act];

export const textOf = (lines: readonly string[]): string => `<qd-note>${lines.join('')}</qd-note>`;

/** What a guest does besides writing. All else would be about the owner's things. */
const GUESTS_HABITS = ['trash', 'take home', 'on or off line', 'sync', 'hurry', 'kill', 'disk'];

/** Returns a function that picks the next action at random. */
export function habitsOf(life: Life, isGuest = false): () => readonly [name: string, act: Act] {
  const all = [tidying, taking, using, mishaps, visiting].flatMap((kind) => kind(life));
  const others = all.filter(([, name]) => (isGuest ? GUESTS_HABITS.includes(name) : name !== 'take home'));
  const actions = [...writing(life), ...others];
  const weights = actions.reduce((sum, [weight]) => sum + weight, 0);
  return () => {
    let at = life.chance.next() * weights;
    const [, name, act] = actions.find(([weight]) => (at -= weight) < 0) ?? actions[0]!;
    return [name, act];
  };
}

const liveNote = async (device: Device, { chance }: Life) =>
  chance.of((await device.notes()).filter((note) => !note.isTrashed));

/** Remembers the texts that are shown before somebody throws them away. */
function look({ deeds }: Life, device: Device, notes: readonly { id: string }[]): void {
  for (const { id } of notes) {
    const text = device.cached(id);
    if (text !== null) deeds.texts.set(md5(text), text);
  }
}

function writing(life: Life): Weighted[] {
  const { chance, deeds, tally, tell, newWord, seed } = life;
  const edit = async (device: Device, from: OpenNote, file = '') => {
    const lines = linesOf(from.text);
    const word = newWord();
    const gone: string[] = [];
    if (lines.length > 2 && chance.next() < 0.2)
      gone.push(...wordsOf(lines.splice(chance.below(lines.length), 1)[0]!));
    const own = lines.findIndex((line) => wordsOf(line).some((each) => device.own.has(each)));
    if (own >= 0 && chance.next() < 0.4) lines[own] = lines[own]!.replace('</div>', ` ${word}${file}</div>`);
    else lines.splice(chance.below(lines.length + 1), 0, `<div>${word}${file}</div>`);
    device.own.add(word);
    const text = textOf(lines);
    await device.type(from, text);
    // From here on the text is on disk, whatever may happen.
    tally.edits++;
    deeds.write(text, [word]);
    for (const each of gone) deeds.deleted.add(each);
    tell(`  ${word} in ${from.id}, over ${from.hash.slice(0, 4)}`);
    const end = chance.next();
    if (end < 0.05) {
      tell('  killed before it is saved');
      tally.lostSaves++;
      return device.kill();
    }
    await device.save();
    if (end < 0.1) {
      tell('  killed before the journal knows that it is saved');
      return device.kill();
    }
    await device.dropDraft();
  };
  const openAny = async (device: Device) => {
    const note = await liveNote(device, life);
    return note && device.openNote(note.id);
  };
  return [
    [
      4,
      'create',
      async (device) => {
        const word = newWord();
        const noteContent = textOf([`<div>${word}</div>`]);
        const container = chance.next() < 0.3 ? chance.of(await device.ids('Notebook')) : undefined;
        const id = await device.run('noteCreate', {
          label: word,
          noteContent,
          ...(container && { container }),
        });
        tell(`  ${word} in the new ${id}`);
        deeds.write(noteContent);
        const made = await device.read(id);
        if (made) deeds.texts.set(made.hash, noteContent);
      },
    ],
    [
      10,
      'edit',
      async (device) => {
        const opened = await openAny(device);
        if (opened) await edit(device, opened);
      },
    ],
    [
      3,
      'attach',
      async (device) => {
        const opened = await openAny(device);
        if (!opened) return;
        // Both devices may add the same photo.
        const file = chance.next() < 0.3 ? `photo ${seed}` : `file ${newWord()}`;
        const hash = await device.attach(opened.id, file);
        const media = `<qd-media type="text/plain" hash="${hash}"/>`;
        await edit(device, opened, opened.text.includes(media) ? '' : media);
        tally.files++;
      },
    ],
    [
      2,
      'import',
      async (device) => {
        const word = newWord();
        const file = `file ${newWord()}`;
        const noteContent = textOf([`<div>${word}<qd-media type="text/plain" hash="${md5(file)}"/></div>`]);
        const id = await device.import(word, noteContent, file);
        tell(`  ${word} in the new ${id}, with a file`);
        deeds.write(noteContent);
        tally.imports++;
      },
    ],
    [
      3,
      'add',
      async (device) => {
        const note = await liveNote(device, life);
        if (!note) return;
        const word = newWord();
        const file = chance.next() < 0.5 ? `file ${newWord()}` : undefined;
        await device.keepAddition(word, note.id, `<div>${word}</div>`, file);
        tell(`  ${word} for ${note.id}`);
        deeds.written.add(word);
        tally.additions++;
        if (chance.next() < 0.2) return device.kill();
        await device.finishAddition(word);
      },
    ],
    [5, 'type on', async (device) => device.open && edit(device, device.open)],
  ];
}

function tidying(life: Life): Weighted[] {
  const { chance, deeds, tally, tell, newWord } = life;
  const rename =
    (type: 'Notebook' | 'Tag', mutator: string, [idArg, nameArg]: readonly [string, string]): Act =>
    async (device) => {
      const thing = chance.of(await device.things(type));
      const name = `${type} ${newWord()}`;
      if (!thing) return;
      await device.run(mutator, { [idArg]: thing.id, [nameArg]: name });
      tell(`  ${thing.id} from ${thing.label} to ${name}`);
      deeds.change(thing.id, 'name', device, name, thing.label);
    };
  const make = (type: 'Notebook' | 'Tag', mutator: string, nameArg: string): Act => {
    return async (device) => {
      const id = await device.run(mutator, { [nameArg]: `${type} ${newWord()}` });
      deeds.made.set(id, type);
    };
  };
  return [
    [
      3,
      'title',
      async (device) => {
        const note = await liveNote(device, life);
        if (!note) return;
        const label = `Title ${newWord()}`;
        await device.run('noteSetLabel', { note: note.id, label });
        tell(`  ${note.id} from ${note.label} to ${label}`);
        deeds.change(note.id, 'title', device, label, note.label);
      },
    ],
    [
      2,
      'trash',
      async (device) => {
        const note = await liveNote(device, life);
        if (!note) return;
        // For a guest it is gone then.
        look(life, device, [note]);
        await device.run('noteDelete', { note: note.id });
        tell(`  ${note.id} with ${note.hash.slice(0, 4)}`);
        // What arrived just before the deletion is thrown away with the rest.
        const there = (await device.notes()).find(({ id, isTrashed }) => id === note.id && isTrashed);
        look(life, device, [note]);
        for (const hash of [note.hash, there?.hash ?? '']) deeds.throwAway(hash);
      },
    ],
    [
      1,
      'restore or expunge',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => isTrashed));
        if (!note) return;
        const isForGood = chance.next() < 0.5;
        look(life, device, [note]);
        await device.run(isForGood ? 'noteExpunge' : 'noteRestore', { note: note.id });
        tell(`  ${note.id} ${isForGood ? 'is gone for good' : 'is back'}`);
        if (!isForGood) return void deeds.restored.add(note.id);
        deeds.gone.add(note.id);
        deeds.throwAway(note.hash);
      },
    ],
    [
      0.7,
      'delete a notebook',
      async (device) => {
        const notebook = chance.of(await device.ids('Notebook'));
        if (!notebook) return;
        const notes = (await device.notes()).filter(({ parent }) => parent === notebook);
        await device.run('notebookDelete', { notebook });
        tell(`  ${notebook} is gone`);
        const there = (await device.notes()).filter(({ id }) => notes.some((one) => one.id === id));
        look(life, device, there);
        for (const { hash } of [...notes, ...there]) deeds.throwAway(hash);
        deeds.gone.add(notebook);
        tally.deletedNotebooks++;
      },
    ],
    [1, 'new notebook', make('Notebook', 'notebookCreate', 'label')],
    [1, 'new tag', make('Tag', 'tagCreate', 'name')],
    [2, 'rename a notebook', rename('Notebook', 'notebookRename', ['notebook', 'label'])],
    [2, 'rename a tag', rename('Tag', 'tagSetName', ['tag', 'name'])],
    [
      2,
      'stack a notebook',
      async (device) => {
        const thing = chance.of(await device.things('Notebook'));
        const name = `Stack ${newWord()}`;
        if (!thing) return;
        await device.run('stackCreate', { notebook: thing.id, name });
        tell(`  ${thing.id} from ${thing.place} to ${name}`);
        deeds.change(thing.id, 'place', device, name, thing.place);
      },
    ],
    [
      2,
      'put a tag below another',
      async (device) => {
        const tags = await device.things('Tag');
        const [child, parent] = [chance.of(tags), chance.of(tags)];
        if (!child || !parent) return;
        await device.run('tagAddChildTag', { parent: parent.id, child: child.id });
        tell(`  ${child.id} from ${child.place} to ${parent.id}`);
        deeds.change(child.id, 'place', device, parent.id, child.place);
      },
    ],
    [
      0.5,
      'delete a tag',
      async (device) => {
        const tag = chance.of(await device.ids('Tag'));
        if (!tag) return;
        await device.run('tagDelete', { tag });
        deeds.gone.add(tag);
      },
    ],
    [
      2,
      'move',
      async (device) => {
        const note = await liveNote(device, life);
        const targetContainer = chance.of(await device.ids('Notebook'));
        if (!note || !targetContainer) return;
        await device.run('noteMoveInternal', { note: note.id, targetContainer });
        tell(`  ${note.id} from ${note.parent} to ${targetContainer}`);
        deeds.change(note.id, 'notebook', device, targetContainer, note.parent ?? '');
      },
    ],
    [
      3,
      'tag',
      async (device) => {
        const note = await liveNote(device, life);
        const tag = chance.of(await device.ids('Tag'));
        if (!note || !tag) return;
        const isAdded = chance.next() < 0.8;
        await device.run(isAdded ? 'tagAddNote' : 'tagRemoveNote', { note: note.id, tag });
        tell(`  ${note.id} ${isAdded ? 'gets' : 'loses'} ${tag}`);
        deeds.change(note.id, `tag ${tag}`, device, String(isAdded), String(note.tags.includes(tag)));
      },
    ],
    [
      4,
      'board',
      async (device) => {
        const label = newWord();
        // The home board has no unique word in its name, and is left alone.
        const board = chance.of((await device.things('Board')).filter((one) => wordsOf(one.label).length));
        const roll = chance.next();
        if (!board || roll < 0.4) {
          const id = await device.run('boardCreate', { label });
          tell(`  ${label} is the new ${id}`);
          deeds.made.set(id, 'Board');
          tally.boards++;
        } else if (roll < 0.8) {
          await device.run('boardRename', { board: board.id, label });
          tell(`  ${board.id} from ${board.label} to ${label}`);
          deeds.change(board.id, 'name', device, label, board.label);
        } else {
          await device.run('boardDelete', { board: board.id });
          tell(`  ${board.id} is gone`);
          deeds.gone.add(board.id);
        }
      },
    ],
  ];
}

function visiting(life: Life): Weighted[] {
  const { chance, deeds, tally, tell } = life;
  return [
    [
      3,
      'take home',
      async (device) => {
        const targetContainer = device.ownNotebook();
        const notes = (await device.notes()).filter(
          (one) => !one.isTrashed && one.parent !== targetContainer,
        );
        const note = chance.of(notes);
        if (!note || !targetContainer) return;
        await device.run('noteMove', { note: note.id, targetContainer });
        tell(`  ${note.id} into their own ${targetContainer}`);
        deeds.gone.add(note.id);
        tally.takenHome++;
      },
    ],
  ];
}

function using({ chance, tally, service, userID, person }: Life): Weighted[] {
  return [
    [3, 'on or off line', async (device) => device.setOnline(!device.isOnline)],
    [5, 'sync', (device) => device.sync()],
    [2, 'start a sync', async (device) => void device.sync().catch(() => {})],
    [2, 'hurry', async (device) => device.hurry()],
    [
      0.5,
      'new password',
      async () => {
        tally.newPasswords++;
        person.password = `secret${chance.below(1e6)}`;
        service.accounts.setPassword(userID, person.password);
        service.platform.revokeAll(userID);
      },
    ],
    [
      0.5,
      'sign out',
      async (device) => {
        await device.signOut();
        tally.signOuts++;
      },
    ],
    [2, 'wait', () => pause(chance.below(20))],
  ];
}

function mishaps(life: Life): Weighted[] {
  const { chance, tally, tell, service, userID, neighbour, newWord } = life;
  const { limits } = service.accounts.byID(userID)!;
  let isFull = false;
  return [
    [
      2,
      'kill',
      async (device) => {
        tally.kills++;
        await device.kill();
      },
    ],
    [
      1,
      'expire',
      async () => {
        tally.expiredSessions++;
        service.accounts.endSessions(userID, 'expired');
      },
    ],
    [
      1,
      'full or not',
      async () => {
        isFull = !isFull;
        tell(`  ${isFull ? 'there is hardly any room' : 'there is room again'}`);
        service.accounts.update(userID, { limits: isFull ? { ...limits, noteSizeMax: 80 } : limits });
      },
    ],
    [
      2,
      'disk',
      async (device) => {
        const roll = chance.next();
        if (roll < 0.3) {
          tally.fullDisks++;
          device.setDisk(true, () => false);
        } else if (roll < 0.6) {
          tally.failingDisks++;
          device.setDisk(false, () => chance.next() < 0.3);
        } else device.setDisk(false, () => false);
      },
    ],
    [
      0.4,
      'damage',
      async (device) => {
        tally.damagedDisks++;
        await device.kill({ isDamaged: true });
      },
    ],
    [
      0.7,
      'set a clock',
      async (device) => {
        tally.setClocks++;
        const time = Math.round((chance.next() - 0.5) * 4 * MILLIS_IN_ONE_DAY);
        if (chance.next() < 0.5) setClock(time);
        else device.client.host.advance(time);
      },
    ],
    [neighbour ? 4 : 0, 'neighbour', async () => neighbour?.(newWord())],
  ];
}
