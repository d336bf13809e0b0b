/*
 * Runs engine devices against a test service in the same process, and checks which notebook counts
 * as the default one and where notes end up when their notebook is deleted, closed or left behind.
 * A test acts in two ways: through a device, whose mutations wait on the device while it is
 * offline, and through a library, which changes the service's data past the devices. Many tests
 * take a device offline, let the service change, and go online again. The order of these steps
 * decides what the device knows at the moment its changes are sent, so it matters in nearly every
 * test here.
 */
import { beforeEach, expect, onTestFinished, test } from 'vitest';
import { joinBusiness } from '../../noteservice/accounts/business';
import { type TestService, testService } from '../../noteservice/testClient';
import { QDRSErrorCode, QDRSUserException } from '../../protocol/service';
import { person, text, until } from './testClient';

/**
 * Both variables are set anew before each test, so accounts, libraries and switches of one test
 * don't reach the next.
 */
let running: TestService;
let people: Record<string, ReturnType<typeof colleague>>;
beforeEach(async () => {
  running = await testService();
  // Registered here rather than in each test, so the service is also ended when a test fails.
  onTestFinished(running.end);
  people = { ann: colleague('ann'), ben: colleague('ben') };
});
/**
 * Both people join the business with id 7. What they make with `notebookCreate` then belongs to
 * the business and can be shared between them, while `createNotebook` on their own library makes a
 * private notebook.
 */
function colleague(name: string) {
  const somebody = person(running, { email: `${name}@example.com`, name });
  joinBusiness(running.service.accounts, somebody.id, { id: 7, name: 'Harbour Works' });
  return somebody;
}

/**
 * Each call makes another device of the same person, so two calls with one name give two devices
 * that only learn of each other's changes through the service.
 */
async function deviceOf(name: string) {
  const device = await people[name]!.device();
  return {
    ...device,
    // Synchronizes right after the mutation, so that another device can see the change with its
    // own next `sync`. Tests that need the change to stay unsent use `run` while offline instead.
    async change(mutation: string) {
      await device.run(mutation);
      await device.sync();
    },
    // Gives undefined if the device knows of no default notebook, since the query then has null
    // there.
    defaultNotebook: async () =>
      (await device.read<{ defaultNotebook: { id: string } | null }>('me { defaultNotebook { id } }'))
        .defaultNotebook?.id,
  };
}
/**
 * The service's side of a person's own account, without the business. A change made here is news
 * to the person's devices, which hear of it when they next synchronize.
 */
const libraryOf = (name: string) => people[name]!.library;

test('the last choice is the default notebook on all devices, in the business or not', async () => {
  const [phone, tablet] = [await deviceOf('ann'), await deviceOf('ann')];
  const own = await phone.defaultNotebook();
  const team = await phone.run('notebookCreate(label: "Team")');
  // The sequence crosses the border in both directions: into the business, back to the private
  // notebook, and into the business once more.
  for (const chosen of [team, own, team]) {
    await phone.change(`notebookSetAsDefault(notebook: "${chosen}")`);
    // The tablet has to replace an earlier choice, while the device made in each round has none
    // and takes over what the service says.
    for (const device of [tablet, await deviceOf('ann')]) {
      await device.sync();
      expect(await device.defaultNotebook()).toBe(chosen);
    }
  }
  // Notes of one's own never go to the trash of a business.
  const draft = libraryOf('ann').createNotebook({ name: 'Drafts' }).guid!;
  // The team's notebook is the default one at this point. Deleting the drafts therefore has to
  // find a private home for this note, and can't just use the default notebook.
  const note = libraryOf('ann').createNote({ title: 'Private', notebookGuid: draft }).guid;
  await phone.sync();
  await phone.change(`notebookDelete(notebook: "${draft}")`);
  // The service and the device are asked separately, since each of them works out the note's new
  // place.
  expect(libraryOf('ann').note(note)).toMatchObject({ notebookGuid: own, deleted: expect.any(Number) });
  expect(await phone.read(`Note(id: "${note}") { parent { id } }`)).toEqual({ parent: { id: own } });
});

