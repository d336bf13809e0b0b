/*
 * Plays through the ways something other than typed words gets into a note: recordings, pictures,
 * contacts, drawings, templates, files, and what a new note is begun with. A test opens the editor
 * with its own answers for the data layer, starts an addition through the buttons or by a paste,
 * and often takes the editor away with `redraw(null)` at an awkward moment. The outcome is then
 * polled in the note's content, since it arrives after uploads and saves that nobody awaits.
 * `dataLayer.additions` holds the records of what is still under way; several tests expect it to
 * be empty once the note has everything.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { md5 } from '../../../core/md5';
import { applyBlockChanges, type BlockChanges } from '../../../qdml';
import { PageCameraResults } from '../../app/shell/pageCamera';
import type { ParamsOf } from '../../base/navigation';
import type { ContactEditorParams } from '../../capture/contact/feature';
import { connector, destroyWatcherCache } from '../../data/client';
import { BUSINESS_CARD_CLASS } from '../../data/documents';
import { lastCall } from '../../data/lastCall';
import { testDataLayer } from '../../data/testDataLayer';
import { host, TraitCollectionProvider } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show, wait } from '../../kit/testScreen';
import { NoteEditorManagerProvider } from '../session/NoteEditorManagerProvider';
import type { TemplateGalleryParams } from '../templates/TemplateGallery';
import { NoteEditor } from './NoteEditor';
import { NewNoteSteps } from './newNote/NewNoteSteps';
import { edit, tidyUp } from './testEditor';

afterEach(tidyUp);

/**
 * Answers for whichever attachment is asked for, so every upload in these tests ends up with the
 * hash `c0ffee`. That hash is what the expressions below look for. The id is the one that the
 * stubbed `uploadFile` gives back.
 */
const recorded = {
  Attachment: () => ({
    id: 'a',
    mime: 'audio/mp4',
    filename: 'sound.m4a',
    applicationDataKeys: [],
    data: { url: 'qd-cache://a', hash: 'c0ffee', size: 7 },
  }),
};

// The two flags are `isStopped` and `isLeft`. In the second row nobody presses the stop button, so
// taking the editor away has to end the recording itself. In the third the recording is stopped
// first, and the editor goes while the upload and the insertion may still be running.
test.each([
  ['stops it', true, false],
  ['leaves the note meanwhile', false, true],
  ['leaves the note while it is taken in', true, true],
])('what was recorded lies in the note when the user %s', async (_, isStopped, isLeft) => {
  const uploads = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, redraw, note, device } = await edit(recorded);
  await isReady();
  await userEvent.keyboard('Lecture');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Audio' }).click();
  await expect.element(getByRole('button', { name: 'Stop recording' })).toBeVisible();
  // While the recording runs, the note can't be finished with the button. The last line of the
  // test expects it to be enabled again, but just for the row in which the editor is still there.
  await expect.element(getByRole('button', { name: 'Done' })).toBeDisabled();
  const stop = getByRole('button', { name: 'Stop recording' });
  // The bar has just moved the page down: the browser may still bring a click there to the page.
  while (isStopped && stop.query()) {
    await stop.click();
    // The button needs a moment to vanish after a click that worked. Without the pause the loop
    // would look again at once and might click something that is about to go.
    await wait(100);
  }
  if (isLeft) await redraw(null);
  await expect.poll(() => note.content).toMatch(/Lecture.*<qd-media [^>]*hash="c0ffee"/);
  // What is recorded next belongs to another note.
  device.sound.emit('AudioManagerRecorderEventDidStop', { identifier: 'next', ...device.sound.file });
  // That something does not happen can't be polled for, as it would hold at once. The pause gives
  // a wrong second upload the time to show up in the count.
  await wait(100);
  expect(uploads).toHaveBeenCalledOnce();
  if (!isLeft) await expect.element(getByRole('button', { name: 'Done' })).toBeEnabled();
});

