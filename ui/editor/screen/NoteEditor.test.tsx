import { afterEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { StorageError } from '../../../core/errors';
import { md5 } from '../../../core/md5';
import { applyBlockChanges, type BlockChanges } from '../../../qdml';
import { InFrontContext } from '../../base/back';
import type { ParamsOf } from '../../base/navigation';
import { NavigationContext } from '../../base/navigation';
import { PageCameraResults } from '../../capture/camera/pageCamera';
import type { ContactEditorParams } from '../../capture/contact/feature';
import { connector, destroyWatcherCache } from '../../data/client';
import { BUSINESS_CARD_CLASS } from '../../data/documents';
import { lastCall } from '../../data/lastCall';
import { testDataLayer } from '../../data/testDataLayer';
import { TraitCollectionProvider } from '../../kit';
import { fakeNavigation } from '../../kit/testNavigation';
import { show, wait } from '../../kit/testScreen';
import { NoteEditorManagerProvider } from '../session/NoteEditorManagerProvider';
import type { TemplateGalleryParams } from '../templates/TemplateGallery';
import type { LinkEditorParams } from './links/links';
import { NoteEditor } from './NoteEditor';
import { NewNoteSteps } from './newNote/NewNoteSteps';

afterEach(async () => {
  vi.restoreAllMocks();
  // What was told stays until somebody has read it, and would lie over the next test's screen.
  const ok = page.getByRole('alertdialog').getByRole('button', { name: 'OK' });
  while (ok.query()) await ok.click();
});

/** Keeps what the app says to the page from it. */
function deafen(): { fn: string; args: unknown[] }[] {
  const { postMessage } = MessagePort.prototype;
  const unheard: { fn: string; args: unknown[] }[] = [];
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    if (message?.fn) unheard.push(message);
    else postMessage.call(this, message);
  });
  return unheard;
}

/**
 * One empty note, open for writing, in several editors over each other if asked. What the data layer is asked is
 * answered by `answers` first.
 */
async function edit(
  answers: Parameters<typeof testDataLayer>[0] = {},
  editors = 1,
  navigation = fakeNavigation(),
  contentClass: string | null = null,
) {
  const note = { content: '<qd-note></qd-note>', isDeleted: false };
  /** Texts that are answered before the present one. */
  const old: string[] = [];
  const kept: BlockChanges[] = [];
  const log: string[] = [];
  destroyWatcherCache();
  const dataLayer = testDataLayer({
    Note: () => {
      if (note.isDeleted) return null;
      const content = old.shift() ?? note.content;
      return {
        id: 'n',
        label: 'Plan',
        isUntitled: false,
        deleted: null,
        inTrash: false,
        Attributes: { contentClass, Reminder: null, Source: { sourceURL: null } },
        parent: null,
        tags: [],
        content: { content, hash: md5(content) },
        CommandPolicy: { canEditContent: true, canEditLabel: true },
        attachments: [],
      };
    },
    RefusedMutations: () => [],
    noteTakeDraft: () => ({ text: null, label: null }),
    noteKeepDraft: ({ changes }) => {
      if (changes) kept.push(changes as BlockChanges);
      return { isKept: true };
    },
    noteSaveDraft: () => {
      if (kept.length) note.content = applyBlockChanges('<qd-note></qd-note>', kept);
      return { success: true };
    },
    noteDropDraft: () => ({ success: true }),
    noteSetContent: ({ noteContent }) => {
      note.content = noteContent as string;
      return { result: md5(note.content) };
    },
    ...answers,
  });
  const shown = (count: number) => (
    <TraitCollectionProvider>
      <NavigationContext.Provider value={navigation}>
        <NoteEditorManagerProvider>
          {Array.from({ length: count }, (_, i) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: they are a stack
            <InFrontContext.Provider key={i} value={i === count - 1}>
              <NoteEditor noteID="n" onClose={() => log.push('closed')} />
            </InFrontContext.Provider>
          ))}
        </NoteEditorManagerProvider>
      </NavigationContext.Provider>
    </TraitCollectionProvider>
  );
  const screen = await show(shown(editors));
  const isReady = () =>
    expect.poll(() => document.activeElement?.tagName, { timeout: 10_000 }).toBe('IFRAME');
  return { ...screen, leaveTop: () => screen.redraw(shown(editors - 1)), note, old, log, dataLayer, isReady };
}

