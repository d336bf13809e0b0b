/*
 * Checks the bars in a real browser, from single buttons to the object that decides which bars and
 * panels are open. Most tests draw a bar with `hear`, which collects the events it sends; they
 * then press buttons or send records as the screen would, and compare what was heard or drawn. The
 * last ones work on `EditorBars` directly, with small made-up editors, and read its state. The
 * listener must be in place before a bar is drawn, or what it says on mounting is lost.
 */
import type { ReactElement } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { cdp, page } from 'vitest/browser';
import type { ContextRecord } from '../../../pages/editor/protocol';
import {
  ActionSheet,
  type ActionSheetSection,
  type RouteParams,
  TooltipEventKey,
  TooltipEventTypes,
} from '../../kit';
import '../../kit/theme/access.css';
import { fakeNavigation } from '../../kit/testNavigation';
import { show, wait } from '../../kit/testScreen';
import type { Editor } from '../screen/Editor';
import { BarInsertItem } from './BarInsertItem';
import { EditorBars } from './EditorBars';
import {
  type CustomItemEvent,
  FormattingPanelModalOwner,
  keyboardBarsCoordinatorOwner,
  NoteEditorParagraphContextChangeOwner,
  NoteEditorTableContextChangeOwner,
  onItem,
} from './events';
import { FormattingBar } from './FormattingBar';
import { KeyboardAreaContainer } from './KeyboardAreaContainer';
import { KeyboardBarsCoordinator } from './KeyboardBarsCoordinator';
import { GenericAttachmentObjectBar } from './objects/GenericAttachmentObjectBar';
import { ImageObjectBar } from './objects/ImageObjectBar';
import { LinkObjectBar, linkObjectBarOverflowItems } from './objects/LinkObjectBar';
import { TableObjectBar } from './objects/TableObjectBar';
import { TaskObjectBar } from './objects/TaskObjectBar';
import { handleTableObjectBarEvent } from './objects/tableEvents';
import { viewAsOption } from './objects/ViewAsPicker';

/** Draws a bar and hears what it says; `tell` is the screen's voice. */
async function hear(bar: ReactElement) {
  const screen = await show(<div>{null}</div>);
  const events: CustomItemEvent<Record<string, unknown>>[] = [];
  onItem((event) => void events.push(event as (typeof events)[0]));
  await screen.redraw(bar);
  const emit = (name: string, payload: unknown) => screen.device.host.events.emit(name, payload);
  const tell = async (owner: string, payload: unknown) => {
    emit('CustomItemEvent', { owner, payload });
    // Leaves time for the bar to redraw, so that a check straight afterwards, also one that
    // nothing changed, means something.
    await wait(50);
  };
  /** Also of a button that is off, which a user couldn't press. */
  const press = (name: string) =>
    (screen.getByRole('button', { name, exact: true }).element() as HTMLElement).click();
  // Counts only what is said in the name of 'bar', so a bar under test needs that owner to be
  // heard here.
  const kinds = () => events.filter(({ owner }) => owner === 'bar').map(({ payload }) => payload?.kind);
  return { ...screen, events, kinds, emit, tell, press };
}
const enabled = { bold: true, italic: true, insertunorderedlist: true };
/**
 * With a single entry there are no tabs. The bar's owner and `formattingBarOwner` are the same, so
 * events sent under either are found by `kinds`.
 */
const keyboardArea = (
  <KeyboardAreaContainer
    barInfo={[{ barName: 'FormattingBar', initialProps: { owner: 'bar', enabled } }]}
    formattingBarOwner="bar"
    insertDisabled={false}
    initialTabName=""
    isDark={false}
    height={50}
  />
);

