/*
 * Checks in a real browser how pictures, recordings and files behave in a note, in two ways. Tests
 * that open a `TestPage` send it the host's commands and then compare the note's text, its
 * snapshot or its notifications. The others work without an editor: they fill a `Resources` by
 * `update`, let a `Drawing` make the element for one attachment, put it into the test's own
 * document and measure it there. The window size outlives a single test, so whoever changes it has
 * to set it back.
 */
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page as screen, userEvent } from 'vitest/browser';
import { hugePicture } from '../../host/fake/photo';
import { Drawing, marksIn, Resources } from './features/attachments/Resources';
import './page.css';
import { TestPage } from './testPage';

let page: TestPage;
// `page` isn't reset between tests. After a test that opens none, this closes the last opened page
// once more, so `close` has to bear being called twice.
afterEach(() => page?.close());

const card = '<div style="x-quilldex:contact"><div style="x-quilldex:display-as">Ann Miller</div></div>';
const photo = `<div><qd-media hash="${'0'.repeat(32)}" type="image/png"/></div>`;

test('a placeholder becomes an attachment, also when undo brings it back', async () => {
  page = await TestPage.edit('<div>a</div><div>b</div>');
  const placeholder = { reference: 'r1', mime: 'image/png', action: 'insert' as const };
  await page.call('execCommand', 'resources', [placeholder]);
  // A place without a hash is not written into the text, so the body looks as if nothing had been
  // inserted.
  expect(await page.body()).toBe('<div>a</div><div>b</div>');
  // Undo takes the place out before its file arrives. The update below thus meets a text without
  // it, and Redo must still bring back the finished attachment, not the bare placeholder.
  await page.call('performUndo');
  await page.call('execCommand', 'resources', [
    { reference: 'r1', hash: 'h1', mime: 'image/png', action: 'update' },
  ]);
  await page.call('performRedo');
  const { qdml, resources } = await page.call('snapshot');
  expect(qdml).toContain('<div>a</div><div><qd-media hash="h1" type="image/png"/></div>');
  expect(resources.map((resource) => resource.hash)).toEqual(['h1']);
});

test('a file whose place was deleted doesn’t keep the others from theirs', async () => {
  page = await TestPage.edit('<div>a</div>');
  const files = ['r1', 'r2'].map((reference) => ({ reference, mime: 'image/png' }));
  const change = (action: 'insert' | 'update', extra = {}) =>
    page.call(
      'execCommand',
      'resources',
      files.map((file) => ({ ...file, ...extra, action })),
    );
  await change('insert');
  await page.call('deleteResourcesByReference', ['r1']);
  // False because r1 has no place any more. The one `<qd-media` counted below shows that r2 was
  // filled in all the same, so the items are not handled as all or nothing.
  expect(await change('update', { hash: 'h' })).toBe(false);
  expect((await page.body()).match(/<qd-media/g)).toHaveLength(1);
});

test('a photo larger than the screen stays selected when the text gets the focus back', async () => {
  // The first `/>` in `photo` is the end of the media tag, so the style lands inside that tag.
  const tall = photo.replace('/>', ' style="width:300px;height:5000px;"/>');
  page = await TestPage.edit(`<div>a</div>${tall}<div>b</div>`);
  // Puts the caret at the end of the text first, so that it is the tap which selects the photo.
  await userEvent.keyboard('{Control>}{End}{/Control}');
  await page.tap(100, 200);
  await page.call('focus', 'restore');
  await userEvent.keyboard('x');
  // The x stands right behind the picture in the same line. Had the selection been lost on
  // `focus`, it would have gone elsewhere or nowhere.
  expect(await page.body()).toBe(`<div>a</div>${tall.replace('/></div>', '/>x</div>')}<div>b</div>`);
});

test('a letter or a paste goes behind the picture or card that is selected', async () => {
  page = await TestPage.edit(`${photo}${card}<div>end</div>`);
  await page.call('select', { hash: '0'.repeat(32) });
  await userEvent.keyboard('a');
  // Moves on from the letter just typed to the card, which is then selected as a whole.
  await userEvent.keyboard('{ArrowDown}');
  await page.call('performPaste', [{ type: 'text/plain', value: 'b' }]);
  // The letter joins the line of the picture, but the pasted text gets a line of its own: a card
  // is a block, and nothing may be written into it from outside.
  expect(await page.body()).toBe(
    `${photo.replace('/></div>', '/>a</div>')}${card}<div>b</div><div>end</div>`,
  );
});

