/*
 * Checks the way from markup to an editor document and back. `read` and `write` are the two
 * directions, and tables of pairs fix the result for notes and for HTML from other programs.
 * `random` and `soup` make repeatable scraps of markup, which test that written text reads back
 * the same and that the changes taken from a `NoteText` rebuild its text from the source. Further
 * tests cover what pasted HTML and styles may keep, and sources without a whole root.
 */
import { DOMSerializer, type Node as PMNode } from 'prosemirror-model';
import { EditorState, TextSelection } from 'prosemirror-state';
import { expect, test } from 'vitest';
import { applyBlockChanges, type BlockChanges, parseQdml, SNARFER_NOTE_HEAD } from '../../qdml';
import { insertBlocks, setParagraphs } from './core/blocks';
import { safeStyle } from './core/colors';
import { NoteText } from './core/noteText';
import { Reader } from './core/reader';
import { Writer } from './core/writer';
import { blocksOfHtml } from './features/clipboard/clipboard';
import { toggleCode } from './features/code/commands';
import { toggle } from './features/format/commands';
import { indent, splitItem, toggleList } from './features/lists/commands';
import { M, N, schema } from './schema';

/**
 * Only a node with a hash is described to the writer; for the others it gets undefined.
 */
const writer = new Writer((node) =>
  node.attrs.hash ? { hash: node.attrs.hash, type: node.attrs.type } : undefined,
);
/**
 * `schema.node` checks only whether the blocks may stand directly in a doc. Faults deeper in the
 * tree show up only through `doc.check()`, which the random tests call.
 */
const read = (markup: string) =>
  schema.node('doc', null, new Reader().blocks(parseQdml(`<qd-note>${markup}</qd-note>`).children));
const safariSpace = '<span class="Apple-converted-space">&nbsp;</span>';
const write = (doc: PMNode) => writer.blocks(doc);

// The second text is a normal form, not a copy: `strong` becomes `b`, `align` becomes a style, and
// runs of whitespace in ordinary text shrink to one space. One `<br/>` at the end of a filled
// block is dropped, but two both stay. Unknown elements such as `odd` are kept with their
// attributes.
test.each([
  ['<div>a  b\n c </div>', '<div>a b c</div>'],
  ['<div>a&nbsp; &unknown; &lt;</div>', '<div>a&#160; &amp;unknown; &lt;</div>'],
  ['<div><br/></div><p>x<br/></p>', '<div><br/></div><p>x</p>'],
  ['<div>x<br/><br/></div>', '<div>x<br/><br/></div>'],
  [
    '<div align="center" id="k" style="color:red;--qd-x:1">x</div>',
    '<div style="text-align:center;color:red;--qd-x:1;" id="k">x</div>',
  ],
  ['<div style="margin-left:80px">x</div>', '<div style="margin-left:80px;">x</div>'],
  ['<strong>a<em>b</em></strong><em>c</em>', '<b>a<i>b</i></b><i>c</i>'],
  [
    '<div><span style="color: #ff0000; font-weight: bold">a</span></div>',
    '<div><span style="color:#ff0000;"><b>a</b></span></div>',
  ],
  [
    '<div><a href="http://x/?a=1&amp;b=2" rev="r">l</a></div>',
    '<div><a href="http://x/?a=1&amp;b=2" rev="r">l</a></div>',
  ],
  [
    '<div><a href="x" style="--qd-rich-link:true"><b>Tea</b> <![CDATA[& <cake>]]></a></div>',
    '<div><a style="--qd-rich-link:true;" href="x">Tea &amp; &lt;cake&gt;</a></div>',
  ],
  [
    '<ul><li><div><qd-todo/>a</div></li><li><qd-todo checked="true"/>b</li></ul>',
    '<ul><li><qd-todo checked="false"/><div>a</div></li><li><qd-todo checked="true"/>b</li></ul>',
  ],
  ['<ul><li>a</li><ul><li>b</li></ul><p>c</p></ul>', '<ul><li>a<ul><li>b</li></ul><p>c</p></li></ul>'],
  ['<div><div>a</div>b<div>c</div></div>', '<div><div>a</div>b<div>c</div></div>'],
  [
    '<div>a<qd-media type="t" hash="h" width="5"></qd-media></div>',
    '<div>a<qd-media hash="h" type="t" width="5"/></div>',
  ],
  [
    '<table><colgroup><col width="9"/></colgroup><tr><td bgcolor="#fff" rowspan="2">a</td></tr></table>',
    '<table><colgroup><col width="9"/></colgroup><tbody><tr><td style="background-color:rgb(255, 255, 255);" rowspan="2">a</td></tr></tbody></table>',
  ],
  [
    '<div style="--qd-codeblock:true"><div>a  b</div><div><br/></div><div>c</div></div>',
    '<div style="--qd-codeblock:true;"><div>a b</div><div><br/></div><div>c</div></div>',
  ],
  ['<pre>a\n  b</pre>', '<pre>a\n  b</pre>'],
  [
    '<div>a<qd-crypt hint="h">QQ</qd-crypt><odd x="1"/></div>',
    '<div>a<qd-crypt hint="h">QQ</qd-crypt><odd x="1"></odd></div>',
  ],
  ['<div><constructor>a</constructor></div>', '<div><constructor>a</constructor></div>'],
  [
    '<div><font size="+1" face="Arial">larger</font></div>',
    '<div><span style="font-size:18px;"><font face="Arial">larger</font></span></div>',
  ],
  [
    '<div><span style="font-size:14pt">a</span><span style="--qd-highlight:red;background-color:#fee">b</span></div>',
    '<div><span style="font-size:14pt;">a</span><span style="--qd-highlight:red;background-color:#fee;">b</span></div>',
  ],
  [
    '<div style="white-space:pre-wrap">a\n  b</div>',
    '<div style="white-space:pre-wrap;">a<br/>&#160; b</div>',
  ],
  ['<details><summary>s</summary>t</details>', '<details><summary>s</summary>t</details>'],
])('writes %s', (source, expected) => expect(write(read(source))).toBe(expected));