// The recorder reports a full device first and delivers the file much later under the same
// identifier. In between, the user must be able to leave, and a recording with another identifier
// must not be mistaken for this one.
test('a recording for which there is no room keeps nobody in its note, and comes into it later', async () => {
  const uploads = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, getByText, redraw, note, device } = await edit(recorded);
  const { sound } = device;
  await isReady();
  await userEvent.keyboard('Lecture');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Audio' }).click();
  await expect.poll(() => sound.recording).not.toBeNull();
  // Kept before the fake recorder is reset, because the late event has to carry exactly this
  // identifier to be matched with the note.
  const identifier = sound.recording!;
  sound.recording = null;
  sound.emit('AudioManagerRecorderEventDidFindNoRoom', { identifier, isOver: true });
  await expect.element(getByText('Your device is full')).toBeVisible();
  await getByRole('button', { name: 'OK' }).click();
  await expect.element(getByRole('button', { name: 'Done' })).toBeEnabled();
  await redraw(null);
  // Time for the editor to go away completely, so that the late recording can't simply be handed
  // to a page that is still closing.
  await wait(300);
  // A short one of another note finds room before.
  sound.emit('AudioManagerRecorderEventDidStop', { identifier: 'next', ...sound.file });
  await wait(100);
  // Neither the message about the full device nor the recording called `next` has led to an
  // upload. The one that follows is therefore the first, and it comes from the event with the
  // right identifier.
  expect(uploads).not.toHaveBeenCalled();
  sound.emit('AudioManagerRecorderEventDidStop', { identifier, ...sound.file });
  await expect.poll(() => note.content).toMatch(/Lecture.*<qd-media [^>]*hash="c0ffee"/);
});

test('pictures of the camera and a contact with a photo come into the note', async () => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const opened: { Camera?: ParamsOf<'Camera'>; ContactEditorScreenStack?: ContactEditorParams } = {};
  // Stands in for both ways of opening a screen and keeps the parameters under the route's name.
  // The screens themselves never appear: the test calls the callbacks in these parameters as the
  // camera or the contact form would.
  const open = (route: string, params?: object) => void Object.assign(opened, { [route]: params });
  const { isReady, getByRole, note, dataLayer } = await edit(recorded, 1, {
    ...fakeNavigation(),
    push: open,
    navigate: open,
  });
  await isReady();
  await userEvent.keyboard('Met');
  const insert = async (name: string) => {
    await getByRole('button', { name: 'Insert' }).click();
    await getByRole('button', { name, exact: true }).click();
  };
  await insert('Camera');
  await expect.poll(() => opened.Camera).toBeDefined();
  const picture = { url: 'cache/photo', originalUrl: '', mime: 'image/jpeg', dateTaken: 1 };
  opened.Camera!.callback!(null, new PageCameraResults([{ ...picture, type: 0 }]));
  // The first picture has to be in the note before the contact is begun, so that the two additions
  // don't overlap here.
  await expect.poll(() => note.content).toMatch(/Met.*<qd-media [^>]*hash="c0ffee"/);

  await insert('Contact');
  await expect.poll(() => opened.ContactEditorScreenStack).toBeDefined();
  const ann = { fullName: 'Ann', title: '', organization: '', notes: '' };
  const photo = { path: 'cache/ann', mime: 'image/jpeg', filename: 'Ann.jpg', width: 9, height: 9 };
  opened.ContactEditorScreenStack!.onSubmit(
    { ...ann, phone: [], email: [], website: [], address: [], social: [] },
    photo,
  );
  // The photo has to lie in the contact's own picture element, before the name. The hash alone
  // would prove nothing, since the camera's picture has already brought the same one into the
  // note.
  await expect.poll(() => note.content).toMatch(/profile-image;"><qd-media [^>]*hash="c0ffee".*>Ann</);
  // A record that stayed behind would be taken up at the next start, and its content would come
  // into the note a second time.
  await expect.poll(() => dataLayer.additions.size).toBe(0);
});