test('the formatting bar follows the records that are meant for it alone', async () => {
  const { getByRole, tell, press, kinds } = await hear(<FormattingBar owner="bar" enabled={enabled} />);
  const bold = getByRole('button', { name: 'Bold' });
  const record = { panels: ['bar'], enabled, context: { state: { bold: true }, value: {} } };
  await tell(NoteEditorParagraphContextChangeOwner, { ...record, panels: ['another'] });
  // The right panel, but no `enabled`: this record is passed over as well, although its context
  // says that bold is on.
  await tell(NoteEditorParagraphContextChangeOwner, { ...record, enabled: undefined });
  await expect.element(bold).toHaveAttribute('aria-pressed', 'false');
  await tell(NoteEditorParagraphContextChangeOwner, record);
  await expect.element(bold).toHaveAttribute('aria-pressed', 'true');
  // Without a context, only what may be done is news.
  await tell(NoteEditorParagraphContextChangeOwner, { panels: ['bar'], enabled: { bold: true } });
  await expect.element(bold).toHaveAttribute('aria-pressed', 'true');
  press('Bold');
  press('Italic');
  // The last record allows bold alone, so the press on Italic says nothing. 'refreshcontext' was
  // sent before either press.
  expect(kinds()).toEqual(['refreshcontext', 'bold']);
});

// Forced colours replace a page's own, so a coloured background can't show that a tool is on; the
// width of the outline has to.
test('with colours of the user’s own, a tool that is on has a thicker line', async () => {
  const devtools = cdp() as unknown as { send(method: string, params: object): Promise<void> };
  const force = (value: string) =>
    devtools.send('Emulation.setEmulatedMedia', { features: [{ name: 'forced-colors', value }] });
  // Registered before the mode is switched on, so it is undone even if a check fails; it could
  // otherwise last into later tests.
  onTestFinished(() => force(''));
  await force('active');
  const { getByRole, tell } = await hear(<FormattingBar owner="bar" enabled={enabled} />);
  const context = { state: { bold: true }, value: {} };
  await tell(NoteEditorParagraphContextChangeOwner, { panels: ['bar'], enabled, context });
  const line = (name: string) => getComputedStyle(getByRole('button', { name }).element()).outlineWidth;
  await expect.poll(() => [line('Bold'), line('Italic')]).toEqual(['2px', '1px']);
});

test('while a hint explains the bars, the insert button answers and the tools keep still', async () => {
  const { emit, press, getByRole, kinds, tell } = await hear(keyboardArea);
  expect(getByRole('tab').elements()).toHaveLength(0);
  emit(TooltipEventKey, { type: TooltipEventTypes.DISABLE_KEYBOARD_BAR_INTERACTIONS });
  const bold = getByRole('button', { name: 'Bold' }).element();
  // `press` calls `click()`, which ignores `pointer-events`. That the tools keep still is
  // therefore read from the style and not tried with a press.
  await expect.poll(() => getComputedStyle(bold).pointerEvents).toBe('none');
  press('Insert');
  expect(kinds()).toContain('insertpanel');
  // Nothing can be put into code.
  await tell(NoteEditorParagraphContextChangeOwner, { panels: ['bar'], enabled, isCodeBlock: true });
  await expect.element(getByRole('button', { name: 'Insert' })).toHaveAttribute('aria-disabled', 'true');
  // On a busy machine it looks so a moment before it is.
  const heardOfPress = () => {
    // The difference made by one press: 1 while the button still answers, 0 once it is off.
    // Polling repeats the press until nothing is added.
    const before = kinds().length;
    press('Insert');
    return kinds().length - before;
  };
  await expect.poll(heardOfPress).toBe(0);
  // It can be text again.
  press('Code block');
  expect(kinds().at(-1)).toBe('codeblock');
});

test('the bar is as long as the window lets it be, also when that becomes wider', async () => {
  const { getByRole, getByText } = await hear(keyboardArea);
  await expect.element(getByRole('button', { name: 'Lists' })).toBeInTheDocument();
  // Kept to return to: the way back to the narrow form is tested too, and later tests get the
  // window as it was.
  const { innerWidth, innerHeight } = window;
  await page.viewport(1024, 768);
  // The wide bar has room for the single list tools in place of the 'Lists' button, and writes out
  // 'Insert' as text.
  await expect.element(getByRole('button', { name: 'Numbered list' })).toBeInTheDocument();
  await expect.element(getByText('Insert')).toBeVisible();
  await page.viewport(innerWidth, innerHeight);
  await expect.element(getByRole('button', { name: 'Lists' })).toBeInTheDocument();
});