/**
 * Word marks list items as plain paragraphs, so the depth can be read only from `level` in the
 * style and the kind of list only from the bullet: `·` leads to a `ul`, `1.` and `a)` to an `ol`.
 */
const officeItem = (level: number, bullet: string, text: string) =>
  `<p class=MsoListParagraph style='text-indent:-18.0pt;mso-list:l0 level${level} lfo1'><![if !supportLists]>` +
  `<span style='mso-list:Ignore'>${bullet}<span>&nbsp;&nbsp; </span></span><![endif]>${text}</p>`;
// A paragraph between Office items ends the list, so `e` starts a new one. A tab becomes four
// spaces, three of them non-breaking. An image with a web address turns into a link named by its
// `alt`, or by the address if there is none. The text of a button stays where it belongs to the
// content, as in a heading or within a sentence, while a lone `Copy` or `Like` goes.
test.each([
  [
    `${officeItem(1, '·', 'a')}\n${officeItem(2, '1.', 'b')}\n${officeItem(1, '·', 'c')}<p>d</p>${officeItem(1, 'a)', 'e')}`,
    '<ul><li>a<ol><li>b</li></ol></li><li>c</li></ul><div>d</div><ol><li>e</li></ol>',
  ],
  ['<ol start="3" class="x"><li>a</li></ol>', '<ol start="3"><li>a</li></ol>'],
  ['<span style="white-space:pre-wrap">one\n\ttwo</span>', '<div>one<br/>&#160;&#160;&#160; two</div>'],
  [
    '<p>See<img alt="a cat" src="https://a.example/1.png"></p><figure><img src="https://a.example/2.png"></figure>',
    '<div>See <a href="https://a.example/1.png">a cat</a></div><div><a href="https://a.example/2.png">https://a.example/2.png</a></div>',
  ],
  [
    '<p>Yes<img alt="😀" src="data:image/gif;base64,A">! <a href="https://a.example/">by<img alt="Ann" src="https://a.example/2.png"></a></p>',
    '<div>Yes😀! <a href="https://a.example/">by Ann</a></div>',
  ],
  [
    '<h2><button>Opening hours</button></h2><p>9 to 5<button>Copy</button></p>',
    '<h2>Opening hours</h2><div>9 to 5</div>',
  ],
  [
    '<button aria-expanded="true">Why?</button><p>So.</p><button aria-expanded="true" aria-haspopup="menu">Share</button>',
    '<div>Why?</div><div>So.</div>',
  ],
  [
    '<p>Use <span><button>strong flour</button></span> here.</p><p>Ann <button>Follow</button> · 3 min <button>Like</button></p>',
    '<div>Use strong flour here.</div><div>Ann · 3 min</div>',
  ],
  [
    '<p><button>Yeast</button> makes it rise.</p><p>Was it good? <button>Yes</button> <button>No</button> Thanks!</p>',
    '<div>Yeast makes it rise.</div><div>Was it good? Thanks!</div>',
  ],
  [
    '<table><tr><th><button>Flour</button></th></tr></table><pre>sh<button>Copy</button>\nls</pre>',
    '<table><tbody><tr><th>Flour</th></tr></tbody></table><pre>sh\nls</pre>',
  ],
  [
    '<button><img src="https://a.example/b.jpg" alt="A loaf"></button><button><img src="/save.svg" alt="Save"></button>',
    '<div><a href="https://a.example/b.jpg">A loaf</a></div>',
  ],
  [
    '<object><table><tr><td>rope</td></tr></table></object>',
    '<table><tbody><tr><td>rope</td></tr></tbody></table>',
  ],
  [
    '<p>by <qd-media hash="h" type="t" width="20" style="float:left"></qd-media></p>',
    '<div>by <qd-media hash="h" type="t" width="20"/></div>',
  ],
  [
    `<p>Ask${safariSpace}<b>Ben</b>${safariSpace}and${safariSpace}<a href="https://a.example">Ann</a>${safariSpace}</p>`,
    '<div>Ask <b>Ben</b> and <a href="https://a.example">Ann</a>&#160;</div>',
  ],
])('takes from other programs %s', (html, expected) =>
  expect(write(schema.node('doc', null, blocksOfHtml(html)))).toBe(expected),
);

