import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { expect, test } from 'vitest';

/**
 * A file imports from its own line and the lines above it. Folders on one line know each other, those of different
 * programs don't. The longest name that fits a file counts.
 */
const shared = [['core'], ['protocol', 'qdml'], ['host']];
const programs = {
  noteservice: [
    ['noteservice/journal', 'noteservice/numbers', 'noteservice/files', 'noteservice/failures'],
    // The service needs a part of two features.
    ['noteservice', 'noteservice/features/google/grants', 'noteservice/features/templates/files'],
    ['noteservice/demo'],
    [
      'noteservice/features/boards',
      'noteservice/features/cards',
      'noteservice/features/google',
      'noteservice/features/portraits',
      'noteservice/features/tasks',
      'noteservice/features/telemetry',
      'noteservice/features/templates',
      'noteservice/features/webPages',
    ],
  ],
  datalayer: [
    ['datalayer/contracts'],
    ['datalayer/engine'],
    ['datalayer/model'],
    ['datalayer/service'],
    ['datalayer/convert'],
    ['datalayer/sync'],
    ['datalayer/plugins'],
    ['datalayer/search', 'datalayer/tasks', 'datalayer/boards'],
    ['datalayer/host'],
    // What only tests and the soak run.
    [
      'datalayer/engine/random',
      'datalayer/search/random',
      'datalayer/sync/random',
      'datalayer/search/indexing/indexFollower',
      'datalayer/model/mutators/testGraph',
    ],
  ],
  ui: [
    ['ui/i18n'],
    ['ui/base'],
    ['ui/data'],
    ['ui/kit'],
    ['ui/notes/search/grammar'],
    ['ui/app/shell', 'ui/app/navigation', 'ui/app/split'],
    [
      'ui/account',
      'ui/notes',
      'ui/tasks',
      'ui/editor',
      'ui/home',
      'ui/calendar',
      'ui/sharing',
      'ui/capture',
      'ui/create',
      'ui/services',
      'ui/onboarding',
    ],
    ['ui/app', 'ui', 'ui/kit/gallery'],
  ],
  pages: [
    ['pages/editor/protocol', 'pages/clipper/protocol'],
    ['pages/editor/core'],
    [
      'pages/editor/features',
      'pages/editor/schema',
      'pages/editor/markupFeatures',
      'pages/editor/editor',
      'pages/editor/Focus',
      'pages/editor/arrivals',
      // These ask each feature for its own markup, or read and write whole texts.
      'pages/editor/core/reader',
      'pages/editor/core/writer',
      'pages/editor/core/noteText',
      'pages/editor/core/selectionIn',
    ],
    ['pages/editor', 'pages/clipper'],
  ],
};

const root = dirname(import.meta.dirname);
const files = (folder: string): string[] =>
  readdirSync(join(root, folder), { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile() && /(?<!\.test)\.tsx?$/.test(entry.name))
    .map((entry) => relative(root, join(entry.parentPath, entry.name)));

test('the page asks the service for nothing that people keep there: that is for the data layer', () => {
  const asking = files('ui').filter((file) =>
    /\bfetch\(host\(\)\.resolveAddress/.test(readFileSync(join(root, file), 'utf8')),
  );
  expect(asking.sort()).toEqual([
    'ui/account/platform/pageHttp.ts',
    'ui/account/resetPassword.ts',
    'ui/services/diagnostics/environmentInfo.ts',
    'ui/services/google/connection.ts',
    'ui/services/links/routeLink.ts',
  ]);
});

/** What a file imports, as paths from the root. */
const importsOf = (file: string): string[] =>
  [...readFileSync(join(root, file), 'utf8').matchAll(/(?:\bfrom |\bimport |\bimport\()'(\.[^']*)'/g)].map(
    ([, path = '']) => relative(root, join(root, dirname(file), path)),
  );

// These share a line of the order. What the second has for the first stands in `ui/app/shell`.
test.each([
  ['ui/editor', 'ui/capture'],
  ['ui/onboarding', 'ui/editor'],
])('%s does without %s', (folder, other) => {
  const wrong = files(folder).filter((file) =>
    importsOf(file).some((target) => target.startsWith(`${other}/`)),
  );
  expect(wrong).toEqual([]);
});

test.each(Object.entries(programs))('%s imports downwards only', (program, own) => {
  const order = [...shared, ...own];
  /** The line that holds a path, or -1 for a folder that this program may not know. */
  const lineOf = (target: string) => {
    const path = target.replace(/\.tsx?$/, '');
    let best = '';
    let line = -1;
    for (const [index, folders] of order.entries())
      for (const folder of folders)
        if ((path === folder || path.startsWith(`${folder}/`)) && folder.length > best.length)
          [best, line] = [folder, index];
    return line;
  };
  const wrong: string[] = [];
  for (const file of files(program)) {
    const line = lineOf(file);
    if (line < 0) wrong.push(`${file} stands in no folder of the order`);
    for (const target of importsOf(file)) {
      const found = lineOf(target);
      if (found < 0 ? !target.startsWith('pages/') : found > line) wrong.push(`${file} → ${target}`);
    }
  }
  expect(wrong).toEqual([]);
});

test('nothing is imported for its effect alone, for the build would leave it out', () => {
  const wrong = ['core', 'host', 'protocol', 'qdml', 'ui'].flatMap((folder) =>
    files(folder).flatMap((file) =>
      [...readFileSync(join(root, file), 'utf8').matchAll(/^import '(\..*)'/gm)]
        // vite.config.ts keeps these.
        .filter(([, path = '']) => !/\.css$|\/(typeface|typedAhead)/.test(path))
        .map(([line]) => `${file}: ${line}`),
    ),
  );
  expect(wrong).toEqual([]);
});
