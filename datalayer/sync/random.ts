/**
 * Two devices and the service in a storm: edits on both sides while answers are lost, connections break, sessions end and
 * programs are killed. Each edit writes a word that exists once. When the storm is over, both devices and the service must
 * hold the same notes, every word that nobody has deleted must stand in a note outside the trash, and nothing twice.
 */
import { md5 } from '../../core/md5';
import { createTraceContext } from '../../core/trace';
import { type FakeWorkerHost, fakeWorkerHost } from '../../host/fake/worker';
import { testClient } from '../host/testClient';
import { uploadToService } from '../service';
import type { NativeUploadRequest } from '../service/resources/upload';

/** What the storm needs of the note service. */
export interface StormService {
  url: string;
  service: {
    accounts: {
      create(given: { email: string; password: string }): { id: number };
      endSessions(userID: number, how: 'expired'): void;
    };
    library(userID: number): {
      table<T>(name: string): ReadonlyMap<string, T>;
      createNote(given: { seed: string; title: string; content: string }): unknown;
    };
    switches: { chance: ((method: string, userID: number | null) => Misfortune | undefined) | undefined };
  };
}
interface Misfortune {
  drop?: 'before' | 'after';
  status?: number;
  delay?: number;
}
interface ServiceNote {
  guid: string;
  title: string;
  content: string;
  hash: string;
  deleted: number | null;
  notebookGuid: string;
  tagGuids: string[];
  resources: string[];
  attributes: { conflictSourceNoteGuid?: string | null };
}
interface ServiceFile {
  hash: string;
  noteGuid: string;
  active: boolean;
}

/** How often each kind of trouble has really happened. */
export interface Tally {
  edits: number;
  files: number;
  conflicts: number;
  lostAnswers: number;
  brokenConnections: number;
  unavailable: number;
  expiredSessions: number;
  kills: number;
}
export const emptyTally = (): Tally => ({
  edits: 0,
  files: 0,
  conflicts: 0,
  lostAnswers: 0,
  brokenConnections: 0,
  unavailable: 0,
  expiredSessions: 0,
  kills: 0,
});

/** The same numbers for the same seed. */
function chanceOf(seed: number) {
  let state = seed * 2654435761;
  const next = () => {
    state = (state + 0x6d2b79f5) | 0;
    let t = Math.imul(state ^ (state >>> 15), 1 | state);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 4294967296;
  };
  return {
    next,
    below: (end: number) => Math.floor(next() * end),
    of: <T>(list: readonly T[]): T | undefined => list[Math.floor(next() * list.length)],
  };
}

const pause = (milliseconds: number) => new Promise<void>((done) => setTimeout(done, milliseconds));
const PASSWORD = 'secret1';
const STEPS = 40;
const wordsOf = (text: string): string[] => text.match(/word\d+x/g) ?? [];
const linesOf = (text: string): string[] => text.match(/<div>.*?<\/div>/g) ?? [];
const filesOf = (text: string): string[] =>
  [...text.matchAll(/<qd-media [^>]*hash="(\w+)"/g)].map(([, hash]) => hash!);
const textOf = (lines: readonly string[]): string => `<qd-note>${lines.join('')}</qd-note>`;

function newHost(url: string): FakeWorkerHost {
  const host: FakeWorkerHost = fakeWorkerHost({
    serviceUrl: url,
    upload: (request, file) =>
      uploadToService(host.http, request as unknown as NativeUploadRequest, file as Uint8Array),
  });
  return host;
}

type Client = Awaited<ReturnType<typeof testClient>>;
interface OpenNote {
  id: string;
  text: string;
  hash: string;
}
interface Shown {
  id: string;
  label: string;
  hash: string;
  isTrashed: boolean;
  parent: string | null;
  tags: string[];
}

class Device {
  private readonly url: string;
  private readonly email: string;
  client!: Client;
  isOnline = true;
  /** The note in the editor, whose text may be older than what has arrived since. */
  open: OpenNote | null = null;
  private readonly closing: Promise<unknown>[] = [];

