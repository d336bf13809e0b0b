/*
 * Tests the camera's gallery from outside, through its buttons, its sheet of page kinds and real
 * drags. `Gallery` plays the part of the camera screen: it holds the pages, records in `opened`
 * each route that is navigated to, and notes leaving and saving in `log`. No other screen is
 * shown, so a test answers one by calling the callbacks among its recorded parameters.
 * `openGallery` sets this up, and `holdChanges` stops conversions midway, so that the tests can
 * act while a page is still being changed.
 */
import { useState } from 'react';
import { expect, test } from 'vitest';
import { type CapturedPage, PageCameraResultType } from '../../../app/shell/pageCamera';
import type { testHost } from '../../../base/testHost';
import { FontScaleProvider, type Navigation, NavigationContext, useAnyNavigation } from '../../../kit';
import { drag, show } from '../../../kit/testScreen';
import type { CardNotes } from '../CameraScreen';
import { CameraGallery, type GalleryPage } from './CameraGallery';

const { Photo, Document, DocumentBW, BusinessCard } = PageCameraResultType;
type Opened = Record<string, (...args: never[]) => void>;

/**
 * `originalUrl` differs from `url`, which shows whether a step began with the camera's own picture
 * or with the one in view.
 */
const page = (name: string): GalleryPage => ({
  type: Photo,
  url: `cache/${name}`,
  originalUrl: `cache/${name} whole`,
  mime: 'image/jpeg',
  dateTaken: 1,
  width: 300,
  height: 400,
});
const cardNotes: CardNotes = { begin: () => true, write() {}, end() {} };

interface Seen {
  pages: readonly GalleryPage[];
  opened: [route: string, Opened][];
  log: unknown[];
  take?(page: GalleryPage): void;
}
function Gallery({ seen }: { seen: Seen }) {
  const navigation = useAnyNavigation();
  const [images, setImages] = useState(seen.pages);
  const [isLeft, setLeft] = useState(false);
  const [changes, setChanges] = useState(0);
  // Written at each render, so that a test can read the current pages from outside React.
  seen.pages = images;
  // Adds to the newest list, not to the one of this render, so a change that finishes at the same
  // time isn't lost.
  seen.take = (taken) => setImages((before) => [...before, taken]);
  const navigate: Navigation['navigate'] = (route, ...[params]) =>
    void seen.opened.push([route, params as unknown as Opened]);
  // Only the gallery goes. The state lives on here, so changes that finish after leaving still
  // reach the pages.
  if (isLeft) return null;
  return (
    <NavigationContext.Provider value={{ ...navigation, navigate }}>
      <FontScaleProvider>
        <CameraGallery
          images={images}
          changeImages={setImages}
          changes={changes}
          setChanges={setChanges}
          selectedImageIndex={2}
          cardNotes={cardNotes}
          onLeaveGallery={() => {
            seen.log.push('left');
            setLeft(true);
          }}
          onSave={(saved?: readonly CapturedPage[]) => seen.log.push(saved?.map(({ url }) => url))}
        />
      </FontScaleProvider>
    </NavigationContext.Provider>
  );
}
/** Three pages, of which the last is seen. */
async function openGallery({ fontScale = 1 } = {}) {
  const seen: Seen = { pages: ['a', 'b', 'c'].map(page), opened: [], log: [] };
  const { opened, log } = seen;
  // The empty screen comes first because the device must be prepared before the gallery is drawn
  // for the first time.
  const screen = await show(null);
  screen.device.state.fontScale = fontScale;
  const deleted: string[] = [];
  screen.device.host.files.unlink = async (path) => void deleted.push(path);
  await screen.redraw(<Gallery seen={seen} />);
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).click();
  const choose = async (type: PageCameraResultType) => {
    await screen.getByRole('button', { name: /^Saving as/ }).click();
    const [, { sections }] = opened.at(-1) as unknown as [
      string,
      { sections: { data: { onDismissAfterPress(): void }[] }[] },
    ];
    // This list repeats the order of the options in `CameraSavingAsComponent`, as the entry is
    // found by its position: `DocumentBW` is at 2. Whoever reorders the options must reorder it
    // too.
    sections[0]!.data[[Photo, Document, DocumentBW, 4, BusinessCard].indexOf(type)]!.onDismissAfterPress();
  };
  const take = (name: string) => seen.take!(page(name));
  // `pages` is a function because `seen.pages` is replaced at each render. `opened`, `deleted` and
  // `log` are only added to, so the arrays themselves can be handed out.
  return { ...screen, press, choose, take, opened, deleted, log, pages: () => seen.pages };
}

