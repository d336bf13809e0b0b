/*
 * Runs the gallery screen in a real browser and checks what people see together with what the
 * screen asks of the note. The callbacks passed as params write into an array, so a test can
 * compare both the calls and their order. Positions are read from the scrolling element itself,
 * because the ring, the snapping and the handling of touches show up there. The steps within a
 * test build on each other: each starts from the image that the step before left in view.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { show } from '../../kit/testScreen';
import { ImageGalleryScreen } from './ImageGalleryScreen';

/**
 * The hash is part of the drawing, so different hashes give different URLs. The annotation test
 * relies on this when it derives a resource ID from the URL.
 */
const drawingOf = (hash: string) =>
  `data:image/svg+xml,${encodeURIComponent(`<svg xmlns="http://www.w3.org/2000/svg" id="${hash}"/>`)}`;
const items = ['a', 'b', 'c'].map((hash) => ({
  resource: { hash, url: drawingOf(hash), filename: `${hash}.png` },
  naturalWidth: 800,
  naturalHeight: 600,
}));

test('the images lie in a ring, and the one in view is deleted', async () => {
  const done: unknown[] = [];
  const { getByRole, log } = await show(<ImageGalleryScreen />, {
    params: {
      items,
      startIndex: 2,
      // `push` returns the new length, which is at least 1, so this reports that the image was
      // found and the deletion may go on.
      select: async (image: unknown) => done.push(image) > 0,
      delete: () => void done.push('delete'),
      onClose: () => void done.push('close'),
    },
  });
  const count = getByRole('status');
  await expect.element(count).toHaveTextContent('3 of 3');
  await expect.element(getByRole('img', { name: 'c.png' })).toBeInViewport();
  // From the last image, at index 2, the next one is the first: the count goes from 3 to 1.
  await getByRole('button', { name: 'Next image' }).click();
  await expect.element(count).toHaveTextContent('1 of 3');
  await expect.element(getByRole('img', { name: 'a.png' })).toBeInViewport();

  let scroller = getByRole('img', { name: 'a.png' }).element();
  // Climbs from the picture to the element that scrolls sideways, since that one has no role or
  // name to find it by.
  while (getComputedStyle(scroller).overflowX !== 'auto') scroller = scroller.parentElement!;
  // It doesn't stop between two images.
  const place = scroller.scrollLeft;
  // Scroll snapping has to undo these 100 pixels by the time the position is read again.
  scroller.scrollLeft += 100;
  expect(scroller.scrollLeft).toBe(place);

  // A finger leads past the first one.
  /** Presses before the images have come to rest. */
  const swipeAndDelete = async () => {
    // The listener is added before the scrolling starts, otherwise the event could be missed and
    // the promise would never resolve.
    const hasMoved = new Promise((moved) => scroller.addEventListener('scroll', moved, { once: true }));
    scroller.scrollTo({ left: 0 });
    await hasMoved;
    // A direct `click()` acts at once. The locator's own click could wait until the button is
    // stable, and the images might be at rest by then.
    (getByRole('button', { name: 'Delete image' }).element() as HTMLElement).click();
  };
  // The press was for an image that the finger now takes away.
  await swipeAndDelete();
  // The touch comes while the deletion is still waiting, and has to cancel it: `done` is still
  // empty further down.
  scroller.dispatchEvent(new TouchEvent('touchstart', { bubbles: true }));
  await expect.element(count).toHaveTextContent('3 of 3');
  await getByRole('button', { name: 'Next image' }).click();
  await expect.element(getByRole('img', { name: 'a.png' })).toBeInViewport();
  expect(done).toEqual([]);

  // A finger holds them on the way to the other end, and then lets go.
  const end = scroller.scrollWidth - scroller.clientWidth;
  // Without snapping, the position 100 pixels before the end can be held, as a finger would hold
  // it.
  scroller.style.scrollSnapType = 'none';
  scroller.scrollLeft = end - 100;
  // Leaves time for a wrong jump to happen: while the images are held between two places, the
  // screen must not move them.
  await new Promise((resolve) => setTimeout(resolve, 300));
  expect(scroller.scrollLeft).toBe(end - 100);
  scroller.style.scrollSnapType = '';
  scroller.scrollLeft = end;
  // A swipe that begins before they lead on isn't the browser's "back".
  const { left, top, width, height } = scroller.getBoundingClientRect();
  // Takes whatever lies at the centre of the scroller, because the touched element's own style
  // decides whether the browser may pan.
  const touched = document.elementFromPoint(left + width / 2, top + height / 2)!;
  expect(getComputedStyle(touched).touchAction).toBe('none');
  // Quick swipes lead once around, to the image that was shown before.
  await expect.element(getByRole('img', { name: 'a.png' })).toBeInViewport();

  await swipeAndDelete();
  // The order counts: the image is selected in the note first, then deleted, and the gallery
  // closes last. `place` is 0 because no equal image comes before this one.
  await expect.poll(() => done).toEqual([{ hash: 'c', place: 0 }, 'delete', 'close']);
  await expect.element(count).toHaveTextContent('3 of 3');
  expect(log).toContain('pop');
});