test('who searches has the room of the bar for writing, and gets it back with what was replaced', async () => {
  const sheets: { sections: { data: { key: string; onDismissAfterPress(): void }[] }[] }[] = [];
  const navigate = (...[, sheet]: unknown[]) => void sheets.push(sheet as (typeof sheets)[0]);
  const { isReady, getByRole, note } = await edit({}, 1, { ...fakeNavigation(), navigate });
  await isReady();
  await userEvent.keyboard('plum and pear');
  const bold = getByRole('button', { name: 'Bold' });
  await expect.element(bold).toBeVisible();
  await getByRole('button', { name: 'Note menu options' }).click();
  await expect.poll(() => sheets.length).toBe(1);
  sheets[0]!.sections[0]!.data.find(({ key }) => key === 'findAndReplace')!.onDismissAfterPress();
  await getByRole('textbox', { name: 'Find in note' }).fill('p');
  await expect.element(getByRole('status')).toHaveTextContent('of 2');
  expect(bold.query()).toBeNull();
  await getByRole('button', { name: 'Replace' }).click();
  await getByRole('textbox', { name: 'Replace with' }).fill('b');
  await getByRole('button', { name: 'Replace All' }).click();
  await getByRole('button', { name: 'Cancel' }).click();
  await expect.element(bold).toBeVisible();
  await expect.poll(() => note.content).toBe('<qd-note><div>blum and bear</div></qd-note>');
});

test('nobody leaves what a full device can’t keep without being asked', async () => {
  let isFull = true;
  const refuse = () => {
    if (isFull) throw new StorageError('full', 'database or disk is full');
    return { result: 'hash', isKept: true };
  };
  const { isReady, getByRole, getByText, log } = await edit({
    noteKeepDraft: refuse,
    noteSetContent: refuse,
  });
  await isReady();
  await userEvent.keyboard('plum');
  const title = getByText('Couldn’t save this note');
  await expect.element(title).toBeVisible();
  await getByRole('button', { name: 'OK' }).click();
  // The caret is back.
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  const back = getByRole('button', { name: 'Return to previous screen' });
  await getByRole('button', { name: 'Done' }).click();
  await back.click();
  await getByRole('button', { name: 'Cancel' }).click();
  expect(log).toEqual([]);
  isFull = false;
  await back.click();
  await expect.poll(() => log).toEqual(['closed']);
});

test('bars and panels change the text, and the writing goes on where it was', async () => {
  const links: LinkEditorParams[] = [];
  const navigate = (...[, params]: unknown[]) => void links.push(params as LinkEditorParams);
  const { isReady, getByRole, note } = await edit({}, 1, { ...fakeNavigation(), navigate });
  await isReady();
  await userEvent.keyboard('milk');
  await getByRole('button', { name: 'Lists' }).click();
  await getByRole('radio', { name: 'Numbered list' }).click();
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  await getByRole('button', { name: 'Bold' }).click();
  await expect.element(getByRole('button', { name: 'Bold', pressed: true })).toBeVisible();
  await userEvent.keyboard(' now');
  await expect.poll(() => note.content).toContain('<ol><li><div>milk<b> now</b></div></li></ol>');

  await getByRole('button', { name: 'Formatting' }).click();
  await getByRole('button', { name: 'Text style' }).click();
  await getByRole('radio', { name: 'Small header' }).click();
  await getByRole('button', { name: 'Back' }).click();
  await expect.element(getByRole('button', { name: 'Text style Small header' })).toBeVisible();
  await getByRole('button', { name: 'Close' }).click();

  await getByRole('button', { name: 'Link' }).click();
  await expect.poll(() => links).toHaveLength(1);
  links[0]!.applyLink('hats', 'hats.example');
  await expect.poll(() => note.content).toContain('<a href="https://hats.example"><b>hats</b></a>');
  await expect.element(getByRole('tab', { name: 'Link', selected: true })).toBeVisible();

  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Table' }).click();
  await getByRole('button', { name: 'Delete from table' }).click();
  await getByRole('button', { name: 'Delete rows' }).click();
  await expect.poll(() => note.content.match(/<td/g)).toHaveLength(3);
  await userEvent.keyboard('x');
  await expect.poll(() => note.content).toContain('x');
});

