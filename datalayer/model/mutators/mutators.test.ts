/*
 * Runs the core mutators by name on small graphs and checks the rules they keep. A case usually
 * builds a graph with testGraph, fills it with `put`, calls `run` and then looks in two places:
 * `get` and `at` show the state on the device, `remote` the plan of ops for the service. The two
 * differ by design, since some effects are only made locally, so many cases check both. Graphs
 * aren't shared between cases, but within a case the runs build on each other and their order
 * matters. The last case needs no graph and asks isMoot directly.
 */
import { expect, test } from 'vitest';
import { NotFoundError } from '../../../core/errors';
import { setLogLevel } from '../../../core/logger';
import { md5 } from '../../../core/md5';
import { PERSONAL_USER_CONTEXT, PERSONAL_USER_REF, VAULT_USER_CONTEXT } from '../../contracts/constants';
import { isMoot } from '../../engine/mutations/outcomes';
import { coreMutators } from '.';
import { ref } from './common';
import { testGraph, USER, VAULT } from './testGraph';

setLogLevel(5);
const note = (id: string) => ref('Note', id);
/**
 * Reduces ops to their kinds, so that toEqual can compare the exact order and show that nothing
 * else is sent, without spelling out the fields.
 */
const types = (ops: readonly { changeType: string }[]) => ops.map(({ changeType }) => changeType);

test('a note goes into the container that it names, else into the default notebook', async () => {
  const g = await testGraph({ vaultUserID: VAULT });
  // The space lies in the context of the vault, which is why the note created in it gets VAULT as
  // its owner further down.
  const space = await g.put('Workspace', 'space', { label: 'Team' }, [], VAULT_USER_CONTEXT);
  const inSpace = await g.run('noteCreate', { noteContent: 'a', container: 'space', label: 'Plan' });
  expect(await g.at(space, 'children')).toEqual([inSpace]);
  const { plan } = await g.remote();
  expect(types(plan!.ops)).toEqual(['Node:UPDATE', 'Node:CREATE', 'Edge:MODIFY']);
  // The id list of the new note holds its own id second, then the owner and the container.
  expect(plan!.ops[1]).toMatchObject({ id: [expect.any(String), inSpace, VAULT, space] });
  // A note directly in a space names the space and has a notebookID of null.
  expect(plan!.ops[1]).toMatchObject({ remoteFields: { workspaceID: 'space', notebookID: null } });

  // No container "gone" exists, yet the text must not get lost: the note lands in the home
  // notebook. Without a label it takes the untitled one and is marked as such.
  const lost = await g.run('noteCreate', {
    noteContent: 'b',
    container: 'gone',
    untitledNoteLabel: 'Untitled',
  });
  expect(await g.at(g.home, 'children')).toEqual([lost]);
  expect(await g.get('Note', lost)).toMatchObject({ label: 'Untitled', NodeFields: { isUntitled: true } });
});

test('a note whose notebook is gone goes into none that somebody else has offered, though others read the default one', async () => {
  const g = await testGraph();
  // This notebook is present in the graph and would be a possible place, but it is only partly the
  // user's to see and must be passed over.
  await g.put('Notebook', 'offered', { isPartialNotebook: true });
  // A membership on the home notebook must not rule it out as the fallback.
  await g.put('Membership', 'reader', {}, [{ from: [g.home, 'memberships', 'parent'] }]);
  const lost = await g.run('noteCreate', { noteContent: 'a', container: 'gone' });
  expect(await g.at(g.home, 'children')).toEqual([lost]);
});

