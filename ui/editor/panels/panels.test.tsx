/*
 * Tests the panels in a real layout by sending events the way the editor does and recording the
 * items that the panels emit. Most tests go through hear, which mounts a panel, collects its
 * payloads and can report a new context to it. The later ones cover the names of colours, the
 * stack of popovers and the popover sizes.
 */
import type { ReactElement } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { normalColor } from '../../../pages/editor/core/colors';
import { textColors } from '../../../pages/editor/features/format/palettes';
import { cellColors } from '../../../pages/editor/features/tables/palette';
import { annotationColors, inkColors } from '../../capture/drawing/inks';
import { textsOf } from '../../i18n';
import { i18n } from '../../i18n/I18N';
import { TraitCollectionProvider } from '../../kit';
import { show, wait } from '../../kit/testScreen';
import {
  type CustomItemEvent,
  FormattingPanelModalOwner,
  NoteEditorParagraphContextChangeOwner,
  onItem,
} from '../bars/events';
import { ColorPanel } from './ColorPanel';
import { nameOfColor } from './colorNames';
import { FontFamilyPanel } from './FontFamilyPanel';
import { FormattingPanel } from './FormattingPanel';
import { FormattingPanelModal, popoverHeight, popoverWidth } from './FormattingPanelModal';
import { HighlightPanel } from './HighlightPanel';
import { ListPanel } from './ListPanel';
import { SemanticStyleOptionsPanel } from './SemanticStyleOptionsPanel';
import { SemanticStylePanel } from './SemanticStylePanel';
import { TableAlignmentPanel, TableCellColorPanel } from './tablePanels';

/**
 * Shows an empty screen first, so that the listener is in place before the panel is mounted and
 * nothing it emits is missed.
 */
async function hear(panel: ReactElement) {
  const screen = await show(<div>{null}</div>);
  const payloads: unknown[] = [];
  onItem(({ owner, payload }: CustomItemEvent) => {
    // The contexts sent by tell pass through the same event, so only items from the owner 'panel'
    // are kept.
    if (owner === 'panel') payloads.push(payload);
  });
  await screen.redraw(panel);
  // Passing undefined stands for a context that has no value. The wait gives the panel time to
  // redraw before the test looks at it.
  const tell = async (value: object | undefined, owner = NoteEditorParagraphContextChangeOwner) => {
    const payload = { panels: ['panel'], enabled: {}, context: { state: {}, value } };
    screen.device.host.events.emit('CustomItemEvent', { owner, payload });
    await wait(50);
  };
  // Swatches have only a label and the other rows only text, hence the two ways to a name. An
  // empty list means that nothing is marked.
  const marked = () =>
    screen
      .getByRole('radio', { checked: true })
      .elements()
      .map((row) => row.getAttribute('aria-label') ?? row.textContent);
  return { ...screen, payloads, tell, marked };
}

/**
 * Shades of red make names easy to foresee: rgb(50, 0, 0) has hue 0 and a lightness of about 0.1,
 * below 0.3, so it is called "Red, dark".
 */
const rgb = (value: number) => `rgb(${value}, 0, 0)`;

// Each case gives the panel, the value reported later, the marks before and after it, and the
// payload of a press on the first radio button.
test.each<[string, ReactElement, object, string[][], unknown]>([
  [
    'heading',
    <SemanticStylePanel key="" owner="panel" currentSemanticStyle="h1" />,
    { heading: '' },
    [['Large header'], []],
    { kind: 'apply-style', semanticStyle: 'h1' },
  ],
  [
    'font',
    <FontFamilyPanel key="" owner="panel" currentFontFamily="sans-serif" />,
    { fontfamily: 'serif' },
    [['Sans serif'], ['Serif']],
    { fontFamily: 'sans-serif' },
  ],
  [
    'marker',
    <HighlightPanel key="" owner="panel" currentHighlight="mixed" />,
    { highlight: 'mixed' },
    [['No highlight'], []],
    { highlight: null },
  ],
  [
    'colour',
    <ColorPanel
      key=""
      owner="panel"
      fontColors={[1, 2, 3, 4, 5].map((n) => rgb(n * 50))}
      currentFontColor={null}
    />,
    { forecolor: rgb(50) },
    [['Automatic'], ['Red, dark']],
    { color: null },
  ],
  [
    'list',
    <ListPanel key="" owner="panel" currentList="todolist" />,
    { insertunorderedlist: '' },
    [['Checklist'], []],
    { list: 'todolist' },
  ],
])('the panel for a %s marks what the text has', async (_, panel, value, [first, then], payload) => {
  const { marked, tell, payloads, getByRole } = await hear(panel);
  expect(marked()).toEqual(first);
  // A context without a value must not clear the mark that came from the props.
  await tell(undefined);
  expect(marked()).toEqual(first);
  await getByRole('radio').first().click();
  expect(payloads).toEqual([payload]);
  await tell(value);
  expect(marked()).toEqual(then);
});

