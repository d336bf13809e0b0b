/*
 * Drives CameraScreen on a test device and checks what its caller is given, which files are
 * deleted and when the camera runs. The tests of the screen go through openCamera, which fills the
 * data layer, shows an empty screen to get at the device, lets the test change that device, and
 * only then draws the camera. The callback and the replaced unlink write into two lists, answers
 * and deleted, which the tests read after pressing buttons by name. Work that ends some time after
 * a press is polled for. The last test needs no screen and checks the result classes directly.
 */
import { expect, test } from 'vitest';
import type { AppStateStatus, PermissionStatus } from '../../../host/types';
import type { Addition } from '../../../protocol/additions';
import {
  getAttachmentsFromPageCamera,
  PageCameraResults,
  PageCameraResultType,
} from '../../app/shell/pageCamera';
import type { testHost } from '../../base/testHost';
import { unfinishedAdditions } from '../../data/additions';
import { testDataLayer } from '../../data/testDataLayer';
import { NavigationContext, useAnyNavigation } from '../../kit';
import { show } from '../../kit/testScreen';
import { noContact } from '../contact/ContactForm';
import { CameraScreen } from './CameraScreen';

type Answers = Parameters<typeof testDataLayer>[0];
/**
 * What is passed as left is already stored when the camera opens, as after an earlier run that
 * ended too soon. The entries of dataLayer answer single requests, such as noteImport or
 * additionKeep.
 */
async function openCamera(
  prepare?: (device: ReturnType<typeof testHost>) => void,
  left: Record<string, Addition> = {},
  dataLayer: Answers = {},
) {
  testDataLayer(dataLayer, new Map(Object.entries(left)));
  const answers: (string[] | null)[] = [];
  // A null here means that the caller got no results at all, which differs from an empty list:
  // that would be results without attachments.
  const callback = (_: Error | null, results: PageCameraResults | null) =>
    answers.push(results?.toAttachments().map(({ path }) => path) ?? null);
  // Nothing is drawn yet. The device comes with the shown screen, and it has to be changed before
  // the camera first uses it.
  const screen = await show(null, { params: { callback, cameraMode: 'cameraCaptureModeAuto' } });
  const { host, pictures } = screen.device;
  const deleted: string[] = [];
  const { files } = host;
  // Replaced before prepare runs, so files that a test writes there go through the same object
  // that the camera gets.
  Object.assign(host, {
    files: {
      ...files,
      async unlink(path: string) {
        // The path is noted before the real call, and a failure of that call is swallowed, so the
        // list tells what the camera gave up even if no file could be removed.
        if (path.startsWith(files.cacheDir)) deleted.push(path);
        await files.unlink(path).catch(() => {});
      },
    },
  });
  prepare?.(screen.device);
  await screen.redraw(<CameraScreen />);
  // Thumbnails share one name. The first match is the oldest page, which is why deleting after
  // three pictures removes photo-1.
  const press = (name: string) => screen.getByRole('button', { name, exact: true }).first().click();
  const take = async () => {
    // Waiting for exactly one more picture keeps several takes in a row apart, so they are
    // numbered in the order of the calls.
    const before = pictures.taken;
    await press('Capture image');
    await expect.poll(() => pictures.taken).toBe(before + 1);
  };
  return { ...screen, pictures, answers, deleted, press, take };
}

test('pictures are looked at, thrown away and handed over, and the camera is on only while it is needed', async () => {
  const { pictures, answers, deleted, press, take, log, unmount } = await openCamera();
  for (let i = 0; i < 3; i++) await take();
  await press('Enter gallery view to edit this image');
  expect(pictures.isCameraOn).toBe(false);
  await press('Delete image');
  await expect.poll(() => deleted).toEqual(['cache/photo-1']);
  await press('Camera');
  await expect.poll(() => pictures.isCameraOn).toBe(true);
  await press('Save');
  expect(log).toEqual(['pop']);
  await unmount();
  // Saving and then closing the screen must give one answer, not two.
  expect(answers).toEqual([['cache/photo-2', 'cache/photo-3']]);
  expect(pictures.isCameraOn).toBe(false);
});

test('pictures aren’t lost when something else closes the camera', async () => {
  const { answers, deleted, take, unmount } = await openCamera();
  await take();
  await unmount();
  // The answer points to the file, so closing without "Save" must not delete it.
  expect([answers, deleted]).toEqual([[['cache/photo-1']], []]);
});