function random(seed: number) {
  // The same seed gives the same sequence, so a failing seed can be run again. Results go from 0
  // to `below` - 1. Seed 1 starts at 7919 and steps to 626273788, about 0.29 of the modulus, so a
  // first `next(4)` returns 1.
  let state = seed * 7919;
  return (below: number) => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return Math.floor((state / 2147483648) * below);
  };
}

/**
 * These are nested without regard to what may contain what, so an `li` can stand outside a list or
 * a `tr` inside a `b`. The reader has to cope with that.
 */
const names = 'div p b i span a ul li ol h1 table tr td blockquote pre sub code qd-crypt odd section'.split(
  ' ',
);
const leaves = [
  'text', ' ', '  two ', '&nbsp;', '&amp;', '\n', '<br/>', '<qd-todo/>', '<qd-todo checked="true"/>', '<hr/>', '<!--c-->',
  '<qd-media hash="h" type="image/png"/>', '<span style="font-size:20px;color:blue">s</span>',
]; // biome-ignore format: a list of scraps

function soup(next: (below: number) => number, depth = 0): string {
  // Each level holds one to four pieces. With seed 1 the first draw is 1, which makes two pieces
  // at the top.
  return Array.from({ length: 1 + next(4) }, () => {
    // Elements are made at depths 0 to 4 only, which ends the recursion: at depth 5 each piece is
    // a leaf. Above that, one piece in three is a leaf on average.
    if (depth > 4 || next(3) === 0) return leaves[next(leaves.length)];
    const name = names[next(names.length)]!;
    const attributes = ['', '', ' style="text-align:right"', ' x="1"', ' href="http://a"'][next(5)];
    return `<${name}${attributes}>${soup(next, depth + 1)}</${name}>`;
  }).join('');
}