  constructor(url: string, email: string) {
    this.url = url;
    this.email = email;
  }
  async start(): Promise<void> {
    this.client = await testClient(this.url, { host: newHost(this.url) });
    await this.signIn();
  }
  async signIn(): Promise<void> {
    const state = '{ clientAuthState { authState } }';
    for (let i = 0; i < 50; i++) {
      const { clientAuthState } = (await this.client.ask(state)) as {
        clientAuthState: { authState: string };
      };
      if (clientAuthState.authState === 'Authorized') return;
      await this.client.signIn(this.email, PASSWORD).catch(() => {});
    }
    throw new Error('Could not sign in');
  }
  setOnline(isOnline: boolean): void {
    this.isOnline = isOnline;
    this.client.host.setOnline(isOnline);
  }
  /** Nothing waits out the time that a failure has set. */
  hurry(): void {
    if (!this.isOnline) return;
    this.client.host.setOnline(false);
    this.client.host.setOnline(true);
  }
  /** The program ends between two instructions; what is on disk is all that the next one has. */
  async kill(): Promise<void> {
    const { host: old, assembled } = this.client;
    const host = newHost(this.url);
    for (const name of await old.sql.list()) await host.sql.import(name, (await old.sql.open(name)).export());
    for (const [path, data] of old.files.all) host.files.all.set(path, data);
    for (const [key, value] of old.secureStore.all) host.secureStore.all.set(key, value);
    old.setOnline(false);
    this.closing.push(assembled.close().catch(() => {}));
    this.open = null;
    if (!this.isOnline) host.setOnline(false);
    this.client = await testClient(this.url, { host });
  }
  async close(): Promise<void> {
    await Promise.all([...this.closing, this.client.assembled.close()]);
  }

  private get store() {
    const store = this.client.assembled.accounts.current?.store;
    if (!store) throw new Error('Nobody is signed in');
    return store;
  }
  async notes(): Promise<Shown[]> {
    const nodes = await this.store.combined.getGraphNodesByType(createTraceContext('storm'), null, 'Note');
    return nodes.map(({ id, label, NodeFields, inputs, outputs }) => ({
      id,
      label,
      hash: (NodeFields.content as { hash?: string } | undefined)?.hash ?? '',
      isTrashed: Boolean(NodeFields.deleted),
      parent: Object.values(inputs.parent ?? {})[0]?.srcID ?? null,
      tags: Object.values(outputs.tags ?? {})
        .map(({ dstID }) => dstID)
        .sort(),
    }));
  }
  async ids(type: 'Notebook' | 'Tag'): Promise<string[]> {
    const refs = await this.store.combined.getGraphNodeRefsByType(createTraceContext('storm'), null, type);
    return refs.map(({ id }) => id).sort();
  }
  /** Null when the text can't be had now. */
  async read(id: string): Promise<OpenNote | null> {
    const { Note } = (await this.client.ask(
      'query ($id: String!) { Note(id: $id) { content { hash content } } }',
      { id },
    )) as { Note: { content: { hash: string; content: string | null } | null } | null };
    const { hash, content } = Note?.content ?? {};
    return typeof content === 'string' && hash ? { id, hash, text: content } : null;
  }
  async run(name: string, args: Record<string, string>): Promise<string> {
    const names = Object.keys(args);
    const head = names.map((arg) => `$${arg}: String!`).join(', ');
    const body = names.map((arg) => `${arg}: $${arg}`).join(', ');
    const answer = (await this.client.ask(
      `mutation (${head}) { ${name}(${body}) { result } }`,
      args,
    )) as Record<string, { result: string }>;
    return answer[name]!.result;
  }
  /** Answers the hash by which a text shows the file. */
  async attach(note: string, text: string): Promise<string> {
    const { files } = this.client.host;
    const bytes = new TextEncoder().encode(text);
    const path = `${files.cacheDir}/${text}.txt`;
    await files.write(path, bytes);
    const file = { path, mime: 'text/plain', filename: `${text}.txt` };
    await this.client.assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
    await files.unlink(path);
    return md5(bytes);
  }
  /** The hashes of the files that a note shows. */
  async filesOf(id: string): Promise<string[]> {
    const { Note } = (await this.client.ask(
      'query ($id: String!) { Note(id: $id) { attachments { isActive data { hash } } } }',
      { id },
    )) as { Note: { attachments: { isActive: boolean; data: { hash: string } }[] } | null };
    return (Note?.attachments ?? []).filter(({ isActive }) => isActive).map(({ data }) => data.hash);
  }
  /** Fails when it takes longer than that; the work itself goes on. */
  async sync(limit = 500): Promise<void> {
    const ticker = setInterval(() => this.hurry(), 20);
    const late = pause(limit).then(() => Promise.reject(new Error('It takes too long')));
    late.catch(() => {});
    try {
      const document = 'mutation { ForceDownsync(wait: true, flushMutations: true) { success } }';
      await Promise.race([this.client.ask(document), late]);
    } finally {
      clearInterval(ticker);
    }
  }
  isAllSent(): Promise<boolean> {
    return this.client.assembled.accounts.current!.work.flush(5000).then((isLeft) => !isLeft);
  }
}