// The first value says how Ben withdraws the right to edit, the second which private notebook is
// expected to take over. For "Diary", Ann's former default notebook is shared with Ben beforehand,
// so the diary is the one that nobody else reads. For "My notebook" neither is shared, and the
// former one wins although the diary is there too.
test.each([
  ['takes it back', 'My notebook'],
  ['takes it back', 'Diary'],
  ['lets them read it only', 'My notebook'],
])(
  'one’s own notebook, if possible one that nobody else reads, is the default one again when a colleague %s: %s',
  async (how, name) => {
    const [ann, ben] = [await deviceOf('ann'), await deviceOf('ben')];
    // Has to be read before the team's notebook is chosen below, because afterwards the device
    // answers with that one.
    const former = await ann.defaultNotebook();
    const diary = libraryOf('ann').createNotebook({ name: 'Diary' }).guid!;
    if (name === 'Diary')
      await ann.run(`notebookInvite(notebook: "${former}", emails: ["ben@example.com"], privilege: READ)`);
    const own = name === 'Diary' ? diary : former;
    const team = await ben.run('notebookCreate(label: "Team")');
    // Called a second time with READ, this lowers the right that Ann already has.
    const invite = (privilege: string) =>
      ben.run(`notebookInvite(notebook: "${team}", emails: ["ann@example.com"], privilege: ${privilege})`);
    await invite('EDIT');
    await ann.sync();
    await ann.change(`notebookSetAsDefault(notebook: "${team}")`);
    // The library still names a private notebook as its default, but the mark on it is off while
    // the choice lies in the business.
    expect(libraryOf('ann').defaultNotebook.defaultNotebook).toBe(false);

    if (how === 'takes it back') {
      const { memberships } = await ben.read<{ memberships: { id: string; recipientIsMe: boolean }[] }>(
        `Notebook(id: "${team}") { memberships { id recipientIsMe } }`,
      );
      // Ben's own membership is in the list too. Deleting that one would leave Ann's right as it
      // is, so the one whose recipient isn't Ben is picked.
      const share = memberships.find(({ recipientIsMe }) => !recipientIsMe)!;
      await ben.run(`membershipDelete(membership: "${share.id}")`);
    } else await invite('READ');
    // Ben goes first, so that his change is at the service when Ann asks for news.
    await ben.sync();
    await ann.sync();
    expect(await ann.defaultNotebook()).toBe(own);
    // The mark has to come back at the service as well, not only on the device that noticed the
    // loss.
    expect(libraryOf('ann').defaultNotebook.defaultNotebook).toBe(true);
  },
);

test('who has left the business finds what they have still written there in notebooks of their own', async () => {
  const phone = await deviceOf('ann');
  const own = await phone.defaultNotebook();
  const team = await phone.run('notebookCreate(label: "Team")');
  const plan = await phone.run(
    `noteCreate(container: "${team}", label: "Plan", noteContent: "${text('one')}")`,
  );
  await phone.change(`notebookSetAsDefault(notebook: "${team}")`);
  // From here on nothing is sent: the new text of "Plan", the note "Train", and the notebook
  // "Trip" with its note "Ferry" all wait on the device while the membership ends.
  phone.host.setOnline(false);
  await phone.run(`noteSetContent(note: "${plan}", noteContent: "${text('one', 'two')}")`);
  await phone.run(`noteCreate(container: "${team}", label: "Train", noteContent: "")`);
  const trip = await phone.run('notebookCreate(label: "Trip")');
  await phone.run(`noteCreate(container: "${trip}", label: "Ferry", noteContent: "")`);
  const { accounts } = running.service;
  // `business` is kept from before the change, since it is needed below to let the person back in.
  const { id, business } = accounts.find('ann@example.com')!;
  accounts.update(id, { business: { ...business!, isDeactivated: true } });
  phone.host.setOnline(true);
  // The device finds out by asking the service, so the test waits for its state to change before
  // it signs in again.
  await until('a new sign-in is needed', async () => {
    const { authState } = await phone.read<{ authState: string }>('clientAuthState { authState }');
    return authState !== 'Authorized';
  });
  await phone.signIn('ann@example.com', 'secret1');

  const notes = libraryOf('ann').table<{ title: string }>('note');
  const titles = () => [...notes.values()].map(({ title }) => title).sort();
  // "Plan" was at the service already, in the business, and is here because its text was changed
  // offline. The other two had not been sent at all.
  await expect.poll(titles, { timeout: 20_000 }).toEqual(['Ferry', 'Plan', 'Train']);
  // Nothing new can go there either.
  await phone.sync();
  // Notes are ordered by label, which gives "Ferry", "Plan" and "Train". Their parents are
  // therefore "Trip" and then "My notebook" twice.
  const places =
    '{ NotebookList(sorts: { field: label, order: ASC }) { list { label } } NotesNotInTrash(orderBy: label) { list { parent { label } } } }';
  const [mine, trips] = [{ label: 'My notebook' }, { label: 'Trip' }];
  // "Trip" has become a private notebook under its own name and kept its note. What was meant for
  // "Team" is in the default notebook, and "Team" itself is no longer listed.
  expect(await phone.ask(places)).toEqual({
    NotebookList: { list: [mine, trips] },
    NotesNotInTrash: { list: [{ parent: trips }, { parent: mine }, { parent: mine }] },
  });
  expect(await phone.defaultNotebook()).toBe(own);

  // Who comes back has all of it again.
  accounts.update(id, { business });
  await phone.signIn('ann@example.com', 'secret1');
  // A query that fails counts as "not there yet", so the wait goes on instead of ending the test.
  // It asks for the note by its id in the business.
  const there = () => phone.ask(`{ Note(id: "${plan}") { id } }`).catch(() => null);
  await until('the note is there again', there);
});

