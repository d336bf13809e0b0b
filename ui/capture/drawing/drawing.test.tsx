/*
 * Runs the sketch and annotation screens in a browser and checks what they hand over to the note.
 * `open` mounts a screen and returns helpers that draw on its paper and press its buttons. Uploads
 * go to a mock that records the bytes in `taken`, from which the tests read the lines, pixels or
 * PDF text back. Saving is asynchronous, so a test must poll, often for `pop` in the log, before
 * it reads `taken`. Work that isn't saved yet lives in `additions`, which outlasts an unmount and
 * so lets a test play an app that ends and starts again.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { NotFoundError, ServiceError } from '../../../core/errors';
import { privateFiles } from '../../../host/browser/files';
import { pdfOfPages } from '../../../host/fake/pdfFile';
import type { DrawnText, Sheet } from '../../../host/types';
import { drawing } from '../../../host/web/drawing';
import { pdfs } from '../../../host/web/pdf';
import { connector } from '../../data/client';
import { testDataLayer } from '../../data/testDataLayer';
import { readSheet } from '../../editor/attachments/sketchFile';
import { followUnsaved } from '../../editor/session/failures';
import { type NoteEditorManager, NoteEditorManagerContext } from '../../editor/session/NoteEditorManager';
import type { RouteParams } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { AnnotateScreen } from '../annotate/AnnotateScreen';
import { InkScreen } from '../ink/InkScreen';
import { textOn } from './marks';
import { TextOnSheet } from './TextOnSheet';

/**
 * Shared by the screens, which get it through the host, and by the upload mock, which reads from
 * it the path it is given.
 */
const files = privateFiles();
/** What the note was given, with the bytes of each file. */
const taken: { filename: string; mime: string; bytes: Uint8Array }[] = [];
/**
 * Looked at in each upload, so a test can fill or empty the disk halfway.
 */
let isFull: boolean;
/**
 * Made anew for each test. Unmounting a screen leaves it alone, which the recovery tests depend
 * on.
 */
let additions: ReturnType<typeof testDataLayer>['additions'];
beforeEach(async () => {
  // Emptied in place, because the mock and the helpers hold on to this same array.
  taken.length = 0;
  isFull = false;
  ({ additions } = testDataLayer({
    Note: () => ({ id: 'n', label: 'Plan', parent: null }),
    Attachment: ({ id }) => ({ id, applicationDataKeys: [], mime: '', filename: id, data: { hash: id } }),
  }));
  // The id counts the uploads that succeeded: the first is `file 1`, and a failed one throws
  // before it is counted.
  vi.spyOn(connector, 'uploadFile').mockImplementation(async ({ filename, mime, path }) => {
    if (isFull) throw new Error('The disk is full');
    const bytes = await files.readBytes(String(path));
    taken.push({ filename: String(filename), mime: String(mime), bytes });
    return { uploadedNodeID: `file ${taken.length}` };
  });
  // Only real fingers can be captured.
  vi.spyOn(Element.prototype, 'setPointerCapture').mockImplementation(() => {});
});
afterEach(() => void vi.restoreAllMocks());

/**
 * The path is the same each time, so a second call overwrites the file of the first.
 */
async function fileOf(bytes: Uint8Array): Promise<string> {
  await files.write('cache/plan', bytes);
  return 'cache/plan';
}
/**
 * At scale 1 a point of the sheet becomes one pixel, so the picture has exactly the given size.
 */
async function pictureOf(width: number, height: number): Promise<string> {
  const { bytes } = await drawing.write({ width, height, marks: [] }, { scale: 1, mime: 'image/png' });
  return fileOf(bytes);
}

/**
 * Places are measured from the top left corner of the paper, not of the window.
 */
type Way = readonly (readonly [x: number, y: number])[];
/**
 * Nothing is shown at first, just to get the device: its host needs `files` before the screen
 * mounts and starts to use them. The redraw then mounts the real screen.
 */