// A row holds the mutator, its params, the one limit, the counts so far and the name expected in
// the error. The counts sit at the edge: 3 of 3 notes leave no room for another, 11 characters
// exceed 10, and 9 uploaded plus 2 make 11, over the limit of 10.
test.each([
  ['noteCreate', { noteContent: 'x' }, { userNoteCountMax: 3 }, { userNoteCount: 3 }, 'userNoteCountMax'],
  ['noteCreate', { noteContent: 'x'.repeat(11) }, { noteSizeMax: 10 }, {}, 'noteSizeMax'],
  ['noteCreate', { noteContent: 'xx' }, { uploadLimit: 10 }, { userUploadedAmount: 9 }, 'userUploadedLimit'],
  ['tagCreate', { name: 'x' }, { userTagCountMax: 3 }, { userTagCount: 3 }, 'userTagCountMax'],
  [
    'notebookCreate',
    { label: 'x' },
    { userNotebookCountMax: 3 },
    { userNotebookCount: 3 },
    'userNotebookCountMax',
  ],
  [
    'savedSearchCreate',
    { label: 'x', query: 'y' },
    { userSavedSearchesMax: 3 },
    { userSavedSearchesCount: 3 },
    'userSavedSearchesMax',
  ],
])('%s with %o keeps the limit %o', async (name, params, limits, counts, limit) => {
  const full = await testGraph({ limits, counts });
  await expect(full.run(name, params)).rejects.toThrow(`limit=${limit}`);
  // A refused change must not wait in the queue, or it would still be sent later.
  expect(full.engine.pending).toEqual([]);
  // Only the first limit of a row is raised, so a row must not name more than one.
  const [key] = Object.keys(limits);
  const roomy = await testGraph({
    limits: { [key!]: (limits as Record<string, number>)[key!]! + 1 },
    counts,
  });
  // With the limit one higher the same call must pass: the fourth of 4 notes, or 11 of 11
  // uploaded. There is no expect, as a rejection fails the test by itself.
  await roomy.run(name, params);
});

test('a note has as many tags as the service allows, and gets one that it has once more', async () => {
  const g = await testGraph({ limits: { noteTagCountMax: 1 } });
  for (const id of ['a', 'b']) await g.put('Tag', id, { label: id });
  await g.put('Note', 'n', { label: 'A' }, [{ from: [g.home, 'children', 'parent'] }]);
  // The second run adds the tag that the note already has. It must not count as another one,
  // though the limit of 1 is reached by then.
  for (const tag of ['a', 'a']) await g.run('tagAddNote', { note: 'n', tag });
  await expect(g.run('tagAddNote', { note: 'n', tag: 'b' })).rejects.toThrow('limit=noteTagCountMax');
});

test('a note in the trash keeps its tags and its notebook apart, and comes back as it was', async () => {
  const g = await testGraph();
  const tag = await g.put('Tag', 'tag', { label: 'Work' });
  await g.put('Note', 'n', { label: 'A' }, [
    { from: [g.home, 'children', 'parent'] },
    { to: ['tags', tag, 'refs'] },
  ]);
  // The shortcut is there to show that the rules of the shortcuts also act on a note that is only
  // trashed.
  await g.put('Shortcut', 'Shortcut:n', {}, [{ from: [note('n'), 'shortcut', 'source'] }]);
  await g.run('noteDelete', { note: 'n' });
  expect(await g.at(g.home, 'children')).toEqual([]);
  expect(await g.at(g.home, 'childrenInTrash')).toEqual(['n']);
  expect((await g.get('Tag', 'tag'))!.inputs).toMatchObject({ refsInTrash: expect.anything() });
  expect(await g.get('Shortcut', 'Shortcut:n')).toBeNull();
  // The update is the trashed note, the deletion its shortcut. No op for edges is sent, although
  // the note and its tag have changed edges on the device.
  expect(types((await g.remote()).plan!.ops)).toEqual(['Node:UPDATE', 'Node:DELETE']);
  // While it is in the trash, its text can't be edited.
  await expect(g.run('noteSetContent', { note: 'n', noteContent: 'x' })).rejects.toThrow(
    'Permission Denied: cannot edit note content',
  );

  await g.run('noteRestore', { note: 'n' });
  expect(await g.at(g.home, 'children')).toEqual(['n']);
  expect(await g.at(g.home, 'childrenInTrash')).toEqual([]);
  const back = await g.get('Tag', 'tag');
  // Exactly one edge must be back. A restore that added an edge without clearing the one in the
  // trash would fail here or on the next line.
  expect(Object.keys(back!.inputs.refs ?? {})).toHaveLength(1);
  expect(Object.keys(back!.inputs.refsInTrash ?? {})).toHaveLength(0);
});

