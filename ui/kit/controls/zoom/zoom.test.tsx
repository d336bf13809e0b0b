/*
 * Drives the zoom controls in a real browser and compares the positions, scales and crop boxes
 * they report with exact numbers. Gestures go through `touch`, which sends them over the browser's
 * debugging protocol. The callbacks store what they get in `seen` or `crops`, and the tests poll
 * for the expected value. Within a test, each gesture starts from where the last one ended, so
 * their order matters.
 */
import { View } from 'react-native';
import { expect, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { show, wait } from '../../testScreen';
import { CropFrame } from './CropFrame';
import { ImageCropper } from './ImageCropper';
import { ZoomableView } from './ZoomableView';
import type { Box, Zoom } from './zoom';

interface Protocol {
  send(method: string, params: object): Promise<void>;
}
type Point = readonly [x: number, y: number];
/** Real fingers, which go down at the first places and move to the next ones. */
async function touch(...steps: (readonly Point[])[]): Promise<void> {
  const browser = cdp() as unknown as Protocol;
  // The tests run in an iframe, but the protocol counts from the corner of the outer page. If the
  // frame begins at 100 and is drawn at half its size, x = 150 is sent as 100 + 150 * 0.5 = 175.
  const frame = window.frameElement as HTMLElement;
  const outer = frame.getBoundingClientRect();
  const scale = outer.width / frame.clientWidth;
  for (const [i, points] of steps.entries()) {
    // A finger is known by its index, so each step must list the fingers in the same order.
    const touchPoints = points.map(([x, y], id) => ({
      x: outer.left + x * scale,
      y: outer.top + y * scale,
      id,
    }));
    const type = i ? 'touchMove' : 'touchStart';
    await browser.send('Input.dispatchTouchEvent', { type, touchPoints });
  }
  // A finger that rests before it is lifted throws nothing.
  await wait(80);
  await browser.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
}
const content = { width: 800, height: 600 };
const rounded = (values: object) =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, Math.round(value * 100) / 100]));

test('what lies below two fingers stays below them, and no gap is left at the edges', async () => {
  const seen: Zoom[] = [];
  const onTap = vi.fn();
  await show(
    <View style={{ width: 400, height: 300 }}>
      <ZoomableView
        content={content}
        accessibilityLabel="Plan"
        onTap={onTap}
        onZoom={(zoom) => seen.push(zoom)}
        style={{ flex: 1 }}
      >
        <View />
      </ZoomableView>
    </View>,
  );
  const last = () => rounded(seen.at(-1)!);
  await expect.poll(last).toEqual({ x: 0, y: 0, scale: 0.5 });
  // The fingers double their distance around (200, 150), and move by 20.
  await touch(
    [
      [150, 150],
      [250, 150],
    ],
    [
      [100, 150],
      [300, 150],
    ],
    [
      [120, 150],
      [320, 150],
    ],
  );
  // The middle of the fingers, (200, 150), lies on content point (400, 300) at scale 0.5. At scale
  // 1, with the middle at (220, 150), x = 220 - 400 = -180 and y = 150 - 300 = -150.
  await expect.poll(last).toEqual({ x: -180, y: -150, scale: 1 });
  await touch([[200, 150]], [[300, 250]], [[390, 290]]);
  // The finger moves by (190, 140). That would give x = 10 and a gap at the left, so x stops at 0,
  // while y = -150 + 140 = -10 is allowed.
  await expect.poll(last).toEqual({ x: 0, y: -10, scale: 1 });
  expect(onTap).not.toHaveBeenCalled();
  await touch([[100, 100]]);
  expect(onTap.mock.calls.map(([at]) => rounded(at))).toEqual([{ x: 100, y: 110 }]);

  const plan = page.getByRole('group', { name: 'Plan' });
  (plan.element() as HTMLElement).focus();
  await userEvent.keyboard('{ArrowRight}');
  await expect.poll(last).toEqual({ x: -60, y: -10, scale: 1 });
  await userEvent.keyboard('0');
  await expect.poll(last).toEqual({ x: 0, y: 0, scale: 0.5 });
});

test('a sheet on which one finger draws rests once the two that have moved it are lifted', async () => {
  const seen: boolean[] = [];
  await show(
    <View style={{ width: 400, height: 300 }}>
      <ZoomableView
        content={content}
        fingers={2}
        accessibilityLabel="Sheet"
        onZoom={(_, isMoving) => seen.push(isMoving)}
        style={{ flex: 1 }}
      >
        <View />
      </ZoomableView>
    </View>,
  );
  const [left, right, farRight] = [100, 200, 300].map((x): Point => [x, 150]);
  await touch([left!, right!], [left!, farRight!]);
  // Without this, the next check could pass even if the gesture had never been noticed.
  expect(seen).toContain(true);
  await expect.poll(() => seen.at(-1)).toBe(false);
});

