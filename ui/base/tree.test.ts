/*
 * Plays short scripts of navigation steps against the tree functions and compares the outcome as
 * text. Each script begins at the same `start` tree; `walk` finds the asking route by its name,
 * turns it into a path and hands the tree from step to step. `show` then prints the names,
 * parameters and nesting but leaves out the keys, which differ on each run. No screen is drawn.
 */
import { expect, test } from 'vitest';
import {
  allRoutes,
  type Level,
  makeRoute,
  type Names,
  openFrom,
  pathTo,
  popBelow,
  popToTop,
  type Route,
  remove,
  setParams,
  stepBack,
} from './tree';

/**
 * Order matters: a container opens with the first name inside it, so Share begins at ShareFirst
 * and List at Detail. Null marks a route that holds no others.
 */
const names: Names = {
  Drawer: { Main: { List: { Detail: null }, Editor: null, Space: { SpaceDetail: null } } },
  Sheet: null,
  Share: { ShareFirst: null, ShareSecond: null },
};
/** "Drawer(Main(List(Detail{a:1})))" */
const show = (level: Level): string =>
  level.routes
    .map(({ name, params, state }: Route) => {
      // Dropping the quotes turns `{"a":1}` into `{a:1}`, which keeps the expected strings
      // readable.
      const given = params ? JSON.stringify(params).replaceAll('"', '') : '';
      return name + given + (state ? `(${show(state)})` : '');
    })
    .join(' ');
/**
 * Filled in down to the innermost first route, so it prints as "Drawer(Main(List(Detail)))". All
 * cases share it, which works because the steps return new trees and leave this one as it was.
 */
const start: Level = { routes: [makeRoute(names, 'Drawer')] };
/**
 * A name can occur more than once, and the last in tree order is taken: with two Editors open,
 * 'Editor' means the upper one. The name must be in the tree, or reading the key throws.
 */
const keyOf = (tree: Level, name: string): string =>
  allRoutes(tree).findLast((route) => route.name === name)!.key;
/** Does "push Editor", "navigate Detail" from the top route so named, or "pop". */
function walk(
  steps: [from: string, step: string, name?: string, params?: Record<string, unknown>][],
): string {
  let tree = start;
  for (const [from, step, name, params] of steps) {
    // An empty name gives the empty path, so an opening step is resolved from the root level.
    // There the topmost container that leads to the name is entered, as when nothing in particular
    // asks.
    const path = from ? pathTo(tree, keyOf(tree, from))! : [];
    if (step === 'push' || step === 'navigate')
      tree = openFrom(tree, names, path, { name: name!, params, isPush: step === 'push' });
    else if (step === 'set') tree = setParams(tree, path, params!);
    else if (step === 'back') tree = stepBack(tree);
    else tree = { pop: remove, popBelow, popToTop }[step]!(tree, path);
  }
  return show(tree);
}

// Each row holds a title, the steps and the printed result. In the row of four steps back, the
// first takes ShareSecond. The second finds ShareFirst at the bottom of its level and so takes
// Share as a whole. The third takes Editor, and the fourth changes nothing, since every index on
// the path is 0 and the removal climbs to the root.
test.each<[string, Parameters<typeof walk>[0], string]>([
  [
    'a pushed editor lies on the list',
    [['Detail', 'push', 'Editor', { id: 1 }]],
    'Drawer(Main(List(Detail) Editor{id:1}))',
  ],
  [
    'both panes of a list get its parameters',
    [['', 'push', 'List', { query: 1 }]],
    'Drawer(Main(List(Detail) List{query:1}(Detail{query:1})))',
  ],
  [
    'the pane of the list on top is driven, not that of the lowest',
    [
      ['', 'push', 'List', { query: 1 }],
      ['', 'navigate', 'Detail', { note: 2 }],
    ],
    'Drawer(Main(List(Detail) List{query:1}(Detail{query:1,note:2})))',
  ],
  [
    'navigating goes back to the lowest route of the name and adds to its parameters',
    [
      ['', 'push', 'Editor', { a: 1 }],
      ['', 'push', 'Editor', { a: 2 }],
      ['', 'navigate', 'Editor', { b: 3 }],
    ],
    'Drawer(Main(List(Detail) Editor{a:1,b:3}))',
  ],
  [
    'a pane whose screen is not open opens it',
    [['', 'navigate', 'SpaceDetail', { id: 1 }]],
    'Drawer(Main(List(Detail) Space{id:1}(SpaceDetail{id:1})))',
  ],
  [
    'an inner name opens the stack that holds it, from any screen',
    [['Detail', 'navigate', 'ShareSecond', { id: 1 }]],
    'Drawer(Main(List(Detail))) Share{id:1}(ShareSecond{id:1})',
  ],
  [
    'a list opened from a sheet shows: the sheet goes',
    [
      ['', 'push', 'Sheet'],
      ['Sheet', 'push', 'List'],
    ],
    'Drawer(Main(List(Detail) List(Detail)))',
  ],
  [
    'popping takes the asking screen, though another lies on it',
    [
      ['', 'push', 'Sheet', { a: 1 }],
      ['', 'push', 'Share'],
      ['Sheet', 'pop'],
    ],
    'Drawer(Main(List(Detail))) Share(ShareFirst)',
  ],
  [
    'the first screen of a modal stack takes the stack along',
    [
      ['', 'push', 'Share'],
      ['ShareFirst', 'pop'],
    ],
    'Drawer(Main(List(Detail)))',
  ],
  [
    'a navigator pops its own top',
    [
      ['', 'push', 'Share'],
      ['ShareFirst', 'push', 'ShareSecond'],
      ['Share', 'popBelow'],
    ],
    'Drawer(Main(List(Detail))) Share(ShareFirst)',
  ],
  ['the first screen of the app stays', [['Detail', 'pop']], 'Drawer(Main(List(Detail)))'],
  [
    'back leaves the innermost level that can be left',
    [
      ['', 'push', 'Editor'],
      ['', 'push', 'Share'],
      ['ShareFirst', 'push', 'ShareSecond'],
      ['', 'back'],
      ['', 'back'],
      ['', 'back'],
      ['', 'back'],
    ],
    'Drawer(Main(List(Detail)))',
  ],
  [
    'parameters are added to the asking route alone',
    [
      ['', 'push', 'Editor', { a: 1 }],
      ['Detail', 'set', undefined, { top: true }],
    ],
    'Drawer(Main(List(Detail{top:true}) Editor{a:1}))',
  ],
  [
    'to the top of the asking route’s own stack',
    [
      ['', 'push', 'Editor'],
      ['', 'push', 'Editor'],
      ['Editor', 'popToTop'],
    ],
    'Drawer(Main(List(Detail)))',
  ],
])('%s', (_, steps, expected) => expect(walk(steps)).toBe(expected));