async function open(screen: ReactNode, params: RouteParams, manager: Partial<NoteEditorManager> = {}) {
  const shown = await show(null, { params });
  Object.assign(shown.device.host, { files });
  await shown.redraw(
    <NoteEditorManagerContext.Provider value={manager as NoteEditorManager}>
      {screen}
    </NoteEditorManagerContext.Provider>,
  );
  // A sketch's paper is called Sketch and a picture's goes by its filename, so pictures in these
  // tests have to be named plan.
  const paper = shown.getByRole('img', { name: /Sketch|plan/ });
  // The paper is measured for every event, since it can move or change size between two strokes.
  // `how` comes last, so that it can replace the pointer's id.
  const send = (type: string, [x, y]: readonly [number, number], how: PointerEventInit = {}) => {
    const { left, top } = paper.element().getBoundingClientRect();
    const place = { clientX: left + x, clientY: top + y, bubbles: true };
    paper.element().dispatchEvent(new PointerEvent(type, { pointerId: 1, ...place, ...how }));
  };
  // The first point presses down, later ones move, and the pointer is lifted at the last. A way of
  // a single point is therefore a tap.
  const stroke = async (way: Way, how?: PointerEventInit) => {
    await expect.element(paper).toBeVisible();
    for (const [i, point] of way.entries()) send(i ? 'pointermove' : 'pointerdown', point, how);
    send('pointerup', way.at(-1)!, how);
  };
  const press = (name: string) => shown.getByRole('button', { name, exact: true }).click();
  const take = (name: string) => shown.getByRole('radio', { name, exact: true }).click();
  return { ...shown, send, stroke, press, take };
}

/** The lines of the last sketch that a note was given, as the place where each begins. */
const beginnings = (sheet: Sheet | null) => sheet?.marks.map((mark) => 'points' in mark && mark.points[0]);
/**
 * The lines are read from the uploaded file itself. This throws if nothing was uploaded yet, so
 * wait for the upload first.
 */
const lastSketch = () => readSheet(taken.at(-1)!.bytes);
const across: Way = [
  [50, 100],
  [150, 110],
  [250, 100],
];
/**
 * Begins at [50, 300], far enough down that an eraser or lasso around `across` doesn't touch it.
 */
const below: Way = across.map(([x, y]) => [x, y + 200]);

// The eraser runs down x = 150 from 50 to 150 and crosses `across` at 110, but not `below` at 310.
// Undo brings the line back and redo removes it again, so only the line from [50, 300] is saved.
test('a sketch is changed, undone and kept as lines that can be changed again', async () => {
  const insertResource = vi.fn(async () => {});
  const { stroke, press, take, log, unmount } = await open(<InkScreen />, {
    isNewNote: false,
    // A function here and a plain string in the other tests; the screen has to accept both.
    noteId: async () => 'n',
    insertResource,
  });
  await stroke(across);
  await stroke(below);
  await take('Select Eraser');
  await stroke([
    [150, 50],
    [150, 150],
  ]);
  await press('Undo');
  await press('Redo');
  await press('Done');
  await expect.poll(() => log).toContain('pop');
  expect(insertResource).toHaveBeenCalledExactlyOnceWith('file 1', expect.any(String));
  expect(beginnings(lastSketch())).toEqual([[50, 300]]);
  // The note shows what is drawn, not the empty paper above and below it.
  const picture = await createImageBitmap(new Blob([taken[0]!.bytes as BlobPart]));
  // The line that is left spans 200 by 10 points. Upright paper that wasn't cropped would give a
  // ratio below 1.
  expect(picture.width / picture.height).toBeGreaterThan(5);

  await unmount();
  const updateResource = vi.fn(async () => {});
  const resource = { filename: 'mine.png', reference: 'r' };
  // Opens the sheet that was read back from the first file, so this round also shows that a saved
  // line can be continued. The new line is added behind the old one.
  const again = await open(<InkScreen />, {
    isNewNote: false,
    drawing: { noteId: 'n', sheet: lastSketch(), resourceId: 'old', resource, updateResource },
  });
  await again.stroke(across);
  await again.press('Done');
  await expect.poll(() => updateResource.mock.calls).toEqual([['old', 'file 2', 'r', 'isInk']]);
  expect(beginnings(lastSketch())).toEqual([
    [50, 300],
    [50, 100],
  ]);
});

