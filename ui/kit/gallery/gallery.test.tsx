/*
 * Renders the gallery's pages in both themes and expects `faults` to find nothing in the document.
 * Control pages get a test each, so a failure names its page; the overlay, data and pill pages
 * share one screen per theme.
 */
import type { ReactNode } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { useTheme } from '..';
import { show, wait } from '../testScreen';
import { controlPages } from './controls';
import { dataPages } from './data';
import { faults } from './faults';
import { overlayPages } from './overlays';
import { pillPages } from './pills';

const themes = ['Light', 'Dark'] as const;
/**
 * A box of phone size, painted in the theme's background so that contrast is measured against that
 * colour.
 */
const Ground = ({ children }: { children: ReactNode }) => (
  <View style={{ width: 390, height: 844, backgroundColor: useTheme().bgPrimaryColor }}>{children}</View>
);

// Pairs each page with each theme, so two control pages would make four tests.
test.each(
  Object.entries(controlPages).flatMap(([name, Page]) => themes.map((theme) => ({ name, theme, Page }))),
)('every control of $name can be read, named and touched: $theme', async ({ theme, Page }) => {
  await show(
    <Ground>
      <Page />
    </Ground>,
    { theme },
  );
  await wait(300);
  expect(faults(document.body)).toEqual([]);
});

test.each(themes)('everything over or in a list can be read, named and touched: %s', async (theme) => {
  // All at once: what is looked at is each control by itself, not what it lies over.
  await show(
    Object.entries({ ...overlayPages, ...dataPages, ...pillPages }).map(([name, Page]) => (
      <Ground key={name}>
        <Page />
      </Ground>
    )),
    { theme },
  );
  await wait(1200);
  // An empty screen has no faults either, so this proves that the pages were really drawn.
  expect(document.querySelectorAll('[role=button], button').length).toBeGreaterThan(50);
  expect(faults(document.body)).toEqual([]);
});
