/*
 * Checks the home board's mutators, its widget query and the rules for feature versions and IDs.
 * The tests that need a graph build their own with boardGraph, which installs the board plugin and
 * runs boardCreateHome first, so a board and its widgets are there from the start. They change it
 * through run or ops, then read it back through the query, node fields or edges. Since ops returns
 * the operations of a mutator, an empty list proves that a call changed nothing. The last two
 * tests use the protocol helpers without a graph.
 */
import { expect, test } from 'vitest';
import { md5 } from '../../core/md5';
import { createTraceContext } from '../../core/trace';
import { BoardFeatureSchemaManager, homeBoardID, homeWidgetID, widgetTypes } from '../../protocol/boards';
import { link, ref } from '../model/mutators/common';
import { testGraph, USER } from '../model/mutators/testGraph';
import { getQDBoardPlugin } from '.';

const HOME = homeBoardID(USER);
const LEVEL = { serviceLevel: 'BASIC' };
const SCHEMA = { calendar: true, tasks: true };

/**
 * With the default empty schema no optional feature is switched on, so a test that needs calendar
 * or tasks has to pass its own.
 */
async function boardGraph(schema: Record<string, boolean> = {}) {
  const boardPluginFeatures = { schema, optimisticConflictDetectionEnabled: true };
  const g = await testGraph({ plugins: [getQDBoardPlugin()], featureFlags: { boardPluginFeatures } });
  await g.run('boardCreateHome', LEVEL);
  const trc = () => createTraceContext('test');
  return {
    ...g,
    // The mutation still takes effect: after noteDelete is called this way, the pins are gone. The
    // copy keeps shared constants such as LEVEL out of the engine's hands.
    ops: async (name: string, params: object) => (await g.engine.runMutator(trc(), name, { ...params })).ops,
    // Throws for a widget that doesn't exist, so absence has to be checked with g.get instead.
    fields: async (id: string) => (await g.get('Widget', id))!.NodeFields,
    /** The widgets in the order of the screens. */
    async shown(platform: 'mobile' | 'desktop') {
      // The platform picks the sort weight that orders the result, so one board can have a
      // different order on mobile and on desktop.
      const args = { board: HOME, platform };
      const found = await g.store.combined.queryGraph(trc(), null, 'Widget', 'WidgetsInBoard', args);
      return found.map(({ widgetType }) => widgetType);
    },
  };
}
const widget = (type: string) => homeWidgetID(USER, type);

test('the home board has its usual widgets in order, and is made once', async () => {
  const g = await boardGraph();
  const usual = ['Notes', 'ScratchPad', 'Pinned', 'Clipped', 'Notebooks', 'Tags', 'Shortcuts'];
  expect(await g.shown('mobile')).toEqual(['OnboardingChecklist', ...usual]);
  expect(await g.shown('desktop')).toEqual(['OnboardingChecklist', ...usual]);
  expect(await g.ops('boardCreateHome', LEVEL)).toEqual([]);
  expect(await g.fields(widget('Clipped'))).toMatchObject({ selectedTab: 'WebClips', desktop: { width: 2 } });
});

test('a feature adds its widget behind the others, and is shown where it is switched on', async () => {
  const g = await boardGraph(SCHEMA);
  // Moving Tags to 99 first shows that new widgets are placed behind the highest weight in use,
  // not at a fixed one.
  await g.run('widgetCustomize', { widget: widget('Tags'), mobileSortWeight: '99', desktopSortWeight: '99' });
  await g.run('boardCreateHome', { ...LEVEL, features: ['calendar', 'tasks'], featureVersions: [1, 1] });
  expect((await g.shown('mobile')).slice(-3)).toEqual(['Tags', 'Calendar', 'Tasks']);
  expect((await g.shown('desktop')).slice(-3)).toEqual(['Tags', 'Calendar', 'Tasks']);
  expect((await g.get('Board', HOME))!.NodeFields).toMatchObject({ calendarVersion: 1, tasksVersion: 1 });
  const without = await boardGraph({ calendar: true });
  await without.run('boardCreateHome', {
    ...LEVEL,
    features: ['calendar', 'tasks'],
    featureVersions: [1, 1],
  });
  expect((await without.shown('mobile')).at(-1)).toBe('Calendar');
  // Null means that the widget isn't merely filtered out of the query: no node was made for the
  // feature that is switched off.
  expect(await without.get('Widget', widget('Tasks'))).toBeNull();
});

