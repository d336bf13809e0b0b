/** A device in a storm, and what people do with it. */
import { md5 } from '../../../core/md5';
import { createTraceContext } from '../../../core/trace';
import { type FakeWorkerHost, fakeWorkerHost } from '../../../host/fake/worker';
import type { HttpResponse } from '../../../host/types';
import type { BlockChanges } from '../../../qdml';
import { PERSONAL_USER_REF } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import { DRAFT_TABLE } from '../../engine/graph/keyValue';
import { HELD_ALONE } from '../../engine/graph/layout';
import { testBoards } from '../../host/testBoards';
import { testClient } from '../../host/testClient';
import { fileHeadersFor, uploadToService } from '../../service';
import type { NativeUploadRequest } from '../../service/resources/upload';
import { pause } from './clock';
import { argsOf, type Fields } from './tasks';
import { COMMANDS } from './trouble';

export const linesOf = (text: string): string[] => text.match(/<div>.*?<\/div>/g) ?? [];
let sessions = 0;
/** What the editor puts into the journal when whole lines have changed. */
function changesOf(below: string, revision: number, text: string): BlockChanges {
  const blocks: BlockChanges['blocks'] = [];
  const head = below.indexOf('>') + 1;
  const order: NonNullable<BlockChanges['order']> = [[0, head]];
  for (const line of linesOf(text)) {
    const at = below.indexOf(line);
    if (at >= 0) order.push([at, at + line.length]);
    else {
      const id = blocks.length + 1;
      blocks.push({ id, position: order.length, text: line });
      order.push(id);
    }
  }
  order.push([below.lastIndexOf('<'), below.length]);
  return { base: revision, baseLength: below.length, revision: revision + 1, blocks, removed: [], order };
}

type Carry = (ask: () => Promise<HttpResponse>) => Promise<HttpResponse>;
function newHost(url: string, carry: Carry): FakeWorkerHost {
  const host: FakeWorkerHost = fakeWorkerHost({
    serviceUrl: url,
    headersFor: (key) => fileHeadersFor(host.secureStore, key),
    upload: (request, file) =>
      uploadToService(host.http, request as unknown as NativeUploadRequest, file as Uint8Array),
  });
  const { request } = host.http;
  host.http.request = (asked) => carry(() => request(asked));
  return host;
}

type Client = Awaited<ReturnType<typeof testClient>>;
export interface OpenNote {
  id: string;
  text: string;
  /** The hash of the saved text on which this one is based, and that text if it is known. */
  hash: string;
  before: string | null;
  /** The editor's session in the journal. */
  session: string;
  revision: number;
  isUnsaved: boolean;
}
interface Shown {
  id: string;
  label: string;
  hash: string;
  isTrashed: boolean;
  parent: string | null;
  tags: string[];
}

export interface DeviceOptions {
  url: string;
  person: Readonly<{ email: string; password: string }>;
  isStreaming: boolean;
  /** May lose or change a request and its answer on the way. */
  carry: Carry;
}
/** Errors of the disk, of the connection and of the service itself, which refuse nothing. */
const NO_REFUSAL = /disk I\/O|SQLITE_FULL|Failed to parse|errorCode=4|NetworkException|http\.\d/;
/** Tables that a new download fills again, and that may be damaged. */
const REPLACEABLE = ['node', 'cols', 'cached', 'state', 'context', 'lane', 'changed'];

export class Device {
  private readonly options: DeviceOptions;
  client!: Client;
  isOnline = true;
  /** The note in the editor, whose text may be older than what has arrived since. */
  open: OpenNote | null = null;
  /** The words that were written here. */
  readonly own = new Set<string>();
  private readonly closing: Promise<unknown>[] = [];
  private isFull = false;
  private isFailing = () => false;
  /** Set if the app couldn't start, and offers only "Try again". */
  private unopened: FakeWorkerHost | null = null;

  isStreaming: boolean;