test('pictures for a note that was deleted for good meanwhile go where its words go', async () => {
  // The upload fails as it would for a note that no longer exists. The picture therefore can't
  // take the usual way, and the data layer has to be asked to finish the addition.
  vi.spyOn(connector, 'uploadFile').mockRejectedValue(new Error('There is no such note'));
  const finished: unknown[] = [];
  const additionFinish = ({ id }: Record<string, unknown>) => {
    // Looks the record up at the moment of the question, while it still exists. `dataLayer` is
    // declared further down, which works because this function runs only after `edit` has
    // returned.
    finished.push(dataLayer.additions.get(String(id)));
    return { note: 'heir', attachments: [], refused: [], limit: null };
  };
  let camera: ParamsOf<'Camera'> | undefined;
  const open = (_: string, params?: object) => {
    camera = params as ParamsOf<'Camera'>;
  };
  const navigation = { ...fakeNavigation(), push: open };
  const { isReady, getByRole, note, dataLayer } = await edit({ additionFinish }, 1, navigation);
  await isReady();
  await userEvent.keyboard('Trip');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Camera', exact: true }).click();
  await expect.poll(() => camera).toBeDefined();
  // Set only once the camera is open, so the record is made for a note that was still there when
  // the user asked for the picture.
  note.isDeleted = true;
  const picture = { url: 'cache/photo', originalUrl: '', mime: 'image/jpeg', dateTaken: 1, type: 0 } as const;
  camera!.callback!(null, new PageCameraResults([picture]));
  // The list must match in length too, so the data layer is asked exactly once. The record still
  // names the old note `n` and the picture's path; where it goes instead is the answer's business.
  await expect.poll(() => finished).toMatchObject([{ note: 'n', files: [{ path: 'cache/photo' }] }]);
  // Since the picture has found a place in another note, the failed upload must not be reported to
  // the user.
  expect(getByRole('alertdialog').query()).toBeNull();
});

// Reading the chosen photos is held up while the user types on. The place for the picture must be
// the one from the time of the request, not the cursor's place when the reading ends.
test('who writes on while photos are read has them where they were wanted', async () => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, note } = await edit(recorded);
  // Does nothing until the picker is opened, which puts the function that ends the reading in its
  // place. The test waits for the loading sign first, so it doesn't call this one too early.
  let endReading = () => {};
  vi.spyOn(host().imagePicker, 'openPicker').mockImplementation(async ({ onChosen }) => {
    // Tells the editor that a choice was made before the files are there. The loading sign that is
    // expected below appears in this gap.
    onChosen?.();
    await new Promise<void>((done) => {
      endReading = done;
    });
    return [{ path: 'cache/photo', mime: 'image/jpeg', filename: 'a.jpg', width: 9, height: 9 }];
  });
  await isReady();
  await userEvent.keyboard('Trip');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Photos', exact: true }).click();
  const sign = getByRole('progressbar', { name: 'Loading' });
  await expect.element(sign).toBeVisible();
  await expect.element(getByRole('button', { name: 'Done' })).toBeDisabled();
  // Choosing from the menu took the focus out of the text. The click into the frame brings it
  // back, or the keys that follow would not reach the note.
  await page.elementLocator(document.querySelector('iframe')!).click();
  await userEvent.keyboard('{Enter}Rome');
  endReading();
  // The order is what matters: `Trip`, then the picture, then `Rome`. With the picture at the
  // cursor's last place, `Rome` would come before it and the expression would not match.
  await expect.poll(() => note.content).toMatch(/Trip.*<qd-media [^>]*hash="c0ffee".*Rome/);
  await expect.element(sign).not.toBeInTheDocument();
});