test('of two default notebooks, as older versions have left them, one’s own counts on all devices', async () => {
  const phone = await deviceOf('ann');
  const library = libraryOf('ann');
  const own = library.createNotebook({ name: 'Mine' }).guid!;
  // The notebook was made at the service, so the phone has to fetch it before a mutation can name
  // it.
  await phone.sync();
  await phone.change(`notebookSetAsDefault(notebook: "${own}")`);
  const team = await phone.run('notebookCreate(label: "Team")');
  await phone.change(`notebookSetAsDefault(notebook: "${team}")`);
  // The older service left this mark as it was.
  library.commit(() => library.put('notebook', own, { ...library.notebook(own), defaultNotebook: true }));
  // The phone made the choice of "Team" itself and now meets a second mark. The new device
  // downloads both marks without having seen either choice.
  for (const device of [phone, await deviceOf('ann')]) {
    await device.sync();
    expect(await device.defaultNotebook()).toBe(own);
  }
});

test('there is always a home for notes of one’s own, also while the default notebook is elsewhere', async () => {
  const phone = await deviceOf('ann');
  const team = await phone.run('notebookCreate(label: "Team")');
  await phone.change(`notebookSetAsDefault(notebook: "${team}")`);
  const library = libraryOf('ann');
  // No notebook is given, so the library has to pick a private one, although the person's choice
  // lies in the business.
  const note = library.createNote({ title: 'Mail' }).guid;
  const [first, second] = [library.defaultNotebook.guid!, library.createNotebook({ name: 'Second' }).guid!];
  await phone.sync();
  await phone.change(`notebookDelete(notebook: "${first}")`);
  // Deleting the library's default notebook hands its part to the other private one.
  expect(library.defaultNotebook.guid).toBe(second);
  await phone.change(`notebookDelete(notebook: "${second}")`);
  // With both private notebooks deleted the library still has one to offer. It carries no mark,
  // because the team's notebook remains the choice.
  expect(library.defaultNotebook).toMatchObject({ name: 'My notebook', defaultNotebook: false });
  // The note has moved along twice, from the first notebook to the second and then to this one.
  expect(library.note(note).notebookGuid).toBe(library.defaultNotebook.guid);
  expect(await phone.defaultNotebook()).toBe(team);
});

