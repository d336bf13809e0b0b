/** What a screen reader is told of the editor. */
import { expect, test } from 'vitest';
import { signedIn } from './app';

const note = `<qd-note><h2>Saturday</h2>
<ul><li><qd-todo/>buy milk</li></ul>
<div><qd-todo checked="true"/>call Ann</div>
<table><tbody><tr><th><div>Name</div></th><td><div>Price</div></td></tr></tbody></table>
<div><a style="--qd-rich-link:true;" href="https://shop.example/tea">Tea shop</a></div>
<div><qd-media hash="00112233445566778899aabbccddeeff" type="image/png"/></div>
</qd-note>`;

test('all that a note holds, and what opens over it, has its name and role', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  app.service.library(userID).createNote({ title: 'Plans', content: note });
  await device.becomePhone();
  await device.tap(device.row('Plans'));
  await device.note.getByRole('heading', { name: 'Saturday' }).waitFor();
  const names = (await device.note.ariaSnapshot()).replace(/^\s*- /gm, '').split('\n');
  expect(names).toEqual(
    expect.arrayContaining([
      'textbox "Title": Plans',
      'textbox "Note":',
      'checkbox "buy milk"',
      'checkbox "call Ann" [checked]',
      'rowheader "Name"',
      'cell "Price"',
      'link "Tea shop shop.example"',
      'button "Attachment"',
    ]),
  );

  // A touch doesn't give the focus to the button, whose name the menu takes.
  await device.tap(page.getByRole('button', { name: 'Note menu options' }));
  await page.getByRole('dialog', { name: 'Note menu options' }).waitFor();
});
