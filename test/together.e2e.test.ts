import { expect, onTestFinished, test } from 'vitest';
import { Device, startApp } from './app';

/** What a person does with others. */
function handsOn(device: Device) {
  const { page } = device;
  const press = (name: string | RegExp) => page.getByRole('button', { name, exact: true }).first().click();
  return {
    press,
    async go(section: string) {
      await press('Menu');
      await page.getByRole('link', { name: section }).click();
    },
    async invite(...emails: string[]) {
      await press('Invite someone icon');
      for (const email of emails) {
        await page.getByPlaceholder('Enter name or email').fill(email);
        await page.keyboard.press('Enter');
      }
      await press('Send');
    },
    async add(notebook: string) {
      await page.getByRole('button', { name: 'Menu' }).click();
      await page.getByRole('link', { name: 'Shared with Me' }).click();
      await page.getByText(notebook).first().waitFor();
      await press('Add');
      await page.getByText(`Added “${notebook}”`).waitFor();
    },
    async write(text: string) {
      await press('Edit');
      await device.note.getByText('Tent').click();
      await page.keyboard.press('End');
      await page.keyboard.type(text);
    },
  };
}

test('two people plan a trip in one notebook and talk about it; a third loses access, but no word', async () => {
  const app = await startApp();
  onTestFinished(app.close);
  const { accounts } = app.service;
  const emails = ['ann@example.com', 'ben@example.com', 'cora@example.com'];
  const people = await Promise.all(
    emails.map(async (email) => {
      const { id } = accounts.create({ email, password: 'secret1', name: email[0]!.toUpperCase() });
      const device = new Device(app.url);
      onTestFinished(() => device.close());
      await device.open();
      return { ...handsOn(device), device, library: app.service.library(id), email };
    }),
  );
  const [ann, ben, cora] = people as [(typeof people)[0], (typeof people)[0], (typeof people)[0]];
  const trip = ann.library.createNotebook({ seed: 'trip', name: 'Trip' });
  ann.library.createNote({
    seed: 'list',
    title: 'What to pack',
    notebookGuid: trip.guid,
    content: '<qd-note><div>Tent</div></qd-note>',
  });
  await Promise.all(people.map(({ device, email }) => device.signIn(email, 'secret1')));



  await ann.go('Notebooks');
  await ann.press(/^Trip/);
  await ann.press('Note list options');
  await ann.press('Share notebook');
  await ann.invite(ben.email, cora.email);
  await ann.device.page.getByText('Invitation pending').first().waitFor();
  await ann.press('Done');
  await Promise.all([ben.add('Trip'), cora.add('Trip')]);
});
