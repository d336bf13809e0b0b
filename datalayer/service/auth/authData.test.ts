/*
 * Pins down the stored form of the authentication record and the helpers that read it. Most cases
 * start from one small record, encode it and either compare the raw JSON text or decode it and
 * compare the result. The exact texts matter because records written earlier have to stay
 * readable, so a changed key order or default shows up here. The remaining cases cover request
 * headers, the rewriting of addresses, the token that is really sent and the lookup through a sync
 * context.
 */
import { describe, expect, test } from 'vitest';
import { decodeBase64Text, encodeBase64 } from '../../../core/base64';
import { createTraceContext } from '../../../core/trace';
import type { NewAuthData } from '../../contracts/auth';
import type { SyncStateReader } from '../../contracts/graph';
import {
  authHeadersFromAuthData,
  decodeAuthData,
  encodeAuthData,
  fixupAuthServiceUrls,
  getAuthFromSyncContext,
  hasZIRData,
  hasZirAuthInfo,
  NullAuthData,
} from './authData';
import { sharedNoteToken, toServiceToken } from './serviceToken';

/**
 * The token has a letter outside ASCII, so the base64 step has to keep UTF-8 text intact.
 */
const record: NewAuthData = {
  token: 'tök',
  userID: 7,
  businessID: null,
  userSlot: null,
  serviceLevel: 3,
  thriftHost: 'https://a.example',
  urlHost: 'https://a.example',
  shard: 's1',
  urls: {},
};
/**
 * Undoes only the base64 layer, which leaves the JSON text for an exact comparison.
 */
const stored = (auth: NewAuthData) => decodeBase64Text(encodeAuthData(auth));

test('a plain record is stored byte for byte in this form', () => {
  // Keys at their defaults are left out: no b without a business, no uh when both hosts agree, no
  // s for https. The null slot is written all the same, since JSON drops undefined but keeps null.
  expect(stored(record)).toBe('{"t":"tök","u":7,"usl":null,"sl":3,"sh":"s1","h":"a.example"}');
  // The note store address matches its template once scheme, host and shard are replaced, so it
  // has no key here. The utility address is on another host, so it is stored with only its shard
  // part replaced. The empty jwt is still written as "j".
  expect(
    stored({
      ...record,
      thriftHost: 'http://a.example',
      urlHost: 'https://b.example',
      businessID: 4,
      userSlot: 2,
      urls: {
        noteStoreUrl: 'http://a.example/shard/s1/notestore',
        utilityUrl: 'https://c.example/x/shard/s1',
      },
      vaultAuth: record,
      zirAuthInfo: { jwt: '', refreshToken: 'r', authUrl: 'z', clientID: 'c', redirectUri: 'q' },
    }),
  ).toBe(
    // biome-ignore lint/suspicious/noTemplateCurlyInString: the stored form has these placeholders
    `{"t":"tök","u":7,"usl":2,"b":4,"sl":3,"sh":"s1","h":"a.example","uh":"https://b.example","s":false,${'"uu":"https://c.example/x/${u}${s}"'},"vu":"${encodeAuthData(record)}","j":"","nrt":"r","nau":"z","nci":"c","nru":"q"}`,
  );
});