test('a reset brings back what was removed and moved, of the one form factor', async () => {
  const g = await boardGraph();
  await g.run('widgetDelete', { widget: widget('Notes') });
  // Weights are text, and on mobile '05' sorts before the weight of OnboardingChecklist.
  await g.run('widgetCustomize', { widget: widget('Tags'), mobileSortWeight: '05', desktopSortWeight: '05' });
  expect((await g.shown('mobile')).slice(0, 2)).toEqual(['Tags', 'OnboardingChecklist']);
  await g.run('boardCreateHome', { ...LEVEL, resetLayout: true, platform: 'Mobile' });
  expect((await g.shown('mobile')).slice(0, 2)).toEqual(['OnboardingChecklist', 'Notes']);
  // In the usual order Notes has index 1, so finding Tags there shows that the mobile reset left
  // the desktop weight alone.
  expect((await g.shown('desktop'))[1]).toBe('Tags');

  // This also works on a board that a later version of the app has changed.
  await g.put('Board', HOME, { ...(await g.get('Board', HOME))!.NodeFields, calendarVersion: 7 });
  // Without a platform the desktop order is restored too, while the stored version 7 must not be
  // lowered.
  await g.run('boardCreateHome', { ...LEVEL, resetLayout: true });
  expect((await g.shown('desktop'))[1]).toBe('Notes');
  expect((await g.get('Board', HOME))!.NodeFields.calendarVersion).toBe(7);
});

// The third value is the expected error, or null for success. Width 3 is accepted while 0 and 4
// are refused, and an empty sort weight counts as no change, so it gives no operation.
test.each<[string, object, string | null]>([
  ['too narrow', { desktopWidth: 0 }, 'Parameter width is out of range'],
  ['as wide as the board', { desktopWidth: 3 }, null],
  ['too wide', { desktopWidth: 4 }, 'Parameter width is out of range'],
  ['nothing', { mobileSortWeight: '' }, null],
])('a widget that is to be %s', async (what, change, failure) => {
  const g = await boardGraph();
  const customize = g.ops('widgetCustomize', { widget: widget('Notes'), ...change });
  if (failure) return expect(customize).rejects.toThrow(failure);
  expect(await customize).toHaveLength(what === 'nothing' ? 0 : 1);
});

test('a widget holds one note, which leaves it when it goes to the trash', async () => {
  const g = await boardGraph();
  const book = await g.put('Notebook', 'book', { label: 'Book' });
  for (const id of ['a', 'b', 'c']) await g.put('Note', id, {}, [{ from: [book, 'children', 'parent'] }]);
  const [pinned, other] = [ref('Widget', widget('Pinned')), ref('Widget', widget('Notes'))];
  // Pinned comes first, then Notes, so ['b', 'b'] means that each of the two widgets holds b.
  const pins = async () => [
    ...(await g.at(pinned, 'contentProvider')),
    ...(await g.at(other, 'contentProvider')),
  ];
  await g.run('widgetCustomize', { widget: pinned.id, noteToPin: 'a' });
  // One call swaps the notes: b takes the place of a. The next call pins b elsewhere as well, as a
  // note may be held by several widgets.
  await g.run('widgetCustomize', { widget: pinned.id, noteToPin: 'b', noteToUnpin: 'a' });
  await g.run('widgetCustomize', { widget: other.id, noteToPin: 'b' });
  expect(await pins()).toEqual(['b', 'b']);

  // A rename gives just its own operation, so the unpin command isn't attached to ordinary edits.
  expect(await g.ops('noteSetLabel', { note: 'b', label: 'B' })).toHaveLength(1);
  const trashed = await g.ops('noteDelete', { note: 'b' });
  const command = (notes: string[]) => ({
    changeType: 'Custom',
    commandName: 'widgetUnpinNote',
    params: { notes },
  });
  expect(trashed).toContainEqual(command(['b']));
  expect(await pins()).toEqual([]);
  // Restoring a note doesn't pin it again.
  expect((await g.ops('noteRestore', { note: 'b' })).filter((op) => op.changeType === 'Custom')).toEqual([]);

  // When a notebook is deleted, only pins in the home board's "Pinned" widget are removed.
  for (const [at, note] of [
    [pinned, 'a'],
    [other, 'c'],
  ] as const)
    await g.put('Widget', at.id, {}, [{ to: ['contentProvider', ref('Note', note), 'contentHandler'] }]);
  await g.run('notebookDelete', { notebook: 'book' });
  // Both notes are in the deleted notebook, but the command names a alone, because c is held by
  // the Notes widget.
  expect((await g.remote()).plan!.ops).toContainEqual(command(['a']));

  await g.put('Note', 'd');
  for (const at of [pinned, other]) await g.run('widgetCustomize', { widget: at.id, noteToPin: 'd' });
  // A single operation removes the links from both widgets.
  expect(await g.ops('noteUnpin', { note: 'd', notes: ['d'] })).toEqual([
    expect.objectContaining({
      edgesToDelete: [pinned, other].map((at) =>
        link(at, 'contentProvider', ref('Note', 'd'), 'contentHandler'),
      ),
    }),
  ]);
});