test('the bars and panels can be used with the keyboard alone', async () => {
  const { isReady, getByRole, note } = await edit();
  await isReady();
  const press = async (...keys: string[]) => {
    for (const key of keys) await userEvent.keyboard(key);
  };
  const toBars = async () => {
    await press('{Alt>}{F10}{/Alt}');
    await expect.element(getByRole('button', { name: 'Insert' })).toHaveFocus();
  };
  await press('milk and tea', '{Shift>}{ArrowLeft}{ArrowLeft}{ArrowLeft}{/Shift}');
  await toBars();
  await press('{ArrowRight}{ArrowRight}{ArrowRight}');
  await expect.element(getByRole('button', { name: 'Bold' })).toHaveFocus();
  // On, and back to the same words.
  await press('{Enter}');
  await isReady();
  await press('jam');
  await expect.poll(() => note.content).toContain('<div>milk and <b>jam</b></div>');

  await toBars();
  await press('{ArrowRight}', '{Enter}');
  await expect.element(getByRole('button', { name: /^Text style/ })).toHaveFocus();
  await press('{Enter}');
  await expect.element(getByRole('radio', { name: 'Normal text' })).toHaveFocus();
  // Between two kinds of text stand the options of the upper one.
  await press('{ArrowUp}{ArrowUp}', '{Enter}', '{Escape}');
  await isReady();
  await press('!');
  await expect.poll(() => note.content).toContain('<h3>milk and <b>jam!</b></h3>');
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();

  await toBars();
  await press('{Escape}');
  await isReady();
  await press('?');
  await expect.poll(() => note.content).toContain('jam!?');
});

const recorded = {
  Attachment: () => ({
    id: 'a',
    mime: 'audio/mp4',
    filename: 'sound.m4a',
    applicationDataKeys: [],
    data: { url: 'qd-cache://a', hash: 'c0ffee', size: 7 },
  }),
};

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
  await expect.element(getByRole('button', { name: 'Done' })).toBeDisabled();
  const stop = getByRole('button', { name: 'Stop recording' });
  // The bar has just moved the page down: the browser may still bring a click there to the page.
  while (isStopped && stop.query()) {
    await stop.click();
    await wait(100);
  }
  if (isLeft) await redraw(null);
  await expect.poll(() => note.content).toMatch(/Lecture.*<qd-media [^>]*hash="c0ffee"/);
  // What is recorded next belongs to another note.
  device.sound.emit('AudioManagerRecorderEventDidStop', { identifier: 'next', ...device.sound.file });
  await wait(100);
  expect(uploads).toHaveBeenCalledOnce();
  if (!isLeft) await expect.element(getByRole('button', { name: 'Done' })).toBeEnabled();
});

