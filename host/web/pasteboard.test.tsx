/*
 * Checks what the editor helper copies and pastes, against a faked system clipboard and files in
 * private storage. A test copies through the helper, sets the system's formats as another app
 * would, or hands over pasted content directly, and then compares what a paste yields. A second
 * helper over the same files stands for a reload: it shares no memory with the first, only what
 * was saved.
 */
import { expect, onTestFinished, test, vi } from 'vitest';
import { md5 } from '../../core/md5';
import { privateFiles } from '../browser/files';
import { cachePath } from '../browser/resourceCache';
import { editorHelper } from './editorHelper';

/** The system's clipboard, which tests may not reach. */
function systemClipboard() {
  let items: ClipboardItem[] = [];
  // Both mocks share `items`, so the next read gives what the helper wrote last.
  const write = vi.spyOn(navigator.clipboard, 'write').mockImplementation(async (given) => {
    items = given;
  });
  const read = vi.spyOn(navigator.clipboard, 'read').mockImplementation(async () => items);
  onTestFinished(() => {
    write.mockRestore();
    read.mockRestore();
  });
  return {
    read,
    // Goes past `write`, so the helper isn't told and still remembers its own copy, as when
    // another app copies.
    copy: (formats: Record<string, string | Blob>) => {
      items = [new ClipboardItem(formats)];
    },
  };
}
const url = 'qd-cache://tokenKey%3D%22k%22+cat.png+abc+https://www.example.com/r/1';
const cat = { url, hash: 'abc', mime: 'image/png', filename: 'cat.png' };
/**
 * No file is written for this address, so the helper must leave the attachment out of what it
 * pastes.
 */
const lost = { ...cat, url: `${url}2` };

test('attachments travel with a copied text until another one is copied', async () => {
  const files = privateFiles();
  await files.write(cachePath(url), 'cat');
  const helper = editorHelper(files);
  const system = systemClipboard();

  const copied = { plain: 'a\nb', html: '<p>a</p><p onclick="x">b</p>' };
  await helper.copyToPasteboard({ ...copied, resources: [cat, lost] });
  const withCat = { ...copied, resources: [cat], paths: [cachePath(url)] };
  expect(await helper.pasteboardContent()).toEqual(withCat);
  // Systems write the ends of lines in their own way, and browsers clean the markup.
  system.copy({ 'text/plain': 'a\r\nb', 'text/html': '<p>a</p><p>b</p>' });
  expect(await helper.pasteboardContent()).toEqual(withCat);
  // The system refuses one read. The window has not lost focus since the copy, so the helper may
  // answer with what it remembers.
  system.read.mockRejectedValueOnce(new DOMException('', 'NotAllowedError'));
  expect(await helper.pasteboardContent()).toEqual(withCat);

  // The app was loaded anew meanwhile.
  expect(await editorHelper(files).pasteboardContent()).toEqual(withCat);

  // Without a text, the attachment's name `cat.png` goes to the system. The paste recognizes its
  // copy by that name, but gives back the attachment alone, without `plain`.
  await helper.copyToPasteboard({ resources: [cat] });
  expect(await helper.pasteboardContent()).toEqual({ resources: [cat], paths: [cachePath(url)] });
  system.copy({ 'text/plain': 'other' });
  expect(await helper.pasteboardContent()).toEqual({ plain: 'other' });
  // A copy without attachments still deletes the one saved before, so the new helper finds nothing
  // and takes the system's text as it is.
  await helper.copyToPasteboard({ plain: 'a\nb' });
  expect(await editorHelper(files).pasteboardContent()).toEqual({ plain: 'a\nb' });
});

test('a link to a note leaves as one that any browser opens, and is the app’s own when it comes back', async () => {
  const helper = editorHelper(privateFiles());
  const system = systemClipboard();
  const own = 'https://www.quilldex.example/shard/s1/nl/1/a/';
  await helper.copyToPasteboard({ plain: own, html: `<a href="${own}">A</a>` });
  const [item] = await navigator.clipboard.read();
  const left = await (await item!.getType('text/html')).text();
  expect(left).toBe(`<a href="${location.origin}/service/shard/s1/nl/1/a/">A</a>`);
  // The added word makes the text differ from the remembered one, so the address has to be
  // translated back and can't simply come from memory.
  system.copy({ 'text/plain': `Look: ${location.origin}/service/shard/s1/nl/1/a/` });
  expect(await helper.pasteboardContent()).toEqual({ plain: `Look: ${own}` });
});

test('a picture that another app has copied comes as a file', async () => {
  const files = privateFiles();
  const helper = editorHelper(files);
  const picture = new Blob(['picture'], { type: 'image/png' });
  systemClipboard().copy({ 'text/html': '<img src="https://example.com/a.png">', 'image/png': picture });
  // With an image and no plain text, the markup is dropped, so `rest` is empty. A blob from the
  // clipboard has no name, hence no `filename`.
  const { resources, paths, ...rest } = await helper.pasteboardContent();
  expect([resources, rest]).toEqual([[{ mime: 'image/png' }], {}]);
  expect(await files.readText(paths![0]!)).toBe('picture');
});

test('pictures within the markup come as files that it names, but for those that nobody sees', async () => {
  const draw = (size: number, attributes = '') => {
    const canvas = document.createElement('canvas');
    Object.assign(canvas, { width: size, height: size });
    return `<img alt="x"${attributes} src="${canvas.toDataURL()}">`;
  };
  // The same pixels as the first picture give the same hash, so two places in the markup share one
  // file. The width of 10 belongs to the markup only: the resource keeps its natural 20 by 20.
  const again = draw(20, ' width="10"');
  const markup = `<p>Low ${draw(20)} tide ${again}${draw(1)}<img src="https://example.com/a.png"></p>`;
  const files = privateFiles();
  const pasted = { plain: 'Low tide', html: markup, files: [] };
  const { plain, html, resources, paths } = await editorHelper(files).pasteboardContent(pasted);
  const hash = md5(await files.readBytes(paths![0]!));
  expect([plain, resources]).toEqual(['Low tide', [{ mime: 'image/png', hash, width: 20, height: 20 }]]);
  const media = `<qd-media hash="${hash}" type="image/png"`;
  // The picture of one pixel is below the smallest size and stays an `<img`, which is what must
  // follow the second `qd-media`.
  expect(html).toMatch(new RegExp(`^<p>Low ${media}></qd-media> tide ${media} width="10"></qd-media><img`));
});
