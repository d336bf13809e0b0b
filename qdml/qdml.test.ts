/*
 * Checks how note markup is parsed, written back, turned into plain words and rebuilt from
 * changes, chiefly by comparing small inputs with exact results. Parsed trees are reduced to short
 * strings by `outline`, so that structure can be compared without positions or attributes.
 * Invented markup comes from a seeded generator and must survive being written and read again. The
 * last larger tests limit processor time on long, deeply nested or unclosed input. The tests share
 * only constants and helpers, so their order doesn't matter.
 */
import { expect, test } from 'vitest';
import {
  addAtEnd,
  applyBlockChanges,
  type BlockChanges,
  DEFAULT_NOTE_CONTENT,
  decodeEntities,
  escapeAttribute,
  escapeText,
  extractResourceHashDiff,
  extractResourceHashes,
  getAttribute,
  mimeClassification,
  parseQdml,
  parseStyle,
  QDMLUtil,
  type QdmlNode,
  qdmlToPlainText,
  qdmlToSnippet,
  ResourceClassification,
  SNARFER_NOTE_HEAD,
  serializeQdml,
  taskGroupBlock,
} from './index';

/**
 * Text appears raw, with entities undecoded, and siblings are joined by one space. Extra spaces in
 * an expected result therefore come from the text nodes themselves.
 */
const outline = (nodes: readonly QdmlNode[]): string =>
  nodes
    .map((n) =>
      n.kind !== 'element'
        ? n.kind === 'text'
          ? n.raw
          : `[${n.kind}]`
        : `${n.name}(${outline(n.children)})`,
    )
    .join(' ');

// Broken nesting is repaired: in `<div><b>a</div>` the end of the div also closes `b`, and the
// later `</b>` is ignored. An unclosed comment stays as text in a node of its own: the three
// spaces before `<!-- open` are a node holding one space and the joins on either side of it. Names
// such as `__proto__` must not hit inherited properties if names are looked up in an object.
test.each([
  ['<qd-note><div>a</div><qd-media hash="h" type="x"/>b</qd-note>', 'div(a) qd-media() b'],
  ['<qd-note><qd-media hash="h" type="x" ></qd-media><div>b</div></qd-note>', 'qd-media() div(b)'],
  ['<qd-note><div><qd-todo checked="true">one<br>two</div></qd-note>', 'div(qd-todo() one br() two)'],
  [
    '<qd-note><ul><li><qd-todo/>a<li>b</ul><p>c<div>d</div></qd-note>',
    'ul(li(qd-todo() a) li(b)) p(c) div(d)',
  ],
  ['<qd-note><div><b>a</div><div>b</b></div></qd-note>', 'div(b(a)) div(b)'],
  ['<?xml version="1.0"?><!DOCTYPE qd-note SYSTEM "a>b"><qd-note style="color:red">x</qd-note>\n', 'x'],
  ['<!DOCTYPE qd-note [<!ENTITY nbsp "&#160;">]><QD-Note>a&nbsp;&foo;</QD-Note>', 'a&nbsp;&foo;'],
  [
    '<qd-note><!-- <div> --><a href="x>y" title=\'"\'>l</a><![CDATA[<b>]]></qd-note>',
    '[comment] a(l) [cdata]',
  ],
  ['<qd-note/>', ''],
  ['<?xml version="1.0"?><!DOCTYPE qd-note>\n<div>no root</div>', '\n div(no root)'],
  ['<qd-note>1 < 2 <3 <b>x</b> <!-- open', '1 < 2 <3  b(x)   <!-- open'],
  ['<qd-note><div title="it\'s">a</div></qd-note>', 'div(a)'],
  ['<constructor><b>a</b></constructor><__proto__><b>b</b></__proto__>', 'constructor(b(a)) __proto__(b(b))'],
])('reads %s', (source, expected) => {
  expect(outline(parseQdml(source).children)).toBe(expected);
});

test('finds where the content stands', () => {
  const source = '<?xml version="1.0"?><qd-note bgcolor="red"><div>a</div></qd-note> tail';
  const { contentStart, contentEnd, rootAttributes, hasRoot } = parseQdml(source);
  expect([source.slice(contentStart, contentEnd), rootAttributes, hasRoot]).toEqual([
    '<div>a</div>',
    ' bgcolor="red"',
    true,
  ]);
});

// The two blanks take different branches of `addAtEnd`: the empty string gets a whole new head and
// tail, while `<qd-note/>` is opened up into a start tag, the markup and an end tag.
test.each(['', '<qd-note/>'])('adds words to the blank note %j of another app', (blank) => {
  expect(outline(parseQdml(addAtEnd(blank, '<div>a</div>')).children)).toBe('div(a)');
});

