/*
 * Checks what each person may still do with a notebook after it has been moved between spaces,
 * taken out of one, or published and joined. Every row of the table gives a starting state, the
 * steps to take and the expected result as one string. The test builds a service of its own for
 * each row, carries out the steps in order, and then finds out each person's rights by trying real
 * calls. Rows therefore share no state, and can be added or run alone.
 */
import { expect, onTestFinished, test } from 'vitest';
import { TContactType, TWorkspaceType } from '../../protocol/service';
import { joinBusiness } from '../accounts/business';
import { type TestPerson, testService } from '../testClient';

type Caller = Pick<TestPerson, 'note' | 'utility'>;
/**
 * Turns a call into a yes or no. Any failure counts as no, whatever its reason, so a malformed
 * request would look like a missing right.
 */
const works = (call: Promise<unknown>) =>
  call.then(
    () => true,
    () => false,
  );

/**
 * Ann moves a notebook of Ben's. Cora was in the space with them, Dan has joined it while it was published, and Gus was
 * invited from outside.
 */
async function setUp() {
  const service = await testService();
  // Registered before the rest of the preparation, so that the service ends even if a later step
  // throws.
  onTestFinished(() => service.end());
  // Promise.all keeps the order of the names, whichever sign-in finishes first, so each variable
  // gets its own person.
  const [ann, ben, cora, dan] = await Promise.all(
    ['ann', 'ben', 'cora', 'dan'].map(async (name) => {
      const person = await service.signIn(`${name}@example.com`);
      // Joining comes first, because the next call asks for a token of the business.
      joinBusiness(service.service.accounts, person.id, { id: 7, name: 'Harbour Works' });
      const { authenticationToken } = await person.user('authenticateToBusiness');
      // `note` and `utility` act in the business with its token, while `person` still acts in the
      // person's own account.
      return { person, ...service.withToken(authenticationToken!) };
    }),
  );
  // Gus never joins the business, and gets at the notebook only through a share.
  const gus = await service.signIn('gus@example.com');
  // Ann creates every space, so she is in each of them without an invitation.
  const space = async (name: string, members: readonly (typeof ann)[]) => {
    const { workspace } = await ann!.note('createWorkspace', {
      workspace: { name, workspaceType: TWorkspaceType.INVITE_ONLY },
    });
    const workspaceGuid = workspace!.guid!;
    const invitationsToCreate = members.map((one) => ({
      common: { recipientId: one!.person.id },
      privilege: 3,
    }));
    await ann!.note('manageWorkspaceSharing', { request: { workspaceGuid, invitationsToCreate } });
    return workspaceGuid;
  };
  const quay = await space('Quay', [ben, cora]);
  const closed = await space('Closed', []);
  const share = (guid: string, { email }: { email: string }, privilege: number) =>
    ben!.note('createOrUpdateNotebookShares', {
      shareTemplate: {
        notebookGuid: guid,
        recipientContacts: [{ type: TContactType.EMAIL, id: email }],
        privilege,
      },
    });
  // The name goes along with every change, and `change` may add to it or replace it.
  const update = (by: Caller, guid: string, change: object) =>
    by.note('updateNotebookWithResultSpec', { notebook: { guid, name: 'Boats', ...change }, resultSpec: {} });
  /** In a space, or else published and joined. */
  const make = async (workspaceGuid?: string) => {
    const { guid } = await ben!.note('createNotebook', { notebook: { name: 'Boats', workspaceGuid } });
    if (!workspaceGuid) {
      // Outside a space, Ann needs a share of her own to be able to move the notebook later. In a
      // space she has her rights as a member.
      await share(guid!, ann!.person, 4);
      await update(ben!, guid!, { published: true, businessNotebook: { privilege: 1 } });
      // Dan joins with his own account rather than the business token. Only notebooks that begin
      // as published have him as a member.
      await dan!.person.note('setNotebookRecipientSettings', {
        notebookGuid: guid!,
        recipientSettings: { recipientStatus: 2 },
      });
    }
    await share(guid!, gus, 0);
    const note = await ben!.note('createNote', { note: { title: 'Oars', notebookGuid: guid } });
    const link = await ben!.note('publishNoteLink', { guid: note.guid! });
    // Only the path is kept, since the link is later opened on the test's own service.
    return { guid: guid!, note: note.guid!, link: new URL(link).pathname };
  };
  return { service, ann: ann!, ben: ben!, cora: cora!, dan: dan!, gus, quay, closed, make, update };
}
type Setting = Awaited<ReturnType<typeof setUp>>;
type Made = Awaited<ReturnType<Setting['make']>>;

