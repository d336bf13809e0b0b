/*
 * Throws made-up arguments at the service and demands that it copes: no command may throw, and no
 * call may end in a status of 500 or more or in the error log. Two people, a shared notebook and
 * four tokens are set up first, so that the arguments can hit real things. Commands run directly
 * in the process, and after them the thrift methods go over HTTP to the same service, which still
 * has whatever earlier ones left.
 */
import { expect, test, vi } from 'vitest';
import { chanceOf } from '../core/chance';
import { MessageStore, NoteStore, UserStore, UtilityStore } from '../protocol/service';
import { anyFields } from '../protocol/thrift/anyValue';
import { writeCall } from '../protocol/thrift/call';
import type { MethodDef, StructDef } from '../protocol/thrift/types';
import { joinBusiness } from './accounts/business';
import { runCommand } from './commands/commands';
import { features } from './features';
import { testService } from './testClient';

/** Two people who share a notebook, and the ids of what is in it. */
async function sharedNotebook() {
  const running = await testService();
  const ann = await running.signIn();
  const ben = await running.signIn('ben@example.com');
  joinBusiness(running.service.accounts, ann.id, { id: 7, name: 'Harbour Works' });
  const { guid: notebook } = await ann.note('createNotebook', { notebook: { name: 'Trips' } });
  const { guid: note } = await ann.note('createNote', { note: { title: 'Menu', notebookGuid: notebook! } });
  const { guid: tag } = await ann.note('createTag', { tag: { name: 'food' } });
  const recipientContacts = [{ type: 4, id: ben.email }];
  const { matchingShares } = await ann.note('createOrUpdateNotebookShares', {
    shareTemplate: { notebookGuid: notebook!, recipientContacts, privilege: 5 },
  });
  // It serves twice: ben trades it for a guest's token, and it is among the ids that calls may
  // name.
  const shareKeyOrGlobalId = matchingShares![0]!.globalId!;
  const guest = await ben.note('authenticateToSharedNotebook', { shareKeyOrGlobalId });
  const business = await ann.user('authenticateToBusiness');
  const tokens = [ann.token, ben.token, guest.authenticationToken!, business.authenticationToken!];
  // Names that every JavaScript object has could be mistaken for stored ones.
  const known = [notebook!, note!, tag!, shareKeyOrGlobalId, 'constructor'];
  return { running, ann, tokens, note: note!, known };
}

/** Leaves out methods that end the tokens which the others need. */
const isMeant = (method: string) => !/^(revoke|expungeNotebook$)/.test(method);

test('whatever is asked for in whatever way, the answer has a reason', async () => {
  const { running, ann, tokens, note, known } = await sharedNotebook();
  const chance = chanceOf(1);
  // JavaScript holds 8.7e15 exactly, but it is beyond 8.64e15, the last millisecond that a Date
  // can express.
  const odd = [null, '', 'x', -1, 8.7e15, true, [], {}, [null], [{}], ['x'], { id: 'x' }];
  const anything = () => chance.of([note, note, [note], chance.of(odd)]);
  const user = running.service.accounts.byID(ann.id)!;
  for (const [name] of features().flatMap(({ commands }) => Object.entries(commands ?? {})))
    for (let i = 0; i < 150; i++) {
      /** Has a value for every parameter that the command reads. */
      const params = new Proxy({} as Record<string, unknown>, {
        // The first value given for a name is kept. Otherwise a command could check one value and
        // work with another when it reads the same parameter again.
        get(given, key) {
          if (!(key in given)) given[String(key)] = anything();
          return given[String(key)];
        },
      });
      const ids = Object.fromEntries(
        ['Task', 'Reminder', 'Template'].map((type) => [`${type}|`, ['', `${name}${i}`, ann.id, ann.id]]),
      );
      const request = { mutationID: `${name} ${i}`, name, params, ids, timestamp: 1 };
      expect(() => runCommand(running.service, user, request as never), name).not.toThrow();
    }

  const failures: string[] = [];
  // It is put in place after the commands, so it counts what the calls below log. A logged line
  // without an error adds undefined, which fails the comparison just as well.
  const log = vi
    .spyOn(console, 'error')
    .mockImplementation((_text, error) => void failures.push(error?.stack));
  const stores = {
    'qdrs/user': UserStore,
    notestore: NoteStore,
    utility: UtilityStore,
    messagestore: MessageStore,
  };
  for (let round = 0; round < 12; round++)
    for (const [store, methods] of Object.entries(stores))
      for (const [name, method] of Object.entries<MethodDef>(methods).filter(([each]) => isMeant(each))) {
        const args = anyFields(method.args as StructDef, chance, { share: 0.8, known });
        // The token comes after the made-up fields and replaces theirs, so the call is made with
        // one that was really given out.
        const call = writeCall(name, method, 1, { ...args, authenticationToken: chance.of(tokens) });
        const body = call as Uint8Array<ArrayBuffer>;
        const { status } = await fetch(`${running.url}/shard/s1/${store}`, { method: 'POST', body });
        if (status >= 500) failures.push(`${name}: ${status}`);
      }
  // The list is compared at the end, so one run names all the methods that failed.
  expect(failures).toEqual([]);
  log.mockRestore();
  await running.end();
});