/** A small generator with a seed, so that a failure can be repeated. */
function random(seed: number) {
  // The modulo keeps the state below 2^31, so the result is from 0 to `below` - 1. Seed 1 first
  // gives the state 1103527590, about 0.514 of the range, so `next(25)` returns 12.
  let state = seed;
  return (below: number) => {
    state = (state * 1103515245 + 12345) % 2147483648;
    return Math.floor((state / 2147483648) * below);
  };
}

test('reads its own writing alike, for any soup of markup', () => {
  const scraps = [
    '<div>', '</div>', '<b>', '</b>', '<li>', '<ul>', '</ul>', '<qd-todo/>', '<qd-media hash="a">', '</qd-media>',
    '<td>', '<table>', '</table>', '<p style="a:b">', '<!--', '-->', '<![CDATA[', ']]>', '&nbsp;', '&', '<', '>',
    '"', "'", 'text', '\n', '</qd-note>', '<x y=">', '<!', '<?', '/>', '<qd-odd a=1/>',
  ]; // biome-ignore format: a list of scraps
  for (let seed = 1; seed < 3000; seed++) {
    const next = random(seed);
    // The length is drawn before the scraps, from 0 to 24. The root isn't closed here, so a scrap
    // may close it early or nothing does.
    const source = `<qd-note>${Array.from({ length: next(25) }, () => scraps[next(scraps.length)]).join('')}`;
    const document = parseQdml(source);
    let last = document.contentStart;
    // Siblings must stand in source order without overlapping. Gaps are allowed, since dropped
    // markup belongs to no node.
    for (const { start, end } of document.children) {
      expect(start).toBeGreaterThanOrEqual(last);
      last = end;
    }
    expect(last).toBeLessThanOrEqual(source.length);
    // Both writings run for each seed, so a crash is noticed even where the comparison below is
    // skipped.
    const written = serializeQdml(document.children);
    const again = serializeQdml(parseQdml(`<qd-note>${written}</qd-note>`).children);
    // Text that only looked like markup may read differently once its end has moved; the second writing settles it.
    if (!/<!|<\?|["'\]]/.test(source)) expect(again, source).toBe(written);
  }
});

test.each([
  ['a&nbsp;&amp;&#65;&#x42;&eacute;&bogus;&#0;', 'a\xa0&AB\xe9&bogus;&#0;'],
  ['&lt;b&gt; &', '<b> &'],
])('decodes %s', (markup, text) => expect(decodeEntities(markup)).toBe(text));

// In text, a NUL and half of a surrogate pair disappear, and a double quote may stay. An attribute
// value must come back unchanged, including its line break.
test('escapes what would break a note', () => {
  expect(escapeText('a<b>&\xa0\0\ud800"')).toBe('a&lt;b&gt;&amp;&#160;"');
  expect(getAttribute(` a="${escapeAttribute('"<\n\'&')}"`, 'a')).toBe('"<\n\'&');
});

// A semicolon within quotes doesn't end a declaration. Property names become lower case, and
// pieces without a colon are dropped.
test('keeps style markers that a browser would drop', () => {
  expect(
    parseStyle("x-quilldex:contact; --qd-clipped-source-url: 'http://a;b'; Color : rgb(1, 2, 3);;x"),
  ).toEqual([
    ['x-quilldex', 'contact'],
    ['--qd-clipped-source-url', "'http://a;b'"],
    ['color', 'rgb(1, 2, 3)'],
  ]);
});

// In the second case the first `<br/>` makes one pending break, which the block edges don't add
// to; the second `<br/>` makes it two, hence one empty line. A task notice contributes no words
// but still separates its neighbours.
test.each([
  ['<div>one</div><div>two  \n three</div>', 'one\ntwo three'],
  ['<div>a<br/></div><div><br/></div><div>b</div>', 'a\n\nb'],
  ['a <b>bold</b> &amp; <i>it</i>', 'a bold & it'],
  ['<ul><li>a</li><li><div>b</div></li></ul>', 'a\nb'],
  ['<table><tr><td>1</td><td>2</td></tr><tr><td>3</td></tr></table>', '1\t2\n3'],
  ['<pre>a\n  b</pre><qd-crypt>QUJD</qd-crypt><!-- c -->', 'a\n  b'],
  [`a${taskGroupBlock('g')}b`, 'a\nb'],
])('plain text of %s', (markup, text) => expect(qdmlToPlainText(QDMLUtil.wrapValidQdml(markup))).toBe(text));

// `Name` is left out because its row has only headings and the next begins with a `td`. In the
// fifth case `a` is followed by another heading row and `b` by the table's end, so both stay.
// After a colon, a paragraph break becomes a space instead of a dot.
test.each([
  ['<div>Buy</div><ul><li>oats</li><li><div>rye</div></li></ul><div>soon</div>', 'Buy · oats · rye · soon'],
  ['<table><tr><th>a</th><td></td><td>b\nc</td></tr><tr><td>d</td></tr></table>e', 'a · b c · d · e'],
  ['<ul><li>a<ul><li>b</li></ul></li></ul><ol><li>c</li></ol>', 'a · b · c'],
  [
    '<h2>Who</h2><table><tr><th>Name</th></tr><tr><td>Ann</td></tr></table>See:<div>a</div>',
    'Who · Ann · See: a',
  ],
  ['<table><tr><th>a</th></tr><tr><th>b</th></tr></table><table><tr><td>c</td></tr></table>', 'a · b · c'],
  [
    'a<div style="x-quilldex:contact"><p style="display:none"><span>Miller</span></p><span style="x-quilldex:display-as;">Ann</span>' +
      '<span style="x-quilldex:contact-title">Joiner</span><div style="x-quilldex:phone"><b>work</b> <i style="x-quilldex:value">1</i></div></div>',
    'a · Ann · Joiner · work 1',
  ],
])('snippet of %s', (markup, text) => expect(qdmlToSnippet(QDMLUtil.wrapValidQdml(markup), 160)).toBe(text));

/**
 * With 53 characters, it pushes whatever follows beyond the 40 within which a found word counts as
 * visible.
 */
const beginning = 'A beginning that is longer than what fits on one line';
// `cafe` is tried before `(` because it is longer. In the second case it is found at 85, so the
// passage starts at 45 with `one line`; the first, possibly cut word goes, leaving `… line`. A
// break or dot in that stretch is preferred as the start, as in the first case. Without a match
// the text stays whole.
test.each([
  [`<div>${beginning}</div><ul><li>six</li><li>two Caf\u00e9s</li></ul>`, 'two Caf\u00e9s'],
  [
    `<div>${beginning} and goes on until it names the Cafe\u0301 there</div>`,
    '… line and goes on until it names the Caf\u00e9 there',
  ],
  ['<div>Decaf, then cafe (1)</div>', 'Decaf, then cafe (1)'],
  [`<div>${beginning}</div>`, beginning],
  [
    `<div>${beginning}</div><table><tr><th>Caf\u00e9</th></tr><tr><td>six</td></tr></table>`,
    'Caf\u00e9 · six',
  ],
])('the snippet of %s shows what was searched for', (markup, text) =>
  expect(qdmlToSnippet(QDMLUtil.wrapValidQdml(markup), 160, ['(', 'cafe'])).toBe(text),
);

test('finds the attachments of a text and what changes', () => {
  const qdml = `<qd-note><!--<qd-media hash="no"/>--><qd-media type="a" hash='h1'/><div><QD-MEDIA hash="h2"></QD-MEDIA></div></qd-note>`;
  expect([...extractResourceHashes(qdml)]).toEqual(['h1', 'h2']);
  // Dropped hashes come before added ones, and `h1`, which is in both, isn't listed.
  expect([...extractResourceHashDiff(new Set(['h1', 'h3']), qdml)]).toEqual([
    ['h3', false],
    ['h2', true],
  ]);
});

test('builds notes from texts', () => {
  expect(QDMLUtil.textContentWithURL('see notes.example/a\nbye')).toBe(
    'see <a href="http://notes.example/a">notes.example/a</a><br />bye',
  );
  // The input is already escaped, so `&gt;` and `&quot;` must end an address, whereas `&amp;` in
  // the next case belongs to it.
  expect(QDMLUtil.textContentWithURL('&lt;https://a.example/b&gt; &quot;c.example/d&quot;')).toBe(
    '&lt;<a href="https://a.example/b">https://a.example/b</a>&gt; &quot;<a href="http://c.example/d">c.example/d</a>&quot;',
  );
  expect(QDMLUtil.textContentWithURL('https://a.example/?b=1&amp;c=2')).toBe(
    '<a href="https://a.example/?b=1&amp;c=2">https://a.example/?b=1&amp;c=2</a>',
  );
  expect(QDMLUtil.qdmlMediaTag('abc', 'image/png')).toBe(
    '<qd-media hash="abc" type="image/png" ></qd-media>',
  );
  expect(QDMLUtil.plainTextQdmlWithLines('a\r\nb\rc')).toBe(
    `${SNARFER_NOTE_HEAD}<div>a<br />b<br />c</div></qd-note>`,
  );
  expect(DEFAULT_NOTE_CONTENT).toMatch(
    /^<\?xml version="1.0" encoding="UTF-8"\?><!DOCTYPE qd-note SYSTEM "[^"]+\/pub\/qdml2.dtd"><qd-note><\/qd-note>$/,
  );
});

test('changed blocks rebuild the text, over several base texts', () => {
  const change = (c: Partial<BlockChanges>): BlockChanges => ({
    base: 1,
    baseLength: 12,
    revision: 2,
    blocks: [],
    removed: [],
    ...c,
  });
  // Ranges in `order` count in the text of the named base, not of the previous revision. The first
  // three give `1111SECOND3333`, `111123333` and `<11113333`. That last text has 9 characters and
  // is the base of the fourth, which appends `>`.
  const changes = [
    change({ blocks: [{ id: 7, position: 1, text: 'SECOND' }], order: [[0, 4], 7, [8, 12]] }),
    change({ revision: 3, blocks: [{ id: 7, position: 1, text: '2' }] }),
    change({
      revision: 4,
      removed: [7],
      blocks: [{ id: 9, position: 0, text: '<' }],
      order: [9, [0, 4], [8, 12]],
    }),
    change({
      base: 4,
      baseLength: 9,
      revision: 5,
      blocks: [{ id: 7, position: 1, text: '>' }],
      order: [[0, 9], 7],
    }),
  ];
  expect(applyBlockChanges('1111222233334'.slice(0, 12), changes)).toBe('<11113333>');
  expect(() => applyBlockChanges('another text altogether', changes)).toThrow('another text');
});

test('reads a megabyte quickly', () => {
  const block =
    '<div style="color:red">Some <b>words</b> of a long note &amp; more of them</div><qd-media hash="a1"/>';
  // The block has 101 characters, so the repeats come to 1,060,500.
  const qdml = QDMLUtil.wrapValidQdml(block.repeat(10_500));
  for (const read of [parseQdml, qdmlToPlainText, extractResourceHashes]) {
    // The processor's time, for on a busy machine others take turns; the first time also compiles.
    const times = [1, 2, 3].map(() => {
      const before = process.cpuUsage();
      read(qdml);
      const { user, system } = process.cpuUsage(before);
      return (user + system) / 1000;
    });
    console.log(read.name, qdml.length, times);
    // The fastest of three runs counts, in milliseconds, so a single slow one doesn't fail the
    // test.
    expect(Math.min(...times)).toBeLessThan(400);
  }
});

test('what lies endlessly deep, or is never opened or closed, costs no time and no words', () => {
  const depthOf = (nodes: readonly QdmlNode[]): number =>
    Math.max(0, ...nodes.map((node) => (node.kind === 'element' ? 1 + depthOf(node.children) : 0)));
  const parse = (text: string) => {
    const before = process.cpuUsage();
    const { children } = parseQdml(`<qd-note>${text}</qd-note>`);
    const { user, system } = process.cpuUsage(before);
    expect((user + system) / 1000, text.slice(0, 20)).toBeLessThan(1000);
    return children;
  };
  for (const [opening, closing] of [
    ['<b>', '</i>'],
    ['<b>', '</b>'],
    ['<div><i>', '</b></div>'],
    ['<ul><li>', '</ul>'],
  ] as const) {
    const children = parse(`${opening.repeat(40_000)}in${closing.repeat(40_000)}<p>after</p>`);
    // Nesting must be capped however deep the source goes, which also keeps recursive walks like
    // `depthOf` from exhausting the stack. Tags beyond the cap may go, but the words must stay.
    expect(depthOf(children)).toBeLessThan(502);
    const kept = serializeQdml(children);
    expect(kept.replace(/<[^>]*>/g, '')).toBe('inafter');
    expect(kept.match(/<\w/g)!.length).toBeLessThan(502);
  }
  // Only the time matters here: searching to the end of the text for each unclosed opening would
  // grow with the square of the length.
  parse('<!a ['.repeat(100_000));
});

test.each([
  ['image/svg+xml', 'Image'],
  ['application/pdf', 'PDF'],
  // Only exactly that is opened as a PDF.
  ['application/PDF', 'Generic'],
  ['application/pdf; a=b', 'Generic'],
  ['video/mp4', 'Video'],
  ['text/image', 'Generic'],
  ['', 'Generic'],
  [null, 'Generic'],
] as const)('a file of type %s is of the kind %s', (mime, kind) => {
  // `as const` on the table keeps the kinds as literal types; as plain strings they couldn't index
  // `ResourceClassification` under strict type checks.
  expect(mimeClassification(mime)).toBe(ResourceClassification[kind]);
});