test('a deleted notebook leaves its notes in the trash, from where they can be restored', async () => {
  const g = await testGraph();
  const old = await g.put('Notebook', 'old', { label: 'Old' });
  // One note is live and the other already in the trash of the notebook. Both must end up in the
  // trash of the home notebook.
  await g.put('Note', 'live', { label: 'A' }, [{ from: [old, 'children', 'parent'] }]);
  await g.put('Note', 'dead', { label: 'B', deleted: 5 }, [{ from: [old, 'childrenInTrash', 'parent'] }]);
  // The home notebook is the default one and can't be deleted as long as it is.
  await expect(g.run('notebookDelete', { notebook: 'home' })).rejects.toThrow('cannot delete notebook');
  await g.run('notebookDelete', { notebook: 'old' });
  expect((await g.at(g.home, 'childrenInTrash')).sort()).toEqual(['dead', 'live']);
  // The service is only told about the notebook; the moves of its notes are made on the device and
  // don't show up in the plan.
  expect((await g.remote()).plan!.ops).toEqual([{ changeType: 'Node:DELETE', nodeRef: old }]);
  // The notebook that this note came from no longer exists, so restoring puts it into the one
  // whose trash holds it now.
  await g.run('noteRestore', { note: 'dead' });
  expect(await g.at(g.home, 'children')).toEqual(['dead']);
});

test('new text carries its hash, moves attachments and stays out when nothing changed', async () => {
  const g = await testGraph();
  const noteRef = await g.put('Note', 'n', { label: 'A', updated: 1 }, [
    { from: [g.home, 'children', 'parent'] },
  ]);
  // At the start the first hash is in the text and the second is not; the new text turns this
  // round.
  const [used, unused] = ['a'.repeat(32), 'b'.repeat(32)];
  await g.put('Attachment', 'used', { 'data.hash': used, 'data.size': 5, isActive: true }, [
    { from: [noteRef, 'attachments', 'parent'] },
  ]);
  await g.put('Attachment', 'unused', { 'data.hash': unused, 'data.size': 5 }, [
    { from: [noteRef, 'inactiveAttachments', 'parent'] },
  ]);
  const noteContent = `<qd-note><qd-media hash="${unused}" type="image/png"/></qd-note>`;
  // Names the hashes that the new text contains. Attachments of the note that aren't in this list
  // become inactive.
  const nextActiveAttachments = [unused];
  const hash = await g.run('noteSetContent', { note: 'n', noteContent, nextActiveAttachments });
  expect(hash).toBe(md5(noteContent));
  expect(await g.at(noteRef, 'attachments')).toEqual(['unused']);
  expect(await g.at(noteRef, 'inactiveAttachments')).toEqual(['used']);
  expect(await g.get('Attachment', 'used')).toMatchObject({ NodeFields: { isActive: false } });
  const { plan } = await g.remote();
  // The text goes before the update of the note that refers to it.
  expect(types(plan!.ops)).toEqual(['Blob:REPLACE', 'Node:UPDATE']);
  // Only attachments that changed sides are listed: false for one that left the text, true for one
  // that came in.
  const hashDiff = new Map([
    [used, false],
    [unused, true],
  ]);
  // The text is plain ASCII, so its size is the same whether characters or bytes are counted.
  expect(plan!.ops[0]).toMatchObject({
    blob: { hash, size: noteContent.length },
    remoteFields: { hashDiff },
  });

  // The queue must be just as long after the three runs that follow: the first brings nothing new,
  // and the other two don't add entries of their own.
  const before = g.engine.pending.length;
  // Both hashes are equal, which says that the text is the same as before.
  await g.run('noteSetContent', { note: 'n', noteContent, prevNoteHash: hash, noteHash: hash });
  expect((await g.get('Note', 'n'))!.NodeFields).toMatchObject({ content: { hash } });
  // Text that is changed again before the last change was sent replaces it, and still names the text on which that was
  // based.
  await g.run('noteSetContent', { note: 'n', noteContent: 'x', nextActiveAttachments: [] });
  await g.run('noteSetContent', { note: 'n', noteContent: 'xy', nextActiveAttachments: [] });
  expect(g.engine.pending).toHaveLength(before);
});