test('what was written for a private note or notebook that is gone stays private, though the default one is in the business', async () => {
  const phone = await deviceOf('ann');
  const library = libraryOf('ann');
  const diary = library.createNotebook({ name: 'Diary' }).guid!;
  const { guid } = library.createNote({ title: 'Health', notebookGuid: library.defaultNotebook.guid! });
  const team = await phone.run('notebookCreate(label: "Team")');
  await phone.change(`notebookSetAsDefault(notebook: "${team}")`);
  // Four changes are now made that can't be sent yet: a text for an existing note, a new note in a
  // private notebook, a new note that says itself that it is private, and a note for tasks.
  phone.host.setOnline(false);
  await phone.run(`noteSetContent(note: "${guid}", noteContent: "${text('one')}")`);
  await phone.run(`noteCreate(container: "${diary}", label: "Today", noteContent: "${text('two')}")`);
  await phone.run(`noteCreate(isPrivate: true, label: "Words", noteContent: "")`);
  await phone.run(
    'taskGroupCreateDefaultTaskNoteUpsert(defaultTaskNoteLabel: "To do", noteContent: "") { success }',
  );
  // The note and the notebook vanish at the service while the changes that name them are still
  // waiting on the phone.
  library.expungeNotes([guid]);
  library.expungeNotebook(diary);
  phone.host.setOnline(true);
  const titles = () =>
    [...library.table<{ title: string }>('note').values()].map(({ title }) => title).sort();
  // Four titles in the person's own library mean that none went to "Team". "Health" has its old
  // title back, although only its text was written offline.
  await expect.poll(titles, { timeout: 20_000 }).toEqual(['Health', 'To do', 'Today', 'Words']);
});

test('colleagues who read the default notebook see nothing that was in another one or meant for it', async () => {
  const [ann, ben] = [await deviceOf('ann'), await deviceOf('ben')];
  // Makes a notebook of Ben's that Ann may edit, and gives back a way to take that right from her
  // later, at a moment the test chooses.
  const shared = async (label: string) => {
    const notebook = await ben.run(`notebookCreate(label: "${label}")`);
    const invite = (privilege: string) =>
      ben.run(
        `notebookInvite(notebook: "${notebook}", emails: ["ann@example.com"], privilege: ${privilege})`,
      );
    await invite('EDIT');
    return { notebook, close: () => invite('READ') };
  };
  const [team, duo] = [await shared('Team'), await shared('Duo')];
  await ann.sync();
  await ann.change(`notebookSetAsDefault(notebook: "${team.notebook}")`);
  // Ann makes this notebook in the business herself, and nobody is invited to it.
  const salaries = await ann.run('notebookCreate(label: "Salaries")');
  await ann.run(`noteCreate(container: "${salaries}", label: "Pay", noteContent: "")`);
  await ann.sync();

  // What follows happens on both sides at once: Ann deletes one notebook and writes into another,
  // while the service gets a new note in the first and closes the second.
  ann.host.setOnline(false);
  await ann.run(`notebookDelete(notebook: "${salaries}")`);
  await ann.run(`noteCreate(container: "${duo.notebook}", label: "For Ben", noteContent: "")`);
  // The library of the business with id 7 is found under the negative number.
  const business = running.service.library(-7);
  // Ann's device hasn't heard of this note when it deletes the notebook, so the service has to
  // find a place for it.
  business.createNote({ title: 'Rise', notebookGuid: salaries });
  await duo.close();
  ann.host.setOnline(true);
  const notes = () => [...business.table<{ title: string; notebookGuid: string }>('note').values()];
  // Waits until the deletion has arrived and has emptied the notebook, before the places of the
  // notes are looked at.
  await expect.poll(() => notes().some(({ notebookGuid }) => notebookGuid === salaries)).toBe(false);
  await expect
    .poll(() => [...libraryOf('ann').table<{ title: string }>('note').values()].map(({ title }) => title))
    .toEqual(['For Ben']);
  expect(notes().map(({ title }) => title)).toEqual(['Pay', 'Rise']);
  // "Pay" and "Rise" are still in the business but not in the default notebook that Ben reads, and
  // "For Ben" has gone to Ann's own library instead.
  expect(notes().filter(({ notebookGuid }) => notebookGuid === team.notebook)).toEqual([]);
});

