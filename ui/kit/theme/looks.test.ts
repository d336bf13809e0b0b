/*
 * Searches the raw source of the screens outside the kit, tests left out, and fails with path,
 * line number and text wherever a size or shadow is written as a bare number or string.
 */
import { expect, test } from 'vitest';

const sources = import.meta.glob<string>(['/ui/**/*.{ts,tsx}', '!/ui/kit/**', '!/ui/**/*.test.*'], {
  query: '?raw',
  import: 'default',
  eager: true,
});
/**
 * A plain 0 passes, as does a sum: `padding: 12,` is caught, `gap: 0,` and `padding: 8 * scale,`
 * are not.
 */
const bareSize =
  /\b(?:fontSize|lineHeight|borderRadius|elevation|(?:padding|margin)\w*|\w*[gG]ap): -?(?:[1-9]|0\.)[\d.]*\s*(?:[,})]|$)|\bboxShadow: ['`]/;

test('screens take sizes by their names: looks, space, corners, shadows', () => {
  const bare = Object.entries(sources).flatMap(([path, source]) =>
    source
      .split('\n')
      .flatMap((line, at) => (bareSize.test(line) ? [`${path}:${at + 1}: ${line.trim()}`] : [])),
  );
  expect(bare).toEqual([]);
});