test('a tag gets a free name and never lies below itself', async () => {
  const g = await testGraph();
  await g.put('Tag', 't0', { label: 'Work' });
  // "Work" and "Work_2" are taken, so the new tag must get the first free number, 1, and not one
  // above the highest.
  await g.put('Tag', 't2', { label: 'Work_2' });
  const noteRef = await g.put('Note', 'n', {}, [{ from: [g.home, 'children', 'parent'] }]);
  const made = await g.run('tagCreate', { name: 'Work', note: 'n' });
  expect((await g.get('Tag', made))!.label).toBe('Work_1');
  expect(await g.at(noteRef, 'tags')).toEqual([made]);
  // Builds the chain t0, t2, made. Putting t0 below `made` would close it to a ring, which a walk
  // along parents or children could never leave.
  await g.run('tagAddChildTag', { parent: 't0', child: 't2' });
  await g.run('tagAddChildTag', { parent: 't2', child: made });
  await expect(g.run('tagAddChildTag', { parent: made, child: 't0' })).rejects.toThrow('below itself');
  // The deletion must reach the grandchild too, and take it off the note.
  await g.run('tagDelete', { tag: 't0', removeChildren: true });
  expect(await g.get('Tag', made)).toBeNull();
  expect(await g.at(noteRef, 'tags')).toEqual([]);
  const business = await testGraph({ vaultUserID: VAULT });
  const own = await business.put('Note', 'n', {}, [{ from: [business.home, 'children', 'parent'] }]);
  // Without a note the tag of a business user belongs to the business. `forNote` makes it follow
  // the note, which is a personal one here.
  const [ofBusiness, ofPerson] = [
    await business.run('tagCreate', { name: 'Work' }),
    await business.run('tagCreate', { name: 'Work', forNote: 'n' }),
  ];
  expect((await business.get('Tag', ofBusiness))!.syncContexts).toEqual([VAULT_USER_CONTEXT]);
  expect((await business.get('Tag', ofPerson))!.syncContexts).toEqual([PERSONAL_USER_CONTEXT]);
  // `forNote` only chooses where the tag belongs. It doesn't attach it, as `note` does in the
  // first part.
  expect(await business.at(own, 'tags')).toEqual([]);
  // No tag "none" exists, but the refusal is about the business user and not about a missing tag.
  await expect(business.run('tagSetName', { tag: 'none', name: 'x' })).rejects.toThrow(
    'business cannot update',
  );
});

test('a stack is its name: notebooks move with it and none loses it', async () => {
  const g = await testGraph();
  for (const id of ['a', 'b']) await g.put('Notebook', id, { label: id });
  const stack = await g.run('stackCreate', { name: 'Trips', notebook: 'a' });
  // The id is made from the name. Creating a stack of the same name again therefore gives the same
  // stack and just adds the second notebook.
  expect(stack).toBe('Stack:Trips');
  expect(await g.run('stackCreate', { name: 'Trips', notebook: 'b' })).toBe(stack);
  expect(await g.at(ref('Stack', stack), 'notebooks')).toEqual(['a', 'b']);
  await g.run('shortcutCreate', { source: stack, weight: '5' });

  // Old and new id are the same here. Moving the notebooks and then deleting the old stack would
  // delete the stack just renamed.
  expect(await g.run('stackRename', { stack, name: 'Trips' })).toBe(stack);
  expect(await g.at(ref('Stack', stack), 'notebooks')).toEqual(['a', 'b']);
  // Another name means another id, so the notebooks and the shortcut have to move to a new stack,
  // and the shortcut must keep its position of 5.
  const renamed = await g.run('stackRename', { stack, name: 'Travel' });
  expect(await g.get('Stack', stack)).toBeNull();
  expect(await g.at(ref('Stack', renamed), 'notebooks')).toEqual(['a', 'b']);
  expect(await g.at(ref('Stack', renamed), 'shortcut')).toEqual(['Shortcut:Stack:Travel']);
  expect(await g.get('Shortcut', `Shortcut:${renamed}`)).toMatchObject({ NodeFields: { sortOrder: '5' } });

  // A stack lives only as long as it has notebooks. When the second one leaves, the stack and its
  // shortcut go, while the notebooks stay.
  await g.run('stackRemoveNotebook', { notebook: 'a' });
  await g.run('stackRemoveNotebook', { notebook: 'b' });
  expect(await g.get('Stack', renamed)).toBeNull();
  expect(await g.get('Shortcut', `Shortcut:${renamed}`)).toBeNull();
  expect(await g.get('Notebook', 'a')).not.toBeNull();
});