test('pictures of the camera and a contact with a photo come into the note', async () => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const opened: { Camera?: ParamsOf<'Camera'>; ContactEditorScreenStack?: ContactEditorParams } = {};
  const open = (route: string, params?: object) => void Object.assign(opened, { [route]: params });
  const { isReady, getByRole, note } = await edit(recorded, 1, {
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
  await expect.poll(() => note.content).toMatch(/Met.*<qd-media [^>]*hash="c0ffee"/);

  await insert('Contact');
  await expect.poll(() => opened.ContactEditorScreenStack).toBeDefined();
  const ann = { fullName: 'Ann', title: '', organization: '', notes: '' };
  const photo = { path: 'cache/ann', mime: 'image/jpeg', filename: 'Ann.jpg', width: 9, height: 9 };
  opened.ContactEditorScreenStack!.onSubmit(
    { ...ann, phone: [], email: [], website: [], address: [], social: [] },
    photo,
  );
  await expect.poll(() => note.content).toMatch(/profile-image;"><qd-media [^>]*hash="c0ffee".*>Ann</);
});

test('pictures of a camera that a link has closed, note and all, lie in the note', async () => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  let camera: ParamsOf<'Camera'> | undefined;
  const push = (...[, params]: unknown[]) => {
    camera = params as typeof camera;
  };
  const { isReady, getByRole, redraw, note } = await edit(recorded, 1, { ...fakeNavigation(), push });
  await isReady();
  await userEvent.keyboard('Met');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Camera', exact: true }).click();
  await expect.poll(() => camera).toBeDefined();
  await redraw(null);
  const picture = { type: 0, url: 'cache/photo', originalUrl: '', mime: 'image/jpeg', dateTaken: 1 } as const;
  camera!.callback!(null, new PageCameraResults([picture]));
  await expect.poll(() => note.content).toMatch(/Met.*<qd-media [^>]*hash="c0ffee"/);
});

test.each([
  ['another note comes into its place', true],
  ['it just goes', false],
])('a contact in which somebody writes while %s lies in the note', async (_, isAskedToFinish) => {
  let form: ContactEditorParams | undefined;
  const navigate = (...[, params]: unknown[]) => {
    form = params as typeof form;
  };
  const { isReady, getByRole, redraw, note } = await edit({}, 1, { ...fakeNavigation(), navigate });
  await isReady();
  await userEvent.keyboard('Met');
  await getByRole('button', { name: 'Insert' }).click();
  await getByRole('button', { name: 'Contact', exact: true }).click();
  await expect.poll(() => form).toBeDefined();
  const groups = { phone: [], email: [], website: [], address: [], social: [] };
  const ann = { fullName: 'Ann', title: '', organization: '', notes: '', ...groups };
  form!.onEdit(ann);
  if (isAskedToFinish) await lastCall();
  await redraw(null);
  form!.onSubmit(ann);
  await expect.poll(() => note.content).toMatch(/Met.*>Ann</);
  await wait(300);
  expect(note.content.match(/>Ann</g)).toHaveLength(1);
});

test('a template’s files come once each, also the photo of a contact', async () => {
  const uploads = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const opened: TemplateGalleryParams[] = [];
  const navigate = (...[, params]: unknown[]) => void opened.push(params as TemplateGalleryParams);
  const { isReady, getByRole, note } = await edit(recorded, 1, { ...fakeNavigation(), navigate });
  await isReady();
  await getByRole('button', { name: 'View templates' }).click();
  await getByRole('button', { name: 'More Templates' }).click();
  await expect.poll(() => opened.length).toBe(1);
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
  await expect.poll(() => note.content.match(/<qd-media/g)).toHaveLength(2);
});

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
  expect(regular).toEqual([]);
  await userEvent.keyboard('x');
  if (isLeft) await redraw(null);
  await expect.poll(() => regular).toEqual([['n', undefined]]);
  expect(note.content).toContain('x');
});

test.each([
  ['is busy', false],
  ['goes away meanwhile', true],
])('a chosen file lies in the note though its page %s', async (_, isLeft) => {
  vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, getByRole, redraw, note, device } = await edit(recorded);
  await isReady();
  await userEvent.keyboard('See here');
  device.state.documents = [{ uri: 'content://a', fileCopyUri: '', name: 'a 100%.m4a', type: '', size: 7 }];
  await getByRole('button', { name: 'Insert' }).click();
  const { postMessage } = MessagePort.prototype;
  // Longer than the app waits for anything else.
  const busyUntil = performance.now() + 4000;
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    const wait = busyUntil - performance.now();
    if (message?.fn && wait > 0) setTimeout(() => postMessage.call(this, message), wait);
    else postMessage.call(this, message);
  });
  await getByRole('button', { name: 'File' }).click();
  // The next start would know of it.
  await expect.poll(() => device.host.files.list('documents/chosen').catch(() => [])).toHaveLength(1);
  expect(performance.now()).toBeLessThan(busyUntil);
  if (isLeft) await expect.element(getByRole('button', { name: 'Done' })).toBeDisabled();
  if (isLeft) await redraw(null);
  await expect.poll(() => note.content).toMatch(/See here.*<qd-media [^>]*hash="c0ffee"/);
});