test('each object has its tab; a tap on one is told even when it is open already', async () => {
  const { getByRole, events } = await hear(
    <KeyboardAreaContainer
      barInfo={[
        { barName: 'FormattingBar', initialProps: { owner: 'bar' } },
        { barName: 'LinkObjectBar', initialProps: { owner: 'link', link: 'https://hats.example' } },
        { barName: 'Unheard', initialProps: {} },
      ]}
      formattingBarOwner="bar"
      insertDisabled
      initialTabName="LinkObjectBar"
      isDark={false}
      height={100}
    />,
  );
  const link = getByRole('tab', { name: 'Link' });
  await expect.element(link).toHaveAttribute('aria-selected', 'true');
  await link.click();
  await getByRole('tab', { name: 'Unheard' }).click();
  // 'Unheard' isn't in the table of bars, so its tab bears the bare name and nothing is drawn for
  // it; the address in the link bar is gone.
  expect(getByRole('link').elements()).toHaveLength(0);
  const chosen = events.filter(({ payload }) => payload?.kind === 'selectformattab');
  // The first is from the press on the open tab, the second from the unknown one. The tab that was
  // open at the start wasn't announced.
  expect(chosen.map(({ payload }) => payload?.options)).toEqual([
    { tabName: 'LinkObjectBar' },
    { tabName: 'Unheard' },
  ]);
});

/**
 * The labels of the buttons that can be pressed, in document order. A button may be off by
 * `disabled` or just by `aria-disabled`, so both are left out.
 */
const usable = (screen: Awaited<ReturnType<typeof hear>>) =>
  screen
    .getByRole('button')
    .elements()
    .filter((button) => !button.matches(':disabled, [aria-disabled=true]'))
    .map((button) => button.getAttribute('aria-label'));

// The whole list is compared, so a button too many fails as much as one too few. The first row
// shows that annotating stays possible on a picture that is otherwise `disabled`.
test.each<[string, ReactElement, string[]]>([
  [
    'a picture that has no file yet',
    <ImageObjectBar key="" owner="bar" canAnnotate disabled canOpenImageInGallery />,
    ['Annotate image'],
  ],
  [
    'a drawing that may not be changed',
    <ImageObjectBar key="" owner="bar" isInk />,
    ['Save to device', 'More options'],
  ],
  [
    'a recording that goes on',
    <GenericAttachmentObjectBar key="" owner="bar" resourceState="capturing" />,
    [],
  ],
  [
    'a file that wasn’t taken in',
    <GenericAttachmentObjectBar key="" owner="bar" resourceState="error" />,
    ['Delete attachment'],
  ],
  [
    'a task with all its reminders',
    <TaskObjectBar key="" owner="bar" task={{ reminders: [1, 2, 3, 4, 5] }} />,
    ['Due date', 'Flag task', 'Delete task', 'More options'],
  ],
])('what can be done with %s', async (_, bar, labels) => {
  expect(usable(await hear(bar))).toEqual(labels);
});

test('a double tap on the bar of a picture is one, and each other tap counts at once', async () => {
  const { press, events } = await hear(<ImageObjectBar owner="bar" currentItemIndex={3} />);
  // Three presses without a pause: the second download is dropped, but the menu comes through
  // although it follows just as quickly. Only the repeat of the same button is held back.
  for (const name of ['Save to device', 'Save to device', 'More options']) press(name);
  expect(events.map(({ payload }) => payload)).toEqual([
    { kind: 'download', currentItemIndex: 3 },
    { kind: 'overflow', currentItemIndex: 3 },
  ]);
});

test('the table’s bar wears the colour of the cell', async () => {
  const { tell, getByRole } = await hear(<TableObjectBar owner="bar" />);
  // The colour sits on the first child of the button. Before any record there is none, and the
  // browser then reports transparent as `rgba(0, 0, 0, 0)`.
  const color = () =>
    getComputedStyle(getByRole('button', { name: 'Cell color' }).element().firstElementChild!)
      .backgroundColor;
  expect(color()).toBe('rgba(0, 0, 0, 0)');
  const context = { value: { tablecellcolor: 'rgb(1, 2, 3)' } };
  await tell(NoteEditorTableContextChangeOwner, { panels: ['bar'], enabled: {}, context });
  expect(color()).toBe('rgb(1, 2, 3)');
});