// Goes through one drawing's life: a failed save, an unmount, a question that is dismissed, a
// recovery, and a last visit in which nothing is left to recover.
test('what can’t be saved stays, and outlives the app', async () => {
  const params = { isNewNote: false, noteId: 'n', insertResource: async () => {} };
  isFull = true;
  const { stroke, press, getByText, log, unmount } = await open(<InkScreen />, params);
  await stroke(across);
  await press('Done');
  await expect.element(getByText('Not saved yet')).toBeVisible();
  await press('OK');
  await stroke(below);
  expect(log).not.toContain('pop');
  // Counts the lines on the first sheet of each addition. The test waits for 2 before it unmounts,
  // as the second line would otherwise perhaps not be stored yet.
  const drawn = () =>
    [...additions.values()].map(
      ({ work }) => (work as { sheets: [number, Sheet][] }).sheets[0]?.[1].marks.length,
    );
  await expect.poll(drawn).toEqual([2]);
  await unmount();

  isFull = false;
  const escaped = await open(<InkScreen />, params);
  await expect.element(escaped.getByText('Lost handwriting found')).toBeVisible();
  // Escape closes the question without an answer. That must not throw the lines away, which the
  // next opening proves by recovering both.
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => escaped.getByText('Lost handwriting found').query()).toBeNull();
  await escaped.unmount();

  const next = await open(<InkScreen />, params);
  await next.press('Recover it');
  await next.press('Done');
  await expect.poll(() => next.log).toContain('pop');
  expect(beginnings(lastSketch())).toEqual([
    [50, 100],
    [50, 300],
  ]);
  await next.unmount();
  const last = await open(<InkScreen />, params);
  // Waits for the paper first. Without that, the question could be absent merely because the
  // screen hasn't got that far.
  await expect.element(last.getByRole('img', { name: 'Sketch' })).toBeVisible();
  expect(last.getByText('Lost handwriting found').query()).toBeNull();
});

test('who draws is told that the account has no room, though the note is open below', async () => {
  // Takes the place of the mock from `beforeEach`, so every upload in this test is refused for
  // lack of room.
  vi.spyOn(connector, 'uploadFile').mockRejectedValue(new ServiceError('LIMIT_REACHED', 'resourceSizeMax'));
  // The follower answers true to whatever it is told. What `followUnsaved` returns is run when the
  // test ends.
  onTestFinished(followUnsaved(() => true));
  const params = { isNewNote: false, noteId: 'n', insertResource: async () => {} };
  const { stroke, press, getByText, log } = await open(<InkScreen />, params);
  await stroke(across);
  // Twice, because the message has to come again at the second attempt and not just at the first.
  for (let tries = 0; tries < 2; tries++) {
    await press('Done');
    await expect.element(getByText(/your account is full/)).toBeVisible();
    await press('OK');
  }
  expect(log).not.toContain('pop');
});

