/*
 * Takes a client through failed, interrupted and successful sign-ins and the end of its session,
 * and searches what is left behind for the password, the code and the tokens. Log lines, trace
 * events and the outcomes of calls are gathered in one array, said, while databases and the
 * service's files are read at the end. Logger and trace sink are shared by the whole module, so
 * they are switched off after the test.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest';
import { LogLevel, logger } from '../../core/logger';
import { setTraceSink } from '../../core/trace';
import { type TestService, testService } from '../../noteservice/testClient';
import { testClient, until } from './testClient';

vi.setConfig({ testTimeout: 30_000, hookTimeout: 30_000 });
let running: TestService;
beforeAll(async () => {
  running = await testService();
});
afterAll(() => running.end());
const said: string[] = [];
/**
 * The level applies to the file log, whose writer puts the lines into said; the console stays
 * silent.
 */
const configure = (level: LogLevel) =>
  logger.configure(
    { name: 'test', console: { level: LogLevel.OFF }, file: { level, name: 'log' } },
    { write: (_level, line) => void said.push(line) },
  );
afterEach(() => {
  configure(LogLevel.OFF);
  setTraceSink(null);
});

test('passwords, codes and tokens stay out of logs, traces, errors, answers and files', async () => {
  const { accounts, switches } = running.service;
  const { id } = accounts.create({ email: 'ann@example.com', password: 'open-sesame' });
  accounts.update(id, { secondFactor: { phone: '+49 123', code: '471147' } });
  const phone = await testClient(running.url);
  configure(LogLevel.TRACE);
  setTraceSink((event) => said.push(JSON.stringify(event)));
  const tokens = new Set<string>();
  // Taken before the spy replaces the method, as the mock would otherwise call itself.
  const newToken = accounts.newToken.bind(accounts);
  vi.spyOn(accounts, 'newToken').mockImplementation((...args) => {
    const token = newToken(...args);
    // The token for the second factor may be shown, since the screen that asks for it needs it.
    if (!args[3]?.isHalf) tokens.add(token);
    return token;
  });
  // Turns either outcome into text, so an expected failure doesn't end the test. Of an error, the
  // message, its own fields and the stack are all searched.
  const tell = async (work: Promise<unknown>) =>
    said.push(
      await work.then(JSON.stringify, (error: Error) => `${error} ${JSON.stringify(error)} ${error.stack}`),
    );

  await tell(phone.signIn('ann@example.com', 'wrong-sesame'));
  for (const misfortune of [{ status: 503 }, { drop: 'after' }] as const) {
    switches.next('authenticateLongSessionV2', misfortune);
    await tell(phone.signIn('ann@example.com', 'open-sesame'));
  }
  // Not passed through tell, because the temporary token is needed for the next step.
  const { secondFactorTempToken } = await phone.run<{ secondFactorTempToken: string }>(
    `clientLogin(serviceHost: "https://www.quilldex.example", email: "ann@example.com",
      password: "open-sesame") { secondFactorTempToken }`,
  );
  // The wrong code comes first, so that a refusal is recorded as well as the success.
  for (const code of ['999999', '471147'])
    await tell(
      phone.ask(`mutation { clientLoginWithTwoFactor(serviceHost: "https://www.quilldex.example",
        oneTimeCode: "${code}", secondFactorTempToken: "${secondFactorTempToken}") { state } }`),
    );
  await until('the first download is done', () => phone.events.includes('BOOTSTRAP_SYNC_FINISHED'));
  accounts.endSessions(id, 'expired');
  await tell(phone.ask('mutation { noteCreate(label: "A", noteContent: "<qd-note></qd-note>") { result } }'));
  await until('the end is known', async () =>
    JSON.stringify(await phone.ask('{ clientAuthState { authState } }')).includes('Expired'),
  );

  // The shared part of both passwords, so the mistyped one is found too.
  const secrets = ['sesame', '471147', ...tokens];
  const findIn = (text: string) => secrets.filter((secret) => text.includes(secret));
  // Without tokens or with hardly any lines, the search below would pass without having looked at
  // anything.
  expect(tokens.size).toBeGreaterThan(0);
  expect(said.length).toBeGreaterThan(100);
  expect(said.filter((line) => findIn(line).length)).toEqual([]);
  // Latin1 makes one character of each byte, so plain text is found even inside a binary database.
  for (const name of await phone.host.sql.list())
    expect(findIn(Buffer.from((await phone.host.sql.open(name)).export()).toString('latin1'))).toEqual([]);
  const kept = readdirSync(running.dataDir, { withFileTypes: true }).filter((entry) => entry.isFile());
  // The code belongs to the account that the service itself keeps, so it is excepted here;
  // password and tokens are not.
  for (const { name } of kept)
    expect(
      findIn(readFileSync(join(running.dataDir, name), 'utf8')).filter((secret) => secret !== '471147'),
    ).toEqual([]);
  await phone.assembled.close();
});
