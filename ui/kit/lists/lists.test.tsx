/*
 * Tries the kit's lists and moving controls in a real browser, and judges them by what is laid
 * out, focused or reported. A test mounts its view with `show`, hands it new props with `redraw`,
 * and polls where scrolling, observers or animations finish later than the call that caused them.
 * Several tests share the same ten thousand notes, whose numbers serve as item, key and text, so
 * an expected place is plain arithmetic. Widths are reckoned for a screen 390 wide.
 */
import { useState } from 'react';
import { Pressable, View } from 'react-native';
import { afterEach, expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import {
  animateNextLayout,
  Carousel,
  CtaButton,
  DraggableView,
  DropdownItemBox,
  EmptyStateContainer,
  FadeInOut,
  KeyboardHidingView,
  KeyboardHidingViewBehavior,
  ProgressBar,
  SlideCarousel,
  Swipeable,
  setForceDownload,
  HalcyonText as Text,
  VirtualList,
  type VirtualListHandle,
} from '..';
import { drag, show, wait } from '../testScreen';

// A fake clock left behind would stall the waits of the next test. `void` keeps the returned
// object from the runner.
afterEach(() => void vi.useRealTimers());
/**
 * Exact, or "Row 1" would also find "Row 10" and "Row 100".
 */
const text = (value: string) => page.getByText(value, { exact: true });
/**
 * The callback runs before its frame is painted, so whoever needs the result of a frame waits for
 * two.
 */
const frame = () => new Promise((resolve) => requestAnimationFrame(resolve));

/**
 * At a height of 80 they make a list of 800,000.
 */
const notes = Array.from({ length: 10_000 }, (_, id) => id);
/**
 * Row n starts at n * 80, with no header to add. The scroll positions below rely on that.
 */
const list = (data: readonly number[]) => (
  <VirtualList
    testID="list"
    data={data}
    keyOf={String}
    rowHeight={80}
    renderItem={(id) => <Text>{`Row ${id}`}</Text>}
  />
);
/** Every tenth row is a header of its own height. */
const heightOf = (id: number) => (id % 10 === 0 ? 40 : 80);

test('a row that fails leaves the others as they are, and is drawn again when asked', async () => {
  // Read when the row draws, but no state: changing it draws nothing by itself. Only the press on
  // "Try again" can bring Row b back.
  let isBroken = true;
  const row = (id: string) => {
    if (id === 'b' && isBroken) throw new Error('A row without a note');
    return <Text>{`Row ${id}`}</Text>;
  };
  await show(<VirtualList data={['a', 'b', 'c']} keyOf={String} rowHeight={80} renderItem={row} />);
  await expect.element(text('Row c')).toBeVisible();
  isBroken = false;
  await text('Try again').click();
  await expect.element(text('Row b')).toBeVisible();
});

test('a list shows its rows again after it was hidden while it reported its place, and when it becomes lower', async () => {
  const row = (id: number) => <Text>{`Row ${id}`}</Text>;
  await show(
    <View testID="screen">
      <View style={{ height: 600 }}>
        <VirtualList testID="list" data={notes} keyOf={String} rowHeight={80} renderItem={row} />
      </View>
    </View>,
  );
  await expect.element(text('Row 0')).toBeVisible();
  const scroller = page.getByTestId('list').element();
  const screen = page.getByTestId('screen').element() as HTMLElement;
  // 80,000 / 80 = 1000, so Row 1000 is at the very top and Row 1001 is whole below it.
  scroller.scrollTop = 80_000;
  await expect.element(text('Row 1001')).toBeVisible();
  screen.style.display = 'none';
  // A hidden scroller reports a place of 0. If the list believed it, it would come back at its
  // first rows.
  scroller.dispatchEvent(new Event('scroll'));
  await wait(200);
  screen.style.display = '';
  await expect.element(text('Row 1001')).toBeVisible();
  // As for a keyboard.
  (screen.firstElementChild as HTMLElement).style.height = '300px';
  // The new height must have arrived before the wait starts. Row 1001 lies 80 to 160 below the
  // top, so it also fits into 300.
  await expect.poll(() => scroller.clientHeight).toBe(300);
  await wait(200);
  await expect.element(text('Row 1001')).toBeVisible();
});

test('a list at its end stays there while its last rows move to the top, one after another', async () => {
  const low = (data: readonly number[]) => <View style={{ height: 400 }}>{list(data)}</View>;
  const { redraw } = await show(low(notes));
  const scroller = page.getByTestId('list').element();
  // 800,000 - 400 = 799,600, with the rows 9995 to 9999 in view.
  const end = scroller.scrollHeight - scroller.clientHeight;
  scroller.scrollTop = end;
  await expect.element(text('Row 9999')).toBeVisible();
  // Until the list has told that it stands.
  await wait(200);
  // Each round puts one more of the last notes in front, so the rows in view move down by 80,
  // further than the list can scroll. It must remember the place it got, not the one it wanted:
  // the wanted one would reach 799,920 after four rounds, where only the last row counts as
  // visible, and the fifth round would follow that row to the top.
  for (let moved = 1; moved <= 8; moved++)
    await redraw(low([...notes.slice(-moved), ...notes.slice(0, -moved)]));
  expect(scroller.scrollTop).toBe(end);
});

test('a long list keeps at most five screens of rows, and never shows a gap', async () => {
  let list: VirtualListHandle | null = null;
  await show(
    <VirtualList
      ref={(handle) => {
        list = handle;
      }}
      testID="list"
      data={notes}
      keyOf={String}
      rowHeight={heightOf}
      stickyIndices={notes.filter((id) => id % 10 === 0)}
      header={<View style={{ height: 100 }} />}
      renderItem={(id) => (
        <View testID={`row-${id}`} style={{ height: heightOf(id), backgroundColor: 'white' }} />
      )}
    />,
  );
  const scroller = page.getByTestId('list').element();
  // Counts all mounted rows, also those out of view, and the sticky ones.
  const rows = () =>
    [...scroller.querySelectorAll('[data-testid^=row-]')].map((row) => row.getBoundingClientRect());
  await expect.poll(() => rows().length).toBeGreaterThan(10);
  const gaps: number[] = [];
  // Steps of 130 match no row height, so the edges fall at changing places within the rows.
  for (let step = 1; step <= 60; step++) {
    scroller.scrollTop = step * 130;
    // Two frames: one for the list to hear of the scroll and draw, one to be sure that it is laid
    // out.
    await frame();
    await frame();
    const { top, bottom } = scroller.getBoundingClientRect();
    const shown = rows().filter((row) => row.bottom > top && row.top < bottom);
    // The lowest edge that rows reach within the list. With no row in view it is -Infinity, which
    // counts as a gap too.
    const covered = Math.max(...shown.map((row) => row.bottom));
    if (covered < bottom - 1) gaps.push(step);
  }
  expect(gaps).toEqual([]);
  const height = rows().reduce((sum, row) => sum + row.height, 0);
  // The rows reach 1.25 screens above the visible one and about 1.42 below, some 3.7 in all. The
  // rest allows for rows cut by these edges and for sticky ones.
  expect(height).toBeLessThanOrEqual(5 * scroller.clientHeight);

  // Ten rows take 40 + 9 * 80 = 760, so Row 9000 starts at 900 * 760 = 684,000, and the header
  // adds 100. Without that 100 it would miss the top.
  list!.scrollToIndex(9000, false);
  await expect.element(page.getByTestId('row-9000')).toBeInViewport();
  const at = page.getByTestId('row-9000').element().getBoundingClientRect().top;
  expect(Math.abs(at - scroller.getBoundingClientRect().top)).toBeLessThanOrEqual(1);
});

test('by key, a long list is one stop: arrows lead through its rows, and what lies behind one comes next', async () => {
  const row = (id: number) => (
    <Swipeable rightButtons={[<CtaButton key="trash" text={`Trash ${id}`} />]}>
      <Pressable role="button" style={{ height: 80, backgroundColor: 'white' }}>
        <Text>{`Row ${id}`}</Text>
      </Pressable>
    </Swipeable>
  );
  await show(
    <>
      <View style={{ height: 400 }}>
        <VirtualList data={notes} keyOf={String} rowHeight={80} renderItem={row} />
      </View>
      <CtaButton text="Behind" />
    </>,
  );
  text('Row 0').element().closest('button')!.focus();
  // Each key goes on from where the one before left the focus, so the order counts. After
  // "Behind", going back enters the list at Row 4, the last one in view: 400 / 80 = 5 rows, 0 to
  // 4.
  const way = [
    ['{ArrowDown}', 'Row 1'],
    ['{ArrowDown}', 'Row 2'],
    ['{Tab}', 'Trash 2'],
    ['{ArrowUp}', 'Row 1'],
    ['{Tab}', 'Trash 1'],
    ['{Tab}', 'Behind'],
    ['{Shift>}{Tab}{/Shift}', 'Row 4'],
  ] as const;
  for (const [key, expected] of way) {
    await userEvent.keyboard(key);
    // The whole text is compared, so focus on something larger that merely contains the row would
    // fail.
    await expect.poll(() => document.activeElement?.textContent).toBe(expected);
  }
});

test('the focus goes to the row that takes the place of the one that has gone', async () => {
  const row = (id: number) => (
    <Pressable role="button">
      <Text>{`Row ${id}`}</Text>
    </Pressable>
  );
  const list = (data: number[]) => <VirtualList data={data} keyOf={String} rowHeight={80} renderItem={row} />;
  const { redraw } = await show(list([0, 1, 2]));
  text('Row 1').element().closest('button')!.focus();
  // The focused row was second, and Row 2 is second now.
  await redraw(list([0, 2]));
  await expect.poll(() => document.activeElement?.textContent).toBe('Row 2');
  // No row is left in second place, so the focus falls back to the last one there is.
  await redraw(list([0]));
  await expect.poll(() => document.activeElement?.textContent).toBe('Row 0');
});

// The last value is how far the scroll position must move: two new rows above give 2 * 80 = 160,
// three lost ones -3 * 80 = -240. In the third case Row 50 leaves for the top and the rows from 51
// on keep their place, so nothing may move, though the first visible row did.
test.each([
  ['rows come above', [-2, -1, ...notes], 160],
  ['rows above go', notes.slice(3), -240],
  ['the first visible row goes to the top', [50, ...notes.filter((id) => id !== 50)], 0],
])('what is read stays in place when %s', async (_, next, moved) => {
  const { redraw } = await show(list(notes));
  const scroller = page.getByTestId('list').element();
  // Ten into Row 50, so that the first visible row is a cut one.
  scroller.scrollTop = 50 * 80 + 10;
  const row = page.getByText('Row 52', { exact: true });
  await expect.element(row).toBeVisible();
  const at = row.element().getBoundingClientRect().top;
  await redraw(list(next));
  expect(scroller.scrollTop).toBe(50 * 80 + 10 + moved);
  // The scroll position alone could be right while the rows are drawn elsewhere, so the place on
  // the screen is checked as well.
  expect(row.element().getBoundingClientRect().top).toBe(at);
});

test('a pull at the top fetches once, and its spinner goes after two seconds at most', async () => {
  // It never settles, so the spinner can't go because the download has ended, only because its
  // time is up.
  const download = vi.fn(() => new Promise(() => {}));
  setForceDownload(download);
  const { device } = await show(
    <EmptyStateContainer mainText="Nothing here" secondaryText="Tap <b>New note</b>" />,
  );
  const area = text('Nothing here').element();
  const spinner = () => page.getByRole('progressbar').query();
  await drag(area, [
    [0, 20],
    [0, 60],
  ]);
  // A pull of 60 is too short to count.
  expect(download).not.toHaveBeenCalled();
  // Now the pull is long enough, but without a connection it must not fetch either.
  device.setReachable(false);
  await wait(20);
  await drag(area, [
    [0, 40],
    [0, 260],
  ]);
  expect(download).not.toHaveBeenCalled();
  device.setReachable(true);
  await wait(20);
  await drag(area, [
    [0, 40],
    [0, 260],
  ]);
  expect(download).toHaveBeenCalledOnce();
  await expect.poll(spinner).not.toBeNull();
  // Two seconds and some slack for a slow machine.
  await expect.poll(spinner, { timeout: 2600 }).toBeNull();
});

test('a row that a finger pulls down with its list is no longer pressed', async () => {
  const log: unknown[] = [];
  const list = (
    <VirtualList
      data={['Row']}
      keyOf={String}
      rowHeight={80}
      refresh={{ refreshing: false, onRefresh: () => log.push('refresh') }}
      renderItem={(name) => (
        <Pressable onPressIn={() => log.push('in')} onPressOut={() => log.push('out')}>
          <Text>{name}</Text>
        </Pressable>
      )}
    />
  );
  await show(list);
  const path = [0, 20, 60, 120, 200].map((y) => [0, y] as const);
  await drag(text('Row').element(), path, 100);
  // The press must end before the refresh is asked for, and neither may be reported twice.
  expect(log).toEqual(['in', 'out', 'refresh']);
});

function Panel() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <View>
      {isOpen && <View testID="new" style={{ height: 100 }} />}
      <Pressable
        role="button"
        testID="below"
        style={{ height: 40 }}
        onPress={() => {
          // Called before the state changes, since it is the layout after this call that glides.
          animateNextLayout(200);
          setIsOpen(!isOpen);
        }}
      >
        <View testID="inside" style={{ height: 20 }} />
      </Pressable>
    </View>
  );
}
/** All that has moved a view, also what is over by now: a busy machine may look later. */
function movements() {
  // The spy still runs the real method and notes the element and the animation of each call. It
  // must be set before the press that starts them, and is taken off when the test ends.
  const animate = vi.spyOn(Element.prototype, 'animate');
  onTestFinished(() => animate.mockRestore());
  const { mock } = animate;
  return (testID: string) => {
    const view = page.getByTestId(testID).element();
    // Results and contexts share their index, so this finds the animations started on that very
    // element.
    return mock.results.filter((_, i) => mock.contexts[i] === view).map(({ value }) => value as Animation);
  };
}
test('what a change of layout moves glides to its place', async () => {
  await show(<Panel />);
  const movementsOf = movements();
  const below = page.getByTestId('below');
  const start = below.element().getBoundingClientRect().top;
  await below.click();
  await expect.poll(() => movementsOf('below')).toHaveLength(1);
  const moving = movementsOf('below');
  // It is carried along by its parent; a movement of its own would shift it twice.
  expect(movementsOf('inside')).toHaveLength(0);
  moving[0]!.pause();
  // The layout is already 100 lower. At time 0 the animation has to hold the view where it was, or
  // it would jump before it glides.
  moving[0]!.currentTime = 0;
  expect(below.element().getBoundingClientRect().top).toBeCloseTo(start, 0);
  moving[0]!.finish();
  expect(below.element().getBoundingClientRect().top).toBeCloseTo(start + 100, 0);
  expect(movementsOf('new')).toHaveLength(1);
});

