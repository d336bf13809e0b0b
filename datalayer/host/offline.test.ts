import { expect, test } from 'vitest';
import { testService } from '../../noteservice/testClient';
import { signedInClient, testClient, until } from './testClient';

test('a notebook that is taken off the device leaves no texts there, and gets none after a restart', async () => {
  const running = await testService();
  const { id } = running.service.accounts.create({ email: 'ann@example.com', password: 'secret1' });
  const library = running.service.library(id);
  const [house, garden] = ['House', 'Garden'].map(
    (name) => library.createNotebook({ seed: name, name }).guid!,
  );
  const write = (title: string, notebookGuid: string) =>
    library.createNote({
      seed: title,
      title,
      notebookGuid,
      content: `<qd-note><div>${title}</div></qd-note>`,
    }).guid;
  const [roof, rose] = [write('Roof', house!), write('Rose', garden!)];
  let device = await signedInClient(running.url, 'ann@example.com');
  const hasText = (id: string) => {
    const { combined } = device.assembled.accounts.current!.store;
    return combined.readCached(null, { id, type: 'Note' }, 'content.content') !== null;
  };
  await until('all texts are there', () => hasText(roof) && hasText(rose));

  await device.ask(
    `mutation { notebookToggleAvailableOffline(id: "${garden}", setOffline: true) { success } }`,
  );
  await device.ask(
    `mutation { notebookToggleAvailableOffline(id: "${house}", setOffline: false, clearData: true) { success } }`,
  );
  expect([hasText(roof), hasText(rose)]).toEqual([false, true]);
  await device.assembled.close();
  device = await testClient(running.url, { host: device.host });
  const [door, bed] = [write('Door', house!), write('Bed', garden!)];
  await until('the new text has come', async () => {
    await device.ask('mutation { ForceDownsync(wait: true) { success } }');
    return hasText(bed);
  });
  expect([hasText(roof), hasText(door)]).toEqual([false, false]);
  await device.assembled.close();
  await running.end();
});
