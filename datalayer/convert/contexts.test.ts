/*
 * Checks the small translations between graph and service: the context in which a node is written,
 * the node that an edge change belongs to, ids, hashes and file addresses. No device or service is
 * started. The context cases pass a stub provider, while the edge test uses the real core types,
 * so its result depends on the ports they declare.
 */
import { expect, test } from 'vitest';
import { PERSONAL_USER_CONTEXT as personal, VAULT_USER_CONTEXT as vault } from '../contracts/constants';
import { coreTypes } from '../model/types';
import { encodeAuthData } from '../service';
import { generateResourceUrl, getBestSyncContextForNode, getNoteShareUrlPlaceholder } from './contexts';
import { processEdgeModifications } from './edges';
import { convertGuidFromService, convertGuidToService } from './registry';
import { convertHashFromService } from './shared';

const trc = {} as never;
const types = Object.fromEntries(coreTypes.map(({ typeDef }) => [typeDef.name, typeDef]));

const [linkedA, linkedB, note] = ['LinkedNotebook:a', 'LinkedNotebook:b', 'SharedNote:n'];
// The first three cases return before any metadata is asked for. In the others a context must beat
// READ to win, so READ changes nothing, two EDITs leave the first in place, and MANAGE wins even
// after an EDIT.
test.each<[string[], Record<string, string>, string | null]>([
  [[], {}, null],
  [[linkedA], {}, linkedA],
  [[personal, vault], {}, vault],
  [[vault, note], { [note]: 'EDIT' }, note],
  [[vault, note], { [note]: 'READ' }, vault],
  [[personal, linkedA, linkedB], { [linkedA]: 'EDIT', [linkedB]: 'EDIT' }, linkedA],
  [[personal, linkedA, linkedB], { [linkedA]: 'EDIT', [linkedB]: 'MANAGE' }, linkedB],
  [[personal, linkedA, linkedB], {}, personal],
])('of %j with %j it is written in %s', async (syncContexts, privileges, best) => {
  const provider = {
    // A context without a privilege has null metadata and is skipped, so the last case stays with
    // its first context.
    getSyncContextMetadata: async (_trc: unknown, context: string) =>
      context in privileges ? { userID: 1, isVaultUser: false, privilege: privileges[context]! } : null,
  };
  expect(await getBestSyncContextForNode(trc, { syncContexts }, provider)).toBe(best);
});

const at = (src: string, srcPort: string | null, dst: string, dstPort: string | null) => ({
  srcID: `${src}1`,
  srcType: src,
  srcPort,
  dstID: `${dst}1`,
  dstType: dst,
  dstPort,
});
test('an edge belongs to the end whose type declares its port', () => {
  // Without a `dstID` this is a pattern, and the missing end appears as null in `deletes`. Its
  // `srcID` equals the `Note1` that `at` builds below, so both changes land in one entry.
  const allTags = { srcID: 'Note1', srcType: 'Note', srcPort: 'tags' };
  const created = at('Notebook', 'children', 'Note', 'parent');
  const nodes = processEdgeModifications([allTags], [created], types);
  expect([...nodes]).toEqual([
    [
      'Note1',
      {
        type: 'Note',
        changes: {
          'outputs:tags': { deletes: [null], creates: [] },
          'inputs:parent': { deletes: [], creates: [created] },
        },
        edgesToCreate: [created],
        edgesToDelete: [allTags],
      },
    ],
  ]);
});

test('ids go to the service and back', () => {
  for (const type of ['Note', 'Tag', 'Stack', 'Shortcut', 'Thread', 'Message', 'Membership', 'Promotion'])
    expect(convertGuidToService(convertGuidFromService('12', type), type)).toBe('12');
  expect(convertGuidToService(convertGuidFromService(42, 'Profile', 'IDN'), 'Profile')).toBe('42');
  // Profile ids need the third argument; without it the call must throw instead of making an
  // ambiguous id.
  expect(() => convertGuidFromService(42, 'Profile')).toThrow('Must provide a source type');
});

// Integer keys are enumerated in ascending order however they are written, so the second case
// gives the same bytes as the first: 10 is `0a`, 255 is `ff`.
test.each([
  [new Uint8Array([10, 255]), '0aff'],
  [{ 1: 255, 0: 10 }, '0aff'],
  ['text', 'text'],
  [7, null],
])('the hash %j is %s', (given, text) => {
  expect(convertHashFromService(given)).toBe(text);
});

// Slot 0 is a real slot and must show up as `u/0/`; only null leaves that part out.
test.each([
  [null, {}, ''],
  [0, {}, 'u/0/'],
  [null, { isVaultUser: true, sharedNotebookGlobalID: 'G' }, ''],
])('files are found under the slot %s of %j', (userSlot, more, slot) => {
  const host = 'https://notes.example';
  const auth = { token: 't', userID: 1, businessID: null, userSlot, serviceLevel: 1, shard: 's3' } as const;
  const authToken = encodeAuthData({ ...auth, thriftHost: host, urlHost: host, urls: {} });
  const metadata = { userID: 1, isVaultUser: false, authToken, ...more };
  const way = 'isVaultUser' in more ? 'business/dispatch/share/G/' : '';
  expect(generateResourceUrl(metadata, 'res', 'r')).toBe(`${host}/${slot}shard/s3/${way}res/r`);
  // The share address has neither slot nor business part, and ends in a slash because its key is
  // empty.
  expect(getNoteShareUrlPlaceholder(metadata, 'n')).toBe(`${host}/shard/s3/sh/n/`);
});