test('a picture that was made a file stays one in the text, until it is a picture again', async () => {
  const hash = '0'.repeat(32);
  page = await TestPage.edit(photo, { rte: { resources: { [hash]: { hash, mime: 'image/png' } } } });
  const viewAs = async () =>
    JSON.parse(await page.call('queryCommandValue', 'resourceviewas', { reference: hash }));
  await page.call('setResourceViewAs', hash, 'attachment');
  expect(await viewAs()).toEqual({ current: 'attachment', options: ['image', 'attachment'] });
  const written = await page.body();
  // `afterEach` only knows the page that `page` holds at the end, so the first one is closed here
  // before it is replaced.
  page.close();
  // The resources given here say nothing of `viewAs`, so the choice can only come from the written
  // text.
  page = await TestPage.edit(written, { rte: { resources: { [hash]: { hash, mime: 'image/png' } } } });
  expect((await viewAs()).current).toBe('attachment');
  await page.call('setResourceViewAs', hash, 'image');
  // Back as an image, the text is exactly the one from the start: no mark of the former choice
  // stays behind.
  expect(await page.body()).toBe(photo);
});

test('a recording asks how long it is when it comes into view, and again once its file is here', async () => {
  const asked: object[] = [];
  const resources = new Resources(
    () => {},
    () => {},
    (sound) => asked.push(sound),
  );
  const file = { hash: 'h1', mime: 'audio/mp4', url: 'u', filename: 'Choir.m4a', filesize: 51_000 };
  resources.update([file]);
  const { dom } = new Drawing(resources, { hash: 'h1', type: 'audio/mp4', style: '', rest: '' });
  // The element has to be in the document, or it could never come into view and nothing would be
  // asked.
  document.body.append(dom);
  await expect.poll(() => asked.length).toBe(1);
  resources.update([{ hash: 'h1', state: 'loading' }]);
  resources.update([{ hash: 'h1', state: 'loaded' }]);
  // Two in all: the two updates above, "loading" and "loaded", add a single question between them.
  expect(asked).toEqual(Array(2).fill({ hash: 'h1', url: 'u' }));
  resources.update([{ hash: 'h1', seconds: 64.7 }]);
  // 64.7 seconds are rounded to 65 and shown as 1:05; 51,000 bytes become 51 kB. `textContent`
  // joins the name and the details without a space.
  expect(dom.textContent).toBe('Choir.m4a1:05 · M4A · 51 kB');
  dom.remove();
});

function picture(width: number, height: number): Promise<Blob> {
  const canvas = new OffscreenCanvas(width, height);
  // The context is not used, but a browser may refuse to turn a canvas into a blob that has never
  // had one.
  canvas.getContext('2d');
  return canvas.convertToBlob();
}

test('a photo is shown whole, though its size was noted before it was turned upright', async () => {
  const resources = new Resources(() => {});
  const blob = await picture(60, 80);
  // The noted size lies on its side, 80 × 60, while the file itself is 60 × 80.
  resources.update([{ hash: 'h1', mime: 'image/png', width: 80, height: 60, blob }]);
  const { dom } = new Drawing(resources, { hash: 'h1', type: 'image/png', style: '', rest: '' });
  document.body.append(dom);
  // Only a decoded image has its natural size, so measuring earlier could give the noted shape.
  await dom.querySelector('img')!.decode();
  const { width, height } = dom.getBoundingClientRect();
  dom.remove();
  // 60 / 80 is 0.75; a box that kept to the noted size would give 1.33.
  expect(width / height).toBeCloseTo(60 / 80);
});

test('a picture is seen once it is known to fit into a phone’s memory; a larger one is shown as a file', async () => {
  const resources = new Resources(() => {});
  const huge = await (await fetch(hugePicture)).blob();
  const files = [await picture(60, 80), huge].map((blob, i) => ({ hash: `h${i}`, mime: blob.type, blob }));
  resources.update(files);
  const draw = ({ hash, mime }: { hash: string; mime: string }) =>
    new Drawing(resources, { hash, type: mime, style: '', rest: '' });
  const drawn = files.map(draw);
  // Reduces a drawing to one word: the inline visibility of its image, "seen" when none is set, or
  // the class names when it holds no image because it is shown as a file.
  const lookOf = ({ dom }: Drawing) => {
    const image = dom.querySelector('img');
    return image ? image.style.visibility || 'seen' : dom.className.trim();
  };
  const looks = () => drawn.map(lookOf);
  expect(looks()).toEqual(['hidden', 'hidden']);
  // The line of the huge one may be drawn anew before that is known.
  const early = new Promise((done) => {
    const drawAgain = () => done(lookOf(draw(files[1]!)));
    // On the image itself, capturing listeners run before the others. The line is thus drawn anew
    // before an ordinary load listener can have judged the size.
    drawn[1]!.dom.querySelector('img')!.addEventListener('load', drawAgain, { capture: true });
  });
  await expect.poll(looks).toEqual(['seen', 'media file']);
  expect(await early).toBe('hidden');
  // Undo and lists draw lines anew, in which no picture may blink.
  drawn.push(...files.map(draw));
  // No polling here: the new drawings must be right at once, from what `resources` has learned
  // through the first two.
  expect(looks()).toEqual(['seen', 'media file', 'seen', 'media file']);
});