test('friends who read one’s own default notebook see nothing of a diary that is deleted', async () => {
  const [ann, ben] = [await deviceOf('ann'), await deviceOf('ben')];
  const library = libraryOf('ann');
  // Unlike in the test before, the default notebook is a private one of Ann's that she shares with
  // Ben.
  const home = library.defaultNotebook.guid!;
  const [diary, drafts] = ['Diary', 'Drafts'].map((name) => library.createNotebook({ name }).guid!);
  const [health, love] = ['Health', 'Love'].map(
    (title) => library.createNote({ title, notebookGuid: diary! }).guid,
  );
  await ann.run(`notebookInvite(notebook: "${home}", emails: ["ben@example.com"], privilege: READ)`);
  await ann.sync();
  // What is still written for a note that is gone isn't for them either.
  ann.host.setOnline(false);
  // Written while offline and then overtaken by the deletion, so this text needs a new note when
  // it is sent.
  await ann.run(`noteSetContent(note: "${love}", noteContent: "${text('one')}")`);
  library.expungeNotes([love!]);
  ann.host.setOnline(true);
  // Either of the two private notebooks will do. What counts is that "Health" and the new note for
  // "Love" are both in them, and so not in the shared one.
  await expect.poll(() => library.notesIn(drafts!).concat(library.notesIn(diary!))).toHaveLength(2);

  // Nothing but the shared notebook is left.
  for (const notebook of [diary, drafts]) await ann.change(`notebookDelete(notebook: "${notebook}")`);
  // Both notes had to go to the shared notebook because no other was left. They are in its trash,
  // which Ben must not see.
  expect(library.notesIn(home)).toHaveLength(2);
  // The invitation may take a moment to arrive, and `until` goes on as long as the list has no
  // first entry.
  const { id } = await until('Ben is invited', async () => {
    await ben.sync();
    return (await ben.read<{ list: { id: string }[] }>('InvitationsForMe { list { id } }')).list[0];
  });
  await ben.run(`invitationAccept(invitation: "${id}")`);
  // Restoring is Ann's own decision to show this note. The other one stays in the trash, so Ben
  // should see one note and not two.
  await ann.change(`noteRestore(note: "${health}")`);
  await until('Ben sees what was put there', async () => {
    await ben.sync();
    const { NotesNotInTrash, NotesInTrash } = (await ben.ask(
      '{ NotesNotInTrash { list { label } } NotesInTrash { list { label } } }',
    )) as Record<string, { list: { label: string }[] }>;
    // Stands inside the wait, so it is checked in each round and not only at the end.
    expect(NotesInTrash!.list).toEqual([]);
    return NotesNotInTrash!.list.length === 1;
  });
});

test('a private note stays one though its writer’s other device has chosen a notebook of the business before it is sent', async () => {
  const [phone, tablet] = [await deviceOf('ann'), await deviceOf('ann')];
  const team = await tablet.run('notebookCreate(label: "Team")');
  phone.host.setOnline(false);
  // Written without a notebook while the phone's default one is still private. That moment
  // decides, not the one at which the note is sent.
  const note = await phone.run(`noteCreate(label: "Health", noteContent: "${text('one')}")`);
  await tablet.change(`notebookSetAsDefault(notebook: "${team}")`);
  const { switches } = running.service;
  // Holds back the note alone: the phone can fetch the tablet's choice while each attempt to
  // create the note fails for now.
  switches.chance = (method) => (method === 'createNote' ? { status: 503 } : undefined);
  phone.host.setOnline(true);
  await phone.refresh();
  // Shows that the phone knows of the new default notebook before the note goes out. Without this
  // the test would pass for the wrong reason.
  expect(await phone.defaultNotebook()).toBe(team);
  switches.clear();
  await expect.poll(() => libraryOf('ann').isTaken('note', note), { timeout: 20_000 }).toBe(true);
});

test('an import reaches the service though this device hears first that its notebook in the business is gone', async () => {
  const phone = await deviceOf('ann');
  const team = await phone.run('notebookCreate(label: "Team")');
  await phone.change(`notebookSetAsDefault(notebook: "${team}")`);
  phone.host.setOnline(false);
  // No notebook is named, so the import is meant for the default one, which is the team's.
  await phone.ask(
    `mutation { noteImport(label: "Clip", noteContent: "${text('one')}", untitledNoteLabel: "-") { noteID } }`,
  );
  const { service } = running;
  service.library(-7).expungeNotebook(team, 'another');
  // Creating notes fails until the phone has refreshed, so it hears that the notebook is gone
  // while the import still waits.
  service.switches.chance = (method) => (method === 'createNote' ? { status: 503 } : undefined);
  phone.host.setOnline(true);
  await phone.refresh();
  service.switches.clear();
  const titles = () =>
    [...libraryOf('ann').table<{ title: string }>('note').values()].map(({ title }) => title);
  await expect.poll(titles, { timeout: 20_000 }).toEqual(['Clip']);
});