test('lines that were drawn before the app ended come back, though another device has changed the sketch meanwhile', async () => {
  // The `Note` resolver returns this very array, so changing the id in it later is how the other
  // device's change reaches the screens.
  const attachments = [{ id: 'old' }];
  ({ additions } = testDataLayer({
    Note: () => ({ id: 'n', label: 'Plan', parent: null, attachments }),
    Attachment: ({ id }) => ({ id, applicationDataKeys: [], mime: '', filename: id, data: { hash: id } }),
  }));
  // A line of one point, which makes its place in the results easy to recognise.
  const line = (y: number) => ({ color: '#000', width: 2, points: [[50, y]] });
  // Each number becomes one line at that height, in the given order.
  const openSketch = (resourceId: string, ...ys: number[]) =>
    open(<InkScreen />, {
      isNewNote: false,
      drawing: {
        noteId: 'n',
        sheet: { width: 390, height: 600, marks: ys.map(line) },
        resourceId,
        resource: {},
        updateResource: async () => {},
      },
    });
  const first = await openSketch('old', 20);
  await first.stroke(across);
  // The stroke has to be stored before the screen goes, or there would be nothing to recover.
  await expect.poll(() => additions.size).toBe(1);
  await first.unmount();
  // It is offered where it was drawn, as long as that is there.
  const other = await openSketch('other', 30);
  await expect.element(other.getByRole('img', { name: 'Sketch' })).toBeVisible();
  expect(other.getByText('Lost handwriting found').query()).toBeNull();
  await other.unmount();
  // From here on the note no longer has `old`, so its lines are offered in the sketch that is
  // there now.
  attachments[0]!.id = 'changed';
  const { press, log } = await openSketch('changed', 20, 40);
  await press('Recover it');
  await press('Done');
  await expect.poll(() => log).toContain('pop');
  // The stored lines were 20 and 100, and the sketch now has 20 and 40. The line at 20 is in both
  // and comes out once, and the recovered one goes to the end.
  expect(beginnings(lastSketch())).toEqual([
    [50, 20],
    [50, 40],
    [50, 100],
  ]);
});

test.each([
  ['new', {}],
  [
    'a_1',
    {
      drawing: {
        noteId: 'n',
        sheet: { width: 390, height: 600, marks: [] },
        resourceId: 'a:1',
        resource: {},
        updateResource: async () => {},
      },
    },
  ],
])('what an earlier version of the app has left of a drawing comes back (%s)', async (name, drawing) => {
  const marks = [{ color: '#000', width: 2, points: [[50, 20]] }];
  // `work` is a bare list of pairs here, whereas newer additions hold that list under `sheets`.
  // The maker's name ends in `new` or in the resource's id, with the colon of `a:1` written as an
  // underscore.
  additions.set('1', {
    note: '',
    maker: `drawing ${name}`,
    work: [[0, { width: 390, height: 600, marks }]],
  });
  const params = { isNewNote: false, noteId: 'n', insertResource: async () => {}, ...drawing };
  const { press, log } = await open(<InkScreen />, params);
  await press('Recover it');
  await press('Done');
  await expect.poll(() => log).toContain('pop');
  expect(beginnings(lastSketch())).toEqual([[50, 20]]);
  // Once saved, the old addition has to go, or it would be offered again. It may go a moment after
  // the screen, hence the poll.
  await expect.poll(() => additions.size).toBe(0);
});

test('a sketch whose app ends before the note shows it comes into the note by itself, and is offered no more', async () => {
  // A promise that stays pending holds the save at the point where the file is uploaded but the
  // note hasn't shown it, as if the app ended there.
  const neverEnds = new Promise<void>(() => {});
  const insertResource = vi.fn(() => neverEnds);
  const { stroke, press } = await open(<InkScreen />, { isNewNote: false, noteId: 'n', insertResource });
  await stroke(across);
  // Before Done, the lines are kept as a drawing that can be recovered.
  await expect.poll(() => [...additions.values()].map(({ maker }) => maker)).toEqual(['drawing new']);
  await press('Done');
  await expect.poll(() => insertResource.mock.calls).toHaveLength(1);
  // `attachDrawing` remembers the finished file before it forgets the lines, so exactly one
  // addition is left: a file for the note, without a maker that would offer it as a drawing.
  expect([...additions.values()]).toMatchObject([{ note: 'n', files: [{ mime: 'image/png' }] }]);
  expect([...additions.values()][0]).not.toHaveProperty('maker');
});

