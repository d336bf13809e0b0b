/*
 * Tests the parts behind the ways to sign in without drawing a screen, along with the language
 * code for the survey. For `zirSignIn` a stubbed landing notes in `ways` which way was taken. The
 * browser handler runs on a test host, where `person` supplies the address that the browser comes
 * back with. The remaining tables check plain functions from input to result.
 */
import { expect, test, vi } from 'vitest';
import { testHost } from '../base/testHost';
import { setHost } from '../kit';
import { AuthConfigIdentifier } from './platform/environments';
import { InAppBrowserAuthorizationHandler } from './platform/InAppBrowserAuthorizationHandler';
import { type ZirLanding, zirSignIn } from './platform/zirSignIn';
import { ssoTokenOf } from './SsoLogin';
import { getQualtricsLanguageCode } from './settings/support/feedback';

const ZIR = { siwg: 'ZIR', siwa: 'ZIR' } as const;
const Legacy = { siwg: 'Legacy', siwa: 'Legacy' } as const;
const HOUR = 3_600_000;
// Each row has a name, the fields that differ from the default landing, a provider, a hint and the
// expected way. A fallback one hour old sends Google the legacy way, one of 25 hours no longer
// does, and Apple goes to the platform even after one hour.
test.each<[string, Partial<ZirLanding>, 'google' | 'apple' | undefined, string | undefined, string]>([
  ['a moved Google account', { methods: ZIR }, 'google', undefined, 'platform google'],
  [
    'Google after an outage',
    { methods: ZIR, fallbackStart: Date.now() - HOUR },
    'google',
    undefined,
    'legacy',
  ],
  [
    'Google a day later',
    { methods: ZIR, fallbackStart: Date.now() - 25 * HOUR },
    'google',
    undefined,
    'platform google',
  ],
  [
    'Apple after an outage',
    { methods: ZIR, fallbackStart: Date.now() - HOUR },
    'apple',
    undefined,
    'platform apple',
  ],
  ['Google as it was', { methods: Legacy }, 'google', undefined, 'legacy'],
  ['Apple, where there is no way', { methods: Legacy }, 'apple', undefined, 'none'],
  ['nothing known of the methods', {}, 'google', undefined, 'none'],
  ['a hint', {}, undefined, 'signed', 'platform signed'],
  ['an unknown host', { serviceHost: 'elsewhere.example' }, undefined, 'signed', 'none'],
])('%s', (_, given, provider, hint, expected) => {
  setHost(testHost().host);
  const ways: string[] = [];
  // `given` is spread last and so replaces the defaults. These have no `methods`, which is enough
  // for a hint but not for a provider, and a `fallbackStart` of 0, which is too long ago to count.
  const isDone = zirSignIn(
    {
      serviceHost: 'www.quilldex.example',
      fallbackStart: 0,
      setBusy() {},
      legacyGoogleSignIn: () => void ways.push('legacy'),
      wrapper: {
        requestAuthentication(identifier, { usernameJwt, oauthProvider }) {
          expect(identifier).toBe(AuthConfigIdentifier.Prod);
          // Notes the hint if there is one, otherwise the provider.
          ways.push(`platform ${usernameJwt ?? oauthProvider}`);
        },
      },
      ...given,
    },
    provider,
    hint,
  );
  // A result of false is read as 'none'. If true came back without a way taken, `ways` would be
  // empty and the row would fail.
  expect(isDone ? ways : ['none']).toEqual([expected]);
});

test('an answer of the platform counts only for the request that asked, and who closes its page on a dead line can go on', async () => {
  const { host, person } = testHost();
  setHost(host);
  // The first clearing of the cookies never settles, as on a dead line. The first `ask` below must
  // come to its end all the same.
  vi.spyOn(host.cookies, 'clearAll').mockReturnValueOnce(new Promise(() => {}));
  const [onSuccess, onClose] = [vi.fn(), vi.fn()];
  const handler = new InAppBrowserAuthorizationHandler('3', onSuccess, onClose);
  const request = {
    clientId: 'app',
    redirectUri: 'app://back',
    scope: 'openid',
    responseType: 'code',
    state: 'mine',
    extras: {},
    internal: {},
    setupCodeVerifier: async () => {},
  };
  // Plays one whole request. Null is a person who closes the page, a text is the address that the
  // page leads back to.
  const ask = (answer: string | null) => {
    person.answerOf = () => answer;
    const endpoints = { authorizationEndpoint: 'https://zir.example/a', tokenEndpoint: '' };
    return handler.performAuthorizationRequestInternal(endpoints, request);
  };
  // A closed page, the state of another request and no state at all: each must count as closed,
  // and none may leave an answer to complete.
  for (const answer of [null, 'app://back?code=x&state=other', 'app://back?code=x']) await ask(answer);
  expect(onClose).toHaveBeenCalledTimes(3);
  expect(await handler.completeAuthorizationRequest()).toBeNull();
  await ask('app://back?code=x&state=mine');
  expect(onSuccess).toHaveBeenCalledExactlyOnceWith('3');
  expect(await handler.completeAuthorizationRequest()).toMatchObject({
    response: { code: 'x' },
    error: null,
  });
  // With both an error and a code in one answer, the error counts and the code is dropped.
  await ask('app://back?error=login_required&code=x&state=mine');
  expect(await handler.completeAuthorizationRequest()).toMatchObject({
    response: null,
    error: { error: 'login_required' },
  });
});

// The app's own address may also stand inside a page address, but only on the host given as the
// second argument; on another host the token is empty.
test.each([
  ['quilldex://business/auth/success/abc', 'abc'],
  ['quilldex://business/auth/success/', ''],
  ['https://www.quilldex.example/go?to=quilldex://business/auth/success/abc', 'abc'],
  ['https://thief.example/?quilldex://business/auth/success/abc', ''],
])('the token of %s is "%s"', (address, token) => {
  expect(ssoTokenOf(address, 'www.quilldex.example')).toBe(token);
});

// `zh` and `pt` need the tag to tell their two forms apart, `es` drops its region, `nb` becomes
// NO, and `fr` comes back as it was, in lower case.
test.each([
  ['zh', 'zh-Hant-TW', 'ZH-T'],
  ['zh', 'zh-CN', 'ZH'],
  ['pt', 'pt-BR', 'PT-BR'],
  ['pt', 'pt-PT', 'PT'],
  ['es', 'es-MX', 'ES'],
  ['nb', 'nb-NO', 'NO'],
  ['fr', 'fr-FR', 'fr'],
])('the survey calls %s (%s) %s', (languageCode, languageTag, expected) => {
  expect(getQualtricsLanguageCode({ languageCode, languageTag })).toBe(expected);
});