  constructor(options: DeviceOptions) {
    this.options = options;
    this.isStreaming = options.isStreaming;
  }
  private newHost(): FakeWorkerHost {
    return newHost(this.options.url, this.options.carry);
  }
  private newClient(host: FakeWorkerHost): Promise<Client> {
    const params = { syncConfig: { stream: { isEnabled: this.isStreaming } } };
    return testClient(this.options.url, { host, params, plugins: [testBoards] });
  }
  private get host(): FakeWorkerHost {
    return this.unopened ?? this.client.host;
  }
  private async openOn(host: FakeWorkerHost): Promise<void> {
    this.unopened = host;
    this.client = await this.newClient(host);
    this.unopened = null;
  }
  async tryAgain(): Promise<void> {
    if (this.unopened) await this.openOn(this.unopened);
  }
  async start(): Promise<void> {
    await this.openOn(this.newHost());
    await this.signIn();
  }
  async signIn(): Promise<void> {
    await this.tryAgain();
    const state = '{ clientAuthState { authState } }';
    for (let i = 0; i < 50; i++) {
      const { clientAuthState } = (await this.client.ask(state)) as {
        clientAuthState: { authState: string };
      };
      if (clientAuthState.authState === 'Authorized') return;
      const { email, password } = this.options.person;
      await this.client.signIn(email, password).catch(() => {});
    }
    throw new Error('Could not sign in');
  }
  async signOut(): Promise<void> {
    this.open = null;
    await this.client.ask('mutation { clientLogout(reason: "user signed out") { success } }');
  }
  setOnline(isOnline: boolean): void {
    this.isOnline = isOnline;
    this.host.setOnline(isOnline);
  }
  /** Tells the device that the network is back, so that nothing waits for its next try. */
  hurry(): void {
    if (!this.isOnline) return;
    this.host.network.report(false);
    this.host.network.report(true);
  }
  /** Loses the network and finds it again, as every phone does many times a day. */
  reconnect(): void {
    this.setOnline(false);
    this.setOnline(true);
  }
  setDisk(isFull: boolean, isFailing: () => boolean): void {
    this.isFull = isFull;
    this.isFailing = isFailing;
    this.host.sql.setFull(isFull);
    this.host.sql.isFailing = isFailing;
  }
  /** Kills the app between two instructions, and starts it again with what is on disk. */
  async kill({ isDamaged = false } = {}): Promise<void> {
    const { host: old } = this;
    const { assembled } = this.client;
    const host = this.newHost();
    for (const name of await old.sql.list()) await host.sql.import(name, (await old.sql.open(name)).export());
    for (const [path, data] of old.files.all) host.files.all.set(path, data);
    for (const [key, value] of old.secureStore.all) host.secureStore.all.set(key, value);
    old.setOnline(false);
    this.closing.push(assembled.close().catch(() => {}));
    this.open = null;
    if (!this.isOnline) host.setOnline(false);
    const accounts = (await host.sql.list()).filter((name) => name.startsWith('user-'));
    if (isDamaged) for (const name of accounts) await host.sql.damage(name, REPLACEABLE);
    host.sql.setFull(this.isFull);
    host.sql.isFailing = this.isFailing;
    await this.openOn(host);
  }
  /** Switches the stream on and restarts the app. */
  switchStreamOn(): Promise<void> {
    this.isStreaming = true;
    return this.kill();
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
    const nodes = await this.nodes('Note');
    return nodes.map(({ id, label, NodeFields, inputs, outputs }) => ({
      id,
      label,
      hash: NodeFields.content?.hash ?? '',
      isTrashed: Boolean(NodeFields.deleted),
      parent: Object.values(inputs.parent ?? {})[0]?.srcID ?? null,
      tags: Object.values(outputs.tags ?? {})
        .map(({ dstID }) => dstID)
        .sort(),
    }));
  }
  nodes<T extends string>(type: T): Promise<NodeRecord<T>[]> {
    return this.store.combined.getGraphNodesByType(createTraceContext('storm'), null, type);
  }
  /** With the stack of a notebook, or the tag above another. */
  async things(
    type: 'Notebook' | 'Tag' | 'SavedSearch' | 'Board',
  ): Promise<{ id: string; label: string; place: string }[]> {
    return (await this.nodes(type)).map(({ id, label, inputs }) => {
      const [edge] = Object.values({ ...inputs.stack, ...(type === 'Tag' && inputs.parent) });
      return { id, label, place: edge?.srcID.replace('Stack:', '') ?? '' };
    });
  }
  async ids(type: 'Notebook' | 'Tag' | 'Board'): Promise<string[]> {
    return (await this.things(type)).map(({ id }) => id).sort();
  }
  /** Where new notes go. */
  ownNotebook(): string | undefined {
    const user = this.store.combined.read(null, PERSONAL_USER_REF);
    return Object.values(user?.outputs.defaultNotebook ?? {})[0]?.dstID;
  }
  /** The text that the device has of a note. */
  cached(id: string): string | null {
    const path = 'content.content';
    const text = this.store.combined.readCached(null, { id, type: 'Note' }, path)?.values[path];
    return typeof text === 'string' ? text : null;
  }
  /** All that people have written and that it has. A guest doesn't bring back what is in the trash. */
  async texts(isGuest: boolean): Promise<string> {
    const shown = (await this.notes()).filter(({ isTrashed }) => !isGuest || !isTrashed);
    const notes = shown.map(({ id }) => this.cached(id));
    const tasks = (await this.nodes('Task')).map(({ label }) => label);
    return [...notes, ...tasks, this.kept()].join();
  }
  /** Null if the text isn't available now. */
  async read(id: string): Promise<{ text: string; hash: string } | null> {
    const { Note } = (await this.client.ask(
      'query ($id: String!) { Note(id: $id) { content { hash content } } }',
      { id },
    )) as { Note: { content: { hash: string; content: string | null } | null } | null };
    const { hash, content } = Note?.content ?? {};
    return typeof content === 'string' && hash ? { hash, text: content } : null;
  }