test.each([
  ['sketch', <InkScreen key="" />],
  ['picture that is drawn on', <AnnotateScreen key="" />],
])('a %s whose note was deleted meanwhile gets a note of its own', async (_, screen) => {
  testDataLayer({
    Note({ id }) {
      // Only the deleted note fails; the one that `createNote` returns is found.
      if (id === 'n') throw new NotFoundError('n', 'It was deleted');
      return { id, label: 'Untitled', parent: null };
    },
    Attachment: ({ id }) => ({ id, applicationDataKeys: [], mime: '', filename: id, data: { hash: id } }),
  });
  const showFiles = vi.fn(async () => {});
  // One set of parameters serves both screens. Both ways into the note's page reject, so the
  // drawing can't get in through the old page either.
  const params = {
    noteId: 'n',
    insertResource: () => Promise.reject(new Error('The page is gone')),
    updateResource: () => Promise.reject(new Error('The page is gone')),
    path: await pictureOf(400, 600),
    resourceId: 'old',
    resource: { filename: 'plan.png', mime: 'image/png' },
  };
  const { stroke, press } = await open(screen, params, { createNote: async () => 'new', showFiles });
  await stroke(across);
  await press('Done');
  // Looking up the deleted note fails before anything is uploaded, so the upload for the new note
  // is the first and is called `file 1`.
  await expect.poll(() => showFiles.mock.calls).toMatchObject([['new', [{ hash: 'file 1' }]]]);
});

test('a hand that rests beside the pen draws nothing', async () => {
  const { send, stroke, press } = await open(<InkScreen />, {
    isNewNote: false,
    noteId: 'n',
    insertResource: async () => {},
  });
  // Each pointer has its own id, so that the hand can stay down while the pen draws. The first
  // stroke uses neither and comes before any pen is seen.
  const pen = { pointerId: 2, pointerType: 'pen', pressure: 0.8 };
  const hand = { pointerId: 3, pointerType: 'touch' };
  await stroke(below);
  // The hand goes down and moves but isn't lifted before the pen's stroke.
  send('pointerdown', [300, 500], hand);
  send('pointermove', [310, 510], hand);
  await stroke(across, pen);
  // The pen is up again by now, and still the hand must not draw.
  await stroke(below, hand);
  await press('Done');
  await expect.poll(() => taken).toHaveLength(1);
  // The stroke before the pen counts, and so does the pen's own, whose points carry the pressure
  // as a third number. Nothing of the hand is left.
  expect(beginnings(lastSketch())).toEqual([
    [50, 300],
    [50, 100, 0.8],
  ]);
});

