import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { applyBlockChanges } from '../../qdml';
import { TestPage } from './testPage';

let page: TestPage;
afterEach(() => page?.close());

const odd = `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE qd-note SYSTEM "https://xml.quilldex.com/pub/qdml2.dtd">
<qd-note style="color:#808080"><!-- kept --><div  class='x'>A&nbsp;&eacute; <b>b</b></div>
  loose text<br/>more<qd-media type="image/png" hash="aa" ></qd-media>
<qd-crypt cipher="AES">QUJD</qd-crypt><ul><li><qd-todo/>a</li><ul><li>in</li></ul></ul>
<table><caption>odd</caption><tr><td>x</td></tr></table><unknown-thing a="1"><b>z</b></unknown-thing>
<div style="x-quilldex:contact;"><!--x-quilldex:emails--></div></qd-note>
`;

test('an opened note gives back the identical text, and so does one whose edit was undone', async () => {
  page = await TestPage.open({ rte: { qdml: odd, viewMode: false } });
  expect((await page.call('snapshot')).qdml).toBe(odd);
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  expect((await page.call('snapshot')).qdml).not.toBe(odd);
  page.close();
  page = await TestPage.open({ rte: { qdml: odd, viewMode: false } });
  await page.call('focus', 'notebody');
  await userEvent.keyboard('x');
  await page.call('performUndo');
  expect((await page.call('snapshot')).qdml).toBe(odd);
});

test('typing changes one block, reported in time to rebuild the text', async () => {
  page = await TestPage.open({ rte: { qdml: odd, viewMode: false } });
  await page.call('focus', 'notebody');
  await userEvent.keyboard('Hi<b{Enter}there');
  const before = performance.now();
  await userEvent.keyboard('!');
  const count = page.infos('blocksChanged').length;
  await page.next('blocksChanged', count);
  expect(performance.now() - before).toBeLessThan(200);
  const first = await page.call('snapshot');
  await userEvent.keyboard('?');
  const second = await page.call('snapshot');
  const changes = page.infos('blocksChanged');
  expect(
    applyBlockChanges(
      odd,
      changes.filter((c) => c.revision <= first.revision),
    ),
  ).toBe(first.qdml);
  expect(applyBlockChanges(odd, changes)).toBe(second.qdml);
  expect(second.qdml).toContain('<div class="x">Hi&lt;b</div><!-- kept --><div class="x">there!?A&#160;é <b>b</b></div>');
  expect(second.qdml.slice(second.qdml.indexOf('\n  loose'))).toBe(odd.slice(odd.indexOf('\n  loose')));
});