test('an attachment starts outside the text and within the limits', async () => {
  const g = await testGraph({ limits: { resourceSizeMax: 100 } });
  const noteRef = await g.put('Note', 'n', {}, [{ from: [g.home, 'children', 'parent'] }]);
  const data = { noteID: 'n', filename: 'a.png', mime: 'image/png', hash: 'h', stagedBlobID: 's' };
  // The limit itself is still allowed: 101 is refused, 100 passes below.
  await expect(g.run('attachmentCreateInternal', { ...data, size: 101 })).rejects.toThrow('resourceSizeMax');
  // The id can be chosen beforehand. The second entry becomes the id of the attachment, and the
  // third is its owner, written as text.
  const attachmentGenID = ['seed', 'chosen', String(USER)];
  expect(await g.run('attachmentCreateInternal', { ...data, size: 100, attachmentGenID })).toBe('chosen');
  // The text doesn't mention the file yet, so it starts among the inactive ones.
  expect(await g.at(noteRef, 'inactiveAttachments')).toEqual(['chosen']);
  const { plan } = await g.remote();
  // The upload comes before the node that needs it, and the edge last, when both of its ends
  // exist.
  expect(types(plan!.ops)).toEqual(['Node:UPDATE', 'Blob:UPLOAD', 'Node:CREATE', 'Edge:MODIFY']);
  // An id made for another owner must not be used, because the owner is part of it.
  await expect(
    g.run('attachmentCreateInternal', { ...data, size: 1, attachmentGenID: ['seed', 'chosen', '99'] }),
  ).rejects.toThrow('picked a different owner');
});

// An open space needs a default role, an invite-only one must not have any, and a discoverable one
// may go without.
test.each([
  ['OPEN', undefined, 'DATA_REQUIRED'],
  ['INVITE_ONLY', 'READ', 'DATA_CONFLICT'],
  ['OPEN', 'READ', null],
  ['DISCOVERABLE', undefined, null],
])('a space of type %s with the role %s: %s', async (type, defaultRole, errorType) => {
  const g = await testGraph({ vaultUserID: VAULT });
  // The role is left out altogether when the row has none. The promise isn't awaited yet, so that
  // a rejection can be examined on the next line.
  const made = g.run('workspaceCreate', { label: 'S', type, ...(defaultRole && { defaultRole }) });
  if (errorType) return expect(made).rejects.toMatchObject({ errorType });
  const space = ref('Workspace', await made);
  expect(await g.at(space, 'memberships')).toHaveLength(1);
  // The maker is the only member, and after leaving has no access, so the space goes from the
  // device.
  await g.run('workspaceLeave', { workspace: space.id });
  expect(await g.get('Workspace', space.id)).toBeNull();
});

test('what a business user may do with a shared notebook follows the memberships of its space', async () => {
  const g = await testGraph({ vaultUserID: VAULT });
  const space = await g.put('Workspace', 's', { label: 'S' }, [], VAULT_USER_CONTEXT);
  // The notebook has no memberships of its own; being in a space, it takes its rights from there.
  const notebook = await g.put(
    'Notebook',
    'b',
    { label: 'B', inWorkspace: true },
    [{ from: [space, 'children', 'parent'] }],
    VAULT_USER_CONTEXT,
  );
  await g.put('Note', 'n', { label: 'N' }, [{ from: [notebook, 'children', 'parent'] }], VAULT_USER_CONTEXT);
  await expect(g.run('noteSetLabel', { note: 'n', label: 'x' })).rejects.toThrow('cannot edit label');
  // The type of the recipient also serves as the id, so the second grant adds a membership and
  // doesn't overwrite the first.
  const grant = (recipientType: string, privilege: string) =>
    g.put(
      'Membership',
      recipientType,
      { privilege, recipientType, recipientIsMe: true },
      [{ from: [space, 'memberships', 'parent'] }],
      VAULT_USER_CONTEXT,
    );
  // Even the right to manage gives nothing here, because the membership is for an email address
  // and not for a user, although it is marked as the user's own.
  await grant('EMAIL', 'MANAGE');
  await expect(g.run('noteSetLabel', { note: 'n', label: 'x' })).rejects.toThrow('cannot edit label');
  await grant('USER', 'EDIT');
  await g.run('noteSetLabel', { note: 'n', label: 'x' });
  // Editing covers the label, but neither removing the note for good nor moving the notebook.
  await expect(g.run('noteExpunge', { note: 'n' })).rejects.toThrow('cannot expunge note');
  await expect(g.run('notebookMoveToWorkspace', { notebook: 'b', workspace: 's' })).rejects.toThrow(
    'cannot move notebook',
  );
});

