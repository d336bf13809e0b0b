/** Ten people go on writing while everything happens to the service that can. */
import { cpSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, onTestFinished, test } from 'vitest';
import { chanceOf } from '../core/chance';
import {
  NoteStore,
  QDRSNotFoundException,
  type TAuthenticationResult,
  type TNote,
  UserStore,
  UtilityStore,
} from '../protocol/service';
import { CHANGE_HEADER, readReply, writeCall } from '../protocol/thrift/call';
import type { MethodDef } from '../protocol/thrift/types';
import { testProgram } from './testProcess';

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms));

/** A service in its own process and folder, whose disk can be full. It keeps its address when it starts again. */
async function startService() {
  const top = mkdtempSync(join(tmpdir(), 'endurance-'));
  // Both folders lie in `top`, so that removing it at the end clears away the data and the backup
  // together.
  const [dataDir, backup] = [join(top, 'now'), join(top, 'backup')];
  // The child takes its folder and port from the arguments and sends its address once it is ready,
  // which is what `start` waits for. Accounts are made only if they aren't found, because after a
  // restart the folder already holds them. Each message sets whether the disk is full and is
  // answered with "done".
  const program = await testProgram(`
    import { startNoteService } from './index.ts';
    import { testDisk } from './testDisk.ts';
    const disk = testDisk();
    process.on('message', (isFull) => { disk.isFull = isFull; process.send('done'); });
    const [, , dataDir, port] = process.argv;
    const { url, service } = await startNoteService({ dataDir, port: Number(port) });
    for (let i = 0; i < 10; i++) {
      const email = i + '@example.com';
      if (!service.accounts.find(email)) service.accounts.create({ email, password: 'secret1' });
    }
    process.send(url);`);
  let url = '';
  let child: ReturnType<typeof program>;
  // Takes the next message, whatever it is, so there must be one question at a time. If the
  // process ends first, the wait fails instead of lasting until the timeout. The listener that
  // comes second settles a promise that is already settled, which does nothing.
  const answer = () =>
    new Promise<string>((done, fail) => {
      child.once('message', (text) => done(String(text)));
      child.once('exit', () => fail(new Error('The service has ended')));
    });
  const start = async () => {
    // Port 0 lets the system choose a free one at the first start. Later starts take the port from
    // `url`, because the writers hold on to the address they got at the beginning.
    child = program(dataDir, url ? new URL(url).port : '0');
    url = await answer();
  };
  const kill = async () => {
    // The listener is set before the signal is sent, so the exit can't be missed. SIGKILL gives
    // the process no chance to finish or tidy up anything.
    const ended = new Promise((done) => child.once('exit', done));
    child.kill('SIGKILL');
    await ended;
  };
  await start();
  // Runs after a failed test too. The process has to be gone before its folder is removed.
  onTestFinished(async () => {
    await kill();
    rmSync(top, { recursive: true, force: true });
  });
  return {
    url,
    start,
    kill,
    // Waits for the child's "done", so the disk has changed its state by the time this returns.
    async setFull(isFull: boolean) {
      child.send(isFull);
      await answer();
    },
    // The service goes on running while its folder is copied.
    save: () => cpSync(dataDir, backup, { recursive: true }),
    // The folder is removed first, as files that are younger than the backup would otherwise stay
    // among the old ones. The service must be stopped by then.
    putBack() {
      rmSync(dataDir, { recursive: true });
      cpSync(backup, dataDir, { recursive: true });
    },
  };
}

interface NoteAnswer {
  updated?: boolean;
  note?: TNote;
}
/**
 * The service may hold any text from `kept` on: the later ones were sent, but it isn't known
 * whether they were stored.
 */