test('what it writes reads as the same document, for any markup', () => {
  for (let seed = 1; seed < 1500; seed++) {
    const source = soup(random(seed));
    const doc = read(source);
    // Throws if a node anywhere in the tree holds content that the schema doesn't allow.
    doc.check();
    const text = write(doc);
    const again = read(text);
    // Compared with the first written text rather than with the source, which writing may bring
    // into normal form. The source is passed as the message, so a failure shows the markup that
    // caused it.
    expect(write(again), source).toBe(text);
    // Writing may turn a plain space into a non-breaking one to keep it from collapsing, so the
    // two count as equal here.
    expect(again.textContent.replaceAll('\xa0', ' '), source).toBe(doc.textContent.replaceAll('\xa0', ' '));
  }
});

test('changed blocks rebuild the text after any edits', () => {
  for (let seed = 1; seed < 300; seed++) {
    const next = random(seed);
    const source = `<qd-note>${soup(next)}${soup(next)}</qd-note>`;
    const text = new NoteText(writer);
    let revision = 1;
    let state = EditorState.create({ doc: text.load(source, revision).doc });
    // Loading alone must not normalise anything: before the first edit the text is the source,
    // character for character.
    expect(text.read()).toBe(source);
    // Kept in the order in which they were taken, since the final check replays them one after
    // another on the source.
    const sent: BlockChanges[] = [];
    for (let i = 0; i < 12; i++) {
      const at = next(state.doc.content.size);
      const to = Math.min(state.doc.content.size, at + next(12));
      // The random positions may fall between blocks, where no cursor can stand;
      // `TextSelection.between` looks for a valid selection near them.
      state = state.apply(
        state.tr.setSelection(TextSelection.between(state.doc.resolve(at), state.doc.resolve(to))),
      );
      const all = [
        toggle(M.bold),
        toggleList('ul'),
        toggleList('todolist'),
        toggleCode,
        indent,
        splitItem,
        insertBlocks([N.rule.create()]),
        setParagraphs(() => ({ tag: 'h1' })),
      ];
      // Serves as the dispatch function of the commands. The revision rises only when the document
      // has changed, so the first edit after loading is revision 2.
      const apply = (tr: typeof state.tr) => {
        state = state.apply(tr);
        if (tr.docChanged) text.update(state.doc, ++revision);
      };
      // Deleting, typing and running a command each come up about a third of the time. The typed
      // text contains angle brackets, so it also tests escaping.
      if (next(3) === 0) apply(state.tr.deleteSelection());
      else if (next(2)) apply(state.tr.insertText('<x> '));
      else all[next(all.length)]!(state, apply);
      state.doc.check();
      // Taken only about half of the time, so that one change often has to cover several edits. A
      // null means there was nothing to take.
      if (next(2)) sent.push(...[text.takeChanges()].filter((change) => change !== null));
      if (next(5) === 0) {
        // What is pending is taken before the rebase, because the final replay starts from the
        // original source and has to run across each rebase without a gap.
        sent.push(...[text.takeChanges()].filter((change) => change !== null));
        const whole = text.rebase();
        expect(text.read()).toBe(whole);
      }
    }
    sent.push(...[text.takeChanges()].filter((change) => change !== null));
    // If nothing was sent, the text must still equal the source itself.
    expect(sent.length ? applyBlockChanges(source, sent) : source, source).toBe(text.read());
    const whole = text.read();
    // A fresh load of the final text must give the same words as the edited document. Runs of
    // whitespace are collapsed on both sides, so differences in spacing don't count.
    expect(
      new NoteText(writer).load(whole, 1).doc.textContent.replaceAll('\xa0', ' ').replace(/\s+/g, ' ').trim(),
    ).toBe(state.doc.textContent.replaceAll('\xa0', ' ').replace(/\s+/g, ' ').trim());
  }
});