test('another default notebook takes the place of the first', async () => {
  const g = await testGraph();
  await g.put('Notebook', 'b', { label: 'B' });
  await g.run('notebookSetAsDefault', { notebook: 'b' });
  // The list must hold one entry, as the old default has to be replaced and not joined by the new
  // one.
  expect(await g.at(PERSONAL_USER_REF, 'defaultNotebook')).toEqual(['b']);
  // The home notebook can go now. While it was the default, the same call was refused in the case
  // of the deleted notebook above.
  await g.run('notebookDelete', { notebook: 'home' });
  expect(await g.get('Notebook', 'home')).toBeNull();
  expect((await g.get('Notebook', 'b'))!.syncContexts).toEqual([PERSONAL_USER_CONTEXT]);
});

test('a copy that replaces other notes removes them only once it is there, and spares what may not go', async () => {
  const g = await testGraph({ vaultUserID: VAULT });
  // Without the cast TypeScript would infer an array of mixed entries instead of a tuple with
  // three fixed places.
  const inHome = [{ from: [g.home, 'children', 'parent'] as [typeof g.home, string, string] }];
  for (const id of ['source', 'old']) await g.put('Note', id, { label: id }, inHome);
  // A notebook of the vault without any membership for the user, so the note in it may not be
  // trashed.
  const theirs = await g.put('Notebook', 'theirs', {}, [], VAULT_USER_CONTEXT);
  await g.put('Note', 'foreign', {}, [{ from: [theirs, 'children', 'parent'] }], VAULT_USER_CONTEXT);
  // The list mixes a note that may go with one that may not and one that doesn't exist. The last
  // two are skipped and must not make the copy fail.
  await g.run('noteCreate', {
    noteContent: 'x',
    sourceNoteID: 'source',
    deleteSourceNote: true,
    notesToTrash: ['old', 'foreign', 'gone'],
  });
  // The source is removed entirely, whereas "old" only goes to the trash.
  expect(await g.get('Note', 'source')).toBeNull();
  expect(await g.at(g.home, 'childrenInTrash')).toEqual(['old']);
  expect(await g.at(theirs, 'children')).toEqual(['foreign']);
  const { plan } = await g.remote();
  // These ops are kept apart from the others, so that no note is lost if the copy can't be made.
  // An array must match in length too, which shows that nothing is sent for "foreign" and "gone".
  expect(plan!.lateOps).toMatchObject([
    { changeType: 'Node:DELETE', nodeRef: note('source') },
    { changeType: 'Node:UPDATE', nodeRef: note('old') },
  ]);
});

test('a note that moves within the trash stays in it', async () => {
  const g = await testGraph();
  const other = await g.put('Notebook', 'other', {});
  await g.put('Note', 'n', { deleted: 5 }, [{ from: [g.home, 'childrenInTrash', 'parent'] }]);
  // The `deleted` time of the note decides on which edge of the new notebook it lands.
  await g.run('noteMoveInternal', { note: 'n', targetContainer: 'other' });
  expect(await g.at(other, 'childrenInTrash')).toEqual(['n']);
  expect(await g.at(other, 'children')).toEqual([]);
});

