/*
 * Checks which commands the policies allow, on a small graph that each test builds for itself.
 * `business` nests a note in a notebook in a space and wraps the store in a
 * `GraphQLPermissionContext`, so the reads take the path of queries and not of mutations. The
 * tests then add memberships with `grant`, or write a node again under the same id, and ask for
 * the policy once more. `allowed` turns an answer into one sorted string, so that an expectation
 * can name the complete set of flags. Later steps build on earlier memberships, so their order
 * within a test matters.
 */
import { expect, test } from 'vitest';
import { createTraceContext } from '../../core/trace';
import { PERSONAL_USER_CONTEXT, VAULT_USER_CONTEXT } from '../contracts/constants';
import type { NodeRef } from '../contracts/graph';
import type { ResolverContext } from '../contracts/plugins';
import { AccountDatabase } from '../engine/database';
import { testGraph, VAULT } from './mutators/testGraph';
import {
  commandPolicyOfNote,
  commandPolicyOfNotebook,
  commandPolicyOfSpace,
  GraphQLPermissionContext,
} from './policies';

/** A business note in a notebook in a space, as queries see them. */
async function business() {
  const g = await testGraph({ vaultUserID: VAULT });
  const space = await g.put('Workspace', 'space', {}, [], VAULT_USER_CONTEXT);
  // The policies learn of the space in two ways, from this field and from the parent edge, so both
  // are set.
  const fields = { inWorkspace: true };
  const inSpace = [{ from: [space, 'children', 'parent'] as [NodeRef, string, string] }];
  const notebook = await g.put('Notebook', 'notebook', fields, inSpace, VAULT_USER_CONTEXT);
  const put = (fieldsOfNote: object = {}, context = VAULT_USER_CONTEXT) =>
    g.put('Note', 'note', { ...fieldsOfNote }, [{ from: [notebook, 'children', 'parent'] }], context);
  await put();
  const db = new AccountDatabase({ store: g.store } as never);
  const context = { trc: createTraceContext('test'), watcher: null, db } as unknown as ResolverContext;
  return {
    ...g,
    putNote: put,
    context: new GraphQLPermissionContext(context),
    // The id is made of parent and recipient type, so a second grant of the same kind writes the
    // same membership, while USER and EMAIL give two.
    grant: (parent: string, privilege: string, recipientType = 'USER') =>
      g.put(
        'Membership',
        `${parent}-${recipientType}`,
        { privilege, recipientType, recipientIsMe: true },
        [{ from: [{ id: parent, type: types[parent]! }, 'memberships', 'parent'] }],
        VAULT_USER_CONTEXT,
      ),
  };
}
const types: Record<string, string> = {
  space: 'Workspace',
  notebook: 'Notebook',
  drafts: 'Notebook',
  note: 'Note',
};
/**
 * Cuts the leading `can` and drops what is false: `{ canShare: true, canMove: true, canEmail:
 * false }` becomes `Move Share`. An empty string means that nothing is allowed.
 */
const allowed = (policy: object) =>
  Object.entries(policy)
    .flatMap(([flag, is]) => (is ? flag.slice(3) : []))
    .sort()
    .join(' ');

test.each([
  [PERSONAL_USER_CONTEXT, {}, 'CreateTag Duplicate EditContent EditLabel Email Expunge Move MoveToTrash'],
  [PERSONAL_USER_CONTEXT, { deleted: 5 }, 'Duplicate Email Expunge Move RestoreFromTrash'],
])('a note of one’s own (%s, %o) allows %s and to share it', async (context, fields, flags) => {
  const g = await business();
  // `business` has already put a note with this id into the business. It has to go first, or the
  // note could be in both contexts.
  await g.store.transact(createTraceContext('t'), 'clear', (tx) =>
    tx.deleteNode(createTraceContext('t'), VAULT_USER_CONTEXT, { id: 'note', type: 'Note' }).then(() => {}),
  );
  await g.putNote(fields, context);
  const rest = 'SeeVersionHistory Share SharePublicly';
  const live = 'deleted' in fields ? '' : ' Tag';
  expect(allowed(await commandPolicyOfNote('note', g.context))).toBe(
    `${flags} ${rest}${live} UpdateMetadata`,
  );
});

test('a note of a space allows what its containers grant; its own memberships count only when it is shared', async () => {
  const g = await business();
  const note = async () => allowed(await commandPolicyOfNote('note', g.context));
  await g.grant('note', 'MANAGE');
  // Neither grant counts: the note isn't in a context for shared notes, and an EMAIL membership is
  // passed over.
  await g.grant('space', 'MANAGE', 'EMAIL');
  expect(await note()).toBe('');
  await g.grant('notebook', 'READ');
  await g.grant('space', 'EDIT');
  const edit =
    'CreateTag Duplicate EditContent EditLabel Email Move MoveToTrash SeeVersionHistory Tag UpdateMetadata';
  // READ on the notebook doesn't hold back what EDIT on the space gives.
  expect(await note()).toBe(edit);
  // From here on the note's own MANAGE membership counts, which was there from the start.
  await g.putNote({}, 'SharedNote:1');
  expect((await note()).split(' ')).toEqual(expect.arrayContaining(['Share', 'SharePublicly']));
});

test('notebooks and spaces', async () => {
  const g = await business();
  const notebook = async (id = 'notebook') => allowed(await commandPolicyOfNotebook(id, g.context));
  const space = async () => allowed(await commandPolicyOfSpace('space', g.context));
  // Without memberships, a folder that is in the graph still counts as READ, which is enough for
  // these flags.
  expect(await space()).toBe('Leave');
  expect(await notebook()).toBe('Stack');
  await g.grant('notebook', 'MANAGE');
  // In a space, only its managers can move a notebook.
  expect(await notebook()).toBe('CreateNote EditLabel MakeDefault Share Stack Store');
  await g.grant('space', 'MANAGE');
  expect(await notebook()).toBe('CreateNote EditLabel MakeDefault Move Share Stack Store');
  expect(await space()).toBe(
    'CreateFolder CreateNote EditLabel Leave SetDefaultPrivilege Share Store UpdateDescription UpdateType',
  );
  expect(await notebook('home')).toBe('CreateNote EditLabel Share Stack Store');
  // One of a business can be deleted by its only member.
  const drafts = await g.put('Notebook', 'drafts', {}, [], VAULT_USER_CONTEXT);
  await g.grant('drafts', 'MANAGE');
  const flags = 'MakeDefault Move Share Stack Store';
  expect(await notebook('drafts')).toBe(`CreateNote EditLabel Expunge ${flags}`);
  const ofDrafts = [{ from: [drafts, 'memberships', 'parent'] as [NodeRef, string, string] }];
  // Without `recipientIsMe` it counts among the others. The id stays the same, so the second call
  // changes the colleague's level instead of adding a member.
  const put = (privilege: string) =>
    g.put('Membership', 'colleague', { privilege, hasAccepted: true }, ofDrafts, VAULT_USER_CONTEXT);
  await put('READ');
  expect(await notebook('drafts')).toBe(`CreateNote EditLabel ${flags}`);
  // The user can leave once somebody else manages the notebook; a mere reader wasn't enough.
  await put('MANAGE');
  expect(await notebook('drafts')).toBe(`CreateNote EditLabel Leave ${flags}`);
  await g.put('Notebook', 'partial', { isPartialNotebook: true });
  expect(await notebook('partial')).toBe('');
  expect(await notebook('gone')).toBe('');
});