test('what turns back on its way does so from where it is', async () => {
  await show(<Panel />);
  const below = page.getByTestId('below').element() as HTMLElement;
  const top = () => below.getBoundingClientRect().top;
  const start = top();
  const movementsOf = movements();
  // Freezes the latest movement at a given time, so that the places can be compared without a race
  // against the clock.
  const halt = async (time: number) => {
    await frame();
    await frame();
    const moving = movementsOf('below').at(-1)!;
    moving.pause();
    moving.currentTime = time;
    return moving;
  };
  below.click();
  await halt(100);
  const onTheWay = top();
  // 100 of 200 milliseconds is half the time, and half of the 100 it has to go.
  expect(onTheWay).toBeCloseTo(start + 50, 0);
  below.click();
  const back = await halt(0);
  // The way back must begin at about 50, not at 100, where the layout had already put the view.
  expect(top()).toBeCloseTo(onTheWay, 0);
  back.finish();
  expect(top()).toBeCloseTo(start, 0);
});

test('a progress bar reports its end once, hides, and comes back', async () => {
  const complete = vi.fn();
  const bar = (progress: number) => (
    <ProgressBar progress={progress} width={200} hideOnComplete onDownloadAnimationComplete={complete} />
  );
  const shown = () => page.getByRole('progressbar').query();
  const { redraw } = await show(bar(50));
  expect(shown()).not.toBeNull();
  await redraw(bar(100));
  await expect.poll(shown).toBeNull();
  // Still once at the end of the test: coming back at 30 and leaving at -1 are no completions.
  expect(complete).toHaveBeenCalledOnce();
  await redraw(bar(30));
  await expect.poll(shown).not.toBeNull();
  // A negative progress hides the bar without having reached the end.
  await redraw(bar(-1));
  await expect.poll(shown).toBeNull();
  expect(complete).toHaveBeenCalledOnce();
});