test('a business notebook belongs to its maker at once; the service makes the membership itself', async () => {
  const g = await testGraph({ vaultUserID: VAULT });
  await g.put('Profile', 'me', {}, [{ from: [g.user, 'profile', 'parent'] }]);
  // The container doesn't exist, so the notebook is made outside of any space instead of failing,
  // as inWorkspace shows below.
  const made = ref('Notebook', await g.run('notebookCreate', { label: 'B', container: 'no such space' }));
  // The device needs the membership at once for the rights of the maker. The plan below has only
  // the notebook, since sending it as well would ask for it twice.
  const [membership] = await g.at(made, 'memberships');
  const { plan } = await g.remote();
  expect(types(plan!.ops)).toEqual(['Node:CREATE']);
  expect(await g.get('Notebook', made.id)).toMatchObject({
    NodeFields: { inWorkspace: false, internal_shareCountProfiles: { me: 1 } },
  });
  // The membership carries the name of the notebook as its label, so a rename has to change both.
  await g.run('notebookRename', { notebook: made.id, label: 'C' });
  expect((await g.get('Membership', membership!))!.label).toBe('C');
});

test('a stack takes the place of another of that name, whose shortcut stays where it is', async () => {
  const g = await testGraph();
  for (const id of ['a', 'b']) await g.put('Notebook', id, {});
  const kept = await g.run('stackCreate', { name: 'Kept', notebook: 'a' });
  const gone = await g.run('stackCreate', { name: 'Gone', notebook: 'b' });
  // Both stacks have a shortcut here, at 2 and at 7. After the rename there can be only one, since
  // its id follows from the stack, and the 2 of the stack already there wins.
  await g.run('shortcutCreate', { source: kept, weight: '2' });
  await g.run('shortcutCreate', { source: gone, weight: '7' });
  await g.run('stackRename', { stack: gone, name: 'Kept' });
  expect((await g.at(ref('Stack', kept), 'notebooks')).sort()).toEqual(['a', 'b']);
  expect(await g.get('Shortcut', `Shortcut:${kept}`)).toMatchObject({ NodeFields: { sortOrder: '2' } });
  expect(await g.get('Shortcut', `Shortcut:${gone}`)).toBeNull();
});

test('a space keeps its default role only while it is open', async () => {
  const g = await testGraph({ vaultUserID: VAULT });
  const workspace = await g.run('workspaceCreate', { label: 'S', type: 'OPEN', defaultRole: 'READ' });
  const fields = async () => (await g.get('Workspace', workspace))!.NodeFields;
  // Only the role is passed; the type must stay as stored.
  await g.run('workspaceUpdate', { workspace, defaultRole: 'EDIT' });
  expect(await fields()).toMatchObject({
    defaultRole: 'EDIT',
    workspaceType: 'OPEN',
    accessStatus: 'MEMBER',
  });
  // Changing the type alone has to clear the role, or the space would keep one that its new type
  // forbids.
  await g.run('workspaceUpdate', { workspace, type: 'INVITE_ONLY' });
  expect(await fields()).toMatchObject({ defaultRole: null, workspaceType: 'INVITE_ONLY', description: '' });
  // The call names no type, so the role is checked against the stored one, which is invite-only by
  // now.
  await expect(g.run('workspaceUpdate', { workspace, defaultRole: 'EDIT' })).rejects.toMatchObject({
    errorType: 'DATA_CONFLICT',
  });
});

test('a message is the newest of its thread, and reading stops at what was known then', async () => {
  const g = await testGraph();
  await g.put('Thread', 't', { maxMessageID: 'm1', internal_maxMessageID: 'i1' });
  const thread = async () => (await g.get('Thread', 't'))!.NodeFields;
  await g.run('threadUpdateReadStatus', { thread: 't' });
  const read = { maxReadMessageID: 'm1', internal_maxReadMessageID: 'i1' };
  expect(await thread()).toMatchObject(read);
  // A newer message arrives after reading but before the plan is looked at. The plan must still
  // say m1, or m2 would count as read without having been seen.
  await g.put('Thread', 't', { maxMessageID: 'm2', internal_maxMessageID: 'i2' });
  const { plan } = await g.remote();
  expect(plan!.ops).toMatchObject([{ node: { NodeFields: read } }]);
  const message = await g.run('messageSendToThread', { thread: 't', content: 'Hello' });
  // One's own message is the newest and already read, so both fields move to it.
  expect(await thread()).toMatchObject({ maxMessageID: message, maxReadMessageID: message });
  await expect(g.run('messageSendToThread', { thread: 't', content: '' })).rejects.toThrow('too short');
});

