/*
 * Tries out short notes in the forms that other programs write, too. The first test joins them
 * into one document, without a page, and demands that reading, writing and reading again keep each
 * kind of node and mark in the schema. The second opens a page for one sample at a time and
 * compares the whole text before a letter is written, after it and after undo. Both use the same
 * task groups, because the text only holds a group's place.
 */
import type { Node as PMNode } from 'prosemirror-model';
import { afterEach, expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { parseQdml, serializeQdml, taskGroupBlock } from '../../qdml';
import { Reader } from './core/reader';
import { Writer } from './core/writer';
import { TaskList } from './features/tasks/TaskList';
import type { CeSetupConfig } from './protocol';
import { schema } from './schema';
import { TestPage } from './testPage';

let page: TestPage;
// The first test opens no page, so `page` can still be undefined here.
afterEach(() => page?.close());

const card = '<div style="x-quilldex:contact"><div style="x-quilldex:display-as">Ann Miller</div></div>';
const clip = "--qd-clipped-content:fullPage; --qd-clipped-source-url:'https://a.example/'";
const serif = "Georgia,'Noto Serif','Times New Roman',serif";
const children = [{ noteLevelID: 't', label: 'Call Ada', status: 'open' as const, sortWeight: '1' }];
/**
 * The id has to be the one that `taskGroupBlock('g')` names in the samples, since that is how a
 * block finds its tasks.
 */
const taskGroups = [{ noteLevelID: 'g', sortWeight: '1', children }];
/** Whatever a note may begin with, often as other programs write it. */
const samples = [
  '<div dir="rtl">שלום</div>',
  '<h1 style="--x:1;"><b>a</b><i>b</i></h1>',
  '<dl><dt>Tea</dt><dd>green</dd></dl>',
  '<blockquote >said</blockquote>',
  '<form><unknown-block><p>a</p></unknown-block></form>',
  '<details><summary>s</summary>t</details>',
  `<div  style="${clip}"><h1>Clip</h1><div style='color:red;x-odd:1'><p>a</p>b</div></div>`,
  '<hr  class="k"/>',
  '<hr/><div>one<br/>two</div>',
  '<!-- first --><div>a<!-- inner -->b</div>',
  '<ul><li>milk</li><li>bread</li></ul>',
  '<ol start="3">\n  <li id=k>a</li>\n  <ul><li><qd-todo id="t"/>b</li></ul>\n</ol>',
  '<ul><li><qd-todo checked="true"></qd-todo><div>ticked</div></li></ul>',
  '<div><qd-todo checked="true" id="t"/>ticked</div>',
  '<pre>code\n  more</pre>',
  '<div style="--qd-codeblock:true;"><div>code</div><div><br/></div><div>more</div></div>',
  '<table><tr><td>a</td></tr><tr><td>b</td><td>c</td></tr></table>',
  '<table><caption>List</caption><thead><tr><th  class="k">a</th></tr></thead>\n<tr><td>b</td></tr></table>',
  '<table border=1><colgroup><col width="9"/><col></colgroup><tr><td rowspan=2 bgcolor=red>a</td><td>b</td></tr><tr><td valign=top>c</td></tr></table>',
  `<div><qd-media hash="${'0'.repeat(32)}" type="image/png"/></div><pre>code</pre>`,
  card,
  `${card}<div>met at the fair</div>`,
  taskGroupBlock('g'),
  '<div><qd-crypt hint="h" cipher="AES">QUJD</qd-crypt> words</div>',
  '<div><a style="--qd-rich-link:true;" href="https://a.example">card</a> of it</div>',
  '<div><a href="http://x/?a=1&amp;b=2" rev="r">l</a> more</div>',
  '<div><span style="--qd-highlight:yellow;background-color:#ffe98a;">a</span><span style="color:rgb(255, 0, 0);">b</span></div>',
  `<div><span style="font-family:${serif};">a</span><span style="font-size:14pt;">b</span><code>c</code></div>`,
  '<div><qd-board id="b"><qd-lane>a</qd-lane><qd-lane>b</qd-lane></qd-board></div>',
  '<div>x<sup>2</sup><sub>3</sub><u>u</u><s>s</s></div>',
];

test('the samples have everything that a note can hold, and all of it can be written', () => {
  const tasks = new TaskList();
  tasks.setUp(true, taskGroups);
  // `tasks` must know its groups before anything is read: the reader hands it the id and the
  // source of a group's element.
  const reader = new Reader(false, (id, element) => tasks.read(id, serializeQdml([element])));
  const read = (text: string) => schema.node('doc', null, reader.blocks(parseQdml(text).children));
  const kindsIn = (doc: PMNode) => {
    // `descendants` passes over the document node itself, so that one is put in first.
    const found = new Set([doc.type.name]);
    doc.descendants((node) => {
      for (const { type } of [node, ...node.marks]) found.add(type.name);
    });
    return [...found].sort();
  };
  const doc = read(samples.join(''));
  const all = [...Object.keys(schema.nodes), ...Object.keys(schema.marks)].sort();
  // A node or mark that is added to the schema fails here until a sample holds it.
  expect(kindsIn(doc)).toEqual(all);
  const writer = new Writer(({ attrs: { hash, type } }) => ({ hash, type }));
  expect(kindsIn(read(writer.blocks(doc)))).toEqual(all);
});

test.each(samples)('only the letter that was written is new, and undo takes it away: %s', async (body) => {
  const config: CeSetupConfig = { task: {}, rte: { taskGroups, qdml: `<qd-note>${body}</qd-note>` } };
  page = await TestPage.open(config);
  // The text doesn't have the words of tasks.
  const whole = async () => (await page.body()) + JSON.stringify(await page.call('taskGroups'));
  await page.tap(150, 500);
  // Nothing has been written yet, so even odd spaces and unquoted attributes have to come back as
  // they were.
  expect(await page.body()).toBe(body);
  const before = await whole();
  await page.call('setup', config);
  // `setUp` turns view mode on unless the config has `viewMode: false`, and this one doesn't. So
  // view mode has to be left after the second set-up, not before it.
  await page.call('setViewMode', false, true);
  await userEvent.keyboard('~');
  // If "said" becomes "said~", taking "~" out must give "said" again. `replace` removes only the
  // first match, so a letter that was written twice would show.
  const written = await whole();
  expect(written).toContain('~');
  // If there is no place for letters, they get a line of their own.
  expect(written.replace('<div>~</div>', '').replace('~', '')).toBe(before);
  await page.call('performUndo');
  expect(await whole()).toBe(before);
});
