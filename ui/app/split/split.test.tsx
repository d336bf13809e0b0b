import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { Navigator, RouteKeyContext } from '../navigation/controller';
import { NavigationRoot } from '../navigation/library';
import { SplitViewContext, useShowFirstItemInSplitViewDetailEffect } from './SplitView';

interface Props {
  items?: string[];
  selected?: string | null;
  isSplit?: boolean;
}
const shown: string[] = [];
function List({ items, selected }: Props) {
  useShowFirstItemInSplitViewDetailEffect(items, (item) => shown.push(item), selected);
  return null;
}

test('beside a list its first item is shown, until the user has chosen one', async () => {
  const navigator = new Navigator({ List: null, Settings: null });
  const draw = ({ isSplit = true, ...list }: Props) => (
    <NavigationRoot navigator={navigator}>
      <RouteKeyContext.Provider value={navigator.state.routes[0]!.key}>
        <SplitViewContext.Provider value={{ isSplitMounted: isSplit, isFocusedFunc: () => true }}>
          <List {...list} />
        </SplitViewContext.Provider>
      </RouteKeyContext.Provider>
    </NavigationRoot>
  );
  const { rerender } = await render(draw({}));
  const after = async (props: Props) => {
    shown.length = 0;
    await rerender(draw(props));
    return shown.join();
  };
  expect(await after({ items: ['a', 'b'] })).toBe('a');
  expect(await after({ items: ['b', 'a'] })).toBe('');
  expect(await after({ items: ['c', 'b', 'a'] })).toBe('c');
  expect(await after({ items: ['d'], selected: 'c' })).toBe('');
  expect(await after({ items: ['d', 'e'], isSplit: false })).toBe('');
  expect(await after({ items: ['d', 'e'] })).toBe('d');
  // Opening something would close what lies over the list.
  navigator.root.push('Settings');
  expect(await after({ items: ['f', 'd', 'e'] })).toBe('');
  navigator.back();
  await expect.poll(() => shown).toEqual(['f']);
});