// Three equal images, the first of them part of a contact. Next leads from index 2 around to index
// 0, where there is no delete button, and Previous leads back to index 2. That image has place 1,
// not 2, so the part isn't counted.
test('of equal images each is known by its place, and one that is part of a contact isn’t changed here', async () => {
  const done: unknown[] = [];
  const [same] = items;
  await show(<ImageGalleryScreen />, {
    params: {
      items: [{ ...same, isPart: true }, same, { ...same }],
      startIndex: 2,
      // A length is never below 0, so this reports that the image is gone, and `delete` must not
      // be called.
      select: async (image: unknown) => done.push(image) < 0,
      delete: () => void done.push('delete'),
    },
  });
  const remove = page.getByRole('button', { name: 'Delete image' });
  await page.getByRole('button', { name: 'Next image' }).click();
  await expect.element(remove).not.toBeInTheDocument();
  await page.getByRole('button', { name: 'Previous image' }).click();
  await remove.click();
  // What has gone meanwhile takes nothing else with it.
  await expect.poll(() => done).toEqual([{ hash: 'a', place: 1 }]);
});

test('a single image has neither a number nor neighbours', async () => {
  const { getByRole } = await show(<ImageGalleryScreen />, { params: { items: items.slice(0, 1) } });
  await expect.element(getByRole('img', { name: 'a.png' })).toBeInViewport();
  expect(getByRole('status').query()).toBeNull();
  expect(getByRole('button', { name: 'Delete image' }).query()).toBeNull();
});

// The screen hands its own update function to `annotate`. Calling it has to reach the note's
// `update` with the same arguments and also exchange the picture on show.
test('an image that was drawn on takes the place of the old one, here and in the note', async () => {
  const replaced: unknown[] = [];
  const tall = { width: 100, height: 400 };
  const known: Record<string, object> = {
    new: { hash: 'd', url: drawingOf('d'), filename: 'd.png', ...tall },
  };
  const { getByRole } = await show(<ImageGalleryScreen />, {
    params: {
      items: items.map((item) => ({ ...item, resource: { ...item.resource, mime: 'image/png' } })),
      startIndex: 1,
      delete() {},
      resourceManager: {
        resourceIdForURL: async (url: string) => `id of ${url}`,
        ceResource: async (id: string) => known[id],
      },
      update: async (...ids: unknown[]) => void replaced.push(ids),
      // Stands for a drawing that is finished at once: it reports the new resource without opening
      // anything.
      annotate: async (_: unknown, id: string, update: (...ids: unknown[]) => Promise<void>) =>
        update(id, 'new', 'reference', 'isInk'),
    },
  });
  await getByRole('button', { name: 'Annotate image' }).click();
  await expect.element(getByRole('img', { name: 'd.png' })).toBeInViewport();
  // The new picture is measured by its own 100 by 400, not by the 800 by 600 of the one it
  // replaced.
  expect(getByRole('img', { name: 'd.png' }).element().getBoundingClientRect()).toMatchObject(tall);
  expect(replaced).toEqual([[`id of ${drawingOf('b')}`, 'new', 'reference', 'isInk']]);
  // The new image has kept index 1, so the next one is still `c.png`.
  await getByRole('button', { name: 'Next image' }).click();
  await expect.element(getByRole('img', { name: 'c.png' })).toBeInViewport();
});
