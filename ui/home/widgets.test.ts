/*
 * Checks which kinds of widgets are supported under which conditions, and that widgetsOf keeps a
 * widget whose tab it doesn't know.
 */
import { expect, test } from 'vitest';
import { isSupportedWidget } from './kinds';
import { widgetsOf } from './widgets';

const all = { isCalendarOn: true, hasChecklist: true };
/**
 * Notes needs neither condition, while Tasks is refused even with both.
 */
const none = { isCalendarOn: false, hasChecklist: false };
test.each([
  ['Notes', none, true],
  ['Calendar', none, false],
  ['Calendar', all, true],
  ['OnboardingChecklist', none, false],
  ['OnboardingChecklist', all, true],
  ['Tasks', all, false],
])('%s with %o: %s', (kind, shown, isSupported) => {
  expect(isSupportedWidget(kind, shown)).toBe(isSupported);
});

test('a tab that a newer app has chosen counts as none', () => {
  const list = ['Recent', 'Newest'].map((selectedTab) => ({ id: selectedTab, selectedTab }));
  // The cast lets the board consist of nothing but the list.
  const widgets = widgetsOf({ platformWidgets: { list } } as never);
  expect(widgets.map((widget) => widget.selectedTab)).toEqual(['Recent', undefined]);
});