test('the page in view is turned, cropped, made black and white, and thrown away with all its pictures', async () => {
  const { press, choose, opened, deleted, log, pages, device } = await openGallery();
  await press('Rotate image');
  await expect.poll(() => pages()[2]!.rotation).toBe(90);

  await press('Crop image');
  const frame = { position: 'absolute', top: 0.1, bottom: 0, left: 0, right: 0 };
  const cropped = { uri: 'cache/c cropped', width: 300, height: 360, cropPosition: frame };
  opened.at(-1)![1].onSaveCrop!(cropped as never);
  await expect.poll(() => pages()[2]).toMatchObject({ url: 'cache/c cropped', height: 360, rotation: 90 });
  // Cropping again starts with the uncropped picture and the earlier frame, so what was cut off
  // can be brought back.
  await press('Crop image');
  expect(opened.at(-1)).toMatchObject([
    'CameraCropImageStack',
    { pictureResponse: { url: 'cache/c' }, cropPosition: frame, rotation: 90 },
  ]);

  // Choosing the kind that the page already has must not convert anything.
  await choose(Photo);
  expect(device.pictures.conversions).toEqual([]);
  await choose(DocumentBW);
  await expect.poll(() => pages()[2]).toMatchObject({ type: DocumentBW, width: 600 });
  expect(device.pictures.conversions).toEqual([['cache/c whole', 'document']]);

  await press('Delete image');
  await expect.poll(() => pages().map(({ url }) => url)).toEqual(['cache/a', 'cache/b']);
  // Four files belong to the page by now: the picture, its crop, the camera's original and the
  // black and white version.
  expect(deleted.sort()).toEqual(['cache/c', 'cache/c cropped', 'cache/c whole', 'cache/c whole, document']);
  // With the last page gone, the one before it is in view, so the button now turns index 1.
  await press('Rotate image');
  await expect.poll(() => pages()[1]!.rotation).toBe(90);
  for (const left of [1, 0]) {
    await press('Delete image');
    await expect.poll(() => pages().length).toBe(left);
  }
  // Deleting the last remaining page leaves the gallery once, and nothing is saved.
  expect(log).toEqual(['left']);
});

test('with large type, a long kind of page leaves the buttons below it on the screen', async () => {
  const { choose, pages, getByRole } = await openGallery({ fontScale: 2 });
  await choose(DocumentBW);
  await expect.poll(() => pages()[2]!.type).toBe(DocumentBW);
  // The screen of these tests is 800 high.
  const { bottom } = getByRole('button', { name: 'Save', exact: true }).element().getBoundingClientRect();
  expect(bottom).toBeLessThanOrEqual(800);
});

test('a page is thrown out upwards, if it is thrown far enough', async () => {
  const { container, pages } = await openGallery();
  const page = container.querySelectorAll('[aria-current]')[2]!;
  const height = page.getBoundingClientRect().height;
  // The first step exceeds the 25 that a slot needs to take the drag. The second stays below the
  // 35 percent from which a page is deleted, and the next drag goes beyond them.
  await drag(page, [
    [0, -30],
    [0, -0.3 * height],
  ]);
  expect(pages()).toHaveLength(3);
  await drag(page, [
    [0, -30],
    [0, -0.4 * height],
  ]);
  await expect.poll(() => pages().length).toBe(2);
});

// Each row holds the title, the answer of the card's screen, whether `cache/c` is deleted, and
// what is saved. A finished card saves the two other pages, a discarded one saves nothing, and one
// that changed its type keeps its picture.
test.each<[string, (card: Opened) => void, string[], unknown[]]>([
  ['became a note', (card) => card.onDone!(), ['cache/c'], [['cache/a', 'cache/b']]],
  ['was given up', (card) => card.onReturnToCamera!('Deleted' as never), ['cache/c'], []],
  ['is something else', (card) => card.onReturnToCamera!('ChangedType' as never), [], []],
])('a card that %s', async (_, answer, deleted, saved) => {
  const gallery = await openGallery();
  // Turned first, so that the card's `imageUrl` and `unturnedUrl` are different pictures and can't
  // be mixed up unnoticed.
  await gallery.press('Rotate image');
  await gallery.choose(BusinessCard);
  await expect.poll(() => gallery.opened.at(-1)?.[0]).toBe('BusinessCardScreenStack');
  const [, card] = gallery.opened.at(-1)!;
  const unturnedUrl = 'cache/c whole, businessCard';
  const imageUrl = `${unturnedUrl}, changed`;
  expect(card).toMatchObject({ imageUrl, unturnedUrl, orinalUrl: 'cache/c whole', shouldDoImageScan: true });
  answer(card);
  await expect.poll(() => gallery.log).toEqual(saved);
  // Only this file is compared, since the card's other pictures may be deleted as well.
  expect(gallery.deleted.filter((url) => url === 'cache/c')).toEqual(deleted);
});

