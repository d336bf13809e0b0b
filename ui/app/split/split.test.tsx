/*
 * Checks in a real browser how a list and its chosen item behave when items, focus, covering
 * screens or the window's width change. The first test drives the hook for the first item through
 * a list that draws nothing and records each call. The second collects the widths that the split
 * view reports, and the third runs the real bar provider and navigator while somebody types. Size
 * classes are overridden through the trait context, so the results don't depend on the size of the
 * test window.
 */
import { useContext } from 'react';
import { Pressable, Text, TextInput, View } from 'react-native';
import { expect, test } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { type Navigation, TraitCollectionContext, useTraitCollection } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import { Navigator, RouteKeyContext } from '../navigation/controller';
import { NavigationRoot, NavigatorLevel } from '../navigation/library';
import { namesOf, type RouteTable } from '../navigation/routes';
import { SplitView, SplitViewContext, useShowFirstItemInSplitViewDetailEffect } from './SplitView';
import { SplitViewBarContext, SplitViewBarProvider } from './SplitViewBar';

interface Props {
  items?: string[];
  selected?: string | null;
  isSplit?: boolean;
}
/**
 * Shared with the list below; it has to be emptied before each step, or earlier calls would show
 * up in the next result.
 */
const shown: string[] = [];
function List({ items, selected }: Props) {
  useShowFirstItemInSplitViewDetailEffect(items, (item) => shown.push(item), selected);
  return null;
}

test('beside a list its first item is shown, until the user has chosen one', async () => {
  const navigator = new Navigator({ List: null, Settings: null });
  // Without `isSplit`, the list counts as standing beside its detail.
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
  // The effect depends on the number of items, not on which comes first: it stays at two, so
  // nothing is shown again.
  expect(await after({ items: ['b', 'a'] })).toBe('');
  // Three items instead of two run the effect again, and nothing is selected.
  expect(await after({ items: ['c', 'b', 'a'] })).toBe('c');
  // The count changes here too, but a selection exists.
  expect(await after({ items: ['d'], selected: 'c' })).toBe('');
  expect(await after({ items: ['d', 'e'], isSplit: false })).toBe('');
  // The count is still two; this time it is the return of the split that runs the effect.
  expect(await after({ items: ['d', 'e'] })).toBe('d');
  // Opening something would close what lies over the list.
  navigator.root.push('Settings');
  // The list has lost the focus to the pushed screen, so even a new count shows nothing.
  expect(await after({ items: ['f', 'd', 'e'] })).toBe('');
  navigator.back();
  // Regaining the focus runs the effect with the items of the last draw. The navigator triggers
  // this itself, without `after`, hence the polling.
  await expect.poll(() => shown).toEqual(['f']);
});

const widths: number[] = [];
const setDetailViewWidth = (width: number) => void widths.push(width);
function Lists({ isCovered }: { isCovered: boolean }) {
  const bar = useContext(SplitViewBarContext);
  // Forces a wide window, since the split view measures its second half only when it draws one.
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
  // A layout report comes after the drawing, so a wrong one needs time to arrive before the list
  // of widths is checked.
  await wait(200);
  expect(widths).toEqual([expect.any(Number)]);
});

/**
 * Focusing the field marks the note as being edited. The field holds its own text, so that a
 * remount would lose it.
 */
function Note({ navigation }: { navigation: Navigation }) {
  const { setIsDetailFullWidth } = useContext(SplitViewBarContext);
  return (
    <>
      <TextInput aria-label="Note" onFocus={() => navigation.setParams({ isNoteInEditState: true })} />
      <Pressable role="button" onPress={() => setIsDetailFullWidth(false)}>
        <Text>Back</Text>
      </Pressable>
    </>
  );
}
const panes = { master: () => () => <Text>List</Text>, detail: () => Note };
/**
 * The name `NoteList` matters: the provider keeps a note in front only over routes that it knows
 * as splitting.
 */
const table: RouteTable = {
  Drawer: {
    navigator: {
      routes: {
        Main: {
          navigator: {
            routes: { NoteList: { navigator: { kind: 'single', routes: { NoteEditorDetail: { panes } } } } },
          },
        },
      },
    },
  },
};
function Window({ isNarrow, navigator }: { isNarrow: boolean; navigator: Navigator }) {
  const traitCollection = { ...useTraitCollection(), isHorizontalSizeCompact: isNarrow };
  return (
    <TraitCollectionContext.Provider value={{ traitCollection }}>
      <NavigationRoot navigator={navigator}>
        <SplitViewBarProvider>
          <NavigatorLevel config={{ routes: table }} />
        </SplitViewBarProvider>
      </NavigationRoot>
    </TraitCollectionContext.Provider>
  );
}

test('who writes beside a list goes on writing when the window becomes too narrow for both, and wide again', async () => {
  const navigator = new Navigator(namesOf(table));
  const { redraw, getByRole, getByText } = await show(<Window isNarrow={false} navigator={navigator} />);
  const resize = (isNarrow: boolean) => redraw(<Window isNarrow={isNarrow} navigator={navigator} />);
  const note = getByRole('textbox', { name: 'Note' });
  // What is only read gives way to the list.
  await expect.element(note).toBeVisible();
  // Nothing has been focused yet, so narrowing leaves the list alone and unmounts the note.
  await resize(true);
  await expect.element(note).not.toBeInTheDocument();
  await resize(false);
  await note.click();
  // The field is clicked once, before the loop. Each letter therefore arrives only if the same
  // field keeps its focus through the resize.
  for (const [isNarrow, word] of [
    [true, 'a'],
    [false, 'b'],
    [true, 'c'],
  ] as const) {
    await resize(isNarrow);
    await wait(50);
    await userEvent.keyboard(word);
  }
  // Any remount on the way would have dropped the earlier letters.
  await expect.element(note).toHaveValue('abc');
  // The loop ended narrow, with the note kept over its list; the button's
  // `setIsDetailFullWidth(false)` ends that.
  await getByText('Back').click();
  await expect.element(note).not.toBeInTheDocument();
  await expect.element(getByText('List')).toBeVisible();
});
