/*
 * Turns small made-up pages into note markup and checks what survives: text, links, pictures,
 * formulas and videos. Most tests wrap a fragment with `page`, hand it to `clipOf` and look at the
 * markup and picture addresses; `withFiles` then fills the pictures in by their position in that
 * list. The address matters: with one, `Readability` picks out the article, while an empty one
 * means shared markup that is taken whole. Nothing is fetched, so the addresses needn't exist.
 */
import { expect, test } from 'vitest';
import { clipOf, clipped, withFiles } from './clip';

const address = 'https://slow-travel.example/trains/sleep?night=1';
/**
 * 640 characters, which `page` uses twice, so that `Readability` has enough prose to recognize an
 * article.
 */
const words = 'The lower berth is warmer and closer to the bags, and the upper one is quieter. '.repeat(8);
/**
 * Its 600 characters of data pass the minimum of 400 in `PICTURE_WITHIN`; shorter data counts as a
 * placeholder.
 */
const drawn = `data:image/png;base64,${'A'.repeat(600)}`;
const page = (body: string, head = '') =>
  `<html><head><title> Sleeping on trains </title>${head}</head><body><nav><a href="/">Home</a></nav>
   <article><h1>Sleeping on trains</h1>${body}<p>${words}</p><p>${words}</p></article></body></html>`;

test('what there is to read becomes markup, with whole links and the pictures that people see', () => {
  const clip = clipOf({
    title: '',
    address,
    html: page(
      `<p>Pick the <a href="../beds">right bed</a>.<img src="/bed.jpg" onerror="steal()"><img src="/count.gif" width="1"></p>
       <script>steal()</script><p><img src="/bed.jpg"><img src="/lost.png"><a href="javascript:steal()">Win</a></p>`,
    ),
  });
  const { title, pictures, markup } = clip;
  expect(title).toBe('Sleeping on trains');
  // `bed.jpg` is shown twice but listed once, and the picture of width 1 is left out.
  expect(pictures).toEqual(['https://slow-travel.example/bed.jpg', 'https://slow-travel.example/lost.png']);
  expect(markup).toContain('<a href="https://slow-travel.example/beds">right bed</a>');
  expect(markup).not.toMatch(/steal|<img|count\.gif/);
  // The files match `pictures` by index. Both places of `bed.jpg` get the first file; `lost.png`
  // has neither a file nor a description and vanishes, so two tags remain.
  const whole = withFiles(clip, [{ hash: 'abc', mime: 'image/jpeg', data: new Blob() }, null]);
  expect(whole.match(/<qd-media[^>]*>/g)).toEqual(Array(2).fill('<qd-media hash="abc" type="image/jpeg"/>'));
});

test('paragraphs stay apart, and what was empty makes no wider gap', () => {
  const html = page(
    `<p>One ${words}</p><p> </p><p>Two ${words}</p><p>Three ${words}</p><ul><li>Item</li></ul><p>Four ${words}</p>`,
  );
  const lines = clipOf({ title: '', address, html }).markup.match(/One|<br\/>|Two|Three|Item|Four/g);
  // A paragraph after a list gets a gap, but a list after a paragraph gets none, hence no break
  // between `Three` and `Item`. The slice cuts off what `page` itself adds after `Four`.
  expect(lines?.slice(0, 8)).toEqual(['One', '<br/>', 'Two', '<br/>', 'Three', 'Item', '<br/>', 'Four']);
});

// The last column is the address expected in `pictures`, or undefined where words replace the
// drawing at once. In the second row the `src` is too short to count, so the first entry of
// `srcset` is taken.
test.each([
  ['a picture that the page contains', `<img src="${drawn}" alt="Berths">`, drawn],
  [
    'a picture that is only named among several sizes',
    `<img src="data:image/gif;base64,R0lGODlhAQABAAAAACw=" srcset="/a.jpg 300w, /b.jpg 600w" alt="Berths">`,
    'https://slow-travel.example/a.jpg',
  ],
  ['a formula', '<math alttext="Berths"><mi>B</mi></math>', undefined],
  ['an emoji that is drawn', '<img src="/1f6cf.png" alt="🛏️">', undefined],
])('%s isn’t lost, and where no file comes there are words', (_, html, picture) => {
  const clip = clipOf({ title: '', address, html: page(`<p>See ${html} here.</p>`) });
  expect(clip.pictures).toEqual(picture ? [picture] : []);
  expect(withFiles(clip, [null])).toMatch(/See (Berths|🛏️) here\./);
});