test('what was measured while the window changed has its right size afterwards', async () => {
  const seen: Zoom[] = [];
  const { getByTestId } = await show(
    <View testID="room" style={{ width: 400, height: 300 }}>
      <ZoomableView
        content={content}
        accessibilityLabel="Plan"
        onZoom={(zoom) => seen.push(zoom)}
        style={{ flex: 1 }}
      >
        <View />
      </ZoomableView>
    </View>,
  );
  const scale = () => seen.at(-1)?.scale;
  await expect.poll(scale).toBe(0.5);
  const { style } = getByTestId('room').element() as HTMLElement;
  // This fits at 240 / 600 = 0.4. The height then drops to 60 for a moment, which would fit at
  // 0.1, and that scale must not remain.
  style.height = '240px';
  requestAnimationFrame(() => {
    // Right before it is measured.
    setTimeout(() => {
      style.height = '60px';
    });
    requestAnimationFrame(() => {
      style.height = '240px';
    });
  });
  // The scale may be 0.4 before the drop too, so polling at once could pass too early.
  await wait(200);
  await expect.poll(scale).toBe(0.4);
});

test('once a phone is turned back, what was moved is as large as before', async () => {
  const seen: Zoom[] = [];
  const plan = (width: number) => (
    <View style={{ width, height: 300 }}>
      <ZoomableView
        content={content}
        accessibilityLabel="Plan"
        start="width"
        onZoom={(zoom) => seen.push(zoom)}
        style={{ flex: 1 }}
      >
        <View />
      </ZoomableView>
    </View>
  );
  const { redraw } = await show(plan(200));
  const last = () => rounded(seen.at(-1)!);
  await expect.poll(last).toMatchObject({ scale: 0.25 });
  (page.getByRole('group', { name: 'Plan' }).element() as HTMLElement).focus();
  // Without this key press, only the untouched start position would be tested.
  await userEvent.keyboard('{ArrowUp}');
  await redraw(plan(400));
  await expect.poll(last).toMatchObject({ scale: 0.5 });
  await redraw(plan(200));
  await expect.poll(last).toMatchObject({ scale: 0.25 });
});

test('a fixed frame keeps its shape and stays full; a free one is drawn by its corners', async () => {
  const crops: Record<string, Box> = {};
  const frame = (name: string, aspectRatio?: number) => (
    <View style={{ width: 390, height: 300 }}>
      <CropFrame
        size={content}
        aspectRatio={aspectRatio}
        accessibilityLabel={name}
        onChange={(crop) => {
          crops[name] = crop;
        }}
      >
        <View />
      </CropFrame>
    </View>
  );
  await show(
    <>
      {frame('fixed', 2)}
      {frame('free')}
    </>,
  );
  // With a ratio of 2, the full width of 800 gives a height of 400, centred at y = (600 - 400) / 2
  // = 100.
  await expect
    .poll(() => crops)
    .toEqual({
      fixed: { x: 0, y: 100, width: 800, height: 400 },
      free: { x: 0, y: 0, width: 800, height: 600 },
    });
  await touch([[100, 150]], [[100, 170]], [[100, 290]]);
  await expect.poll(() => crops.fixed).toEqual({ x: 0, y: 0, width: 800, height: 400 });
  // The free picture is 336 by 252 points large, in the middle of the lower half.
  await touch([[27, 324]], [[40, 330]], [[27 + 84, 324 + 42]]);
  // The picture is drawn at 336 / 800 = 0.42, so dragging the top left corner by (84, 42) cuts off
  // 200 at the left and 100 at the top.
  await expect.poll(() => rounded(crops.free!)).toEqual({ x: 200, y: 100, width: 600, height: 500 });
  // Here the finger moves the frame and not the picture, so dragging left lowers x. It stops at 0,
  // and the crop keeps its size.
  await touch([[200, 450]], [[200, 440]], [[0, 450]]);
  await expect.poll(() => rounded(crops.free!)).toEqual({ x: 0, y: 100, width: 600, height: 500 });
});

test('the chosen part is written into a new file', async () => {
  const onDone = vi.fn();
  const getCachedResourceForUrl = async () => ({ uri: 'data:,', release() {} });
  const picture = { path: 'photo', ...content };
  const { redraw, device: phone } = await show(null);
  // The stub must be in place before the cropper is drawn, so `null` is shown first to get the
  // device.
  Object.assign(phone.host.resourceCache, { getCachedResourceForUrl });
  await redraw(
    <ImageCropper
      picture={picture}
      aspectRatio={1}
      change={{ maxWidth: 512 }}
      accessibilityLabel="Frame"
      doneText="Select"
      cancelText="Cancel"
      onDone={onDone}
      onCancel={() => {}}
      onError={() => {}}
    />,
  );
  await page.getByRole('button', { name: 'Select' }).click();
  await expect.poll(() => onDone.mock.calls.length).toBe(1);
  // The largest square in 800 by 600 is 600 wide, so centred it begins at x = (800 - 600) / 2 =
  // 100.
  const crop = { x: 100, y: 0, width: 600, height: 600 };
  expect(phone.pictures.changes).toEqual([{ maxWidth: 512, crop }]);
});
