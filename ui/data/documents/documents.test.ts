/*
 * Checks the client's GraphQL documents against the data layer's schema without sending any of
 * them. One test validates the documents that the library exports, one finds those written beside
 * their screens by searching the source text, and one looks at the shape kept with each exported
 * document. The first two share one schema, built when the module loads.
 */
import { readFileSync } from 'node:fs';
import { buildSchema, parse, validate } from 'graphql';
import { expect, test } from 'vitest';
import type { Doc } from '../client';
import * as library from '.';

/**
 * The path is relative to the working directory, so the tests have to be started where `datalayer`
 * lies.
 */
const schema = buildSchema(readFileSync('datalayer/engine/schema.graphql', 'utf8'));
/**
 * Exports without an `execute` function, such as plain strings, drop out here.
 */
const documents = Object.entries(library as Record<string, unknown>).filter(
  (entry): entry is [string, Doc] => typeof (entry[1] as Doc)?.execute === 'function',
);

/** Their root fields or members are still to be built in the data layer. This list may only become shorter. */
const waiting = [
  // The connection for notifications
  'ksvcAuthzTokenQuery',
  // The home board
  'boardBootstrapQuery',
  'resetDefaultWidgetsMutation',
  'getHomeBoardIdQuery',
  'getHomeBoardQuery',
  'getHeaderBackgroundMediaQuery',
  'getHeaderBGPreviousUploadQuery',
  'boardCustomizeMutation',
  'boardDeletePreviousHeaderBGMutation',
  'getWidgetContentQuery',
  'widgetSetEnabledMutation',
  'widgetSetSelectedTabMutation',
  'widgetSoftDeleteMutation',
  'setScratchPadContentMutation',
  'notePinMutation',
  'noteUnpinMutation',
  // Tasks
  'setNoteTaskGroupsMutation',
  'noteIsDefaultTaskNoteQuery',
  // Copies between accounts, and imports
  'copyNoteMutation',
  'copyNoteInSpaceMutation',
  'noteImportMutation',
];

test('the data layer understands every document', () => {
  // Only the first error of a document is kept, so one line stands for one refused document.
  const refused = documents.flatMap(([name, { text }]) => {
    const [error] = validate(schema, parse(text));
    return error ? [`${name}: ${error.message}`] : [];
  });
  // An export's name has no colon, so the first one ends it even if the message has more:
  // `notePinMutation: Cannot query …` gives `notePinMutation`.
  const names = refused.map((line) => line.slice(0, line.indexOf(':')));
  expect(refused.filter((_, i) => !waiting.includes(names[i]!))).toEqual([]);
  // A listed name that validates by now, or that is no longer exported, fails here and has to
  // leave the list.
  expect(waiting.filter((name) => !names.includes(name))).toEqual([]);
});

test('the data layer understands the documents that stand with their screens', () => {
  // With `?raw` the modules arrive as text and aren't run.
  const sources = import.meta.glob<string>(
    ['/ui/**/*.{ts,tsx}', '!/ui/mistakes.ts', '!/ui/data/documents/*', '!/ui/**/*.test.*'],
    { query: '?raw', import: 'default', eager: true },
  );
  // Sees a backtick or single-quoted text directly after `gql(`; a call of `gqlFromParts` doesn't
  // match.
  const document = /\bgql\(\s*(?:`([^`]*)`|'([^'\n]*)')/g;
  const texts = Object.entries(sources).flatMap(([path, source]) =>
    [...source.matchAll(document)].map(([, long, short]) => ({ path, text: long ?? short! })),
  );
  // Those that are put together at run time are for the tests of their screens.
  const whole = texts.filter(({ text }) => !text.includes('${'));
  // Without this, a pattern that finds nothing would let the next check pass on an empty list.
  expect(whole.length).toBeGreaterThan(15);
  expect(
    whole.flatMap(({ path, text }) => validate(schema, parse(text)).map((e) => `${path}: ${e.message}`)),
  ).toEqual([]);
});

test('every document asks for one thing', () => {
  expect(documents.filter(([, doc]) => doc.shape.root.fields.size !== 1).map(([name]) => name)).toEqual([]);
});