test('an ended app’s pictures are in the camera again, unless a note has them or is about to', async () => {
  const pictureAt = (url: string) => ({ url, mime: 'image/jpeg', type: 0, originalUrl: url, dateTaken: 1 });
  const open = async (savedIn?: number) => {
    const pictures = ['cache/in-a-note', 'cache/left'].map(pictureAt);
    // Only cache/left gets a file. The other picture has none, and it is missing from the answers
    // below for that reason.
    const { answers, press, take, unmount } = await openCamera(
      ({ host: { files } }) => void files.write('cache/left', 'a picture'),
      { a: { note: '', maker: 'camera', work: { pictures, savedIn } } },
    );
    await take();
    await press('Save');
    await unmount();
    return answers;
  };
  // Without savedIn, or with the value 1, the left picture comes back ahead of the new one. With
  // the time origin of the present run it stays away, because this run is still saving it.
  expect(await open()).toEqual([['cache/left', 'cache/photo-1']]);
  expect(await open(1)).toEqual([['cache/left', 'cache/photo-1']]);
  expect(await open(performance.timeOrigin)).toEqual([['cache/photo-1']]);
});

test('what was written about a card when the app ended becomes its note at the next visit', async () => {
  const url = 'cache/card';
  const written = {
    contact: { ...noContact, notes: 'knows a plumber' },
    image: { path: url, mime: 'image/jpeg' },
  };
  const card = { url, mime: 'image/jpeg', type: 3, originalUrl: url, dateTaken: 1, written };
  // The push in noteImport returns the new length, so the first import answers with the noteID "1"
  // and its variables can be compared afterwards.
  const made: object[] = [];
  const { getByText, getByRole } = await openCamera(
    ({ host: { files } }) => void files.write(url, 'a card'),
    { a: { note: '', maker: 'camera', work: { pictures: [card] } } },
    { noteImport: (vars) => ({ noteID: String(made.push(vars)), attachmentHashes: [] }) },
  );
  await expect.element(getByText('Business card saved')).toBeVisible();
  expect(made).toMatchObject([
    { noteContent: expect.stringContaining('knows a plumber'), attachments: [{ path: url }] },
  ]);
  // The card has gone into its own note, so it must not be offered as a page as well.
  expect(getByRole('button', { name: /gallery view/ }).query()).toBeNull();
});

test('a picture is seen once the app’s end can’t take it any more, and "Save" waits for it', async () => {
  // Each call of additionKeep puts its own resolver here, so write() finishes the latest one.
  let write = () => {};
  const additionKeep = () =>
    new Promise((done) => {
      write = () => done({ isDone: false });
    });
  const { take, press, getByRole, answers } = await openCamera(undefined, {}, { additionKeep });
  await take();
  const thumbnail = getByRole('button', { name: /gallery view/ });
  // There is no event for something that doesn't appear, so the test gives the thumbnail 100 ms in
  // which it could show up too early.
  await new Promise((done) => setTimeout(done, 100));
  expect(thumbnail.query()).toBeNull();
  // The picture isn't kept yet at this press. The last poll calls write() on each attempt to
  // release later calls too; it returns undefined, so the ?? passes answers on.
  await press('Save');
  write();
  await expect.element(thumbnail).toBeVisible();
  // They are written down once more for whoever gets them.
  await expect.poll(() => write() ?? answers).toEqual([['cache/photo-1']]);
});

/**
 * Only the part of a sheet's parameters that the test below reaches into.
 */
interface Sheet {
  sections: { data: { onDismissAfterPress(): void }[] }[];
}
/**
 * Draws the camera with a navigate that collects the parameters of a sheet instead of opening it,
 * so a test can choose an entry by itself. The rest of the navigation is passed on unchanged.
 */