test('a dropdown follows presses, not its owner once it was made', async () => {
  const box = (open: boolean) => <DropdownItemBox title="Question" description="Answer" open={open} />;
  const { redraw } = await show(box(true));
  const isOpen = () => page.getByRole('button').element().getAttribute('aria-expanded');
  // `open` only counts when the box is mounted, so a later false changes nothing.
  await redraw(box(false));
  expect(isOpen()).toBe('true');
  // The second tap doesn't open it again.
  await text('Question').dblClick();
  // Two presses that both counted would leave it at "true" again.
  await expect.poll(isOpen).toBe('false');
});

test('a panel is pulled up by its handle and flung down to close', async () => {
  const close = vi.fn();
  const states: boolean[] = [];
  await show(
    <DraggableView childHeight={200} maxHeight={500} close={close} isListScrollable>
      {({ isExpanded }) => {
        // Notes the state at each draw; the last entry is the current one.
        states.push(isExpanded);
        return <View testID="content" style={{ height: 200 }} />;
      }}
    </DraggableView>,
  );
  const content = page.getByTestId('content').element();
  await drag(content, [
    [0, -10],
    [0, -40],
    [0, -80],
  ]);
  await expect.poll(() => states.at(-1)).toBe(true);
  // With a scrollable list inside, a pull down on the content belongs to that list, so it must not
  // close the panel. The same path on the handle does.
  await drag(content, [
    [0, 10],
    [0, 60],
    [0, 120],
  ]);
  expect(close).not.toHaveBeenCalled();
  // Found by its place just before the content's parent, so a change of the panel's structure
  // breaks this line.
  const handle = content.parentElement!.previousElementSibling!;
  await drag(handle, [
    [0, 10],
    [0, 60],
    [0, 120],
  ]);
  expect(close).toHaveBeenCalledOnce();
});