test('what is shared into a notebook that a colleague has closed by then is in a note of one’s own, with its words', async () => {
  const [ann, ben] = [await deviceOf('ann'), await deviceOf('ben')];
  const duo = await ben.run('notebookCreate(label: "Duo")');
  // Ann may only read from the start, which stands for a notebook that was closed after she had
  // picked it.
  await ben.run(`notebookInvite(notebook: "${duo}", emails: ["ann@example.com"], privilege: READ)`);
  const team = await ann.run('notebookCreate(label: "Team")');
  await ann.change(`notebookSetAsDefault(notebook: "${team}")`);
  const note = `{ label: "Clip", untitledNoteLabel: "-", container: "${duo}" }`;
  await ann.ask(
    `mutation { additionKeep(id: "a", addition: { note: ${note}, markup: "<div>one</div>" }) { isDone } }`,
  );
  // The note is made only here, from what `additionKeep` has stored under the id "a".
  await ann.run('additionFinish(id: "a") { note }');
  await ann.sync();
  const notes = [...libraryOf('ann').table<{ content: string }>('note').values()];
  // One note in Ann's own library, although her default notebook is in the business. The
  // comparison with a list of one also shows that the text isn't there twice.
  expect(notes.map(({ content }) => content)).toEqual([expect.stringContaining('<div>one</div>')]);
});

test('a note that is written on after its notebook in the business is gone is there once, with all its words', async () => {
  const [phone, tablet] = [await deviceOf('ann'), await deviceOf('ann')];
  const diary = await phone.run('notebookCreate(label: "Diary")');
  await phone.sync();
  await tablet.sync();
  phone.host.setOnline(false);
  const note = await phone.run(
    `noteCreate(container: "${diary}", label: "Today", noteContent: "${text('one')}")`,
  );
  // This change names the id of a note that the service hasn't seen yet, so it depends on the
  // creation before it.
  await phone.run(`noteSetContent(note: "${note}", noteContent: "${text('one', 'two')}")`);
  await tablet.change(`notebookDelete(notebook: "${diary}")`);
  // The phone hears of that before the note is sent.
  const { switches } = running.service;
  switches.chance = (method) => (method === 'createNote' ? { status: 503 } : undefined);
  phone.host.setOnline(true);
  await phone.refresh();
  switches.clear();
  const texts = () =>
    [...libraryOf('ann').table<{ content: string }>('note').values()].map(({ content }) => content);
  await expect.poll(texts, { timeout: 20_000 }).toContain(text('one', 'two'));
  // Checked after the full text has arrived. A second note would mean that the creation and the
  // later text had been saved apart.
  expect(texts()).toHaveLength(1);
});

test('friends read nothing that was written into a note after it had left them, though its new notebook was gone', async () => {
  const phone = await deviceOf('ann');
  const library = libraryOf('ann');
  // Only "Shared" gets a reader. "Recipes" is there to show that a note whose old notebook has no
  // readers needn't be moved.
  const [shared, diary, recipes] = ['Shared', 'Diary', 'Recipes'].map(
    (name) => library.createNotebook({ name }).guid!,
  );
  const { guid } = library.createNote({ title: 'Plan', notebookGuid: shared! });
  const cake = library.createNote({ title: 'Cake', notebookGuid: recipes! }).guid;
  await phone.sync();
  await phone.run(`notebookInvite(notebook: "${shared}", emails: ["ben@example.com"], privilege: READ)`);
  phone.host.setOnline(false);
  // Both moves lead to a notebook that is gone when they are sent, so each note's old notebook
  // decides what becomes of it.
  for (const note of [cake, guid]) await phone.run(`noteMove(note: "${note}", targetContainer: "${diary}")`);
  await phone.run(`noteSetContent(note: "${guid}", noteContent: "${text('one')}")`);
  library.expungeNotebook(diary!);
  phone.host.setOnline(true);
  await until('the text has arrived', () => library.note(guid).content === text('one'));
  // The default notebook has no other readers here, so it can take in the note that was to leave
  // "Shared".
  expect(library.note(guid).notebookGuid).toBe(library.defaultNotebook.guid);
  // What nobody else reads stays.
  expect(library.note(cake).notebookGuid).toBe(recipes);
});