test('what was being recorded or taken in when the app ended lies in its note after the next start', async () => {
  const uploads = vi.spyOn(connector, 'uploadFile').mockResolvedValue({ uploadedNodeID: 'a' });
  const { isReady, device, redraw, note, getByText } = await edit(recorded);
  await isReady();
  await redraw(null);
  const files = [
    { path: 'cache/picked/a', mime: 'image/png', filename: 'a.png' },
    { path: 'content://b', mime: 'video/mp4', filename: 'too long.mp4' },
  ];
  device.host.resourceCache.moveFileToDirectory = () => Promise.reject(new Error('It went with the app'));
  await device.host.files.write('cache/picked/a', 'a picture');
  await device.host.files.write('documents/chosen/c', JSON.stringify({ noteID: 'n', files }));
  await device.host.keyValue.setItem('recording:r', 'n');
  device.sound.unfinished = ['r', 'of a note that isn’t known'].map((identifier) => ({
    identifier,
    path: identifier,
    filename: 'sound.m4a',
    mime: 'audio/mp4',
  }));
  await redraw(<NoteEditorManagerProvider>{null}</NoteEditorManagerProvider>);
  await expect.poll(() => note.content, { timeout: 8000 }).toContain('hash="c0ffee"');
  await expect.poll(() => device.sound.unfinished).toHaveLength(1);
  expect(uploads.mock.calls.map(([{ filename }]) => filename)).toEqual(['a.png', 'sound.m4a']);
  await expect.element(getByText('“too long.mp4” isn’t in this note.')).toBeVisible();
  await expect(device.host.files.list('documents/chosen')).rejects.toThrow();
  expect(await device.host.files.exists('cache/picked/a')).toBe(false);
});

test('a save that failed is tried again without a further letter', async () => {
  let failures = 1;
  const saved: unknown[] = [];
  const { isReady } = await edit({
    noteSetContent({ noteContent }) {
      if (failures-- > 0) throw new Error('The disk is busy');
      saved.push(noteContent);
      return { result: md5(noteContent as string) };
    },
  });
  await isReady();
  await userEvent.keyboard('a');
  await expect.poll(() => saved, { timeout: 10_000 }).toEqual(['<qd-note><div>a</div></qd-note>']);
});

test('what the disk is slow to take is there before the save that lets go of it', async () => {
  const steps: string[] = [];
  const { isReady, getByRole } = await edit({
    async noteKeepDraft() {
      await wait(400);
      steps.push('kept');
      return { isKept: true };
    },
    noteDropDraft() {
      steps.push('dropped');
      return { success: true };
    },
  });
  await isReady();
  for (const letter of 'abcdefgh') {
    await userEvent.keyboard(letter);
    await wait(20);
  }
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => steps, { timeout: 5000 }).toContain('dropped');
  await wait(500);
  expect(steps.indexOf('dropped')).toBe(steps.length - 1);
  // Not a record for each letter.
  expect(steps.length).toBeLessThan(8);
});

test('the last letter is saved when the editor is taken away without a word', async () => {
  const { isReady, redraw, note } = await edit();
  await isReady();
  await userEvent.keyboard('abc');
  await redraw(null);
  await expect.poll(() => note.content).toBe('<qd-note><div>abc</div></qd-note>');
});

test.each([0, 100, 300])(
  'an unsaved text outlasts an editor that goes away %i ms after it came',
  async (ms) => {
    const { redraw, dataLayer } = await edit({
      noteTakeDraft: () => ({ text: '<qd-note><div>unsaved</div></qd-note>', hash: 'hash', label: null }),
    });
    await wait(ms);
    await redraw(null);
    await expect.poll(() => dataLayer.asked).toContain('noteSaveDraft');
  },
);

test('a save that waits for the disk doesn’t follow the last words of an editor that was taken away', async () => {
  const steps: string[] = [];
  const step = (name: string, result: object) => () => {
    steps.push(name);
    return result;
  };
  const { isReady, redraw } = await edit({
    async noteKeepDraft() {
      await wait(300);
      return { isKept: true };
    },
    noteSetContent: step('the text of the page', { result: 'hash' }),
    noteSaveDraft: step('the last words', { success: true }),
  });
  await isReady();
  const { postMessage } = MessagePort.prototype;
  let isRead = false;
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    isRead ||= message?.fn === 'snapshot';
    postMessage.call(this, message);
  });
  while (!isRead) {
    await userEvent.keyboard('a');
    await wait(20);
  }
  await userEvent.keyboard('b');
  await redraw(null);
  await wait(1500);
  expect(steps).toEqual(['the last words']);
});