function CameraWithSheets({ sheets }: { sheets: Sheet[] }) {
  const navigation = useAnyNavigation();
  const navigate = (_: string, sheet: Sheet) => void sheets.push(sheet);
  return (
    <NavigationContext.Provider value={{ ...navigation, navigate: navigate as never }}>
      <CameraScreen />
    </NavigationContext.Provider>
  );
}
test('"Save" waits until a page is what was chosen for it, though the gallery was left', async () => {
  const { redraw, device, take, press, answers, getByRole } = await openCamera();
  const { pageCamera } = device.host;
  // Taken out before it is replaced, since the replacement calls it once isLetGo resolves.
  const { convertImage } = pageCamera!;
  let goOn = () => {};
  const isLetGo = new Promise<void>((done) => {
    goOn = done;
  });
  pageCamera!.convertImage = (...asked) => isLetGo.then(() => convertImage(...asked));
  const sheets: Sheet[] = [];
  await redraw(<CameraWithSheets sheets={sheets} />);
  await take();
  await press('Edit pages');
  await getByRole('button', { name: /^Saving as/ }).click();
  // Chooses the second entry of the first section, as if the sheet had closed after a press on it.
  // The conversion starts here and hangs until goOn().
  sheets[0]!.sections[0]!.data[1]!.onDismissAfterPress();
  await press('Camera');
  await press('Save');
  goOn();
  // The converted path proves the wait: an answer given at the press on "Save" would have had the
  // plain cache/photo-1.
  await expect.poll(() => answers.at(-1)).toEqual(['cache/photo-1, auto']);
});

test('no camera looks while the app is out of sight', async () => {
  // Holds the camera's own listener once it has subscribed, so the test can report any state. It
  // has to be in place before the screen is drawn, hence the prepare step.
  let see: (state: AppStateStatus) => void = () => {};
  const onChange = (listener: typeof see) => {
    see = listener;
    return () => {};
  };
  const { pictures } = await openCamera(({ host }) => void Object.assign(host.appState, { onChange }));
  for (const [state, isOn] of [
    ['background', false],
    ['active', true],
    ['inactive', true],
  ] as const) {
    see(state);
    await expect.poll(() => pictures.isCameraOn).toBe(isOn);
  }
});

test('a step back gives up pictures only when the person means it', async () => {
  const { device, answers, deleted, press, take, getByText, log } = await openCamera();
  await take();
  // True says that the step back was dealt with, so the screen stays open behind the question.
  expect(device.goBack()).toBe(true);
  await expect.element(getByText('Discard photos?')).toBeVisible();
  // The camera's bar has a "Cancel" too. The last one on the page belongs to the question, and
  // pressing it must leave everything as it was.
  await getByText('Cancel', { exact: true }).last().click();
  expect([log, answers]).toEqual([[], []]);
  await press('Cancel');
  await press('Discard');
  // Giving up answers with null and deletes the file, in contrast to a screen that is merely
  // closed.
  await expect.poll(() => answers).toEqual([null]);
  expect(deleted).toEqual(['cache/photo-1']);
});

// The columns are the permission's status, the title expected for it, and whether "Try again" is
// offered.
test.each<[PermissionStatus, string, boolean]>([
  ['denied', 'Permission to use camera', true],
  ['blocked', 'Cannot access Camera', true],
  ['unavailable', 'No camera found', false],
  ['granted', 'Couldn’t start the camera', true],
])('a camera that is %s says so, and whether another attempt may help', async (status, title, canRetry) => {
  // The camera fails in all four rows, so the title depends on the status alone. With "granted"
  // only the failure itself is left to report.
  const { getByText, getByRole, press, pictures } = await openCamera((device) => {
    device.pictures.cameraError = new Error('off');
    device.attention.allowed.camera = status;
  });
  await expect.element(getByText(title)).toBeVisible();
  await expect.element(getByRole('button', { name: 'Capture image' })).toBeDisabled();
  // Only the error is taken away before the next attempt; the test leaves the status as it set it.
  pictures.cameraError = null;
  if (canRetry) {
    await press('Try again');
    await expect.element(getByRole('button', { name: 'Capture image' })).toBeEnabled();
  } else expect(getByText('Try again').query()).toBeNull();
});