test.each([
  ['text', textColors.map(normalColor)],
  ['cells', cellColors.map(normalColor)],
  ['drawings', inkColors],
  ['annotations', annotationColors],
])('no two colours for %s are called the same', (_, colors) => {
  const names = colors.map((color) => nameOfColor(color, textsOf('NoteEditor')));
  // Keeps every name that already occurred earlier in the list, so a failure shows the names that
  // clash.
  expect(names.filter((name, i) => names.indexOf(name) !== i)).toEqual([]);
});

test('what a language has no letters for isn’t offered', async () => {
  const { redraw, getByRole } = await hear(<FontFamilyPanel owner="panel" currentFontFamily="mixed" />);
  expect(getByRole('radio').elements()).toHaveLength(6);
  const { locale } = i18n;
  try {
    Object.assign(i18n, { locale: 'ja' });
    // The new key mounts a fresh panel, so nothing worked out for the earlier locale is kept.
    await redraw(<FontFamilyPanel key="ja" owner="panel" currentFontFamily="mixed" />);
    expect(getByRole('radio').elements()).toHaveLength(3);
  } finally {
    // The i18n object is shared, so the locale is put back even when an expectation fails.
    Object.assign(i18n, { locale });
  }
});

test('the names of fonts fit their buttons on a narrow phone', async () => {
  const { getByRole } = await hear(
    <View style={{ width: 200 }}>
      <FontFamilyPanel owner="panel" currentFontFamily="mixed" />
    </View>,
  );
  const name = document.createRange();
  const tooWide = () =>
    getByRole('radio')
      .elements()
      .filter((button) => {
        // The range measures the text itself, while clientWidth is the room inside the button.
        name.selectNodeContents(button.firstElementChild!);
        return name.getBoundingClientRect().width > button.clientWidth;
      });
  // Tries again until no name is too wide, as the layout may need more than one pass.
  await expect.poll(tooWide).toEqual([]);
});

test('a style that was never changed can’t be reset', async () => {
  // With canResetStyle false only the reset button is disabled; the update below still emits its
  // item.
  const { getByRole, payloads } = await hear(
    <SemanticStyleOptionsPanel owner="panel" title="Big" currentSemanticStyle="h2" canResetStyle={false} />,
  );
  await expect.element(getByRole('button', { name: 'Reset “Big” to default' })).toBeDisabled();
  await getByRole('button', { name: 'Update “Big” to match selection' }).click();
  expect(payloads).toEqual([{ kind: 'update-style', semanticStyle: 'h2' }]);
});

test('the formatting panel offers what the page allows', async () => {
  // Only bold is enabled, so Italic must be disabled, while the state and the values decide what
  // looks pressed.
  const { getByRole, payloads, tell } = await hear(
    <FormattingPanel
      owner="panel"
      enabled={{ bold: true }}
      currentContext={{
        state: { bold: true },
        value: { heading: 'h2', justifycenter: 'right', fontsize: 18 },
      }}
    />,
  );
  await expect.element(getByRole('button', { name: 'Bold' })).toHaveAttribute('aria-pressed', 'true');
  await expect.element(getByRole('button', { name: 'Align right' })).toHaveAttribute('aria-pressed', 'true');
  await expect.element(getByRole('button', { name: 'Italic' })).toBeDisabled();
  await getByRole('button', { name: 'Text style Medium header' }).click();
  await getByRole('button', { name: 'Bold' }).click();
  expect(payloads).toEqual([{ action: 'headerstyle' }, { action: 'bold' }]);
  // The size was 18 at first, so the new label shows that the panel listens after mounting.
  await tell({ fontsize: 20 });
  await expect.element(getByRole('button', { name: 'Text size 20' })).toBeVisible();
});