test('a note that was to leave its readers gets no other ones when its new notebook is gone, and the user is told', async () => {
  const phone = await deviceOf('ann');
  const library = libraryOf('ann');
  const [trips, diary] = ['Trips', 'Diary'].map((name) => library.createNotebook({ name }).guid!);
  const [guid, gone] = ['Plan', 'Gone'].map(
    (title) => library.createNote({ title, notebookGuid: trips! }).guid,
  );
  await phone.sync();
  // The default notebook is shared as well, so it can't stand in for the diary as it does in the
  // test before.
  for (const notebook of [trips, library.defaultNotebook.guid])
    await phone.run(`notebookInvite(notebook: "${notebook}", emails: ["ben@example.com"], privilege: READ)`);
  phone.host.setOnline(false);
  for (const note of [guid, gone]) await phone.run(`noteMove(note: "${note}", targetContainer: "${diary}")`);
  // Nobody needs to hear of one that was deleted for good.
  library.expungeNotes([gone!]);
  library.expungeNotebook(diary!);
  phone.host.setOnline(true);
  await phone.sync();
  const told = await phone.read<{ isKept: boolean }[]>('RefusedMutations { label isKept }');
  // The move of "Plan" couldn't be carried out and is kept for the user. Other entries are
  // filtered out, and "Gone" must not be among the kept ones.
  expect(told.filter(({ isKept }) => isKept)).toEqual([{ label: 'Plan', isKept: true }]);
  // The note stays where its readers already knew it, rather than being shown to those of the
  // default notebook.
  expect(library.note(guid!).notebookGuid).toBe(trips);
});

test('tasks without a note get a new one if a colleague lets their user only read the old one by now', async () => {
  const [ann, ben] = [await deviceOf('ann'), await deviceOf('ben')];
  const team = await ben.run('notebookCreate(label: "Team")');
  const invite = (privilege: string) =>
    ben.run(`notebookInvite(notebook: "${team}", emails: ["ann@example.com"], privilege: ${privilege})`);
  await invite('EDIT');
  await ann.sync();
  const note = await ann.run(`noteCreate(container: "${team}", label: "Tasks", noteContent: "${text()}")`);
  // Makes the note in Ben's notebook the one that collects tasks, while Ann may still write there.
  await ann.run(`taskUserSettingsSetDefaultTaskNote(noteID: "${note}")`);
  await ann.sync();
  await invite('READ');
  await ann.sync();
  await ann.run(
    'taskGroupCreateDefaultTaskNoteUpsert(defaultTaskNoteLabel: "To do", noteContent: "") { success }',
  );
  // The setting now names the new note. Had the old one been used again, the label would still be
  // "Tasks".
  expect(await ann.read('getTaskUserSettings { defaultTaskNoteLabel }')).toEqual({
    defaultTaskNoteLabel: 'To do',
  });
});
test.each([
  ['between notebooks that nobody else reads', false],
  ['out of a shared notebook, when there is no other one,', true],
])('a refused move %s can be tried again', async (_, isShared) => {
  const phone = await deviceOf('ann');
  const library = libraryOf('ann');
  const diary = library.createNotebook({ name: 'Diary' }).guid!;
  const { guid } = library.createNote({ title: 'Plan', notebookGuid: diary });
  await phone.sync();
  if (isShared)
    await phone.run(`notebookInvite(notebook: "${diary}", emails: ["ben@example.com"], privilege: READ)`);
  const exception = new QDRSUserException({
    errorCode: QDRSErrorCode.PERMISSION_DENIED,
    parameter: 'Note',
  });
  const { switches } = running.service;
  switches.chance = (method) => {
    if (method !== 'updateNoteIfUsnMatches') return undefined;
    // Takes itself away at the first hit, so the service refuses this one move and would accept
    // another attempt.
    switches.chance = undefined;
    return { exception };
  };
  await phone.change(`noteMove(note: "${guid}", targetContainer: "${library.defaultNotebook.guid}")`);
  const told = () => phone.ask('{ RefusedMutations { mutationName isKept } }');
  // The refusal is listed under the mutation that the engine ran for `noteMove`, and `isKept` says
  // that it is still there to be tried again.
  await expect.poll(told).toEqual({ RefusedMutations: [{ mutationName: 'noteMoveInternal', isKept: true }] });
});