test('a page that hangs doesn’t hold up who wants to leave', async () => {
  const { isReady, log, getByRole } = await edit();
  await isReady();
  await userEvent.keyboard('a');
  deafen();
  await getByRole('button', { name: 'Done' }).click();
  await getByRole('button', { name: 'Return to previous screen' }).click();
  await expect.poll(() => log, { timeout: 5000 }).toContain('closed');
});

test.each([
  ['NotFoundError', 'This note no longer exists'],
  ['ServiceError', 'Couldn’t save this note'],
])('who has written what was refused with a %s is told: %s', async (errorName, told) => {
  let refused: unknown[] = [];
  const { isReady, dataLayer, getByText, getByRole } = await edit({ RefusedMutations: () => refused });
  await isReady();
  refused = [
    { mutationID: 'm', mutationName: 'noteSetContent', mutationJsonArgs: '{"note":"n"}', errorName },
  ];
  // As often as the list changes.
  for (let push = 0; push < 2; push++) await dataLayer.push();
  await expect.element(getByText(told)).toBeVisible();
  const isWritable = errorName === 'ServiceError';
  await expect.poll(() => getByRole('button', { name: 'Done' }).query() !== null).toBe(isWritable);
  if (isWritable) await getByRole('button', { name: 'OK' }).click();
});

test('a note that is deleted for good while it is open can only be read', async () => {
  const { isReady, note, dataLayer, getByText, getByRole } = await edit();
  await isReady();
  note.isDeleted = true;
  await dataLayer.push();
  await expect.element(getByText('This note no longer exists')).toBeVisible();
  await expect.poll(() => getByRole('button', { name: 'Done' }).query()).toBeNull();
  expect(getByRole('button', { name: 'Edit' }).query()).toBeNull();
});

const textsOf = (said: { fn: string; args: unknown[] }[]) =>
  said.flatMap(({ fn, args }) => (fn === 'setContent' ? [args[0]] : []));

test.each([
  ['was told late', '<qd-note><div>ne</div></qd-note>', false],
  ['is back since the service refused the new one', undefined, true],
])('the page keeps a text when the one before it %s', async (_, late, isRefused) => {
  const refused: unknown[] = [];
  const { isReady, note, old, dataLayer, getByRole } = await edit({ RefusedMutations: () => refused });
  await isReady();
  await userEvent.keyboard('new');
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => note.content).toContain('new');
  await dataLayer.push();
  await wait(100);
  const said = deafen();
  if (late) old.push(late);
  if (isRefused) {
    const mutationJsonArgs = JSON.stringify({ note: 'n', noteHash: md5(note.content) });
    refused.push({ mutationID: 'm', mutationName: 'noteSetContent', mutationJsonArgs, errorName: 'Other' });
    note.content = '<qd-note></qd-note>';
  }
  await dataLayer.push();
  await wait(100);
  expect(old).toEqual([]);
  expect(textsOf(said)).toEqual([]);
});

const noteWith = (content: { content: string | null; hash: string }) => ({
  id: 'n',
  label: 'Plan',
  CommandPolicy: {},
  Attributes: { Source: {} },
  tags: [],
  attachments: [],
  content,
});
test('a note whose text isn’t here says so once the service has been asked, and opens when it has come', async () => {
  const answers: (() => void)[] = [];
  const content = { content: null as string | null, hash: 'hash' };
  const { getByText, getByRole, getByTitle } = await edit({
    Note: () => noteWith(content),
    noteCheckForUpdates: () =>
      new Promise((resolve) => answers.push(() => resolve({ didUpdate: false, isOffline: true }))),
  });
  await wait(300);
  expect(getByText('Note unavailable').query()).toBeNull();
  answers[0]!();
  await expect.element(getByText('Note unavailable')).toBeVisible();
  await getByRole('button', { name: 'Refresh' }).click();
  content.content = '<qd-note><div>here</div></qd-note>';
  answers[1]!();
  await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
  expect(getByText('Note unavailable').query()).toBeNull();
  await expect.element(getByTitle('Plan')).toBeVisible();
});

