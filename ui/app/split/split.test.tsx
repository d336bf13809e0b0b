import { useContext } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { TraitCollectionContext, useTraitCollection } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { Navigator, RouteKeyContext } from '../navigation/controller';
import { NavigationRoot } from '../navigation/library';
import { SplitView, SplitViewContext, useShowFirstItemInSplitViewDetailEffect } from './SplitView';
import { SplitViewBarContext } from './SplitViewBar';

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

const widths: number[] = [];
const setDetailViewWidth = (width: number) => void widths.push(width);
function Lists({ isCovered }: { isCovered: boolean }) {
  const bar = useContext(SplitViewBarContext);
  const traitCollection = { ...useTraitCollection(), isHorizontalSizeCompact: false };
  return (
    <TraitCollectionContext.Provider value={{ traitCollection }}>
      <SplitViewBarContext.Provider value={{ ...bar, setDetailViewWidth }}>
        <View style={{ width: 900, height: 400, display: isCovered ? 'none' : 'flex' }}>
          <SplitView master={null} detail={null} />
        </View>
      </SplitViewBarContext.Provider>
    </TraitCollectionContext.Provider>
  );
}

test('a list under another screen says nothing of the room beside it, where that one has its buttons', async () => {
  const { redraw } = await show(<Lists isCovered={false} />);
  await expect.poll(() => widths.length).toBe(1);
  await redraw(<Lists isCovered />);
  await wait(200);
  expect(widths).toEqual([expect.any(Number)]);
});