test('addresses follow from host, shard and slot', () => {
  // The record has no addresses at all, so each one read here is filled in from its template.
  const urls = decodeAuthData(encodeAuthData(record)).urls;
  expect(urls.noteStoreUrl).toBe('https://a.example/shard/s1/notestore');
  expect(urls.userStoreUrl).toBe('https://a.example/shard/s1/qdrs/user');
  // The web socket address takes wss from the secure service host and puts a subdomain before it.
  expect(urls.userWebSocketUrl).toMatch(/^wss:\/\/\w+\.a\.example\/shard\/s1\/id$/);
  expect(urls.workspaceDashboardUrl).toMatch(/^https:\/\/\w+\.a\.example\/v1\/main\.html#\?v=dashboard$/);
  const slotted = encodeAuthData({
    ...record,
    userSlot: 2,
    urls: { noteStoreUrl: 'https://a.example/shard/s1/notestore' },
  });
  // The given address had no slot part, yet it comes back with u/2/, because encoding treats it as
  // the default address and decoding fills in the slot.
  expect(decodeAuthData(slotted).urls.noteStoreUrl).toBe('https://a.example/u/2/shard/s1/notestore');
});

test('everything comes back but an empty access token', () => {
  const full = decodeAuthData(
    encodeAuthData({
      ...record,
      thriftHost: 'http://a.example',
      urls: {
        noteStoreUrl: 'http://a.example/x/shard/s1/notestore?$&',
        utilityUrl: 'https://other.example/u',
      },
      vaultAuth: { ...record, token: 'business' },
      zirAuthInfo: { jwt: 'j', refreshToken: 'r', authUrl: 'z', clientID: 'c', redirectUri: 'q' },
    }),
  );
  // The characters `$&` have a special meaning in a replacement text, so they must come back
  // unchanged.
  expect(full.urls.noteStoreUrl).toBe('http://a.example/x/shard/s1/notestore?$&');
  expect(full.urls.utilityUrl).toBe('https://other.example/u');
  expect(full.vaultAuth?.token).toBe('business');
  expect(hasZIRData(full)).toBe(true);
  // A decoded record has all its addresses filled in, and encoding it once more must lose nothing
  // and add nothing.
  expect(decodeAuthData(encodeAuthData(full))).toEqual(full);

  const withoutJwt = { ...record, zirAuthInfo: { jwt: '' } };
  expect(hasZirAuthInfo(withoutJwt)).toBe(true);
  // The empty jwt is written but not read back, so the whole zirAuthInfo part is gone after one
  // round trip.
  expect(hasZirAuthInfo(decodeAuthData(encodeAuthData(withoutJwt)))).toBe(false);
});

test('no record, and texts that hold none', () => {
  // Null stands for "no record" and gives the shared constant itself, which toBe checks by
  // identity.
  expect(decodeAuthData(null)).toBe(NullAuthData);
  // The outer record is valid and only the nested one is broken, so this shows that a bad vault
  // record spoils the whole.
  const badVault = encodeBase64(JSON.stringify({ ...JSON.parse(stored(record)), vu: 'nonsense' }));
  // The bad texts include JSON that is no object and an object without the required keys. The
  // pattern is anchored at both ends, so the message can't carry any of the text along.
  for (const text of ['', 'nonsense!', encodeBase64('5'), encodeBase64('{}'), badVault])
    expect(() => decodeAuthData(text)).toThrow(/^Invalid auth token$/);
});

test('headers follow the platform part', () => {
  const auth = decodeAuthData(encodeAuthData(record));
  expect(authHeadersFromAuthData(auth, false)).toEqual({});
  expect(authHeadersFromAuthData(auth, true)).toEqual({ cookie: 'auth="tök"' });
  // Without a refresh token the source is MONOLITH, even though a jwt is present.
  const headers = authHeadersFromAuthData({ ...auth, zirAuthInfo: { jwt: 'j' } }, false);
  expect(headers).toMatchObject({
    Authorization: 'Bearer j',
    'x-mono-authn-token': 'tök',
    'x-token-source': 'MONOLITH',
  });
  const refreshable = { ...auth, zirAuthInfo: { jwt: 'j', refreshToken: 'r' } };
  expect(authHeadersFromAuthData(refreshable, false)['x-token-source']).toBe('ZIR');
});

test('only addresses under the old prefix move', () => {
  // The second address has the old prefix in its middle and the third is empty; neither may
  // change.
  const urls = { a: 'https://old/x', b: 'https://other/https://old/', c: '' };
  expect(fixupAuthServiceUrls(urls, 'https://new', 'https://old')).toEqual({ ...urls, a: 'https://new/x' });
  // Equal prefixes give back the very same object, not a copy.
  expect(fixupAuthServiceUrls(urls, 'same', 'same')).toBe(urls);
});

describe('the token that is sent', () => {
  // Each row has a token with its suffixes and what remains to be sent. An expiry that is no
  // number, such as "soon", is cut off without refusing the token.
  test.each([
    ['abc', 'abc'],
    [sharedNoteToken('abc', 'guid'), 'abc'],
    [`abc|expires:${Date.now() + 60_000}`, 'abc'],
    [sharedNoteToken(`abc|expires:${Date.now() + 60_000}`, 'guid'), 'abc'],
    ['abc|expires:soon', 'abc'],
    ['', ''],
  ])('%s', (token, sent) => {
    // The token is in the arguments twice, and both places have to be replaced while the others
    // stay.
    const args = [token, 'other', 1, token];
    expect(toServiceToken(token, args)).toBe(sent);
    expect(args).toEqual([sent, 'other', 1, sent]);
  });
  test('is refused once its time is over', () => {
    // The limit is in milliseconds like Date.now(), so 1000 is long past.
    const args = ['abc|expires:1000'];
    expect(() => toServiceToken(args[0]!, args)).toThrow(
      expect.objectContaining({ errorCode: 'AUTH_EXPIRED', parameter: 'forceExpireAfter' }),
    );
    // A refused token leaves the arguments as they were.
    expect(args).toEqual(['abc|expires:1000']);
  });
});

test('a sync context without record or token is named', async () => {
  const trc = createTraceContext('test');
  const storage = (metadata: object | null) =>
    ({ getSyncContextMetadata: async () => metadata }) as unknown as SyncStateReader;
  await expect(getAuthFromSyncContext(trc, storage(null), 'X')).rejects.toMatchObject({
    name: 'NotFoundError',
    id: 'X',
    message: 'no syncContext "X"',
  });
  // A context that exists but has no token fails with a different message from one that doesn't
  // exist.
  await expect(getAuthFromSyncContext(trc, storage({ userID: 1 }), 'X')).rejects.toThrow(
    'no auth for syncContext "X"',
  );
});