test('the table’s panels follow the cell, and colours past the 24th aren’t offered', async () => {
  // Of the 30 colours 24 are offered, which makes 25 radio buttons together with Automatic.
  const colors = Array.from({ length: 30 }, (_, i) => rgb(i + 1));
  const { getByRole, marked, tell, redraw } = await hear(
    <TableCellColorPanel owner="panel" cellColors={colors} currentCellColor="" />,
  );
  expect(getByRole('radio').elements()).toHaveLength(25);
  expect(marked()).toEqual(['Automatic']);
  await redraw(<TableAlignmentPanel owner="panel" currentAlignment="middle" />);
  expect(marked()).toEqual(['Middle']);
  // The panels for tables listen to an owner of their own; an empty value leaves no alignment
  // marked.
  await tell({}, 'ce-update-context-table');
  expect(marked()).toEqual([]);
});

test('popovers are stacked, gone back from, and closed by asking for an open one', async () => {
  const { device, getByRole } = await show(
    <TraitCollectionProvider>
      <FormattingPanelModal />
    </TraitCollectionProvider>,
  );
  // Collects what is sent to the paragraph context's owner, to check later that going back sends
  // exactly one such item.
  const records: unknown[] = [];
  onItem(
    ({ owner, payload }) => void (owner === NoteEditorParagraphContextChangeOwner && records.push(payload)),
  );
  const send = async (payload: object) => {
    device.host.events.emit('CustomItemEvent', { owner: FormattingPanelModalOwner, payload });
    await wait(50);
  };
  // The three values of isRootPanel used below are undefined for the first popover, false for one
  // stacked on it and true for one that starts anew.
  const open = (panel: string, isRootPanel: boolean | undefined, panelProps: object) =>
    send({
      kind: 'show-panel',
      panel,
      panelTitle: panel,
      isRootPanel,
      panelProps: { owner: 'panel', ...panelProps },
    });
  // Lists all headings, so one entry also proves that the popover underneath isn't shown.
  const title = () =>
    getByRole('heading')
      .elements()
      .map((heading) => heading.textContent);
  const list = () => open('Highlight', undefined, { currentHighlight: null });
  await list();
  await open('SemanticStyle', false, { currentSemanticStyle: 'p' });
  expect(title()).toEqual(['SemanticStyle']);
  // With two panels stacked, a request for a third leaves the second on top.
  await open('List', false, {});
  expect(title()).toEqual(['SemanticStyle']);
  await send({ kind: 'previous-panel' });
  expect(title()).toEqual(['Highlight']);
  await expect.poll(() => records).toHaveLength(1);
  // Going back from the last panel does nothing; it takes a dismissal to close it.
  await send({ kind: 'previous-panel' });
  expect(title()).toEqual(['Highlight']);
  // The keyboard covers it and leaves the stack, so the next request only empties that.
  device.host.events.emit('imeOpen');
  await expect.poll(title).toEqual([]);
  await list();
  expect(title()).toEqual([]);
  await list();
  expect(title()).toEqual(['Highlight']);
  await send({ kind: 'dismiss-panel' });
  expect(title()).toEqual([]);
  // What the device lacks isn't offered.
  Object.assign(device.host, { CameraView: undefined });
  await open('Insert', true, {});
  await expect.element(getByRole('button', { name: 'Table' })).toBeVisible();
  expect(getByRole('button', { name: 'Camera' }).elements()).toHaveLength(0);
});

// Each case lists panel, room, whether it is a wide tablet, and the expected height and width. On
// a wide tablet the templates trade height for width when room is short: 400 gives 324 by 400, but
// 300 gives 250 by 800.
test.each([
  ['Highlight', 200, false, 190, 400],
  ['Color', 200, false, 200, 400],
  ['Microtemplate', 400, true, 324, 400],
  ['Microtemplate', 300, true, 250, 800],
  ['Microtemplate', 300, false, 300, 400],
  ['Insert', 300, true, 300, 460],
] as const)('%s in a room of %i', (panel, room, isWideTablet, height, width) => {
  // Compares both sizes at once, so a failure shows height and width together.
  expect([popoverHeight(panel, room, isWideTablet), popoverWidth(panel, room, isWideTablet)]).toEqual([
    height,
    width,
  ]);
});