// The last argument of `edit` decides whether the note exists already. A new one that is still
// empty has nothing worth saving when the editor goes, and yet the picture that comes afterwards
// needs a note to lie in.
test.each([
  ['its note', false],
  ['a new note that was still empty', true],
])('pictures of a camera that a link has closed, note and all, lie in %s', async (_, isNew) => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  let camera: ParamsOf<'Camera'> | undefined;
  const push = (...[, params]: unknown[]) => {
    camera = params as typeof camera;
  };
  const navigation = { ...fakeNavigation(), push };
  const { isReady, getByRole, redraw, note } = await edit(recorded, 1, navigation, null, isNew);
  await isReady();
  if (!isNew) await userEvent.keyboard('Met');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Camera', exact: true }).click();
  await expect.poll(() => camera).toBeDefined();
  // The editor goes before the camera delivers anything, so the callback below is called on behalf
  // of a page that no longer exists.
  await redraw(null);
  const picture = { type: 0, url: 'cache/photo', originalUrl: '', mime: 'image/jpeg', dateTaken: 1 } as const;
  camera!.callback!(null, new PageCameraResults([picture]));
  await expect.poll(() => note.content).toMatch(/<qd-media [^>]*hash="c0ffee"/);
  if (!isNew) expect(note.content).toContain('Met');
});

// Stops the app's work in the middle of making the note and looks at what a next start would find.
// No upload is stubbed, because without a note there is nothing yet to upload to.
test('an app that ends while a new note is made for a photo knows on its next start what the note is to get', async () => {
  let isAsked = false;
  const noteCreate = () => {
    isAsked = true;
    // Never settles, which is as far as an app gets that ends during this call.
    return new Promise(() => {});
  };
  const { isReady, getByRole, dataLayer } = await edit({ noteCreate }, 1, fakeNavigation(), null, true);
  const photo = { path: 'cache/photo', mime: 'image/jpeg', filename: 'a.jpg', width: 9, height: 9 };
  vi.spyOn(host().imagePicker, 'openPicker').mockResolvedValue([photo]);
  await isReady();
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Photos', exact: true }).click();
  await expect.poll(() => isAsked).toBe(true);
  const { path, mime, filename } = photo;
  // The note has no id yet, so the record names it by a `noteSeed` instead. Any string will do
  // here; what counts is that the photo's path, type and file name are on record before the note
  // exists.
  expect([...dataLayer.additions.values()]).toMatchObject([
    { note: { noteSeed: expect.any(String) }, files: [{ path, mime, filename }] },
  ]);
});

// Two records speak of the same photo at first: the camera's own and the one of the note. The test
// shows when the responsibility passes over, so that a restart does not bring the photo from both.
test('the camera gives up a photo once only its place in the text is missing: an ended app has it in the note alone', async () => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  // The draft is never confirmed as kept. That freezes the addition at the point where the file is
  // uploaded but its place in the text isn't on the disk yet.
  const noteKeepDraft = () => new Promise(() => {});
  const { isReady, getByRole, dataLayer } = await edit({ ...recorded, noteKeepDraft });
  const { files, imagePicker } = host();
  const photo = { path: 'cache/photo', mime: 'image/jpeg', filename: 'a.jpg', width: 9, height: 9 };
  // The file has to exist really, or its absence at the end of the test would say nothing.
  await files.write(photo.path, 'a picture');
  const work = { pictures: [{ url: photo.path }] };
  // What the camera would have left for a picture that was taken but is not yet in a note. It is
  // tied to the photo by the path alone.
  dataLayer.additions.set('taken', { note: '', maker: 'camera', work });
  vi.spyOn(imagePicker, 'openPicker').mockResolvedValue([photo]);
  await isReady();
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Photos', exact: true }).click();
  // One record is left, and it has markup with the hash of the uploaded file but no list of files.
  // The camera's entry is gone. A next start would therefore insert the markup and not upload the
  // photo again.
  await expect
    .poll(() => [...dataLayer.additions.values()])
    .toEqual([{ note: 'n', markup: expect.stringContaining('c0ffee') }]);
  expect(await files.exists(photo.path)).toBe(false);
});