/** Methods whose answers are worth losing: they have changed something. */
const CHANGES = /^(create|update|expunge|copy|rename|set|unset|upload)/;

/** Several storms can go over one service, each over an account of its own. */
type Trouble = (method: string) => Misfortune | undefined;
const storms = new WeakMap<object, Map<number, Trouble>>();
function stormsOf({ switches }: StormService['service']): Map<number, Trouble> {
  let known = storms.get(switches);
  if (!known) {
    const made = new Map<number, Trouble>();
    storms.set(switches, (known = made));
    switches.chance = (method, userID) => made.get(userID ?? 0)?.(method);
  }
  return known;
}

export async function runStorm(
  seed: number,
  running: StormService,
  tally: Tally = emptyTally(),
  /** Told of each step, for whoever looks for the reason of a failure. */
  tell: (text: string) => void = () => {},
  /** Given what a killed program has left, for whoever wants to see the storm fail. */
): Promise<void> {
  const chance = chanceOf(seed);
  const { service, url } = running;
  const email = `storm${seed}-${Date.now()}${Math.floor(Math.random() * 1e6)}@example.com`;
  const user = service.accounts.create({ email, password: PASSWORD });
  const library = service.library(user.id);

  let lastWord = 0;
  const newWord = () => `word${seed}${String(++lastWord).padStart(3, '0')}x`;
  const written = new Set<string>();
  const deleted = new Set<string>();
  /** Notes that came out of the trash again. */
  const restored = new Set<string>();
  /** What each text says, by its hash: a device that shows a hash shows that text. */
  const texts = new Map<string, string>();
  const files = library.table<ServiceFile>('resource');
  /** Where each file has arrived first: it goes with that note when the note is deleted for good. */
  const arrived = new Map<string, string>();
  const remember = () => {
    for (const note of library.table<ServiceNote>('note').values()) texts.set(note.hash, note.content);
    for (const { hash, noteGuid } of files.values()) if (!arrived.has(hash)) arrived.set(hash, noteGuid);
  };
  for (let i = chance.below(4); i > 0; i--) {
    const word = newWord();
    written.add(word);
    library.createNote({ seed: word, title: word, content: textOf([`<div>${word}</div>`]) });
  }
  remember();

  // ------------------------------------------------------------------------------------------ misfortunes

  let isStormy = false;
  const trouble = (method: string): Misfortune | undefined => {
    remember();
    const trouble = misfortune(method);
    if (trouble?.drop || trouble?.status) tell(`  ${method} fails: ${JSON.stringify(trouble)}`);
    else if (CHANGES.test(method)) tell(`  ${method}`);
    return trouble;
  };
  const misfortune = (method: string): Misfortune | undefined => {
    if (!isStormy) return undefined;
    const roll = chance.next();
    if (roll < 0.06 && CHANGES.test(method)) {
      tally.lostAnswers++;
      return { drop: 'after' };
    }
    if (roll < 0.09) {
      tally.brokenConnections++;
      return { drop: 'before' };
    }
    if (roll < 0.12) {
      tally.unavailable++;
      return { status: 503 };
    }
    return roll < 0.3 ? { delay: chance.below(6) } : undefined;
  };
  const storm = stormsOf(service);
  storm.set(user.id, trouble);

  // ------------------------------------------------------------------------------------------ what users do

  const devices = [new Device(url, email), new Device(url, email)] as const;
  const edit = async (device: Device, from: OpenNote, file = '') => {
    const lines = linesOf(from.text);
    const word = newWord();
    const gone: string[] = [];
    if (lines.length > 2 && chance.next() < 0.2)
      gone.push(...wordsOf(lines.splice(chance.below(lines.length), 1)[0]!));
    lines.splice(chance.below(lines.length + 1), 0, `<div>${word}${file}</div>`);
    const text = textOf(lines);
    const hash = await device.run('noteSetContent', {
      note: from.id,
      noteContent: text,
      prevNoteHash: from.hash,
    });
    tell(`  ${word} in ${from.id}, over ${from.hash.slice(0, 4)}, as ${hash.slice(0, 4)}`);
    // From here on the app says that it is saved.
    tally.edits++;
    written.add(word);
    texts.set(hash, text);
    for (const each of gone) deleted.add(each);
    device.open = { id: from.id, text, hash };
  };
  const actions: [weight: number, name: string, act: (device: Device) => Promise<unknown>][] = [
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
        written.add(word);
        const made = await device.read(id);
        if (made) texts.set(made.hash, noteContent);
      },
    ],
    [
      10,
      'edit',
      async (device) => {
        const live = (await device.notes()).filter((note) => !note.isTrashed);
        const note = chance.of(live);
        const read = note && (await device.read(note.id));
        if (read) await edit(device, read);
      },
    ],
    [
      2,
      'attach',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        const read = note && (await device.read(note.id));
        if (!read) return;
        const hash = await device.attach(read.id, `file${newWord()}`);
        await edit(device, read, `<qd-media type="text/plain" hash="${hash}"/>`);
        tally.files++;
      },
    ],
    [5, 'type on', async (device) => device.open && edit(device, device.open)],
    [
      2,
      'trash',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        if (!note) return;
        await device.run('noteDelete', { note: note.id });
        tell(`  ${note.id} with ${note.hash.slice(0, 4)}`);
        // What arrived in the moment before is thrown away with the rest.
        const there = (await device.notes()).find(({ id, isTrashed }) => id === note.id && isTrashed);
        for (const hash of [note.hash, there?.hash ?? ''])
          for (const word of wordsOf(texts.get(hash) ?? '')) deleted.add(word);
      },
    ],
    [
      1,
      'restore or expunge',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => isTrashed));
        if (!note) return;
        const isForGood = chance.next() < 0.5;
        await device.run(isForGood ? 'noteExpunge' : 'noteRestore', { note: note.id });
        tell(`  ${note.id} ${isForGood ? 'is gone for good' : 'is back'}`);
        if (!isForGood) return void restored.add(note.id);
        for (const word of wordsOf(texts.get(note.hash) ?? '')) deleted.add(word);
      },
    ],
    [1, 'new notebook', (device) => device.run('notebookCreate', { label: `Book ${newWord()}` })],
    [
      2,
      'move',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        const targetContainer = chance.of(await device.ids('Notebook'));
        if (note && targetContainer) await device.run('noteMoveInternal', { note: note.id, targetContainer });
      },
    ],
    [1, 'new tag', (device) => device.run('tagCreate', { name: `Tag ${newWord()}` })],
    [
      2,
      'tag',
      async (device) => {
        const note = chance.of((await device.notes()).filter(({ isTrashed }) => !isTrashed));
        const tag = chance.of(await device.ids('Tag'));
        if (note && tag)
          await device.run(chance.next() < 0.8 ? 'tagAddNote' : 'tagRemoveNote', { note: note.id, tag });
      },
    ],
    [3, 'on or off line', async (device) => device.setOnline(!device.isOnline)],
    [5, 'sync', async (device) => device.sync()],
    [2, 'start a sync', async (device) => void device.sync().catch(() => {})],
    [2, 'hurry', async (device) => device.hurry()],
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
        service.accounts.endSessions(user.id, 'expired');
      },
    ],
    [2, 'wait', () => pause(chance.below(20))],
  ];
  const weights = actions.reduce((sum, [weight]) => sum + weight, 0);
  const pick = () => {
    let at = chance.next() * weights;
    for (const action of actions) {
      at -= action[0];
      if (at < 0) return action;
    }
    return actions[0]!;
  };

  // ------------------------------------------------------------------------------------------ the storm, and the calm

  const problems: string[] = [];
  try {
    for (const device of devices) {
      await device.start();
      // Some first downloads are done before the storm comes up.
      if (chance.next() < 0.7) await device.sync(5000).catch(() => {});
    }
    isStormy = true;
    for (let i = 0; i < STEPS; i++) {
      const device = chance.of(devices)!;
      const [, name, act] = pick();
      // A session that has ended asks the user to sign in again; until then the device works on by itself.
      if (device.isOnline && chance.next() < 0.3) await device.signIn().catch(() => {});
      tell(`${i} device ${devices.indexOf(device)} ${name}`);
      await act(device).catch((error) => tell(`  refused: ${error.name} ${error.message}`));
    }
    isStormy = false;
    tell('calm');
    problems.push(...(await settle(devices, library, tell)));
  } finally {
    storm.delete(user.id);
    await Promise.all(devices.map((device) => device.close().catch(() => {})));
  }

  const notes = [...library.table<ServiceNote>('note').values()];
  tally.conflicts += notes.filter(({ attributes }) => attributes.conflictSourceNoteGuid).length;
  const alive = new Set(notes.filter((note) => !note.deleted).flatMap((note) => wordsOf(note.content)));
  for (const word of written) if (!alive.has(word) && !deleted.has(word)) problems.push(`${word} is lost`);
  problems.push(...doubles(notes.filter(({ guid }) => !restored.has(guid))));
  const isLeft = (hash: string) => library.table('note').has(arrived.get(hash) ?? hash);
  for (const note of notes) {
    const has = note.resources.map((id) => files.get(id)?.hash);
    for (const hash of filesOf(note.deleted ? '' : note.content)) {
      const times = has.filter((each) => each === hash).length;
      if (times > 1 || (times < 1 && (isLeft(hash) || !arrived.has(hash))))
        problems.push(`${note.guid} has its file ${hash} ${times} times`);
    }
  }
  for (const kind of ['tag', 'notebook']) {
    const names = [...library.table<{ name: string }>(kind).values()].map(
      ({ name }) => wordsOf(name)[0] ?? name,
    );
    if (new Set(names).size < names.length) problems.push(`A ${kind} exists twice: ${names.join(', ')}`);
  }
  if (problems.length) throw new Error(`Seed ${seed}: ${problems.join('; ')}`);
}