// After the name, a row gives the text to save, the text its writer had before, the text shown
// afterwards and the texts kept as conflicts. The pad holds 'A' at first. A conflict arises only
// where a different, non-empty text replaces one the writer hadn't seen; an empty text in that
// position is not applied, so 'A' stays.
test.each<[string, string, string | undefined, string, string[]]>([
  ['without the text before it', 'B', undefined, 'B', []],
  ['over the text that its writer had', 'B', 'A', 'B', []],
  ['over a text that its writer never saw', 'B', 'old', 'B', ['A']],
  ['that empties a text its writer never saw', '', 'old', 'A', []],
  ['of the text that is there', 'A', 'old', 'A', []],
])('a save of the scratch pad %s', async (_what, next, previous, shown, kept) => {
  const g = await boardGraph();
  const pad = widget('ScratchPad');
  // The hash is left out only for undefined, so a writer who started from an empty text could
  // still say so.
  const save = (scratchPadContent: string, before?: string) =>
    g.run('widgetScratchPadSetContent', {
      widget: pad,
      scratchPadContent,
      ...(before !== undefined && { previousContentHash: md5(before) }),
    });
  await save('A');
  await save(next, previous);
  // Doing the same again doesn't change what is kept.
  if (kept.length) {
    // This puts 'A' back so that the next save displaces the same text a second time; the list
    // must still hold one 'A'.
    await save('A');
    await save(next, previous);
  }
  expect((await g.fields(pad)).content).toMatchObject({
    content: shown,
    hash: md5(shown),
    size: shown.length,
  });
  const conflicts = await g.at(ref('Widget', pad), 'conflicts');
  const texts = await Promise.all(conflicts.map((id) => g.get('WidgetContentConflict', id)));
  expect(texts.map((one) => (one!.NodeFields.content as { content: string }).content)).toEqual(kept);
  if (!kept.length) return;
  // The caller has to prove which conflict text it saw: the hash of 'other' is refused, the hash
  // of 'A' removes the conflict.
  const resolve = (text: string) =>
    g.run('widgetResolveConflict', { conflict: conflicts[0]!, conflictHash: md5(text) });
  await expect(resolve('other')).rejects.toThrow('is out of date for conflict');
  await resolve('A');
  expect(await g.at(ref('Widget', pad), 'conflicts')).toEqual([]);
});

test('features are asked for by versions that exist, and none goes back', () => {
  const manager = new BoardFeatureSchemaManager({ schema: { calendar: true } });
  expect(() => manager.getUpgradePipeline(null, 'calendar', 2)).toThrow(
    'calendar does not support version 2',
  );
  // The board is at version 1 already, so there is nothing to upgrade.
  expect(manager.getUpgradePipeline({ calendarVersion: 1 }, 'calendar', 1)).toEqual([]);
  // Features and versions are parallel lists: dropping tasks, which isn't in the schema, must drop
  // its version too.
  expect(manager.filterFeaturesRequested(['tasks', 'calendar'], [1, 1])).toEqual({
    features: ['calendar'],
    versions: [1],
  });
  const board = { calendarVersion: 2, tasksVersion: 1 };
  // The higher version wins, so calendar stays at 2 although 1 is asked for, and tasks is kept
  // although nobody asked for it.
  expect(manager.mergeToMinimumFeatureVersions(['calendar'], [1], board)).toEqual({
    features: ['calendar', 'tasks'],
    versions: [2, 1],
  });
});

test('everybody’s ids are their own', () => {
  // Neighbouring user IDs are the likeliest to collide if an ID were put together carelessly.
  const ids = [USER, USER + 1].flatMap((user) => [
    homeBoardID(user),
    ...widgetTypes.map((type) => homeWidgetID(user, type)),
  ]);
  expect(new Set(ids).size).toBe(ids.length);
});