test('a picture is drawn on in its own size, and a type that can’t be written becomes another', async () => {
  const updateResource = vi.fn(async () => {});
  const setViewMode = vi.fn();
  const { stroke, press, take, getByRole, log } = await open(<AnnotateScreen />, {
    path: await pictureOf(1000, 500),
    noteId: 'n',
    resourceId: 'old',
    resource: { filename: 'plan.gif', mime: 'image/gif', reference: 'r' },
    updateResource,
    setViewMode,
  });
  // The picture is 366 points wide, and lies in the middle of the window.
  await expect.element(getByRole('img', { name: 'plan.gif' })).toBeVisible();
  // The window is 390 wide, which leaves 12 at either side. At a scale of 0.366 the picture's 500
  // pixels are 183 points high.
  const top = (getByRole('img', { name: 'plan.gif' }).element().clientHeight - 183) / 2;
  await take('Shapes');
  await take('Rectangle Tool');
  // In the picture's pixels this runs from about 101 to 199 in both directions, as 37 / 0.366 is
  // 101 and 73 / 0.366 is 199.
  await stroke([
    [12 + 37, top + 37],
    [12 + 73, top + 73],
  ]);
  await take('Text Tool');
  await stroke([[200, top + 100]]);
  await getByRole('textbox').fill('Here');
  // The field is still open. `TextOnSheet` hands over its words when it loses the focus or is
  // removed, so they must not be lost here.
  await press('Done');
  await expect.poll(() => log).toContain('pop');
  expect(updateResource.mock.calls).toEqual([['old', 'file 1', 'r']]);
  expect(setViewMode).toHaveBeenCalledExactlyOnceWith(false);
  expect(taken[0]).toMatchObject({ filename: 'plan.png', mime: 'image/png' });

  const picture = await createImageBitmap(new Blob([taken[0]!.bytes as BlobPart]));
  expect([picture.width, picture.height]).toEqual([1000, 500]);
  const pen = new OffscreenCanvas(1000, 500).getContext('2d')!;
  pen.drawImage(picture, 0, 0);
  // The bare picture is opaque white, 255 in each channel, so a lower value means that something
  // was drawn.
  const isDrawnOn = (x: number, y: number, width = 1, height = 1) =>
    pen.getImageData(x, y, width, height).data.some((value) => value < 255);
  // The first point lies on the rectangle's upper edge, the second in its middle, which has to
  // stay unfilled.
  expect(isDrawnOn(150, 100)).toBe(true);
  expect(isDrawnOn(150, 150)).toBe(false);
  // The tap at 188 points from the left is pixel 514, and 100 points down is pixel 273, so the
  // letters begin within this area.
  expect(isDrawnOn(510, 230, 100, 50)).toBe(true);
});

test('a sketch that is begun above the keyboard is drawn where the finger is once that has closed', async () => {
  const { stroke, press, getByTestId, getByRole, log } = await open(
    <View testID="screen" style={{ height: 400 }}>
      <InkScreen />
    </View>,
    { isNewNote: false, noteId: 'n', insertResource: async () => {} },
  );
  await expect.element(getByRole('img', { name: 'Sketch' })).toBeVisible();
  // Changed only after the paper was visible, so that it was first laid out for the small height.
  (getByTestId('screen').element() as HTMLElement).style.height = '800px';
  // The paper finds its new place.
  await wait(200);
  await stroke(across);
  await press('Done');
  await expect.poll(() => log).toContain('pop');
  // The same numbers as in `across`: neither the place nor the scale of the first layout may
  // linger.
  expect(beginnings(lastSketch())).toEqual([[50, 100]]);
});

test('the keyboard covers a picture instead of making it smaller, and not the words that are typed on it', async () => {
  const { stroke, take, getByTestId, getByRole, device } = await open(
    <View testID="screen" style={{ height: 800 }}>
      <AnnotateScreen />
    </View>,
    {
      path: await pictureOf(300, 500),
      noteId: 'n',
      resourceId: 'old',
      resource: { filename: 'plan.png', mime: 'image/png' },
      updateResource: async () => {},
      setViewMode() {},
    },
  );
  await take('Text Tool');
  const paper = getByRole('img', { name: 'plan.png' }).element();
  const { clientHeight } = paper;
  // A tap 100 points above the lower edge, where the keyboard will come.
  await stroke([[150, clientHeight - 100]]);
  const field = getByRole('textbox');
  await expect.element(field).toBeVisible();
  // The viewport is shared with the tests that follow, so it is put back even if this one fails.
  onTestFinished(() => page.viewport(390, 844));
  // A keyboard of 400 shows in three ways: the screen gets shorter, the device reports it, and the
  // window shrinks from 844 to 444. The change of window height is what makes `TextOnSheet` scroll
  // its field into view.
  (getByTestId('screen').element() as HTMLElement).style.height = '400px';
  device.showKeyboard(400, 0);
  await page.viewport(390, 444);
  await expect.poll(() => field.element().getBoundingClientRect().bottom).toBeLessThan(400);
  // The paper keeps its height although half of the screen is covered.
  expect(paper.clientHeight).toBe(clientHeight);
});