interface Written {
  /** All that was ever sent, the oldest first. */
  texts: string[];
  /** The index of the newest one that the service has acknowledged. */
  kept: number;
  /**
   * Sent along with the next update, which is accepted only if the service has the same number for
   * the note.
   */
  usn: number;
}
/** Writes new notes and goes on in old ones, and repeats what isn't answered, as devices do. */
class Writer {
  readonly notes = new Map<string, Written>();
  /** All numbers of changes that this person ever got. */
  readonly numbers = new Set<number>();
  /**
   * Looked at between two writes, so a write that is under way is still finished.
   */
  isEnding = false;
  /** The request that is under way; null if it got no answer. */
  attempt: Promise<{ status: number; bytes: Uint8Array } | null> = Promise.resolve(null);
  private token = '';
  private count = 0;
  readonly name: string;
  private readonly url: string;
  constructor(url: string, name: string) {
    this.url = url;
    this.name = name;
  }
  /**
   * The body and the name of the change are made once, before the loop. Every repeat therefore
   * carries the same name, by which a change whose answer was lost can be told from a new one.
   */
  async call<T>(store: string, name: string, method: MethodDef, args: object): Promise<T> {
    const change = `${this.name} ${this.count++}`;
    const body = writeCall(name, method, 1, { authenticationToken: this.token, ...args });
    for (;;) {
      const headers: Record<string, string> = this.token ? { [CHANGE_HEADER]: change } : {};
      const request = { method: 'POST', body: body as BodyInit, headers };
      const ask = async () => {
        const response = await fetch(`${this.url}/shard/s1/${store}`, request);
        // Reading the body belongs to the attempt, so a connection that breaks halfway counts as
        // no answer.
        return { status: response.status, bytes: new Uint8Array(await response.arrayBuffer()) };
      };
      // This promise never rejects, which lets `restore` wait for it without handling errors.
      this.attempt = ask().catch(() => null);
      const answer = await this.attempt;
      if (answer?.status === 200) return readReply(name, method, answer.bytes) as T;
      // No answer and status 507, a full disk, lead to another try after 20 ms. Any other status
      // ends the writer and with it the test.
      if (answer && answer.status !== 507) throw new Error(`${name}: ${answer.status}`);
      await wait(20);
    }
  }
  async signIn(): Promise<void> {
    const parameters = { usernameOrEmail: this.name, password: 'secret1', consumerKey: 'k' };
    const method = UserStore.authenticateLongSessionV2;
    const answer = await this.call<TAuthenticationResult>('qdrs/user', 'authenticateLongSessionV2', method, {
      parameters,
    });
    this.token = answer.authenticationToken!;
  }
  read = (guid: string) =>
    this.call<TNote>('notestore', 'getNote', NoteStore.getNote, { guid, withContent: true });

  /**
   * A writer has one write under way at a time, so the acknowledged text is the last one: with
   * three texts `kept` becomes 2. `numbers` isn't set back by `restore`, so numbers given after
   * the backup must not be given again either.
   */
  private acknowledge(guid: string, written: Written, usn: number): void {
    expect(this.numbers, 'a number is given once').not.toContain(usn);
    this.numbers.add(usn);
    this.notes.set(guid, Object.assign(written, { usn, kept: written.texts.length - 1 }));
  }
  async write(chance: ReturnType<typeof chanceOf>): Promise<void> {
    while (!this.isEnding) {
      const text = `<qd-note><div>${this.name} ${this.count}</div></qd-note>`;
      // The undefined entry means a new note. As long as there are no notes it is the only choice,
      // so the first round creates one.
      const [guid, written] = (chance.of([...this.notes, undefined]) as [string, Written] | undefined) ?? [];
      if (!guid || !written) {
        const note = { seed: text, title: this.name, content: text };
        const made = await this.call<TNote>('notestore', 'createNote', NoteStore.createNote, { note });
        // A new note is remembered only once it is acknowledged, so one that got no answer isn't
        // looked for at the end.
        this.acknowledge(made.guid!, { texts: [text], kept: 0, usn: 0 }, made.updateSequenceNum!);
        continue;
      }
      // Added before it is sent, because the service may store it even if no answer arrives.
      written.texts.push(text);
      const note = { guid, title: this.name, content: text, updateSequenceNum: written.usn };
      const method = UtilityStore.updateNoteIfUsnMatches;
      const answer = await this.call<NoteAnswer>('utility', 'updateNoteIfUsnMatches', method, {
        note,
        options: {},
      }).catch((error) => {
        // It is younger than the backup to which the service was put back.
        if (error instanceof QDRSNotFoundException && !this.notes.has(guid)) return null;
        // A note that is still in `notes` should be there, so its absence is a real failure.
        throw error;
      });
      if (!answer) continue;
      // A refused update brings the present number of the note, which the next try sends. This
      // happens after a restore, when the service is back at an older number. `kept` stays where
      // it is, since the text wasn't taken.
      const usn = answer.note!.updateSequenceNum!;
      if (answer.updated) this.acknowledge(guid, written, usn);
      else written.usn = usn;
    }
  }
}