// The drawing is handed over after it was uploaded, by its id `a`. Either the open page inserts it
// or, when that is gone, it gets into the note without one; both ways at once would show it twice.
test.each([
  ['takes it', false],
  ['was left meanwhile', true],
])('a drawing is in the note once, and its record gone, if the page %s', async (_, isLeft) => {
  let ink: ParamsOf<'InkStack'> | undefined;
  const push = (...[, params]: unknown[]) => {
    ink = params as typeof ink;
  };
  const { isReady, getByRole, redraw, note, dataLayer } = await edit(recorded, 1, {
    ...fakeNavigation(),
    push,
  });
  await isReady();
  await userEvent.keyboard('Met');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Sketch', exact: true }).click();
  await expect.poll(() => ink).toBeDefined();
  if (isLeft) await redraw(null);
  await ink!.insertResource!('a', 'drawing');
  await expect.poll(() => note.content).toMatch(/Met.*<qd-media [^>]*hash="c0ffee"/);
  // Splitting at the hash gives one piece more than there are occurrences, so two pieces mean that
  // the drawing is there once.
  expect(note.content.split('c0ffee')).toHaveLength(2);
  expect(dataLayer.additions.size).toBe(0);
});

// The form reports each change through `onEdit` and the final state through `onSubmit`. Here the
// editor goes between the two, so the contact may already have been saved from the first when the
// second arrives.
test.each([
  ['another note comes into its place', true, false],
  ['it just goes', false, false],
  ['nothing else is in it yet', false, true],
])('a contact in which somebody writes while %s lies in the note', async (_, isAskedToFinish, isNew) => {
  let form: ContactEditorParams | undefined;
  const navigate = (...[, params]: unknown[]) => {
    form = params as typeof form;
  };
  const navigation = { ...fakeNavigation(), navigate };
  const { isReady, getByRole, redraw, note } = await edit({}, 1, navigation, null, isNew);
  await isReady();
  if (!isNew) await userEvent.keyboard('Met');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Contact', exact: true }).click();
  await expect.poll(() => form).toBeDefined();
  const groups = { phone: [], email: [], website: [], address: [], social: [] };
  const ann = { fullName: 'Ann', title: '', organization: '', notes: '', ...groups };
  form!.onEdit(ann);
  // Asks for everything that is still unsaved, as happens before another note takes the place. In
  // the other rows the editor is removed without this warning.
  if (isAskedToFinish) await lastCall();
  await redraw(null);
  form!.onSubmit(ann);
  await expect.poll(() => note.content).toMatch(isNew ? />Ann</ : /Met.*>Ann</);
  // The contact is in the note already. A second copy from the later `onSubmit` would need some
  // time to appear, and the count below would miss it without this pause.
  await wait(300);
  expect(note.content.match(/>Ann</g)).toHaveLength(1);
});

// One file belongs to a contact's photo and the other stands alone in the text. Code that handles
// contacts separately could upload the first twice or leave it out, so both uploads and media
// elements are counted.
test('a template’s files come once each, also the photo of a contact', async () => {
  const uploads = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const opened: TemplateGalleryParams[] = [];
  const navigate = (...[, params]: unknown[]) => void opened.push(params as TemplateGalleryParams);
  const { isReady, getByRole, note } = await edit(recorded, 1, { ...fakeNavigation(), navigate });
  await isReady();
  await getByRole('button', { name: 'View templates' }).click();
  await getByRole('button', { name: 'More Templates' }).click();
  await expect.poll(() => opened.length).toBe(1);
  // Starts from the common attachment and replaces what tells the files apart, namely the hash and
  // the address derived from it. The template's markup refers to its files by these hashes.
  const fileOf = (hash: string) => ({
    ...recorded.Attachment(),
    width: 9,
    height: 9,
    data: { url: `cache/${hash}`, hash, size: 7 },
  });
  const photo = '<div style="x-quilldex:contact"><qd-media hash="c0ffee" type="image/png"/></div>';
  opened[0]!.didChooseTemplate({
    id: 't',
    title: 'Met',
    qdml: `<qd-note><div>Ann</div>${photo}<div><qd-media hash="bb" type="image/png"/></div></qd-note>`,
    files: ['c0ffee', 'bb'].map(fileOf),
  });
  await expect.poll(() => uploads.mock.calls.length).toBe(2);
  // Counts the elements and not the hashes, because the data layer answers with the same hash for
  // both uploaded files.
  await expect.poll(() => note.content.match(/<qd-media/g)).toHaveLength(2);
});