/**
 * The probes go from the weakest right to the strongest, and the first that fails decides.
 * Somebody who can read but not change the note "reads", and somebody who can change it but not
 * share the notebook "edits".
 */
async function rightsOf(caller: Caller, { guid, note }: Made): Promise<string> {
  if (!(await works(caller.note('getNote', { guid: note })))) return 'nothing';
  // The title is the one that the note already has, so the probe leaves it the same for the next
  // person.
  if (!(await works(caller.note('updateNote', { note: { guid: note, title: 'Oars' } })))) return 'reads';
  const shareTemplate = {
    notebookGuid: guid,
    recipientContacts: [{ type: TContactType.EMAIL, id: 'new@example.com' }],
    privilege: 0,
  };
  return (await works(caller.note('createOrUpdateNotebookShares', { shareTemplate }))) ? 'manages' : 'edits';
}

type Step = (on: Setting, made: Made) => Promise<unknown>;
/**
 * It is always Ann who moves the notebook. With null, the change takes it out of its space.
 */
const moveTo =
  (place: 'quay' | 'closed' | null): Step =>
  (on, { guid }) =>
    on.update(on.ann, guid, { workspaceGuid: place ? on[place] : '' });
const takeOut: Step = ({ ann }, { guid }) => ann.utility('moveNotebookToAccount', { notebookGuid: guid });
/** Somebody joins the notebook with full rights, and takes it into a space of their own. */
async function joinAndMove(
  { update }: Setting,
  { guid }: Made,
  owner: Caller,
  joining: Setting['dan'],
): Promise<void> {
  // The owner publishes it with full rights first, so that whoever joins may then move it.
  await update(owner, guid, { published: true, businessNotebook: { privilege: 5 } });
  const recipientSettings = { recipientStatus: 2 };
  await joining.person.note('setNotebookRecipientSettings', { notebookGuid: guid, recipientSettings });
  const { workspace } = await joining.note('createWorkspace', { workspace: { name: 'Own' } });
  await update(joining, guid, { workspaceGuid: workspace!.guid! });
}
/**
 * Leaves the space Quay only. The calls run at the same time, so a row that needs a certain person
 * to go last uses a second step.
 */
const leave = ({ quay }: Setting, ...people: Caller[]) =>
  Promise.all(people.map((one) => one.note('leaveWorkspace', { workspaceGuid: quay })));

/**
 * The rights afterwards of the mover, the creator, a member of the old space, somebody who has joined the notebook, and a
 * guest.
 */