test('a note whose service says nothing says so in time, and opens at the next try', async () => {
  let isSilent = true;
  const whenHeard = (answer: object) => (isSilent ? new Promise(() => {}) : answer);
  const { getByText, getByRole } = await edit({
    Note: () => whenHeard(noteWith({ content: '<qd-note><div>here</div></qd-note>', hash: 'hash' })),
    noteCheckForUpdates: () => whenHeard({ didUpdate: true, isOffline: false }),
  });
  await expect.element(getByText('Note unavailable'), { timeout: 10_000 }).toBeVisible();
  isSilent = false;
  await getByRole('button', { name: 'Refresh' }).click();
  await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
});

test.each([
  ['goes on writing', false],
  ['has ended the writing meanwhile finds a note to read', true],
])('whose page is loaded anew and %s', async (_, isEnded) => {
  const { isReady, getByRole, note } = await edit();
  await isReady();
  await userEvent.keyboard('a');
  await expect.poll(() => note.content, { timeout: 3000 }).toContain('a');
  const done = getByRole('button', { name: 'Done' });
  const frame = document.querySelector('iframe')!;
  const loaded = new Promise((resolve) => frame.addEventListener('load', resolve, { once: true }));
  frame.srcdoc += ' ';
  if (isEnded) await done.click();
  await loaded;
  await wait(700);
  expect(done.query() === null).toBe(isEnded);
  if (isEnded) return;
  await userEvent.keyboard('b');
  await expect.poll(() => note.content, { timeout: 3000 }).toMatch(/ab|ba/);
});

test('a text that came from elsewhere while the note was open for writing is shown after that', async () => {
  const { isReady, note, dataLayer, getByRole } = await edit();
  await isReady();
  note.content = '<qd-note><div>elsewhere</div></qd-note>';
  await dataLayer.push();
  await wait(100);
  const said: { fn: string; args: unknown[] }[] = [];
  const { postMessage } = MessagePort.prototype;
  vi.spyOn(MessagePort.prototype, 'postMessage').mockImplementation(function (this: MessagePort, message) {
    if (message?.fn) said.push(message);
    postMessage.call(this, message);
  });
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => textsOf(said)).toEqual([note.content]);
});

test.each([
  ['its text has come', true],
  ['the browser brings taps to its page', false],
])('a tap on a note counts even before %s, the second half of a double click doesn’t', async (_, isEarly) => {
  let bring = (_: object) => {};
  const draft = new Promise<object>((resolve) => {
    bring = resolve;
  });
  const { container, getByRole, note } = await edit({ noteTakeDraft: () => draft });
  await expect.poll(() => container.querySelector('iframe')).not.toBeNull();
  const tap = (detail: number) => {
    const page = container.querySelector('iframe')!;
    const { left, top } = page.getBoundingClientRect();
    const at = { clientX: left + 200, clientY: top + 70 };
    page.dispatchEvent(new MouseEvent('click', { ...at, detail, bubbles: true }));
  };
  tap(isEarly ? 1 : 2);
  bring({ text: '<qd-note><div>milk</div></qd-note>', label: null });
  if (!isEarly) {
    await expect.element(getByRole('button', { name: 'Edit' })).toBeVisible();
    tap(1);
  }
  await expect.element(getByRole('button', { name: 'Bold' })).toBeVisible();
  await userEvent.keyboard('!');
  await expect.poll(() => note.content).toContain('<div>milk!</div>');
});

test('an editor that others have covered goes on from what was written there', async () => {
  const { isReady, leaveTop, dataLayer, note, getByTitle } = await edit({}, 2);
  await isReady();
  await wait(500);
  await userEvent.click(getByTitle('Plan').last());
  await userEvent.keyboard('a');
  await expect.poll(() => note.content, { timeout: 3000 }).toContain('a');
  await dataLayer.push();
  await wait(200);
  await leaveTop();
  await userEvent.click(getByTitle('Plan'));
  await userEvent.keyboard('b');
  await expect.poll(() => note.content, { timeout: 3000 }).toBe('<qd-note><div>ab</div></qd-note>');
});

test('what was kept for the note is saved over the text that it was written on, not over news from elsewhere', async () => {
  const below: unknown[] = [];
  await edit({
    noteTakeDraft: () => ({ text: '<qd-note><div>mine</div></qd-note>', hash: 'earlier', label: null }),
    noteSetContent({ noteContent, prevNoteHash }) {
      below.push(prevNoteHash);
      return { result: md5(noteContent as string) };
    },
  });
  await expect.poll(() => below, { timeout: 10_000 }).toEqual(['earlier']);
});

