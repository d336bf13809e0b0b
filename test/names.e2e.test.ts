/** What a screen reader is told of the editor. */
import type { Frame, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { shownPage } from '../tools/device';
import { signedIn } from './app';

/**
 * These roles need a name even where they can't take the focus. The pattern is anchored, so a role
 * has to match as a whole.
 */
const named = /^(dialog|heading|Iframe|image|navigation|radiogroup|tablist|toolbar)$/;

/** Whatever should have a name and has none in the tree that the browser gives to screen readers. */
async function nameless(shown: Page | Frame): Promise<string[]> {
  // Only a frame has a page() of its own, which tells the two apart. The session is opened on what
  // was passed in, so a frame gives its own tree and not that of the page around it.
  const page = 'page' in shown ? shown.page() : shown;
  const session = await page.context().newCDPSession(shown);
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  await session.detach();
  // An empty list drops a node and a list of one keeps its role, so two buttons without names come
  // back as two entries and a clean tree as [].
  return nodes.flatMap(({ ignored, name, role, properties }) => {
    // The page as a whole, and what only keeps the focus within a menu.
    if (ignored || name?.value || /^(RootWebArea|generic)$/.test(role?.value)) return [];
    // A control that is switched off may not be focusable, but it is still read out, so it counts
    // too. A property that is present with the value false doesn't.
    const isReached = properties?.some(({ name, value }) => /focusable|disabled/.test(name) && value.value);
    return isReached || named.test(role?.value) ? [role?.value] : [];
  });
}

/**
 * Both tests write this note. Its words are also what they look for and click on, so a change here
 * must be made in the expected lines and in the keys of `tools` as well.
 */
const note = `<qd-note><h2>Saturday</h2>
<ul><li><qd-todo/>buy milk</li></ul>
<div><qd-todo checked="true"/>call Ann</div>
<table><caption>Prices</caption><tbody><tr><th><div>Name</div></th><td><div>Price</div></td></tr></tbody></table>
<div><a style="--qd-rich-link:true;" href="https://shop.example/tea">Tea shop</a></div>
<div><qd-media hash="00112233445566778899aabbccddeeff" type="image/png"/></div>
<div style="--qd-clipped-content:fullPage;"><div>Snow</div></div>
<div style="x-quilldex:contact"><div style="x-quilldex:display-as">Ann Bell</div></div>
<div style="--qd-task-group:true;--qd-id:g;">Tasks</div>
</qd-note>`;

// First the note is read, with a menu and a sheet opened and closed above it; then the same check
// runs while a table cell is edited.
test('all that a note holds, and what opens over it, has its name and role', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  app.service.library(userID).createNote({ title: 'Plans', content: note });
  await device.becomePhone();
  await device.tap(device.row('Plans'));
  // The picture has no file, which is known last.
  await device.note.getByText('Not available').waitFor();
  // Takes the indent and the dash off each line, so that nesting doesn't matter: `    - cell
  // "Price"` becomes `cell "Price"`. The colon that ends a line with children stays, hence `table
  // "Prices":`.
  const names = (await device.note.ariaSnapshot()).replace(/^\s*- /gm, '').split('\n');
  expect(names).toEqual(
    expect.arrayContaining([
      'textbox "Title": Plans',
      'textbox "Note":',
      'checkbox "buy milk"',
      'checkbox "call Ann" [checked]',
      'table "Prices":',
      'rowheader "Name"',
      'cell "Price"',
      'link "Tea shop shop.example"',
      'button "Attachment": Not available',
      'group "Web clip": Snow',
      'group "Contact": Ann Bell',
    ]),
  );

  // A touch doesn't give the focus to the button, whose name the menu takes.
  await device.tap(page.getByRole('button', { name: 'Note menu options' }));
  await page.getByRole('dialog', { name: 'Note menu options' }).waitFor();
  await device.tap(page.getByText('Note info'));
  const info = page.getByRole('heading', { name: 'Note info' });
  await info.waitFor();
  await page.keyboard.press('Escape');
  // A sheet that is still closing would be part of the tree read below.
  await info.waitFor({ state: 'detached' });

  // The tree of the page doesn't reach into the frame that holds the text, so that is fetched to
  // be looked through separately.
  const text = await (await page.locator(shownPage).elementHandle())!.contentFrame();
  expect([...(await nameless(page)), ...(await nameless(text!))]).toEqual([]);
  await device.tap(page.getByRole('button', { name: 'Edit' }));
  await device.tap(device.note.getByRole('cell', { name: 'Price' }));
  // The tap lands in the frame and the tools stand in the page around it. Until this tab is
  // selected, the check could still see the former tools.
  await page.getByRole('tab', { name: 'Table', selected: true }).waitFor();
  expect(await nameless(page)).toEqual([]);
});

