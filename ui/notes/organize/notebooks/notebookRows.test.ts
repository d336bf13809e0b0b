/*
 * Checks which rows a list of stacks and notebooks turns into, depending on the search and the
 * open stacks.
 */
import { expect, test } from 'vitest';
import { notebookRows, type StackedNotebook } from './notebookRows';

/**
 * “Home/Garden” becomes a notebook “Garden” with stackID “Home”; a path without a slash has no
 * stack. Each stack precedes its notebooks, since notebookRows must meet it first to know that it
 * is open.
 */
const entries = ['Home', 'Home/Garden', 'Home/House', 'Travel', 'Work', 'Work/Home office'].map((path) => {
  const [stack, label] = path.split('/');
  const isStack = path === 'Home' || path === 'Work';
  const entry = { id: path, label: label ?? stack, type: isStack ? 'Stack' : 'Notebook' };
  return { ...entry, stackID: label ? stack : null } as StackedNotebook;
});

test.each([
  ['a closed stack hides its notebooks', '', [], 'Home Travel Work'],
  ['an open one has them under it', '', ['Home'], 'Home -Garden -House Travel Work'],
  ['a search finds what closed stacks hold', 'home', [], 'Home Home office'],
  ['a stack that was found opens to all it holds', 'home', ['Home'], 'Home -Garden -House Home office'],
])('%s', (_, search, open: string[], expected) => {
  const rows = notebookRows(entries, { search, isExpanded: (id) => open.includes(id) });
  expect(rows.map(({ label, nestingLevel }) => `${nestingLevel ? '-' : ''}${label}`).join(' ')).toBe(
    expected,
  );
});
