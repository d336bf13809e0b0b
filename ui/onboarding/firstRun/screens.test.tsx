/*
 * Tries out the parts of the first-run screens: the list of answers, the changing headings, the
 * recap that makes the first note, and the fitting of pictures. The screens are really drawn and
 * pressed, with mocks for their callbacks and a test data layer for requests. Much of what is
 * checked is timing, so fixed waits stand where something must not have happened yet, or not
 * twice, and polling where something is still to come.
 */
import { expect, test, vi } from 'vitest';
import { StorageError } from '../../../core/errors';
import { translateCadenzoPartial } from '../../app/Cadenzo';
import { Navigator, NavigatorContext } from '../../app/navigation/controller';
import { CadenzoContext, CadenzoPropState, defaultProps } from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { show, wait } from '../../kit/testScreen';
import { AnimatedHeaderContainer } from './AnimatedHeaderContainer';
import { fitImage } from './HalcyonImage';
import { PickerList } from './PickerList';
import { Recap } from './Recap';

const cadenzo = {
  cadenzoPropState: CadenzoPropState.ValidFetched,
  cadenzoProps: defaultProps,
  loading: false,
  translateCadenzoPartial,
};

test('a question waits for its answer, and goes on once', async () => {
  const asked = { onContinue: vi.fn(), nextHeaderStep: vi.fn(), scrollToEnd: vi.fn() };
  // Kept outside React, so a press doesn't change which answer is selected until `redraw` hands
  // over a new list.
  const chosen: string[] = [];
  const list = () => (
    <CadenzoContext.Provider value={cadenzo}>
      <PickerList
        {...asked}
        pickers={['Tea', 'Coffee'].map((title) => ({
          itemKey: title,
          title,
          isSelected: chosen.at(-1) === title,
          onPress: () => void chosen.push(title),
          asset: () => <i />,
        }))}
      />
    </CadenzoContext.Provider>
  );
  const { getByRole, redraw, container } = await show(list());
  const answer = getByRole('radio', { name: 'Coffee' });
  const goOn = getByRole('button', { name: 'Continue' });
  await wait(1000);
  expect(container.querySelector('[role="radio"]')).toBeNull();
  await getByRole('radio', { name: 'Tea' }).click();
  await answer.click();
  await redraw(list());
  expect(chosen).toEqual(['Tea', 'Coffee']);
  // Each answer explains itself in another number of lines.
  expect(asked.scrollToEnd).toHaveBeenCalledTimes(2);
  // Measured before going on, to show that the answers then move up by more than 50 pixels.
  const below = answer.element().getBoundingClientRect().top;
  await goOn.click();
  await expect.element(goOn).not.toBeInTheDocument();
  await expect.element(answer).toHaveAttribute('aria-disabled', 'true');
  expect(asked.nextHeaderStep).toHaveBeenCalledOnce();
  await wait(1000);
  expect(answer.element().getBoundingClientRect().top).toBeLessThan(below - 50);
  expect(asked.onContinue).not.toHaveBeenCalled();
  // Whoever doesn't want to wait touches the screen.
  dispatchEvent(new PointerEvent('pointerdown'));
  // A second touch must not lead to a second call. The wait after it gives such a call the time to
  // show up.
  dispatchEvent(new PointerEvent('pointerdown'));
  await wait(2500);
  expect(asked.onContinue).toHaveBeenCalledOnce();
});

test('the last of several headings is shown, however fast they change', async () => {
  const order = ['one', 'two', 'three', 'notifications', 'last'];
  const headers = order.map((name) => <p key={name}>{name}</p>);
  const at = (step: number) => <AnimatedHeaderContainer headers={headers} headersOrder={order} step={step} />;
  const { redraw, container } = await show(at(0));
  const shown = () => container.querySelector('p')?.textContent;
  await redraw(at(1));
  await wait(700);
  expect(shown()).toBe('two');
  await redraw(at(2));
  await expect.poll(shown).toBe('three');
  await redraw(at(3));
  // There is no wait between these two steps, so `last` is asked for before the change to
  // `notifications` has had time to finish.
  await redraw(at(4));
  await expect.poll(shown).toBe('last');
  // The focus has to follow to the final heading as well, not just the picture.
  await expect.poll(() => document.activeElement?.textContent).toBe('last');
});

test('the first note is made when it is asked for, and only once', async () => {
  const { asked } = testDataLayer({
    // The 50 ms leave time to see the button disabled while the request is under way. `setTimeout`
    // passes its last argument on to `done`.
    noteCreate: () => new Promise((done) => setTimeout(done, 50, { result: 'first' })),
  });
  const onContinue = vi.fn();
  const { getByRole } = await show(
    <NavigatorContext.Provider value={new Navigator({ Home: null } as never)}>
      <Recap selectedUser="work" selectedGoal="creative" onContinue={onContinue} />
    </NavigatorContext.Provider>,
  );
  const button = getByRole('button', { name: 'Create your first note' });
  await expect.element(button).toBeVisible();
  // Showing the recap must not create a note by itself.
  expect(asked).toEqual([]);
  await button.click();
  await expect.element(button).toBeDisabled();
  await expect.poll(() => onContinue.mock.calls).toEqual([['first']]);
  expect(asked).toEqual(['noteCreate']);
});

test('who is to get a first note on a device without any room hears why there is none', async () => {
  testDataLayer({
    noteCreate() {
      throw new StorageError('full', 'database or disk is full');
    },
  });
  // `expect.unreachable` throws when it is called, so the first run must not go on as if there
  // were a note.
  const { getByRole } = await show(
    <NavigatorContext.Provider value={new Navigator({ Home: null } as never)}>
      <Recap selectedUser="work" selectedGoal="creative" onContinue={expect.unreachable} />
    </NavigatorContext.Provider>,
  );
  await getByRole('button', { name: 'Create your first note' }).click();
  await expect.element(getByRole('alertdialog').getByText('Your device is full')).toBeVisible();
});

// By default a picture is scaled to fit and centred: 200 by 100 in a square of 100 is halved to
// 100 by 50, which leaves 25 above it. Without `fillParent` it keeps its size, and centring puts
// its left edge at (100 - 200) / 2 = -50. Without `centerInParent` it stays in the top left
// corner. If a side is unknown, it takes the whole area.
test.each([
  [{ width: 200, height: 100 }, {}, { width: 100, height: 50, top: 25, left: 0 }],
  [{ width: 200, height: 100 }, { fillParent: false }, { width: 200, height: 100, top: 0, left: -50 }],
  [{ width: 50, height: 100 }, { centerInParent: false }, { width: 50, height: 100, top: 0, left: 0 }],
  [{ width: 50 }, {}, { width: 100, height: 100, top: 0, left: 0 }],
])('a picture of %o with %o lies in its area', (size, place, frame) => {
  expect(fitImage({ width: 100, height: 100 }, size, place)).toEqual(frame);
});