test('a carousel tells which page a finger has brought, and goes where its owner says', async () => {
  const changed = vi.fn();
  const pages = (selectedIndex: number) => (
    <Carousel selectedIndex={selectedIndex} onPageChanged={changed}>
      {['one', 'two', 'three'].map((label) => (
        <Text key={label}>{label}</Text>
      ))}
    </Carousel>
  );
  const { redraw } = await show(pages(0));
  const scroller = () => text('one').element().closest('[class*=overflow]')!;
  // Three pages of 390 each. Before they are laid out there is nothing to scroll.
  await expect.poll(() => scroller().scrollWidth).toBe(3 * 390);
  // Returns the calls so that the poll repeats the scroll until one has been reported. Setting the
  // same place again does nothing.
  const swipe = () => {
    // It may still be on its way to its first page.
    scroller().scrollLeft = 390;
    return changed.mock.calls;
  };
  await expect.poll(swipe).toEqual([[1]]);
  // The owner first accepts the page that was swiped to, and then asks for the third, at 2 * 390 =
  // 780.
  await redraw(pages(1));
  await redraw(pages(2));
  await expect.poll(() => scroller().scrollLeft).toBe(780);
  await wait(150);
  // The window gets wider, which scrolls back at once. On a busy phone the pages follow later.
  const box = scroller() as HTMLElement;
  box.style.width = '800px';
  expect(box.scrollLeft).toBeLessThan(390);
  box.dispatchEvent(new Event('scroll'));
  const start = performance.now();
  // Blocks the thread on purpose, so that timers and frames come late.
  while (performance.now() - start < 100);
  // Still the third page, at the new width: 2 * 800 = 1600.
  await expect.poll(() => box.scrollLeft).toBe(1600);
  await wait(150);
  // Only the swipe counts. Neither the owner's choice nor the wider window may be reported as a
  // new page.
  expect(changed).toHaveBeenCalledOnce();
});