test('a page that is held still is taken by itself, and a card becomes a note of its own', async () => {
  const { pictures, getByRole, log, answers, deleted, press, unmount } = await openCamera();
  const metadata = { DocType: 'Letter', DocFeatures: { ResFormat: { type: 'jpeg' } } } as const;
  const found = { processedImageURI: 'cache/letter', processedWidth: 60, processedHeight: 80 };
  pictures.page = { ...found, metadata };
  await expect.element(getByRole('button', { name: 'Capture image' })).toBeEnabled();
  expect(pictures.view!.mode).toBe('auto');
  // Reports a page held still, in place of a press on the button.
  pictures.view!.onStill();
  await expect.element(getByRole('button', { name: /gallery view/ })).toBeVisible();

  pictures.page = {
    ...found,
    processedImageURI: 'cache/card',
    metadata: { ...metadata, DocType: 'BusinessCard' },
  };
  await press('Capture image');
  await expect.poll(() => log).toEqual(['navigate BusinessCardScreenStack']);
  expect(pictures.isCameraOn).toBe(false);
  // Something closes both screens before anybody has written about the card.
  await unmount();
  // The card is among the attachments although toAttachments leaves business cards out, so an
  // unwritten card has to be handed over as an ordinary page.
  await expect.poll(() => answers).toEqual([['cache/letter', 'cache/card']]);
  // The processed images are what the caller gets, so both originals are deleted. Sorting makes
  // the order of deletion irrelevant.
  expect(deleted.sort()).toEqual(['cache/photo-1', 'cache/photo-2']);
});

test('pages are turned when they are saved, come in their order, and only once', async () => {
  const { device, pictures, answers, press, take, getByRole } = await openCamera();
  // Holds back each change of an image until the test releases it, which lets the writes finish in
  // the wrong order on purpose.
  const writing: (() => void)[] = [];
  const { change } = device.host.imageEditor;
  device.host.imageEditor.change = async (...picture) => {
    await new Promise<void>((done) => writing.push(done));
    return change(...picture);
  };
  for (let i = 0; i < 3; i++) await take();
  await press('Edit pages');
  // "Edit pages" opens the newest page, so photo-3 is turned twice, to 180 degrees. The first
  // thumbnail then leads to photo-1, which is turned once, to 90.
  for (const name of ['Rotate image', 'Rotate image', 'Camera']) await press(name);
  await getByRole('button', { name: /gallery view/ })
    .first()
    .click();
  await press('Rotate image');
  await press('Save');
  // Two writes for three pages: photo-2 wasn't turned and is passed on as it is.
  await expect.poll(() => writing.length).toBe(2);
  writing[1]!();
  writing[0]!();
  await expect
    .poll(() => answers)
    .toEqual([['cache/photo-1, changed', 'cache/photo-2', 'cache/photo-3, changed']]);
  // The second write was released first, so the 180 of photo-3 comes before the 90 of photo-1,
  // while the answer above keeps the order of taking.
  expect(pictures.changes.map(({ rotation }) => rotation)).toEqual([180, 90]);
  // What comes back after the app's end isn't turned once more.
  const [kept] = await unfinishedAdditions('camera');
  const { pictures: pages } = kept!.addition.work as { pictures: { rotation?: number }[] };
  expect(pages.map(({ rotation = 0 }) => rotation)).toEqual([0, 0, 0]);
});

test('photos of the device join the pages, if they can be changed here', async () => {
  const { pictures, answers, press, getByText } = await openCamera();
  const photo = { mime: 'image/png', filename: 'a', width: 1, height: 1 };
  // One path lies in the cache and the other is a content address. Only the second brings up the
  // message, and the first still joins the pages.
  pictures.picked = ['cache/a', 'content://b'].map((path) => ({ ...photo, path }));
  await press('Load image from device');
  await expect.element(getByText('This picture can’t be used')).toBeVisible();
  await press('OK');
  await press('Save');
  await expect.poll(() => answers).toEqual([['cache/a']]);
});

test('business cards are no pictures for a note, and an error without words is none', async () => {
  const page = { url: 'file:///a%20b', originalUrl: '', mime: 'image/png', dateTaken: 5 };
  const results = new PageCameraResults([
    { ...page, type: PageCameraResultType.BusinessCard },
    { ...page, type: PageCameraResultType.DocumentBW },
  ]);
  // Only the document is left. Its missing width becomes 0, the file name gets its ending from the
  // mime type, and dateTaken turns into a string.
  expect(results.toAttachments()).toMatchObject([
    { path: 'file:///a%20b', width: 0, filename: 'Snapshot.png', creationDate: '5' },
  ]);
  // The function passed as navigate calls the callback at once with both an error and results, so
  // the test sees which of the two wins.
  const open = (error: Error) =>
    getAttachmentsFromPageCamera(
      (_route, ...[params]) => (params as { callback: (...all: unknown[]) => void }).callback(error, results),
      'cameraCaptureModeAuto',
    );
  expect(await open(new Error(''))).toBe(results);
  await expect(open(new Error('broken'))).rejects.toThrow('broken');
});