test('pasted HTML keeps its meaning and loses the rest', () => {
  const html = `<html><head><style>p{color:red}</style></head><body onload="x()"><!--StartFragment-->
    <h2 class="c" onclick="x()">Head</h2><p style="color:red">a <b style="font-weight:normal">n</b> <strong>b</strong>
    <a href="javascript:x()">bad</a> <a href="https://ok.example/" onclick="x()">ok</a><img width="1" src="https://spy.example/p.gif">
    <script>x("</p>")</script><iframe src="https://spy.example"></iframe></p>
    <ul><li><input type="checkbox" checked>done</li></ul><svg onload="x()"><a>s</a></svg><object data="x">o</object>`;
  expect(write(schema.node('doc', null, blocksOfHtml(html)))).toBe(
    '<h2>Head</h2><div>a n <b>b</b> bad <a href="https://ok.example/">ok</a></div><ul><li><qd-todo checked="true"/>done</li></ul>',
  );
});

// Declarations are judged one by one: a negative margin goes while the padding next to it stays.
// Some are replaced instead of dropped: `nowrap` becomes `pre-wrap`, an unknown colour becomes
// `inherit`, and black gets a second value with a lightness of 90 for dark mode.
test.each([
  ['position:fixed;inset:0;text-align:right', 'text-align:right;'],
  ['background:url(https://spy.example/p.gif)', ''],
  ['font-family:"a\n;position:fixed;"', ''],
  ['font-family:a/*;font-weight:*/bold', ''],
  ['margin-left:-900px;padding:4px', 'padding:4px;'],
  ['white-space:nowrap !important;width:900px;max-width:none', 'white-space:pre-wrap;width:900px;'],
  ['color:javascript;x-quilldex:contact', 'color:inherit;'],
  ['color:#000', 'color:light-dark(rgb(0, 0, 0), hsl(from rgb(0, 0, 0) h s 90));'],
])('shows of the style %j only what does no harm', (style, shown) => expect(safeStyle(style)).toBe(shown));

test('looks that come as attributes cannot bring a style with them', () => {
  // Each attribute value carries a second declaration after a semicolon, which would take effect
  // if the value were copied into a style as it is.
  const doc = read(
    '<div align="left;position:fixed">a</div><table><tr><td valign="top;position:fixed">b</td></tr></table>',
  );
  const html = DOMSerializer.fromSchema(schema).serializeFragment(doc.content);
  // Proves that both blocks were rendered; otherwise the empty result of the next query would mean
  // nothing.
  expect((html as DocumentFragment).firstElementChild!.parentNode!.textContent).toBe('ab');
  expect([...(html as DocumentFragment).querySelectorAll('[style*=position]')]).toEqual([]);
});

// The sources have no root, a root closed in itself, a root without an end, and no text at all. An
// existing root keeps its attributes, such as `bgcolor`, while a missing one is supplied by
// `SNARFER_NOTE_HEAD`.
test.each([
  ['<?xml version="1.0"?><!DOCTYPE qd-note>\n<div>a</div>', `${SNARFER_NOTE_HEAD}<div>xa</div></qd-note>`],
  [
    '<!DOCTYPE qd-note><qd-note bgcolor="red"/>',
    '<!DOCTYPE qd-note><qd-note bgcolor="red"><div>x</div></qd-note>',
  ],
  ['<qd-note><div>a</div>', '<qd-note><div>xa</div></qd-note>'],
  ['', `${SNARFER_NOTE_HEAD}<div>x</div></qd-note>`],
])('a broken text stays as it is until an edit, then gets a whole root: %s', (source, edited) => {
  const text = new NoteText(writer);
  const state = EditorState.create({ doc: text.load(source, 1).doc });
  expect(text.read()).toBe(source);
  // Position 0 lies before the first block and 1 at the start of its content, so `a` becomes `xa`,
  // and a note without text gets `x` in a `div`.
  text.update(state.apply(state.tr.insertText('x', 1)).doc, 2);
  // This one change must bring the root along with the edited block, since applying it to the
  // broken source has to give the whole text.
  const change = text.takeChanges()!;
  expect(text.read()).toBe(edited);
  expect(applyBlockChanges(source, [change])).toBe(edited);
});