test('so has each tool, in the panels too, and the sheet that people draw on', async () => {
  const { app, device, userID } = await signedIn();
  const { page, note: text } = device;
  app.service.library(userID).createNote({ title: 'Plans', content: note });
  // Without `exact`, "Insert" would also match "Insert rows and columns". The last match is taken
  // where several buttons share a name.
  const press = (name: string) => page.getByRole('button', { name, exact: true }).last().click();
  const found: string[] = [];
  // Collects and doesn't fail, so that one run names every gap with its place, as in "Price:
  // button". The only verdict is at the end.
  const look = async (place: string) => {
    for (const role of await nameless(page)) found.push(`${place}: ${role}`);
  };
  await device.row('Plans').click();
  await press('Edit');
  // Each key is a text in the note to click on, each value the panels to open while the caret is
  // there. With an empty list just the toolbar is looked through.
  const tools = {
    'buy milk': ['Insert', 'Formatting', 'Highlight', 'Text color', 'Lists'],
    Price: ['Insert rows and columns', 'Delete from table', 'Cell color', 'Cell alignment'],
    'Tea shop': [],
    Snow: [],
    'Ann Bell': [],
  };
  for (const [block, panels] of Object.entries(tools)) {
    await text.getByText(block, { exact: true }).click();
    await look(block);
    for (const panel of panels) {
      await press(panel);
      await page.getByRole('dialog', { name: panel }).waitFor();
      await look(panel);
      await press('Close');
    }
  }
  await press('Insert');
  await press('Sketch');
  // The tool in the hand opens its colors and widths.
  await page.getByRole('radiogroup', { name: 'Tools' }).getByRole('radio', { checked: true }).click();
  await page.getByRole('radio', { name: 'Width 1' }).waitFor();
  await look('Sketch');
  expect(found).toEqual([]);
});

test('words become a link by keys alone, and the writing goes on behind them', async () => {
  const { app, device, userID } = await signedIn();
  const { page } = device;
  app.service.library(userID).createNote({ title: 'Plans', content: '<qd-note><div>tea</div></qd-note>' });
  await device.row('Plans').click();
  const text = device.note.getByRole('textbox', { name: 'Note', exact: true });
  // The note opens for reading, and a click into its words starts the writing. Without this first
  // check, the "false" below wouldn't prove a change.
  await expect.poll(() => text.getAttribute('aria-readonly')).toBe('true');
  await device.note.getByText('tea').click();
  await page.getByRole('button', { name: 'Bold' }).waitFor();
  expect(await text.getAttribute('aria-readonly')).toBe('false');
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.press('Alt+F10');
  const link = page.getByRole('button', { name: 'Link', exact: true });
  // Compares with the focused element of the outer page, where the toolbar is.
  const isAt = (button: typeof link) => button.evaluate((element) => element === document.activeElement);
  await expect.poll(() => isAt(page.getByRole('button', { name: 'Insert' }))).toBe(true);
  // Ends only when the arrow keys reach the button; if they can't, the test runs into its time
  // limit.
  while (!(await isAt(link))) await page.keyboard.press('ArrowRight');
  await page.keyboard.press('Enter');
  await page.getByRole('textbox', { name: 'URL' }).fill('shop.example');
  await page.keyboard.press('Enter');
  await device.note.getByRole('link', { name: 'tea' }).waitFor();
  await page.getByRole('tab', { name: 'Link', selected: true }).waitFor();
  // Were the word still selected, this letter would replace it, and "tea!" would never appear.
  await page.keyboard.type('!');
  await expect.poll(() => text.innerText()).toContain('tea!');
});