test('in a wide window a picture may be wider than the lines, as long as it is seen whole', async () => {
  // Later tests count on the narrow window, so it is set back even when an expectation below
  // fails.
  onTestFinished(() => screen.viewport(390, 844));
  await screen.viewport(1400, 700);
  const note = document.createElement('main');
  const drawn = [300, 1600].map((height) => {
    const style = `width:1200px;height:${height}px;`;
    const line = document.createElement('div');
    line.className = 'p';
    line.append(new Drawing(new Resources(() => {}), { hash: 'h1', type: 'image/png', style, rest: '' }).dom);
    return line;
  });
  const text = document.createElement('div');
  text.className = 'ProseMirror';
  text.append(...drawn);
  note.append(text);
  document.body.append(note);
  const boxes = drawn.map((line) => line.firstElementChild!.getBoundingClientRect());
  note.remove();
  // At its full 1200 px the first is 300 px high and fits into the window of 700. The second would
  // be 1600 px high, so it has to become narrower.
  expect(boxes.map(({ width }) => Math.round(width))).toEqual([1200, 678]);
  // In a centred box `left` and `right` add up to the window's width. A sum that is off by less
  // than 20 means a centre less than 10 px from the middle.
  for (const { left, right } of boxes) expect(Math.abs(left + right - 1400)).toBeLessThan(20);
});

test('a photo makes a table no wider than the window, and keeps to a cell of a given width', () => {
  const note = document.createElement('main');
  // The first table takes its width from what it holds, the second has a fixed one. The parser
  // adds the missing rows by itself.
  note.innerHTML = '<table><td></td></table><table style="table-layout:fixed;width:200px"><td></td></table>';
  const photos = [...note.querySelectorAll('td')].map((cell) => {
    const style = 'width:4000px;height:3000px;';
    const { dom } = new Drawing(new Resources(() => {}), { hash: 'h1', type: 'image/png', style, rest: '' });
    cell.append(dom);
    return dom;
  });
  document.body.append(note);
  const widths = photos.map(({ offsetWidth }) => offsetWidth);
  note.remove();
  expect(widths[0]).toBeGreaterThan(300);
  // 390 is the window width that the test before this one sets back.
  expect(widths[0]).toBeLessThanOrEqual(390);
  expect(widths[1]).toBeLessThan(200);
});

test('a photo that has been taken in stays in sight, until another one takes its place', async () => {
  const resources = new Resources(() => {});
  const media = { hash: '', reference: 'r1', type: 'image/png', style: '', rest: '' };
  const photo = { reference: 'r1', mime: 'image/png' };
  resources.update([{ ...photo, state: 'loading', blob: await picture(60, 80) }]);
  const drawing = new Drawing(resources, media);
  const image = drawing.dom.querySelector('img')!;
  await image.decode();
  const { src } = image;
  // The same picture under its new hash, in another blob. Taking over that blob would load the
  // image again, so `src` must stay.
  resources.update([{ ...photo, hash: 'h1', state: 'loaded', blob: await picture(60, 80) }]);
  expect(image.src).toBe(src);
  resources.update([{ ...photo, hash: 'h2', state: 'loaded', blob: await picture(80, 60) }]);
  // A drawing finds its file by its own `media`, so this has to name the new hash before `draw` is
  // called.
  drawing.media = { ...media, hash: 'h2' };
  drawing.draw();
  await image.decode();
  expect(image.naturalWidth).toBe(80);
});

test('the searched words are marked in a picture where they are written', () => {
  const item = { y: '10', width: '50', height: '20' };
  const items = [
    { ...item, x: '100', text: ['Teas', 'Tens'] },
    { ...item, x: '0', text: ['Cup'] },
  ];
  const marks = marksIn({ recognition: { width: '200', height: '100', items } }, ['teas']);
  // Shares of the recognized size: 100 of 200 is left 50%, 10 of 100 top 10%, 50 of 200 width 25%,
  // 20 of 100 height 20%. Being shares, they fit however large the picture is shown. One matching
  // reading is enough, whatever its case, and "Cup" gets no mark.
  expect(marks.map(({ style }) => style.cssText)).toEqual(['left: 50%; top: 10%; width: 25%; height: 20%;']);
});