// The class is to be removed by writing, not by opening. The second row leaves right after the
// key, before a regular save can be expected.
test.each([
  ['saved', false],
  ['left at once', true],
])('a business card that was written in and %s is a regular note', async (_, isLeft) => {
  const regular: unknown[] = [];
  const noteSetContentClass = ({ note, contentClass }: Record<string, unknown>) => {
    regular.push([note, contentClass]);
    return { success: true };
  };
  const { isReady, redraw, note } = await edit(
    { noteSetContentClass },
    1,
    fakeNavigation(),
    BUSINESS_CARD_CLASS,
  );
  await isReady();
  // Merely opening the card has not touched its class. Without this check, the change below could
  // have come from the opening.
  expect(regular).toEqual([]);
  await userEvent.keyboard('x');
  if (isLeft) await redraw(null);
  // Exactly one call, for the note `n` and with no class. Repeating it for later changes would
  // make the list longer and fail the test.
  await expect.poll(() => regular).toEqual([['n', undefined]]);
  expect(note.content).toContain('x');
});

test.each([
  ['is busy', false],
  ['goes away meanwhile', true],
])('a chosen file lies in the note though its page %s', async (_, isLeft) => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, redraw, note, device, dataLayer } = await edit(recorded);
  await isReady();
  await userEvent.keyboard('See here');
  device.state.documents = [{ uri: 'content://a', fileCopyUri: '', name: 'a 100%.m4a', type: '', size: 7 }];
  await getByRole('button', { name: 'Insert' }).click();
  // Taken before the spy is set, since the replacement calls it. Looked up later, it would be the
  // replacement itself, which would then call itself without end.
  const { postMessage } = MessagePort.prototype;
  // While this is a list, calls to the page are collected in it; once it is undefined, they pass.
  // Messages without `fn` go through all the time, so answers still arrive and the page merely
  // seems too busy to do what it is asked.
  let unheard: (() => void)[] | undefined = [];
  // A regular function, because `this` has to be the port on which the message was sent. An arrow
  // function would not receive it.
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    const post = () => postMessage.call(this, message);
    if (message?.fn && unheard) unheard.push(post);
    else post();
  });
  await getByRole('button', { name: 'File' }).click();
  // The next start would know of it.
  await expect.poll(() => dataLayer.additions.size).toBe(1);
  if (isLeft) await redraw(null);
  // Longer than the app waits for anything else.
  await wait(4000);
  const late = unheard;
  // Cleared before the held messages go out, so that calls made in response to them are delivered
  // at once and not collected again.
  unheard = undefined;
  for (const post of late) post();
  await expect.poll(() => note.content).toMatch(/See here.*<qd-media [^>]*hash="c0ffee"/);
});

// The upload is held up until the page has been loaded anew. The page that was asked to make room
// for the file is gone by then, and the new one has to take it, since the user goes on writing
// there.
test('a file that is taken in while its page is loaded anew comes to who goes on writing there', async () => {
  let finishUpload = () => {};
  const uploaded = new Promise<{ uploadedNodeID: string }>((resolve) => {
    finishUpload = () => resolve({ uploadedNodeID: 'a' });
  });
  const uploads = vi.spyOn(connector, 'uploadFile').mockReturnValue(uploaded);
  const { isReady, getByRole, note, device, dataLayer } = await edit(recorded);
  await isReady();
  await userEvent.keyboard('See here');
  device.state.documents = [{ uri: 'content://a', fileCopyUri: '', name: 'a.m4a', type: '', size: 7 }];
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'File' }).click();
  // The reload must fall into the upload. Before this point, the file might not have been taken in
  // at all.
  await expect.poll(() => uploads.mock.calls.length).toBe(1);
  const frame = document.querySelector('iframe')!;
  // Listens before the content of the frame is changed, or the event could be missed. The added
  // space alters nothing that is visible, but setting `srcdoc` loads the frame again.
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  frame.srcdoc += ' ';
  await loaded;
  await wait(700);
  finishUpload();
  await expect.poll(() => note.content).toMatch(/See here.*<qd-media [^>]*hash="c0ffee"/);
  await expect.poll(() => dataLayer.additions.size).toBe(0);
  // Changed below its writer, the note would become two.
  expect(dataLayer.asked).not.toContain('additionFinish');
});

