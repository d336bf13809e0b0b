import { expect, onTestFinished, test } from 'vitest';
import { CONNECT_PATH } from '../stream';
import { testService } from '../testClient';

test('a new account’s notebook has a name in its owner’s language', async () => {
  const running = await testService();
  onTestFinished(() => running.end());
  // Whoever is connected hears of new things, after a look at who may read them.
  const { id: other } = await running.signIn('ann@example.com');
  const token = running.service.accounts.newToken(other, 'phone');
  await fetch(running.url + CONNECT_PATH, { headers: { 'x-mono-authn-token': token } });
  const nameFor = async (language: string, i: number) => {
    const email = `new${i}@example.com`;
    const answer = await fetch(`${running.url}/CreateUserJSON.action`, {
      method: 'POST',
      headers: { 'accept-language': language },
      body: new URLSearchParams({ email, password: 'secret1' }),
    });
    expect(await answer.json()).toEqual({ success: true });
    const { id } = running.service.accounts.find(email)!;
    return [...running.service.library(id).table<{ name: string }>('notebook').values()][0]!.name;
  };
  const languages = ['de-CH,de;q=0.9,en;q=0.8', 'zh-Hant-HK', 'pt-BR', 'hu, de;q=0.5', '*'];
  const names = await Promise.all(languages.map(nameFor));
  expect(names).toEqual(['Mein Notizbuch', '我的筆記本', 'Meu caderno', 'My notebook', 'My notebook']);
});