/** Changes no page before it is called. */
function holdChanges({ pageCamera }: ReturnType<typeof testHost>['host']): () => void {
  // Fetched before it is replaced, so the real conversion runs after the release. One call
  // releases everything that waits, and later conversions pass straight through.
  const { convertImage } = pageCamera;
  let goOn = () => {};
  const isLetGo = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  pageCamera.convertImage = (...asked) => isLetGo.then(() => convertImage(...asked));
  return () => goOn();
}
test('what is pressed while the page is still being changed counts, and "Save" waits for all of it', async () => {
  const { choose, press, device, log, pages, opened } = await openGallery();
  const goOn = holdChanges(device.host);
  await choose(Document);
  await choose(BusinessCard);
  // Only the last of the three choices counts. The card chosen in between must not even open its
  // screen, which the end of the test checks.
  await choose(DocumentBW);
  await press('Rotate image');
  await press('Save');
  expect(log).toEqual([]);
  goOn();
  // `undefined` means that `onSave` was called without a list of its own.
  await expect.poll(() => log).toEqual([undefined]);
  expect(pages()[2]).toMatchObject({ type: DocumentBW, rotation: 90 });
  expect(opened.map(([route]) => route)).not.toContain('BusinessCardScreenStack');
});

test('while a page is being changed, another one is left alone when it gets the kind that it has', async () => {
  const { choose, device, container, pages } = await openGallery();
  const goOn = holdChanges(device.host);
  await choose(DocumentBW);
  const slots = [...container.querySelectorAll('[aria-current]')];
  for (const [index, type] of [
    [1, Photo],
    [0, Document],
  ] as const) {
    slots[index]!.scrollIntoView({ inline: 'center' });
    // A choice applies to the page in focus, so the scrolling must have arrived before the next
    // one is made.
    await expect.poll(() => slots[index]!.ariaCurrent).toBe('true');
    await choose(type);
  }
  goOn();
  await expect.poll(() => pages().map(({ type }) => type)).toEqual([Document, Photo, DocumentBW]);
  // The whole page is compared: choosing its own kind must not touch any field.
  expect(pages()[1]).toEqual(page('b'));
});

test('what is taken while the last change of a page still runs stays', async () => {
  const { choose, press, take, device, pages } = await openGallery();
  const goOn = holdChanges(device.host);
  await choose(Document);
  await press('Camera');
  // Added while the conversion is still held. Writing back a list remembered from before would
  // drop this page.
  take('d');
  goOn();
  await expect.poll(() => pages().map(({ type }) => type)).toEqual([Photo, Photo, Document, Photo]);
});

test('pictures made for a page go with it, also those that came while it was changed or thrown away', async () => {
  const { choose, press, device, deleted, opened, pages } = await openGallery();
  const goOn = holdChanges(device.host);
  await press('Crop image');
  // Kept for later, so that the crop arrives while the conversion to a document is already
  // running.
  const { onSaveCrop } = opened.at(-1)![1];
  await choose(Document);
  onSaveCrop!({ uri: 'cache/c cropped', width: 300, height: 360 } as never);
  goOn();
  await expect.poll(() => pages()[2]!.type).toBe(Document);
  // The first hold is released for good, so a second one is needed. Its conversion ends after the
  // page was deleted, and the picture it makes must go too.
  const goOnAgain = holdChanges(device.host);
  await choose(Photo);
  await press('Delete image');
  await expect.poll(() => pages().length).toBe(2);
  goOnAgain();
  const all = ['cache/c', 'cache/c cropped', 'cache/c whole', 'cache/c whole, auto', 'cache/c whole, photo'];
  // The set allows a file to be deleted more than once; what matters is that none is left.
  await expect.poll(() => [...new Set(deleted)].sort()).toEqual(all);
});

test('what was to be saved isn’t when it turns out to be a card, which comes first', async () => {
  const { choose, press, device, log, opened, getByRole } = await openGallery();
  const goOn = holdChanges(device.host);
  await choose(BusinessCard);
  await press('Save');
  goOn();
  await expect.poll(() => opened.at(-1)?.[0]).toBe('BusinessCardScreenStack');
  // The wait for saving has to end as well, or the gallery would stay blocked behind the card.
  await expect.element(getByRole('button', { name: 'Save', exact: true })).toBeEnabled();
  expect(log).toEqual([]);
});

test('a picture that can’t be changed stays as it is, and says so', async () => {
  const { choose, device, getByText, pages } = await openGallery();
  // Makes the conversion fail. The page must keep its kind, and a message must appear.
  device.pictures.conversionError = new Error('broken');
  await choose(DocumentBW);
  await expect.element(getByText('Couldn’t edit the page')).toBeVisible();
  expect(pages()[2]!.type).toBe(Photo);
});