test('what the table’s buttons open in a wide window comes up above them', async () => {
  const { press, events, getByRole } = await hear(<TableObjectBar owner="bar" />);
  press('Cell alignment');
  const editor = { page: {}, bars: { showPanelOrPopover() {} } } as unknown as Editor;
  // The press only sends an event. The test passes its payload to the handler by hand, and the
  // handler answers with an event for the panel.
  handleTableObjectBarEvent(editor, events.at(-1)!.payload as never);
  const { left, right } = getByRole('button', { name: 'Cell alignment' }).element().getBoundingClientRect();
  // The middle of the button: edges at 100 and 141 give 120.5, rounded to 121.
  const payload = { kind: 'update-position', touchX: Math.round((left + right) / 2) };
  expect(events.at(-1)).toEqual({ owner: FormattingPanelModalOwner, payload });
});

test('the menu of a table or picture names what was chosen there', async () => {
  const said: unknown[][] = [];
  // Opening the menu is a navigation, so its rows are caught from the route's parameters and drawn
  // below in a real sheet.
  const menus: RouteParams[] = [];
  const editor = {
    page: { send: (...call: unknown[]) => said.push(call) },
    bars: { currentContext: undefined },
    navigation: { navigate: (_: string, params: RouteParams) => menus.push(params) },
  } as unknown as Editor;
  handleTableObjectBarEvent(editor, { kind: 'overflow' });
  const [table] = menus[0]!.sections as ActionSheetSection[];
  const picture = viewAsOption(editor, 'r', { current: 'image', options: ['image', 'attachment'] });
  const data = [table!.data.find(({ key }) => key === 'align')!, picture];
  const sections = [{ key: 'a', data }];
  const { getByRole } = await show(<ActionSheet navigation={fakeNavigation({ sections })} />);
  for (const [name, before, after] of [
    ['Cell alignment', 'Top', 'Bottom'],
    ['Show as', 'Image', 'File'],
  ] as const) {
    const row = getByRole('button', { name });
    // The row's text is its name with the present choice straight after it, such as 'Cell
    // alignmentTop'.
    await expect.element(row).toHaveTextContent(name + before);
    await row.click();
    for (const choice of [before, after, after]) await getByRole('radio', { name: choice }).click();
    await row.click();
    await expect.element(row).toHaveTextContent(name + after);
  }
  // The page knows whether all selected cells have it already.
  expect(said.filter(([name]) => name !== 'setViewMode')).toEqual([
    ...['top', 'bottom', 'bottom'].map((chosen) => ['setTableVerticalAlignment', chosen, expect.anything()]),
    ['setResourceViewAs', 'r', 'attachment'],
  ]);
});

test('the address opens its link, and the menu offers a preview only where there can be one', async () => {
  const { getByRole, kinds } = await hear(<LinkObjectBar owner="bar" link="https://hats.example" />);
  await getByRole('link').click();
  expect(kinds()).toEqual(['open']);
  const rows = (convertlink: boolean) =>
    linkObjectBarOverflowItems({
      context: { context: {}, enabled: { convertlink } } as never,
      handleEvent() {},
    })[0]!.data.map(({ key }) => key);
  expect(rows(true)).toEqual(['open', 'edit', 'converttopreview', 'trash']);
  expect(rows(false)).toEqual(['open', 'edit', 'trash']);
});

