import { expect, onTestFinished, test } from 'vitest';
import { type Chance, chanceOf } from '../core/chance';
import { md5 } from '../core/md5';
import { MessageStore, NoteStore, TContactType, UserStore, UtilityStore } from '../protocol/service';
import { writeCall } from '../protocol/thrift/call';
import type { MethodDef, StructDef, ThriftType } from '../protocol/thrift/types';
import { joinBusiness } from './accounts/business';
import { type TestPerson, testService } from './testClient';

const STORES = {
  'qdrs/user': UserStore,
  notestore: NoteStore,
  utility: UtilityStore,
  messagestore: MessageStore,
};
const FILE = 'Closed file';
const CONTENT = `<qd-note><div>Closed text</div><qd-media hash="${md5(FILE)}" type="text/plain"/></qd-note>`;

interface Known {
  guids: string[];
  /** The ids of notes that others may read. */
  open: string[];
  people: string[];
  users: number[];
}
/** What somebody would try who knows all ids, and the form of each call. */
function anyValue(type: ThriftType, name: string, chance: Chance, known: Known): unknown {
  const any = (inner: ThriftType, of = name) => anyValue(inner, of, chance, known);
  const some = <T>(make: () => T) => Array.from({ length: 1 + chance.below(2) }, make);
  if (type === 'bool') return chance.next() < 0.5;
  if (type === 'binary') return new Uint8Array();
  if (type === 'string') {
    if (/^(name|title|content)$/.test(name)) return `Mine ${chance.below(1e9)}`;
    if (/words|query/i.test(name)) return chance.of(['', 'closed', 'notebook:Closed*', '{"query":""}']);
    if (/email/i.test(name) || (name === 'id' && chance.next() < 0.5)) return chance.of(known.people);
    return chance.of(chance.next() < 0.5 ? known.guids : known.open);
  }
  if (typeof type === 'string') {
    if (/user|recipient|sharer|long/i.test(name)) return chance.of(known.users);
    return chance.of(/max/i.test(name) ? [100] : [0, 0, 1, 2, 3, 4]);
  }
  if ('struct' in type) return anyCall(type.struct, chance, known);
  if ('map' in type) return Object.fromEntries(some(() => [String(any(type.map[0])), any(type.map[1])]));
  return [...new Set(some(() => any('list' in type ? type.list : type.set)))];
}
function anyCall(def: StructDef, chance: Chance, known: Known): Record<string, unknown> {
  const share = 0.3 + chance.next();
  const fields = Object.entries(def).filter(([name]) => /guid/i.test(name) || chance.next() < share);
  return Object.fromEntries(fields.map(([name, [, type]]) => [name, anyValue(type, name, chance, known)]));
}

test('whoever calls whatever, in whatever way, neither reads nor changes what is closed to them', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  const { service } = running;
  const people = await Promise.all(
    ['ann', 'ben', 'cora', 'dan'].map((name) => running.signIn(`${name}@example.com`)),
  );
  const [ann, ben, cora] = people as [TestPerson, TestPerson, TestPerson];
  for (const { id } of [ann, cora]) joinBusiness(service.accounts, id, { id: 7, name: 'Harbour Works' });
  const atWork = async ({ user }: TestPerson) =>
    running.withToken((await user('authenticateToBusiness')).authenticationToken!);
  const [annAtWork, coraAtWork] = [await atWork(ann), await atWork(cora)];
  const { workspace } = await annAtWork.note('createWorkspace', { workspace: { name: 'Closed space' } });

  const guids = [workspace!.guid!, workspace!.backingNotebookGuid!];
  const readable: string[] = [];
  const tokens = people.slice(1).map(({ token }) => token);
  service.files.write(new TextEncoder().encode(FILE));
  for (const [owner, { note }] of [
    [ann.id, ann],
    [-7, annAtWork],
  ] as const) {
    const workspaceGuid = owner < 0 ? workspace!.guid! : null;
    const notebook = { name: 'Closed notebook', stack: 'Closed stack', workspaceGuid };
    const { guid: notebookGuid } = await note('createNotebook', { notebook });
    const tag = await note('createTag', { tag: { name: 'Closed tag' } });
    const fields = { title: 'Closed note', content: CONTENT, notebookGuid, tagGuids: [tag.guid!] };
    const { guid } = await note('createNote', { note: fields });
    const file = service.library(owner).addResource({
      ...{ noteGuid: guid!, mime: 'text/plain', attributes: { fileName: 'Closed name' } },
      data: new TextEncoder().encode(FILE),
    });
    // Others read one note in the closed notebook.
    const open = await note('createNote', { note: { title: 'Open', notebookGuid } });
    const recipientContacts = [ben, cora].map(({ email }) => ({ type: TContactType.EMAIL, id: email }));
    await note('createOrUpdateSharedNotes', {
      request: { noteGuid: open.guid, recipientContacts, privilege: 0 },
    });
    tokens.push((await ben.note('authenticateToNote', { guid: open.guid! })).authenticationToken!);
    guids.push(notebookGuid!, tag.guid!, guid!, file.guid, open.guid!);
    readable.push(open.guid!);
  }
  tokens.push(coraAtWork.token);

  const known = {
    guids,
    open: readable,
    people: people.map(({ email }) => email),
    users: people.map(({ id }) => id),
  };
  /** The contents of both libraries, without the numbers of changes and the times when people joined. */
  const state = () =>
    [ann.id, -7].map((owner) =>
      ['note', 'notebook', 'resource', 'tag', 'workspace', 'share', 'noteShare', 'pins', 'looks'].map(
        (table) =>
          [...service.library(owner).table<object>(table)]
            .filter(([key]) => guids.includes(key.slice(0, 36)))
            .map(([key, record]) => [
              key,
              { ...record, usn: 0, updateSequenceNum: 0, serviceUpdated: 0, joined: 0 },
            ]),
      ),
    );
  const before = state();
  const chance = chanceOf(1);
  const leaks = new Set<string>();
  for (let round = 0; round < 4; round++)
    for (const token of tokens)
      for (const [store, methods] of Object.entries(STORES))
        for (const [name, method] of Object.entries<MethodDef>(methods)) {
          if (/^(revoke|fileSupport)/.test(name)) continue;
          const args = { ...anyCall(method.args, chance, known), authenticationToken: token };
          const body = writeCall(name, method, 1, args) as Uint8Array<ArrayBuffer>;
          const answer = await fetch(`${running.url}/shard/s1/${store}`, { method: 'POST', body });
          if ((await answer.text()).includes('Closed ')) leaks.add(name);
        }
  expect([...leaks]).toEqual([]);
  expect(state()).toEqual(before);
});