// Writes by hand what an ended app would leave behind, with no editor open, and then draws the
// provider alone. So it is the provider that has to bring everything into the note at the start.
test('what was being recorded or taken in when the app ended lies in its note after the next start', async () => {
  const uploads = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, device, redraw, note, getByText, dataLayer } = await edit(recorded);
  await isReady();
  await redraw(null);
  const files = [
    { path: 'cache/picked/a', mime: 'image/png', filename: 'a.png' },
    { path: 'content://b', mime: 'video/mp4', filename: 'too long.mp4' },
  ];
  // From now on no file can be moved, so what was not yet in the app's own folder is lost. Of the
  // two chosen files, the one under `cache/picked` is still uploaded and the one with the
  // `content:` address is not.
  device.host.resourceCache.moveFileToDirectory = () => Promise.reject(new Error('It went with the app'));
  dataLayer.additions.set('chosen', { note: 'n', files });
  dataLayer.additions.set('r', { note: 'n', maker: 'recorder' });
  // Two recordings are found, but only `r` has a record that names a note. The other has to stay
  // where it is, which is why one unfinished recording is expected below.
  device.sound.unfinished = ['r', 'of a note that isn’t known'].map((identifier) => ({
    identifier,
    path: identifier,
    filename: 'sound.m4a',
    mime: 'audio/mp4',
  }));
  await redraw(<NoteEditorManagerProvider>{null}</NoteEditorManagerProvider>);
  await expect.poll(() => note.content).toContain('hash="c0ffee"');
  await expect.poll(() => device.sound.unfinished).toHaveLength(1);
  expect(uploads.mock.calls.map(([{ filename }]) => filename)).toEqual(['a.png', 'sound.m4a']);
  await dataLayer.push();
  // The lost file is named to the user. The two escapes around the name are Unicode's isolating
  // marks, which keep a name in another writing direction from disturbing the sentence.
  await expect.element(getByText('“\u2068too long.mp4\u2069” wasn’t added to this note.')).toBeVisible();
});

/** Before the note can take it. */
function pasteEarly(pasted: File): void {
  // The host's answer is made from the types of the files it is given, one path for each resource
  // in the same order.
  host().editorHelper.pasteboardContent = async ({ files = [] } = {}) => ({
    resources: files.map(({ type }) => ({ mime: type })),
    paths: files.map(() => '/a'),
  });
  const clipboardData = new DataTransfer();
  clipboardData.items.add(pasted);
  // Sent to the outer document and not to the editor's frame, since the frame may not be able to
  // receive anything yet.
  document.body.dispatchEvent(
    new ClipboardEvent('paste', { clipboardData, bubbles: true, cancelable: true }),
  );
}

const file = { uri: 'content://a', fileCopyUri: '', name: 'a.txt', type: 'text/plain', size: 1 };
/**
 * Contains what must not reach the note: a script, a class and a bare `&` in an address. The test
 * looks for the link in its cleaned form and for the absence of the script's text.
 */
const shared =
  '<h1>Tides</h1><script>x()</script><p>from <a class="x" href="https://a.example/?a&b">here</a>';