test('a text near the edge of a narrow picture is written on the picture, where it will be drawn', async () => {
  // The sheet ends at 120 + 150 = 270 in the window. The text begins at 130 of 150, so longer
  // words have to move left or go on to another line.
  const size = { width: 150, height: 300 };
  const widthOf = (line: string) => drawing.textWidth(line, 20);
  const textOf = (words: string) => textOn(size, words, [130, 50], { color: 'red', width: 20 }, widthOf);
  const shown = await show(null);
  // The field measures its lines with the host's `drawing`, so that has to be there before the
  // field is drawn.
  Object.assign(shown.device.host, { drawing });
  const zoom = { x: 120, y: 0, scale: 1 };
  await shown.redraw(
    <TextOnSheet zoom={zoom} sheetWidth={size.width} textOf={textOf} first="" onDone={() => {}} />,
  );
  const field = shown.getByRole('textbox');
  // An empty field, a single word that may have to shift, and a sentence too long for one line.
  for (const words of ['', 'Oven', 'The oven is at eye level']) {
    await field.fill(words);
    const { left, right } = field.element().getBoundingClientRect();
    expect(right).toBeLessThanOrEqual(zoom.x + size.width);
    // Its border and padding lie before the letters.
    const { at, width = 0 } = textOf(words);
    // The 5 is 4 of padding and 1 of border.
    expect(left + 5).toBeCloseTo(zoom.x + at[0], 1);
    // Letters that are written from the right begin at the other end.
    const { paddingRight } = getComputedStyle(field.element());
    expect(Math.abs(right - Number.parseFloat(paddingRight) - (zoom.x + at[0] + width))).toBeLessThan(4);
  }
});

test.each(['ltr', 'rtl'])(
  'each line of a text is drawn where it was typed, whatever the language of the app (%s)',
  async (dir) => {
    // The direction is set on the whole document and must make no difference: both runs expect the
    // same pixels.
    document.dir = dir;
    onTestFinished(() => {
      document.dir = '';
    });
    // A long line and a short one from right to left, then one from left to right.
    const lines = 'الباب الكبير\nهنا\nHi';
    const text: DrawnText = { text: lines, at: [100, 15], color: 'black', size: 20 };
    const { bytes } = await drawing.write(
      { width: 200, height: 80, marks: [text] },
      { scale: 1, mime: 'image/png' },
    );
    const pen = new OffscreenCanvas(200, 80).getContext('2d')!;
    pen.drawImage(await createImageBitmap(new Blob([bytes as BlobPart])), 0, 0);
    // Looks for ink in a square of 20 by 20 pixels. The first line is centred at 15, so its square
    // begins at 5, and each next line lies 24 lower.
    const isDrawnOn = (x: number, line: number) =>
      pen.getImageData(x, 5 + 24 * line, 20, 20).data.some((value) => value < 255);
    // Just before the text, at its left edge, and near the right edge of the longest line.
    const places = [75, 100, 155];
    // The long line fills both edges, the short one from right to left keeps to the right, and the
    // Latin one to the left. Nothing may be drawn before the text's left edge.
    expect([0, 1, 2].map((line) => places.map((x) => isDrawnOn(x, line)))).toEqual([
      [false, true, true],
      [false, false, true],
      [false, true, false],
    ]);
  },
);

