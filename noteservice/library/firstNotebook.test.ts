/*
 * Signs up accounts over HTTP with different `accept-language` headers, then reads the stored
 * language and the first notebook's name straight from the running service. Another account is
 * connected meanwhile, so each sign-up happens with a listener present.
 */
import { expect, onTestFinished, test } from 'vitest';
import { CONNECT_PATH } from '../commands/stream';
import { testService } from '../testClient';

test('a new account has its owner’s language, and its notebook a name in it', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  // Whoever is connected hears of new things, after a look at who may read them.
  const { id: other } = await running.signIn('ann@example.com');
  const token = running.service.accounts.newToken(other, 'phone');
  // `fetch` resolves as soon as the response headers are there, so the test goes on without
  // reading the body.
  await fetch(running.url + CONNECT_PATH, { headers: { 'x-mono-authn-token': token } });
  const accountFor = async (language: string, i: number) => {
    const email = `new${i}@example.com`;
    const answer = await fetch(`${running.url}/CreateUserJSON.action`, {
      method: 'POST',
      headers: { 'accept-language': language },
      body: new URLSearchParams({ email, password: 'secret1' }),
    });
    expect(await answer.json()).toEqual({ success: true });
    const { id, preferredLanguage } = running.service.accounts.find(email)!;
    const [notebook] = running.service.library(id).table<{ name: string }>('notebook').values();
    return [language, preferredLanguage, notebook!.name];
  };
  // Only the first language counts: `hu` has no name here, and the `de` after it isn't tried. What
  // isn't a usable language tag gives `en_US`.
  const accounts = [
    ['de-CH,de;q=0.9,en;q=0.8', 'de-CH', 'Mein Notizbuch'],
    ['zh-Hant-HK', 'zh-Hant-HK', '我的筆記本'],
    ['pt-BR', 'pt-BR', 'Meu caderno'],
    ['hu, de;q=0.5', 'hu', 'My notebook'],
    ['sv-SE-u-ca-gregory', 'sv-SE', 'Min anteckningsbok'],
    ['*', 'en_US', 'My notebook'],
    ['Swedish', 'en_US', 'My notebook'],
    ['', 'en_US', 'My notebook'],
  ];
  // All sign-ups run at once; `Promise.all` keeps their order, so rows compare by position.
  expect(await Promise.all(accounts.map(([language], i) => accountFor(language!, i)))).toEqual(accounts);
});