test('a video that the page shows can still be found', () => {
  const video = '<iframe src="//archive.org/embed/berth" title="How to climb up"></iframe>';
  const { markup } = clipOf({ title: '', address, html: page(`<p>Watch ${video}</p>`) });
  expect(markup).toContain('<a href="https://archive.org/embed/berth">How to climb up</a>');
});

// `/other/` is itself resolved against the address first. Without the base, `beds` would lead to
// `/trains/beds`.
test('links go where the page’s own base says', () => {
  const { markup } = clipOf({
    title: '',
    address,
    html: page('<p><a href="beds">Beds</a> and more</p>', '<base href="/other/">'),
  });
  expect(markup).toContain('href="https://slow-travel.example/other/beds"');
});

// The quotes in the title try to end first the style's value and then the attribute. They are
// dropped, so `color: red` stays part of the quoted title, while the quote in the address is kept
// as `%27`.
test('a page can’t say more of itself than its title', () => {
  const text = clipped('<div>x</div>', `${address}&a='b`, `Trains'; color: red; " onclick="steal()`);
  const { style } = new DOMParser().parseFromString(text, 'text/html').body.firstElementChild as HTMLElement;
  expect(style.color).toBe('');
  expect(style.getPropertyValue('--qd-clipped-source-url')).toBe(`'${address}&a=%27b'`);
});

test('markup that is shared is taken whole, and nothing is no clip', () => {
  const { markup } = clipOf({ title: '', address: '', html: '<p>One <b>word</b><math alttext="+1"/></p>' });
  expect(markup).toMatch(/One <b>word<\/b>\+1/);
  expect(() =>
    clipOf({ title: '', address, html: '<html><body><script>1</script></body></html>' }),
  ).toThrow();
});

test.each([
  [
    'letters',
    '<span><span><math><mi>x</mi><annotation encoding="application/x-tex">x^2</annotation></math></span><span aria-hidden="true">x2</span></span>',
  ],
  [
    'a picture',
    '<span><span style="display: none"><math alttext="x^2"><mi>x</mi></math></span><img src="https://a.example/x.svg" alt="x^2" aria-hidden="true"></span>',
  ],
])('a formula that is shared with its drawing in %s comes once', (_, formula) => {
  // `y.png` is hidden too but must stay: it stands beside the outer span, not beside the formula's
  // own parent within it.
  const html = `<p>So <img src="https://a.example/y.png" aria-hidden="true"> ${formula} grows.</p>`;
  const { markup, pictures } = clipOf({ title: '', address: '', html });
  expect(markup).toMatch(/So <qd-media[^>]*> x\^2 grows/);
  expect(pictures).toEqual(['https://a.example/y.png']);
});

test('a page that would hold the app up for minutes is refused before it is built', () => {
  // The differing ids make all 300 elements count as open formats, so each `<p>` costs 301 and
  // 2000 of them about 602,000, over the limit of 300,000. Equal `<b>` tags count three times at
  // most, which makes 4 per paragraph and about 8,000 below.
  const marks = Array.from({ length: 300 }, (_, i) => `<b id=${i}>`).join('');
  const began = performance.now();
  expect(() => clipOf({ title: '', address, html: page(`<p>${marks}${'<p>x'.repeat(2000)}`) })).toThrow(
    'too large',
  );
  expect(performance.now() - began).toBeLessThan(10_000);
  // An ordinary page with mistakes only forgets to close a few elements.
  expect(
    clipOf({ title: '', address, html: page(`<p>${'<b>'.repeat(300)}${'<p>x'.repeat(2000)}`) }).markup,
  ).toContain('x');
});