test('slides share the width of their pages, and a swipe ends at a page', async () => {
  const slides = [1, 2, 3, 4].map((id) => (
    <View key={id} testID={`slide-${id}`} style={{ flex: 1, height: 50 }} />
  ));
  await show(<SlideCarousel slides={slides} itemsPerInterval={2} />);
  const third = page.getByTestId('slide-3').element();
  // Two slides to a page of 390 are 195 each, and the third one opens the second page.
  expect(third.getBoundingClientRect()).toMatchObject({ left: 390, width: 195 });
  const scroller = third.parentElement!.parentElement!;
  scroller.scrollBy({ left: 300 });
  // 300 is nearer to 390 than to 0, so the scroller has to settle on the second page.
  await expect.poll(() => scroller.scrollLeft).toBe(390);
  const colours = () =>
    [...scroller.nextElementSibling!.children].map((dot) => getComputedStyle(dot).backgroundColor);
  // Four slides make two pages, hence two dots, and the second has the other colour.
  await expect.poll(colours).toEqual(['rgb(204, 204, 204)', 'rgb(61, 165, 219)']);
});

test('what hides does so: with the keyboard, or when its fade says visible', async () => {
  const { device } = await show(
    <>
      <KeyboardHidingView behavior={KeyboardHidingViewBehavior.HideWhenKeyboardIsShowing}>
        <Text>{'Toolbar'}</Text>
      </KeyboardHidingView>
      <FadeInOut visible ignoreInitial>
        <Text>{'Faded'}</Text>
      </FadeInOut>
    </>,
  );
  // Not polled: with `ignoreInitial` the content is faded out from the start, without a fade to
  // wait for.
  expect(getComputedStyle(text('Faded').element().parentElement!).opacity).toBe('0');
  device.showKeyboard(300);
  await expect.poll(() => text('Toolbar').query()).toBeNull();
  device.showKeyboard(0);
  await expect.element(text('Toolbar')).toBeVisible();
});

test('what fades out is seen until it has, and is then no place for the focus', async () => {
  // Mind the sense of the prop: true fades the content out, false shows it.
  const fade = (visible: boolean) => (
    <FadeInOut visible={visible} duration={200}>
      <Text>{'Faded'}</Text>
    </FadeInOut>
  );
  const { redraw } = await show(fade(false));
  // Opacity alone would leave the content within reach of the Tab key; hidden visibility takes it
  // out.
  const visibility = () => getComputedStyle(text('Faded').element()).visibility;
  expect(visibility()).toBe('visible');
  await redraw(fade(true));
  // Right after the change the fade still runs, so it must not be hidden yet.
  expect(visibility()).toBe('visible');
  await expect.poll(visibility).toBe('hidden');
  await redraw(fade(false));
  // On the way back it has to be visible at once, or the fade in would not be seen.
  expect(visibility()).toBe('visible');
});