test('whoever ends the writing before the page is there finds a note to read, with every letter', async () => {
  destroyWatcherCache();
  const kept: unknown[] = [];
  testDataLayer({
    RefusedMutations: () => [],
    defaultNotebook: () => null,
    noteKeepDraft({ changes }) {
      // The disk is busy at first.
      if (kept.push(changes) === 1) throw new Error('The disk is busy');
      return { isKept: true };
    },
  });
  const edits: boolean[] = [];
  const { getByRole } = await show(
    <TraitCollectionProvider>
      <NoteEditorManagerProvider>
        <NoteEditor newNote={{}} onEditing={(isEditing) => void edits.push(isEditing)} />
      </NoteEditorManagerProvider>
    </TraitCollectionProvider>,
  );
  for (const key of 'Hi') document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  (getByRole('button', { name: 'Done' }).element() as HTMLElement).click();
  await expect.poll(() => JSON.stringify(kept.slice(1))).toContain('Hi');
  // Asked only now, when no letter can go astray.
  await getByRole('button', { name: 'Not now' }).click();
  await getByRole('button', { name: 'Edit' }).click();
  await getByRole('button', { name: 'Done' }).click();
  await expect.poll(() => edits).toEqual([true, false, true, false]);
});

const file = { uri: 'content://a', fileCopyUri: '', name: 'a.txt', type: 'text/plain', size: 1 };
const shared =
  '<h1>Tides</h1><script>x()</script><p>from <a class="x" href="https://a.example/?a&b">here</a>';
test.each([
  [0, 'without a word', 'Attachment'],
  [0, 'as asked', 'Attachment'],
  [60, 'without a word', 'Attachment'],
  [200, 'without a word', 'Attachment'],
  [200, 'as asked', 'Attachment'],
  [500, 'without a word', 'Attachment'],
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
      RefusedMutations: () => [],
      noteTakeDraft: () => ({ text: null, label: null }),
      noteKeepDraft({ changes }) {
        if (changes) kept.push(changes as BlockChanges);
        return { isKept: true };
      },
      noteSaveDraft() {
        content = applyBlockChanges(content, kept.splice(0));
        return { success: true };
      },
      noteCreate(note) {
        made.push(note);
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
    const isFile = attachmentType === 'Attachment';
    const initialAttachment = { attachmentType, attachment: isFile ? [file] : shared };
    const steps = new NewNoteSteps({ initialAttachment }, () => {});
    const newNote = { label: 'Plan', noteContent: '<qd-note><div>given</div></qd-note>' };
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
    await wait(ms);
    if (way === 'as asked') await finish();
    await redraw(null);
    const link = '<a href="https://a.example/?a&amp;b">here</a>';
    if (isFile)
      await expect.poll(() => content, { timeout: 5000 }).toMatch(/given.*<qd-media [^>]*hash="a1"/);
    else await expect.poll(() => content.split(link).length, { timeout: 5000 }).toBe(2);
    expect(content).toContain('given');
    expect(content).not.toContain('x()');
    expect(made).toHaveLength(1);
    expect(made[0]).toMatchObject({ label: 'Plan' });
    expect(uploads).toEqual(isFile ? ['made'] : []);
  },
);

test('what was typed into a new note isn’t lost when it is left before its page is there', async () => {
  destroyWatcherCache();
  const made: unknown[] = [];
  testDataLayer({
    RefusedMutations: () => [],
    noteCreate: ({ noteContent }) => ({ result: `made ${made.push(noteContent)}` }),
  });
  const { redraw } = await show(
    <TraitCollectionProvider>
      <NoteEditorManagerProvider>
        <NoteEditor newNote={{}} />
      </NoteEditorManagerProvider>
    </TraitCollectionProvider>,
  );
  for (const key of ['a', '<', 'Enter', 'b'])
    document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }));
  await redraw(null);
  await expect
    .poll(() => made)
    .toEqual([expect.stringContaining('<qd-note><div>a&lt;</div><div>b</div></qd-note>')]);
});