test('what is hidden in a PDF is gone from its file, and its other pages stay as they are', async () => {
  const { stroke, press, take, getByRole, log } = await open(<AnnotateScreen />, {
    path: await fileOf(pdfOfPages(['4711', 'second'])),
    noteId: 'n',
    resourceId: 'old',
    resource: { filename: 'plan.pdf', mime: 'application/pdf' },
    updateResource: async () => {},
    setViewMode() {},
  });
  await take('Pixelate');
  // The page lies in the middle of this room, so the area to hide is counted from half its height.
  const room = getByRole('img', { name: 'plan.pdf' }).element();
  const middle = room.clientHeight / 2;
  await stroke([
    [20, middle - 40],
    [370, middle + 20],
  ]);
  await press('Done');
  await expect.poll(() => log).toContain('pop');
  // The uploaded bytes are opened again and searched for text, since a cover drawn over the words
  // would look the same while they could still be read out.
  const pdf = await pdfs(files).open(taken[0]!.bytes);
  // The last one lists what was drawn.
  expect(await Promise.all(pdf.pages.map((_, page) => pdf.textOf(page)))).toEqual(['', 'second', '']);
  pdf.close();
});

test('paper grows below what is drawn, and a lasso takes hold of it', async () => {
  const { stroke, press, take, getByRole } = await open(<InkScreen />, {
    isNewNote: false,
    noteId: 'n',
    insertResource: async () => {},
  });
  await stroke(across);
  await stroke([
    [50, 600],
    [250, 610],
  ]);
  await take('Select Lasso');
  // Encloses the whole of `across`, between 100 and 110, and stays clear of the line at 600.
  await stroke([
    [20, 60],
    [300, 60],
    [300, 150],
    [20, 150],
  ]);
  await press('Delete');
  // The button belongs to the selection and goes with it.
  expect(getByRole('button', { name: 'Delete' }).query()).toBeNull();
  await press('Done');
  await expect.poll(() => taken).toHaveLength(1);
  expect(beginnings(lastSketch())).toEqual([[50, 600]]);
  // The lowest line ends at 610, so the sheet reaches well below what is drawn.
  expect(lastSketch()!.height).toBeGreaterThan(900);
});

test('whoever has wiped a new drawing is asked before it is gone', async () => {
  // No `insertResource` is given, as this test leaves without saving.
  const { stroke, press, take, getByText, log } = await open(<InkScreen />, {
    isNewNote: false,
    noteId: 'n',
  });
  await stroke(across);
  await take('Select Eraser');
  // Wipes the only line. The paper is as empty as at the start, yet closing must still ask,
  // because there were changes.
  await stroke([
    [150, 50],
    [150, 150],
  ]);
  await press('Close current screen');
  await expect.element(getByText('Discard changes?')).toBeVisible();
  expect(log).not.toContain('pop');
  await press('Discard');
  await expect.poll(() => log).toContain('pop');
});

test('an arrow gets the colour that is chosen for it, also if the tool has that already', async () => {
  const { stroke, press, take, getByRole } = await open(<AnnotateScreen />, {
    path: await pictureOf(400, 800),
    noteId: 'n',
    resourceId: 'old',
    resource: { filename: 'plan.png', mime: 'image/png' },
  });
  // The colours of the lines on the first sheet as they are stored, with false for a mark that has
  // none.
  const colors = () =>
    [...additions.values()].flatMap(({ work }) =>
      (work as { sheets: [number, Sheet][] }).sheets[0]![1].marks.map(
        (mark) => 'color' in mark && mark.color,
      ),
    );
  const choose = async (name: string) => {
    await press('Color and width');
    await take(name);
  };
  await expect.element(getByRole('img', { name: 'plan.png' })).toBeVisible();
  await stroke(below);
  // Waits until the arrow is stored, then reads its colour, which is whatever the tool began with.
  const [red] = await expect.poll(colors).toHaveLength(1).then(colors);
  await choose('Blue');
  // A tap on the arrow's middle, at [150, 310], takes hold of it instead of drawing a second one.
  await stroke([below[1]!]);
  await choose('Width 5');
  // The tool is blue by now and the arrow isn't. Changing just the width must not carry the tool's
  // colour over.
  await expect.poll(colors).toEqual([red]);
  await choose('Blue');
  // Blue is no change for the tool, but it is for the arrow, so the choice has to reach the arrow
  // all the same.
  await expect.poll(colors).toEqual(['rgb(50, 143, 246)']);
});