  // What the editor does, in the order in which it does it.

  /** Opens a note. Text that an earlier session couldn't save appears in place of the note's own. */
  async openNote(id: string): Promise<OpenNote | null> {
    if (this.open?.isUnsaved)
      await this.client
        .ask('mutation ($session: String!) { noteSaveDraft(session: $session) { success } }', {
          session: this.open.session,
        })
        .catch(() => {});
    this.open = null;
    const session = `${String(Date.now()).padStart(15, '0')}-${++sessions}`;
    const { noteTakeDraft: kept } = (await this.client.ask(
      'mutation ($id: String!, $session: String!) { noteTakeDraft(note: $id, session: $session) { text hash } }',
      { id, session },
    )) as { noteTakeDraft: { text: string | null; hash: string | null } };
    const read = await this.read(id);
    if (!read) return null;
    const isUnsaved = kept.text !== null;
    const before = isUnsaved ? null : read.text;
    return {
      ...{ id, text: kept.text ?? read.text, hash: kept.hash ?? read.hash, before },
      ...{ session, revision: 0, isUnsaved },
    };
  }
  /** Resolves when the text is in the journal. */
  async type(from: OpenNote, text: string): Promise<void> {
    const { id: note, session, revision } = from;
    const baseHash = from.isUnsaved ? null : from.hash;
    const keep = async (more = {}) => {
      const { noteKeepDraft } = (await this.client.ask(
        `mutation ($session: String!, $note: String, $baseHash: String, $baseText: String, $changes: JSON) {
          noteKeepDraft(session: $session, note: $note, baseHash: $baseHash, baseText: $baseText, changes: $changes) { isKept }
        }`,
        { session, note, baseHash, changes: changesOf(from.text, revision, text), ...more },
      )) as { noteKeepDraft: { isKept: boolean } };
      return noteKeepDraft.isKept;
    };
    if (!(await keep()) && !(await keep({ baseText: from.text }))) throw new Error('The journal is deaf');
    this.open = { ...from, text, revision: revision + 1, isUnsaved: true };
  }
  async save(): Promise<void> {
    const open = this.open!;
    const before = open.before !== null && { textBefore: open.before };
    const args = { note: open.id, noteContent: open.text, prevNoteHash: open.hash, ...before };
    const hash = await this.run('noteSetContent', args);
    this.open = { ...open, hash, before: open.text, isUnsaved: false };
  }
  async dropDraft(): Promise<void> {
    const { session, id: note, revision, hash } = this.open!;
    await this.client.ask(
      `mutation ($session: String!, $note: String!, $revision: Float, $hash: String) {
        noteDropDraft(session: $session, note: $note, revision: $revision, hash: $hash) { success }
      }`,
      { session, note, revision, hash },
    );
  }
  /** The sessions that have something in the journal. */
  async drafts(): Promise<string[]> {
    const trc = createTraceContext('storm');
    const keys = await this.store.keyValues.transact(trc, 'drafts', (tx) =>
      tx.getKeys(trc, null, DRAFT_TABLE),
    );
    return [...new Set(keys.map((key) => key.split(' ')[0]!))];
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
  /** Like `run`, for arguments that aren't only texts. */
  async change(name: string, args: Fields): Promise<string> {
    const answer = (await this.client.ask(`mutation { ${name}(${argsOf(args)}) { result } }`)) as Record<
      string,
      { result: string }
    >;
    return answer[name]!.result;
  }
  private async newFile(text: string) {
    const { files } = this.client.host;
    const path = `${files.cacheDir}/${text}.txt`;
    await files.write(path, new TextEncoder().encode(text));
    return { path, mime: 'text/plain', filename: `${text}.txt` };
  }
  /** Attaches a file. Returns the hash by which a text shows it. */
  async attach(note: string, text: string): Promise<string> {
    const file = await this.newFile(text);
    await this.client.assembled.engine.uploadFile({ ...file, parentID: note, parentType: 'Note' });
    await this.client.host.files.unlink(file.path);
    return md5(text);
  }
  /** Hands something over that is to come into the note: from then on it is on disk. */
  async keepAddition(id: string, note: string, markup: string, file?: string): Promise<void> {
    const addition = { note, markup, ...(file && { files: [await this.newFile(file)] }) };
    await this.client.ask(
      'mutation ($id: String!, $addition: JSON) { additionKeep(id: $id, addition: $addition) { isDone } }',
      { id, addition },
    );
  }
  async finishAddition(id: string): Promise<void> {
    await this.client.ask('mutation ($id: String!) { additionFinish(id: $id) { note } }', { id });
  }
  /** What is still to come into a note. */
  async additions(): Promise<string[]> {
    const answer = (await this.client.ask('{ UnfinishedAdditions { id } }')) as {
      UnfinishedAdditions: { id: string }[];
    };
    return answer.UnfinishedAdditions.map(({ id }) => id);
  }
  /** Accepts all invitations. Returns whether there were any. */
  async joinAll(): Promise<boolean> {
    await this.sync(5000).catch(() => {});
    const { InvitationsForMe } = (await this.client.ask('{ InvitationsForMe { list { id } } }')) as {
      InvitationsForMe: { list: { id: string }[] };
    };
    for (const { id: invitation } of InvitationsForMe.list)
      await this.run('invitationAccept', { invitation });
    return InvitationsForMe.list.length > 0;
  }
  /** Creates a note together with a file, which its text shows. */
  async import(label: string, noteContent: string, text: string): Promise<string> {
    const { noteImport } = (await this.client.ask(
      `mutation ($label: String!, $noteContent: String!, $files: [AttachmentImportInfo!]) {
        noteImport(label: $label, untitledNoteLabel: "-", noteContent: $noteContent, attachments: $files) { noteID }
      }`,
      { label, noteContent, files: [await this.newFile(text)] },
    )) as { noteImport: { noteID: string } };
    return noteImport.noteID;
  }
  /** The hashes of the files that a note shows. */
  async filesOf(id: string): Promise<string[]> {
    const { Note } = (await this.client.ask(
      'query ($id: String!) { Note(id: $id) { attachments { isActive data { hash } } } }',
      { id },
    )) as { Note: { attachments: { isActive: boolean; data: { hash: string } }[] } | null };
    return (Note?.attachments ?? []).filter(({ isActive }) => isActive).map(({ data }) => data.hash);
  }
  /** Fails if it takes longer than `limit`; the work itself goes on. */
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
  /** Sends what can be sent. */
  async flush(): Promise<void> {
    await this.client.assembled.accounts.current!.work.flush(5000);
  }
  /** What still has to be sent. Refused changes aren't part of it: they wait for the user. */
  async unsent(): Promise<string[]> {
    const waiting = this.store.pending
      .load()
      // Without a stream commands wait.
      .filter(({ name, state }) => state !== 'refused' && (this.isStreaming || !COMMANDS.test(name)));
    const files = (await this.client.host.sql.list()).filter((name) => name.startsWith('user-'));
    // The newest file is in use, and knows which older ones it has taken over.
    const left = files.slice(0, -1).filter((name) => this.store.disk.getMeta(`rescued ${name}`) === null);
    return [...waiting.map(({ name, state }) => `${name} ${state}`), ...left];
  }
  /** The notes whose newest state the service may have lost. */
  heldAlone(): string[] {
    return this.store.sync.customKeys(HELD_ALONE);
  }
  /** Changes that count as refused although the service never refused them. */
  givenUp(): string[] {
    return this.store.pending
      .load()
      .filter(({ state, refusal }) => state === 'refused' && NO_REFUSAL.test(JSON.stringify(refusal)))
      .map(({ name, refusal }) => `${name} was given up: ${JSON.stringify(refusal)}`);
  }
  /** The refused changes and unsaved texts that the device keeps, all of which it shows. */
  kept(): string {
    const rows = this.store.disk.rows(
      'select json from pending union all select json from kv where tbl = ?',
      DRAFT_TABLE,
    );
    return rows.join();
  }
}