/** A text stands in one note, and once more in each copy that a conflict has left. */
function doubles(notes: readonly ServiceNote[]): string[] {
  const seen = new Map<string, string>();
  const found: string[] = [];
  for (const { content, attributes, guid, deleted } of notes) {
    // What somebody has thrown away may have been kept a second time, and come back later.
    if (deleted) continue;
    const key = `${attributes.conflictSourceNoteGuid ?? ''} ${content}`;
    if (seen.has(key))
      found.push(`${guid} and ${seen.get(key)} say the same: ${wordsOf(key)} (${key.slice(0, 8)})`);
    seen.set(key, guid);
  }
  return found;
}

type Library = ReturnType<StormService['service']['library']>;
async function settle(
  devices: readonly Device[],
  library: Library,
  tell: (text: string) => void,
): Promise<string[]> {
  let problems: string[] = [];
  for (let round = 0; round < 40; round++) {
    problems = [];
    for (const device of devices) {
      device.setOnline(true);
      device.hurry();
      await device.signIn();
      await device
        .sync(5000)
        .catch((error) => problems.push(`Synchronization fails: ${error.name} ${error.message}`));
      if (!(await device.isAllSent())) problems.push('Changes are left unsent');
    }
    if (problems.length === 0) problems = await differences(devices, library);
    if (problems.length === 0) return [];
    tell(`not yet: ${problems.join('; ')}`);
    await pause(20 + round * 5);
  }
  return problems;
}