// The times are spread over the opening of the editor, so that it is left before the note is made,
// while that happens, and when it is done. `as asked` calls the callback given to
// `setOnWillUpdate` first; otherwise the editor just disappears.
test.each([
  [0, 'without a word', 'Attachment'],
  [0, 'as asked', 'Attachment'],
  [60, 'without a word', 'Attachment'],
  [200, 'without a word', 'Attachment'],
  [200, 'as asked', 'Attachment'],
  [500, 'without a word', 'Attachment'],
  [0, 'without a word', 'pasted picture'],
  [200, 'as asked', 'pasted picture'],
  [500, 'without a word', 'pasted picture'],
  [0, 'without a word', 'NewHTMLContent'],
  [100, 'without a word', 'NewHTMLContent'],
  [150, 'without a word', 'NewHTMLContent'],
  [200, 'without a word', 'NewHTMLContent'],
  [250, 'as asked', 'NewHTMLContent'],
  [500, 'without a word', 'NewHTMLContent'],
] as const)(
  'a new note that is left %i ms after it was begun, %s, has its text and its %s, once',
  async (ms, way, attachmentType) => {
    destroyWatcherCache();
    const made: Record<string, unknown>[] = [];
    const kept: BlockChanges[] = [];
    let content = '';
    testDataLayer({
      noteTakeDraft: () => ({ text: null, label: null }),
      noteKeepDraft({ changes }) {
        if (changes) kept.push(changes as BlockChanges);
        return { isKept: true };
      },
      noteSaveDraft() {
        // Emptying the journal while applying it keeps a second save from applying the same
        // changes again.
        content = applyBlockChanges(content, kept.splice(0));
        return { success: true };
      },
      noteCreate(note) {
        made.push(note);
        // From here on the content is what the drafts are applied to. The id `made` in the answer
        // is the one that uploads have to name as their parent.
        content = String(note.noteContent);
        return { result: 'made' };
      },
      noteSetContent({ noteContent }) {
        content = String(noteContent);
        return { result: md5(content) };
      },
      Note: () => ({
        attachments: [],
        tags: [],
        content: { content, hash: md5(content) },
        Attributes: { Reminder: null, Source: {} },
        CommandPolicy: {},
      }),
      Attachment: () => ({ mime: 'text/plain', applicationDataKeys: [], data: { hash: 'a1', size: 1 } }),
    });
    const uploads: unknown[] = [];
    vi.spyOn(connector, 'uploadFile').mockImplementation(async (file) => {
      uploads.push(file.parentID);
      return { uploadedNodeID: 'a' };
    });
    const isPasted = attachmentType === 'pasted picture';
    const isFile = attachmentType !== 'NewHTMLContent';
    // A pasted picture isn't part of what the note is begun with; it comes through the event
    // further down. Files are given as a list, shared HTML as one string.
    const given = isPasted
      ? {}
      : { initialAttachment: { attachmentType, attachment: isFile ? [file] : shared } };
    const steps = new NewNoteSteps(given, () => {});
    const newNote = { label: 'Plan', noteContent: '<qd-note><div>given</div></qd-note>' };
    // Does nothing until the editor hands over its own function, so the test can call it at any
    // time, even right after the first drawing.
    let finish = async () => {};
    const keepFinish = (callback: () => Promise<void>) => {
      finish = callback;
    };
    const { redraw } = await show(
      <TraitCollectionProvider>
        <NoteEditorManagerProvider>
          <NoteEditor newNote={newNote} newNoteSteps={steps} setOnWillUpdate={keepFinish} />
        </NoteEditorManagerProvider>
      </TraitCollectionProvider>,
    );
    if (isPasted) pasteEarly(new File(['x'], 'a.txt', { type: 'text/plain' }));
    await wait(ms);
    if (way === 'as asked') await finish();
    await redraw(null);
    const link = '<a href="https://a.example/?a&amp;b">here</a>';
    // A file may be matched anywhere after the given text, while the link has to occur exactly
    // once: two pieces after splitting mean one occurrence.
    if (isFile) await expect.poll(() => content).toMatch(/given.*<qd-media [^>]*hash="a1"/);
    else await expect.poll(() => content.split(link).length).toBe(2);
    expect(content).toContain('given');
    expect(content).not.toContain('x()');
    // Saving, leaving and the arriving attachment could each ask for the note to be made. More
    // than one entry here would mean that the user finds the note twice.
    expect(made).toHaveLength(1);
    expect(made[0]).toMatchObject({ label: 'Plan' });
    // The one upload went to the note that was made. For shared HTML there is nothing to upload.
    expect(uploads).toEqual(isFile ? ['made'] : []);
  },
);