test('a linked picture stays while its link changes, and is looked at with the others unless it is shown as a file', async () => {
  const resources = { h1: { hash: 'h1', mime: 'image/png' } };
  const media = '<qd-media hash="h1" type="image/png"/>';
  page = await TestPage.edit(`<div>a<a href="https://a.example">${media}</a></div>`, { rte: { resources } });
  await page.call('select', { hash: 'h1' });
  // Notifications pile up, so the latest one tells the present state.
  const last = () => page.infos('contextChanged').at(-1);
  // A link whose text can't be edited, since it is a picture.
  await expect.poll(() => last()?.context.link).toEqual({ text: '\n', href: 'https://a.example' });
  expect(last()?.enabled.convertlink).toBe(false);
  await page.call('createLink', 'https://b.example', null);
  expect(await page.body()).toBe(`<div>a<a href="https://b.example">${media}</a></div>`);
  expect(await page.call('showImageGallery', undefined, { hash: 'h1' })).toBe(true);
  await page.call('setResourceViewAs', 'h1', 'attachment');
  expect(await page.call('showImageGallery', undefined, { hash: 'h1' })).toBe(false);
});

test('of equal pictures the one that was opened is drawn on, and the one in a contact stays', async () => {
  const resources = { h1: { hash: 'h1', mime: 'image/png', url: 'a' } };
  const photo = '<qd-media hash="h1" type="image/png"/>';
  const contact = `<div style="x-quilldex:contact"><div>${photo}</div></div>`;
  page = await TestPage.edit(`${contact}<div>${photo}</div><div>${photo}</div>`, { rte: { resources } });
  // `place` counts equal pictures from 0 and leaves out the one in the contact. Of the three in
  // the text two count, so 2 finds nothing and 1 is the last.
  expect(await page.call('select', { hash: 'h1', place: 2 })).toBe(false);
  expect(await page.call('select', { hash: 'h1', place: 1 })).toBe(true);
  await page.call('showImageGallery');
  const { items, startIndex } = await page.next('imagegallery');
  // The gallery does list the picture in the contact, marked by `isPart`, so place 1 is at index 2
  // here.
  expect([items.map(({ isPart }) => isPart), startIndex]).toEqual([[true, false, false], 2]);
  const drawn = { hash: 'h2', reference: 'h1', originalURL: 'a', mime: 'image/png' };
  // `reference` names a hash that three pictures share; which of them is replaced depends on the
  // one opened before.
  await page.call('execCommand', 'resources', [{ ...drawn, action: 'update', undoable: true }]);
  const last = photo.replace('h1', 'h2');
  expect(await page.body()).toBe(`${contact}<div>${photo}</div><div>${last}</div>`);
});

test('Undo brings back the picture as it was before somebody has drawn on it, with its file', async () => {
  const resources = { h1: { hash: 'h1', mime: 'image/png', url: 'a' } };
  page = await TestPage.edit('<div><qd-media hash="h1" type="image/png"/></div>', { rte: { resources } });
  const drawn = { hash: 'h2', reference: 'h1', originalURL: 'a', mime: 'image/png' };
  await page.call('execCommand', 'resources', [{ ...drawn, action: 'update', undoable: true }]);
  // What is known of it later doesn't name what it was drawn on.
  await page.call('updateExistingResourceInfo', [{ hash: 'h2', state: 'loaded' }]);
  await page.call('performUndo');
  const { qdml, resources: shown } = await page.call('snapshot');
  expect([qdml, shown[0]?.hash]).toEqual([expect.stringContaining('hash="h1"'), 'h1']);
});

test('the place of a recording that has failed doesn’t come back by Undo, where it would keep newer texts away', async () => {
  page = await TestPage.edit('<div>a</div>');
  const place = { reference: 'r1', mime: 'audio/*', state: 'capturing' as const };
  await userEvent.keyboard('b');
  await page.call('execCommand', 'resources', [{ ...place, action: 'insert' }]);
  // Longer than the 500 ms within which ProseMirror's history joins neighbouring edits by default,
  // so the place is an undo step apart from the typed letter.
  await new Promise((done) => setTimeout(done, 600));
  await page.call('deleteResourcesByReference', ['r1']);
  await page.call('performUndo');
  // Undo and Redo together walk over the steps in which the place could come back.
  await page.call('performRedo');
  // A place that is still capturing would make the page refuse the new text, so true shows that
  // none is left.
  expect(await page.call('setContent', '<qd-note><div>new</div></qd-note>', 'qdml')).toBe(true);
});