async function differences(devices: readonly Device[], library: Library): Promise<string[]> {
  const found: string[] = [];
  const notes = [...library.table<ServiceNote>('note').values()];
  const expected = new Map(
    notes.map((note) => [
      note.guid,
      JSON.stringify([
        note.title,
        note.hash,
        Boolean(note.deleted),
        note.notebookGuid,
        [...note.tagGuids].sort(),
      ]),
    ]),
  );
  for (const [i, device] of devices.entries()) {
    const shown = await device.notes();
    for (const note of shown) {
      const state = JSON.stringify([note.label, note.hash, note.isTrashed, note.parent, note.tags]);
      const wanted = expected.get(note.id);
      if (wanted === undefined) found.push(`Device ${i} has ${note.id}, the service doesn't`);
      else if (wanted !== state) found.push(`Device ${i} has ${state} for ${wanted}`);
      else if (!note.isTrashed) {
        const text = (await device.read(note.id))?.text;
        if (text !== library.table<ServiceNote>('note').get(note.id)?.content)
          found.push(`Device ${i} shows another text of ${note.id}`);
        const files = [...library.table<ServiceFile>('resource').values()]
          .filter(({ noteGuid, active }) => noteGuid === note.id && active)
          .map(({ hash }) => hash);
        if (files.sort().join() !== (await device.filesOf(note.id)).sort().join())
          found.push(`Device ${i} shows other files of ${note.id}`);
      }
    }
    if (shown.length < expected.size) found.push(`Device ${i} lacks ${expected.size - shown.length} notes`);
    for (const [type, table] of [
      ['Notebook', 'notebook'],
      ['Tag', 'tag'],
    ] as const) {
      const ids = [...library.table(table).keys()].sort();
      if (ids.join() !== (await device.ids(type)).join()) found.push(`Device ${i} has other ${table}s`);
    }
  }
  return found;
}
