/** How long a change takes from one device to the screen of another, while both are open. */
import { resolve } from 'node:path';
import { Service } from '../noteservice';
import { Device } from './device';
import type { Times } from './figures';
import { startServer } from './server';

const ROUNDS = 15;
const person = { email: 'bench@example.com', password: 'secret1' };

export async function measureDevices(dataDir: string): Promise<Times> {
  const service = new Service({ dataDir });
  const { id } = service.accounts.create(person);
  const { guid } = service
    .library(id)
    .createNote({ seed: 'n', title: 'Shopping', content: '<qd-note></qd-note>' });
  const config = { consumerKey: 'bench', consumerSecret: 'bench', testEnvironment: true };
  const { url, close } = await startServer({
    folder: resolve('dist/app'),
    port: 0,
    service: service.handle,
    config,
  });
  const devices = [new Device(url), new Device(url)] as const;
  await Promise.all(devices.map((device) => device.open()));
  try {
    for (const device of devices) {
      await device.signIn(person.email, person.password);
      await device.row('Shopping').waitFor();
    }
    const [here, there] = devices;
    const times: number[] = [];
    for (let round = 0; round < ROUNDS; round++) {
      const label = `Round ${round}.`;
      // The waiting starts before the change is made, so that setting it up costs no measured
      // time. Each round has a label of its own, so a row left from an earlier round can't end it.
      const shown = there.row(label).waitFor();
      const start = performance.now();
      const change =
        'mutation ($note: String!, $label: String!) { noteSetLabel(note: $note, label: $label) { success } }';
      // The clock stops only when the change has been answered here and its row is visible there,
      // whichever comes last.
      await here.ask(change, { note: guid, label });
      await shown;
      times.push(performance.now() - start);
      // This pause lies outside the measured time.
      await there.page.waitForTimeout(700);
    }
    times.sort((a, b) => a - b);
    // An odd number of rounds has a true middle: 15 >> 1 is 7, the eighth of the sorted times,
    // with seven on each side.
    return { median: times[ROUNDS >> 1]!, worst: times.at(-1)! };
  } finally {
    // The browsers end before their server does, also when a round has failed.
    for (const device of devices) await device.close();
    await close();
  }
}