test('an uploaded picture goes to the service, with the command that puts it in place', async () => {
  const g = await testGraph();
  const picture = {
    parentID: g.home.id,
    parentType: 'Notebook',
    blobRef: 'cover',
    mime: 'image/png',
    hash: 'h',
    size: 10,
    stagedBlobID: 's',
    fileLocation: 'a.png',
  };
  // Nothing is known of a blob called "cover" until the caller describes it with a blobDef.
  await expect(g.run('uploadFileInternal', picture)).rejects.toThrow('Unknown blob reference');
  const blobDef = {
    customCommandName: 'setCover',
    paramIDName: 'notebook',
    maxSize: 10,
    allowedMimeTypes: ['image/png'],
  };
  // The picture has exactly the allowed size of 10, so 11 is the first that fails. The key of that
  // error starts with the name of the blob.
  const cover = { ...picture, blobDef };
  await expect(g.run('uploadFileInternal', { ...cover, mime: 'image/gif' })).rejects.toThrow('not allowed');
  const tooLarge = g.run('uploadFileInternal', { ...cover, size: 11 });
  await expect(tooLarge).rejects.toMatchObject({ errorKey: 'coverContentSizeMax' });
  const path = await g.run('uploadFileInternal', cover);
  expect(path).toMatch(/^\/v1\/f\/./);
  // It waits for the service: a change that concerns only the device would have left the queue by now.
  await new Promise((done) => setTimeout(done, 20));
  // After the wait the change must still be there, with the upload first and the command that uses
  // its path last.
  const { plan } = await g.remote();
  expect(types(plan!.ops)).toEqual(['File:UPLOAD', 'Node:UPDATE', 'Custom']);
  // paramIDName sets the key under which the parent's id is passed, and the url is the very path
  // that the mutator returned.
  expect(plan!.ops[2]).toMatchObject({ commandName: 'setCover', params: { notebook: 'home', url: path } });
});

test('promotions count how often they were shown', async () => {
  const g = await testGraph();
  await g.put('Promotion', 'p', { shownCount: 3 });
  await g.run('promotionMarkShown', { promotion: 'p' });
  await g.run('promotionOptOut', { promotion: 'p' });
  // Opting out leaves the count alone: 3 became 4 through the first run and stays there.
  expect((await g.get('Promotion', 'p'))!.NodeFields).toMatchObject({ shownCount: 4, optedOut: true });
  await expect(g.run('promotionOptOut', { promotion: 'q' })).rejects.toThrow(
    'Failed to find Promotion node q',
  );
});

test('only people one is connected with can be blocked', async () => {
  const g = await testGraph();
  // The other two profiles each miss one condition: the stranger has the right source but no
  // connection, the contact is connected but has another source. So each refusal has only one
  // possible cause.
  await g.put('Profile', 'friend', { internal_source: 'USR', isConnected: true });
  await g.put('Profile', 'stranger', { internal_source: 'USR' });
  await g.put('Profile', 'contact', { internal_source: 'CON', isConnected: true });
  await g.run('profileUpdateBlockStatus', { profile: 'friend', blockStatus: true });
  expect((await g.get('Profile', 'friend'))!.NodeFields.isBlocked).toBe(true);
  const block = (profile: string) => g.run('profileUpdateBlockStatus', { profile, blockStatus: true });
  await expect(block('stranger')).rejects.toThrow('not connected');
  await expect(block('contact')).rejects.toThrow('for identity');
});

// The error is the same in each row, so what differs is the mutator and its params. `as const`
// keeps the names literal, which the lookup in coreMutators needs to compile.
test.each([
  ['noteSendByEmail', { note: 'gone', subject: 'Dinner' }, false],
  ['workspaceUpdate', { workspace: 'gone', description: 'What we plan' }, false],
  ['notebookRename', { notebook: 'gone', label: 'Trips' }, true],
  ['stackRename', { stack: 'gone', name: 'Trips' }, true],
  ['attachmentSetFileName', { attachmentID: 'gone', fileName: 'Trips' }, true],
  ['tagAddNote', { note: 'gone', tag: 'work' }, true],
] as const)('%s for something deleted, with %o, can be dropped: %s', (name, params, isDropped) => {
  expect(isMoot(new NotFoundError('gone'), { params }, coreMutators[name])).toBe(isDropped);
});