test.each<[road: string, begin: 'space' | 'published', steps: readonly Step[], string]>([
  ['stays in its space', 'space', [], 'manages manages manages nothing reads, public'],
  [
    'is in a space that its creator leaves',
    'space',
    [(on) => leave(on, on.ben)],
    'manages nothing manages nothing reads',
  ],
  ['moves to a closed space', 'space', [moveTo('closed')], 'manages nothing nothing nothing reads'],
  [
    'comes back from a closed space',
    'space',
    [moveTo('closed'), moveTo('quay')],
    'manages manages manages nothing reads',
  ],
  ['is taken out of its space', 'space', [takeOut], 'manages nothing nothing nothing reads'],
  [
    'is taken out of its space by a change of the notebook',
    'space',
    [moveTo(null)],
    'manages nothing nothing nothing reads',
  ],
  [
    'loses its space with the last member',
    'space',
    [(on) => leave(on, on.ben, on.cora), (on) => leave(on, on.ann)],
    'manages nothing nothing nothing reads',
  ],
  ['stays published', 'published', [], 'manages manages nothing edits reads, public, listed'],
  ['joins a space', 'published', [moveTo('quay')], 'manages manages manages nothing reads, public'],
  ['joins a closed space', 'published', [moveTo('closed')], 'manages manages nothing nothing reads, public'],
  [
    'is published no more, and then joins a closed space',
    'published',
    [(on, made) => on.update(on.ben, made.guid, { published: false }), moveTo('closed')],
    'manages manages nothing nothing reads, public',
  ],
  [
    'passes through a closed space',
    'published',
    [moveTo('closed'), takeOut],
    'manages manages nothing nothing reads, public',
  ],
  [
    'moves to a closed space after somebody who had joined it was given more rights',
    'published',
    [
      (on, made) => {
        // Dan's right as a member is raised for him alone. The expected result shows that he keeps
        // it after the move, unlike in the row where he has only what was published.
        const membershipsToUpdate = [{ recipientUserId: on.dan.person.id, individualPrivilege: 30 }];
        const parameters = { notebookGuid: made.guid, membershipsToUpdate };
        return on.ben.note('manageNotebookShares', { parameters });
      },
      moveTo('closed'),
    ],
    'manages manages nothing manages reads, public',
  ],
  [
    'is published by who has taken it out of its space, and brought into a closed one by who has joined it',
    'space',
    [takeOut, (on, made) => joinAndMove(on, made, on.ann, on.dan)],
    'manages nothing nothing manages reads',
  ],
  [
    'is taken over when its creator leaves the business, and then brought into a space by who has joined it',
    'published',
    [
      async (on, made) => {
        const { accounts } = on.service.service;
        const unshares = [{ type: 1, longIdentifier: on.ann.person.id }];
        // Ann's share is removed first, while Ben can still act in the business. That leaves Dan
        // as the member who publishes the notebook in the next step.
        await on.ben.note('manageNotebookShares', { parameters: { notebookGuid: made.guid, unshares } });
        const { id } = on.ben.person;
        // The spread keeps the number and name of the business, so that Ben's record still says
        // which one he has left.
        accounts.update(id, { business: { ...accounts.byID(id)!.business!, isDeactivated: true } });
      },
      (on, made) => joinAndMove(on, made, on.dan, on.cora),
    ],
    'nothing nothing manages manages reads',
  ],
  [
    'is moved nowhere',
    'published',
    [moveTo(null), takeOut],
    'manages manages nothing edits reads, public, listed',
  ],
])('a notebook that %s', async (_, begin, steps, expected) => {
  const on = await setUp();
  const { service, ann, ben, cora, dan, gus, quay } = on;
  const made = await on.make(begin === 'space' ? quay : undefined);
  // One after the other, since a step builds on what the one before has done.
  for (const step of steps) await step(on, made);
  // Gus opens the notebook after the steps, so his token is issued for the state that they have
  // left.
  const key = await gus.note('authenticateToSharedNotebook', { shareKeyOrGlobalId: made.guid });
  // This order is that of the words in the expected string: Ann, Ben, Cora, Dan and the guest.
  const people = [ann, ben, cora, dan, service.withToken(key.authenticationToken!)];
  const rights: string[] = [];
  // One person at a time, because the probes change the same note and may share the same notebook.
  for (const person of people) rights.push(await rightsOf(person, made));
  const isPublic = (await service.withToken('').get(made.link)).status === 200;
  // Steps publish no other notebook, so a list that isn't empty must contain this one.
  const isListed = (await dan.note('listPublishedBusinessNotebooks')).length > 0;
  // A full result reads "manages manages nothing edits reads, public, listed". One comparison thus
  // shows all differences of a row at once.
  expect(rights.join(' ') + (isPublic ? ', public' : '') + (isListed ? ', listed' : '')).toBe(expected);
});