test('a service that is killed, filled up and put back to a backup in turn gives back every acknowledged note', {
  timeout: 180_000,
}, async () => {
  const service = await startService();
  const writers = Array.from({ length: 10 }, (_, i) => new Writer(service.url, `${i}@example.com`));
  await Promise.all(writers.map((writer) => writer.signIn()));
  // Each writer has a fixed seed of its own, from 1 to 10.
  const work = Promise.all(writers.map((writer, i) => writer.write(chanceOf(i + 1))));
  // A failure is reported where the test waits for everybody.
  work.catch(() => {});

  const troubles = {
    async kill() {
      await service.kill();
      await service.start();
    },
    async fill() {
      await service.setFull(true);
      await wait(400);
      // Everybody can read.
      for (const writer of writers)
        for (const guid of [...writer.notes.keys()].slice(0, 1)) await writer.read(guid);
      await service.setFull(false);
    },
    async 'kill while it is full'() {
      await service.setFull(true);
      await wait(200);
      await service.kill();
      await service.start();
    },
    async restore() {
      // Noted before the copy, with no wait in between. Whatever counts as acknowledged here was
      // stored before the copy began, so the backup must hold it or something newer.
      const acknowledged = writers.map(
        ({ notes }) => new Map([...notes].map(([guid, { kept }]) => [guid, kept])),
      );
      service.save();
      // Gives the service changes that the backup lacks, so that putting it back really loses
      // something.
      await everybodyWrites();
      await service.kill();
      // Answers that were on their way arrive.
      await Promise.all(writers.map(({ attempt }) => attempt));
      // Lets the writers deal with the answers that have just arrived. Otherwise one could raise
      // `kept` or add a note after both were set back below.
      await wait(0);
      service.putBack();
      for (const [i, { notes }] of writers.entries())
        for (const [guid, written] of notes) {
          // If `kept` was 2 at the backup and 5 at the kill, it becomes 2 again, while the texts
          // stay, as the backup may hold a later one. Notes that weren't acknowledged by then are
          // dropped.
          const kept = acknowledged[i]!.get(guid);
          if (kept === undefined) notes.delete(guid);
          else written.kept = kept;
        }
      await service.start();
    },
  };
  /** However long that takes on this machine. */
  const everybodyWrites = async () => {
    // Counts numbers instead of notes, because `restore` removes notes while `numbers` only grows.
    // Each writer needs at least four new acknowledgements.
    const before = writers.map(({ numbers }) => numbers.size);
    const hasWritten = ({ numbers }: Writer, i: number) => numbers.size > before[i]! + 3;
    // Racing with `work` makes the error of a writer end this wait, which would otherwise go on
    // without end.
    while (!writers.every(hasWritten)) await Promise.race([work, wait(10)]);
  };
  for (let round = 0; round < 2; round++)
    for (const trouble of Object.values(troubles)) {
      // Writing before each trouble also shows that the service has recovered from the one before.
      await everybodyWrites();
      await trouble();
    }
  await everybodyWrites();
  for (const writer of writers) writer.isEnding = true;
  await work;

  for (const writer of writers)
    for (const [guid, { texts, kept }] of writer.notes) {
      const { content } = await writer.read(guid);
      // With five texts and `kept` at 3, the texts at 3 and 4 are right. An older one would mean
      // that an acknowledged text was lost.
      expect(texts.slice(kept), `${writer.name}, ${guid}`).toContain(content);
    }
});
