import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { taskGroupBlock } from '../../qdml';
import { TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

const picture = { hash: '0'.repeat(32), mime: 'image/png' };
const media = `<div><qd-media hash="${picture.hash}" type="image/png"/></div>`;
const tasks = taskGroupBlock('g');
const taskGroups = [
  {
    noteLevelID: 'g',
    sortWeight: '1',
    children: [{ noteLevelID: '1', label: 'Call', status: 'open' as const, sortWeight: '1' }],
  },
];
const pasted = [{ type: 'text/plain', value: 'words' }] as const;

test.each([
  ['code', '<pre>a</pre>', `<pre>a</pre>${media}`],
  ['empty code', '<pre></pre>', `<pre></pre>${media}`],
  ['a task', tasks, `${tasks}${media}`],
  ['the title', media, `${media}${media}`],
])(
  'files that are pasted into %s come into the text, with words or without',
  async (place, body, expected) => {
    for (const items of [[], pasted]) {
      page = await TestPage.edit(`${body}<div>b</div>`, { task: {}, rte: { taskGroups } });
      if (place === 'the title') await page.call('focus', 'title');
      if (items.length) await page.call('performPaste', [...items], [picture]);
      else await page.call('execCommand', 'resources', [{ ...picture, action: 'insert' }]);
      expect((await page.body()).replace('words', '')).toBe(`${expected}<div>b</div>`);
      page.close();
    }
  },
);

test('who writes on while a pasted picture is read isn’t interrupted by it', async () => {
  page = await TestPage.edit('<div>one</div><div>two</div>');
  await page.call('bookmarkSelection', 'paste');
  await userEvent.keyboard('a');
  await page.call('execCommand', 'resources', [{ ...picture, action: 'insert', bookmark: 'paste' }]);
  await userEvent.keyboard('b');
  expect(await page.body()).toBe(`<div>abone</div>${media}<div>two</div>`);
});

test.each(['title', 'notebody'] as const)(
  'the app hears of what is pasted before the answer: %s',
  async (place) => {
    page = await TestPage.edit(tasks, { task: {}, rte: { taskGroups } });
    await page.call('focus', place);
    await page.call('performPaste', [...pasted]);
    expect(page.infos(place === 'title' ? 'titleChanged' : 'tasksChanged')).toHaveLength(1);
  },
);

// The browser has one clipboard for the pages of all tests: those who need it stand here, one after the other.
test('the app is asked for files that are pasted into the title', async () => {
  page = await TestPage.edit(media);
  await userEvent.keyboard('{Control>}ac{/Control}');
  await page.next('setClipboardContent');
  page.close();
  page = await TestPage.edit('');
  await page.call('focus', 'title');
  await userEvent.keyboard('{Control>}v{/Control}');
  expect((await page.next('pasteRequested'))?.html).toContain(picture.hash);
});

test('a copied link to a note opens anywhere, and is the note’s own when it comes back', async () => {
  const serviceAddress = { inside: 'https://notes.example', outside: 'http://localhost:1/service' };
  const link = (to: string) => `<div><a href="${to}/a">${to}/a</a></div>`;
  const inside = link(serviceAddress.inside);
  page = await TestPage.edit(inside, { serviceAddress });
  await userEvent.keyboard('{Control>}ac{/Control}');
  page.close();
  for (const [config, expected] of [
    [{}, link(serviceAddress.outside)],
    [{ serviceAddress }, inside],
  ] as const) {
    page = await TestPage.edit('<div><br/></div>', config);
    await userEvent.keyboard('{Control>}v{/Control}');
    await expect.poll(() => page.body()).toBe(expected);
    page.close();
  }
});

test('words are copied together with a picture, whose file the app is told of', async () => {
  page = await TestPage.edit(`<div>words</div>${media}`);
  await userEvent.keyboard('{Control>}ac{/Control}');
  expect((await page.next('setClipboardContent')).resources).toHaveLength(1);
  page.close();
  page = await TestPage.edit('<div><br/></div>');
  await userEvent.keyboard('{Control>}v{/Control}');
  // This note doesn't have the picture, so the app is asked for it.
  const { plain, html } = (await page.next('pasteRequested'))!;
  const items = [
    { type: 'text/plain', value: plain },
    { type: 'text/html', value: html },
  ] as const;
  await page.call('performPaste', [...items]);
  expect(await page.body()).toContain('words');
  expect(await page.body()).not.toContain('qd-media');
  await page.call('performPaste', [...items], [picture]);
  expect(await page.body()).toContain('qd-media');
});