test('bars stand above an open keyboard, and what replaces the keyboard puts it away', async () => {
  const accessoryBars = { barInfo: [{ barName: 'PDFObjectBar', initialProps: { owner: 'pdf' } }] };
  const inputBar = { name: 'ContactObjectBar', initialProps: { owner: 'contact' }, height: 80 };
  const { device, redraw, getByRole, events } = await hear(
    <KeyboardBarsCoordinator accessoryBars={accessoryBars} isKeyboardOpen={false} />,
  );
  const keyboard: string[] = [];
  // Replaced only after the first draw, so the list begins with the redraws below.
  device.host.keyboardHelper.hideKeyboard = () => void keyboard.push('hide');
  device.host.keyboardHelper.showKeyboard = () => void keyboard.push('show');
  const names = () =>
    getByRole('button')
      .elements()
      .map((button) => button.getAttribute('aria-label'));
  expect(names()).toEqual([]);
  await redraw(<KeyboardBarsCoordinator accessoryBars={accessoryBars} isKeyboardOpen />);
  expect(names()).toEqual(['Insert', 'Annotate PDF', 'Save to device', 'More options']);
  await redraw(<KeyboardBarsCoordinator accessoryBars={accessoryBars} inputBar={inputBar} />);
  expect(names()).toContain('Edit contact');
  await redraw(
    <KeyboardBarsCoordinator accessoryBars={accessoryBars} inputBar={{ ...inputBar, height: 0 }} />,
  );
  await redraw(<KeyboardBarsCoordinator accessoryBars={{ barInfo: [] }} inputBar={inputBar} />);
  expect(names()).toEqual([]);
  await redraw(<KeyboardBarsCoordinator accessoryBars={{ barInfo: [] }} />);
  // Input bar in: 'hide'. Height 0 with bars left: 'show'. In again: 'hide'. Gone with no bars
  // left: nothing, so there are three entries for four changes.
  expect(keyboard).toEqual(['hide', 'show', 'hide']);
  const reports = events.filter(({ owner }) => owner === keyboardBarsCoordinatorOwner);
  expect(reports.at(-1)?.payload).toEqual({ isAndroidPseudoKeyboardShowing: false });
});

test('the insert button asks for the context when it is drawn', async () => {
  const { kinds } = await hear(<BarInsertItem owner="bar" />);
  expect(kinds()).toEqual(['refreshcontext']);
});

test('a tap on a photo closes the panel, and its tools are there', async () => {
  const state = { isBodyFocused: true, phase: 'writing' };
  const bars = new EditorBars({ page: { send() {} }, state } as unknown as Editor);
  bars.showPanelOrPopover('Insert', true);
  // The panel may open a moment later, hence the poll; the closing below is checked at once,
  // because `contextChanged` does it before it returns.
  await expect.poll(() => bars.state.panels).toEqual(['Insert']);
  const resource = { type: 'image', mime: 'image/png', hash: '00' } as const;
  bars.contextChanged({ context: { resource }, enabled: {} } as ContextRecord);
  expect(bars.state.panels).toEqual([]);
  // The record has no paragraph, so there is no formatting bar beside the one for the picture.
  expect(bars.state.accessoryBars.barInfo.map(({ barName }) => barName)).toEqual(['ImageObjectBar']);
});

test.each([
  [
    'brings the caret back if only the press took it, and leaves the bars below',
    {},
    ['Insert'],
    ['FormattingBar'],
  ],
  ['doesn’t take it from the title', { isTitleFocused: true }, [], []],
  ['doesn’t begin to write again', { state: { isBodyFocused: false, phase: 'reading' } }, [], []],
])('a panel %s', async (_, change, panels, barNames) => {
  // `change` is spread last, so it can replace the whole `state`. `withCaret` goes through `this`,
  // so it sees the replaced one.
  const editor = {
    page: { send() {} },
    state: { isBodyFocused: false, phase: 'writing' },
    // As in the app, those who wait for the caret hear of it before the bars do.
    withCaret(action: () => void) {
      this.state.isBodyFocused = true;
      action();
      bars.contextChanged({ context: { paragraph: { state: {}, value: {} } }, enabled: {} } as ContextRecord);
    },
    ...change,
  };
  const bars = new EditorBars(editor as unknown as Editor);
  bars.showPanelOrPopover('Insert', true);
  // Two of the rows expect that nothing opens, and there is nothing to poll for in that; a fixed
  // wait gives a late panel time to show up.
  await wait(100);
  expect(bars.state.panels).toEqual(panels);
  bars.dismissAllPanels({ enableToolbar: true, revealKeyboardAfterPanelDismissal: false });
  expect(bars.state.accessoryBars.barInfo.map(({ barName }) => barName)).toEqual(barNames);
});
