/*
 * Keeps the state of the bars and panels of one editor and decides what is shown. Reports from the
 * page enter through contextChanged, which passes them on as events to the open tools and then has
 * chooseBars pick the bars for the store. Panels are opened either as a stack in the store, in
 * place of the keyboard, or as a popover that is steered by events alone. Closing the stack starts
 * a timer that brings back first the keyboard and then the bars. While isFormattingPanelVisible is
 * true the bars are not updated, so it has to be cleared before they are chosen again.
 */
import { createLogger } from '../../../core/logger';
import type { CommonEditorHeading, ContextRecord, PageNotifications } from '../../../pages/editor/protocol';
import type { DismissOptions } from '../../app/shell/noteEditorEvent';
import { featuresEnabled } from '../../data/features';
import { type TextKey, textsOf } from '../../i18n';
import { animateNextLayout, createStore } from '../../kit';
import { canAnnotate } from '../attachments/fileActions';
import { EditorPanel } from '../panels/EditorPanel';
import type { PanelModalPayload } from '../panels/FormattingPanelModal';
import type { AnyPanelProps, PanelProps } from '../panels/panelTable';
import type { Editor } from '../screen/Editor';
import type { BarInfo } from './barTable';
import { chooseBars } from './chooseBars';
import {
  emitItem,
  FormattingPanelModalOwner,
  MicrotemplateBarOpenChanged,
  NoteEditorParagraphContextChangeOwner,
  NoteEditorTableContextChangeOwner,
  type ParagraphContextRecord,
  type TableContextRecord,
} from './events';
import { doubleObjectBarHeight, singleObjectBarHeight } from './heights';
import { isFocusInBars } from './keysInBars';
import { newOwners, type Owners } from './owners';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

interface AccessoryBars {
  barInfo: readonly BarInfo[];
  insertDisabled: boolean;
  /**
   * Follows from the number of bars, see applyInputBars.
   */
  height: number;
}
interface BarsState {
  accessoryBars: AccessoryBars;
  /** The open panels. The last one is visible. */
  panels: readonly EditorPanel[];
  /** While a panel replaces the keyboard, no bar is drawn. */
  isFormattingPanelVisible: boolean;
}

const noBars: AccessoryBars = { barInfo: [], insertDisabled: false, height: 0 };
/**
 * SemanticStyleOptions has no entry, because its title is passed to setHeadingOptions at run time.
 */
const panelTitles: Partial<Record<EditorPanel, TextKey<'NoteEditor'>>> = {
  Insert: 'formattingPanelInsert',
  Microtemplate: 'formattingPanelTemplates',
  Formatting: 'formattingPanelFormatting',
  SemanticStyle: 'formattingPanelSemanticStyle',
  FontFamily: 'formattingPanelFontStyle',
  Highlight: 'formattingPanelHighlight',
  Color: 'formattingPanelFontColor',
  TableInsert: 'formattingPanelTableInsert',
  TableDelete: 'formattingPanelTableDelete',
  TableCellColor: 'formattingPanelTableCellColor',
  TableAlignment: 'formattingPanelTableAlignment',
  List: 'formatBarLists',
};
/**
 * These make sense only with the caret in a table, so dismissTablePanels takes them off the stack
 * when it leaves.
 */
const tablePanels: readonly EditorPanel[] = [
  EditorPanel.TableInsert,
  EditorPanel.TableDelete,
  EditorPanel.TableCellColor,
  EditorPanel.TableAlignment,
];

/** Wait until the tap is finished, before the touched element moves away. */
const showDelayMs = 10;
/** By this time, a sheet has closed. */
const revealDelayMs = 300;

/**
 * The kinds under which custom heading styles are looked up. setHeadingOptions turns all other
 * kinds into 'p'.
 */
type Heading = Extract<CommonEditorHeading, 'h1' | 'h2' | 'h3' | 'p'>;

/** Which bars and panels of an editor are there, and what they show. */
export class EditorBars {
  /**
   * The addresses under which bars and panels send and receive their events.
   */
  readonly owners: Owners;
  /** The tab that is open when the bars are drawn anew. */
  currentObjectBarTabName = '';
  /**
   * The last report of the page. It is kept so that the bars can be chosen again without a new
   * report, and leave() doesn't clear it.
   */
  currentContext: ContextRecord | undefined;
  currentHeadingStyles: PageNotifications['customHeadingStyles'] | undefined;
  /** On wide windows, the panels are over the note, beside the keyboard. */
  shouldShowPopupModals = false;
  /** Moves the focus to the bars, for users without a mouse or touch screen. Does nothing while there are no bars. */
  takeFocus = (): void => {};
  private readonly editor: Editor;
  private readonly store = createStore<BarsState>({
    accessoryBars: noBars,
    panels: [],
    isFormattingPanelVisible: false,
  });
  /**
   * Set by setHeadingOptions before its panel opens. Until then, propsOf falls back to empty
   * options.
   */
  private headingOptions: PanelProps['SemanticStyleOptions'] | undefined;
  /**
   * Undefined until loadPalettes has succeeded; propsOf then hands out empty lists.
   */
  private foreColorPalette: readonly string[] | undefined;
  private tableCellColorPalette: readonly string[] | undefined;
  /**
   * There is one timer for all reveals, so a newer reveal, a newly opened panel or leave() cancels
   * the one that is waiting.
   */
  private revealTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(editor: Editor, formattingBarOwner?: string) {
    this.editor = editor;
    this.owners = newOwners(formattingBarOwner);
  }

  get state(): BarsState {
    return this.store.get();
  }
  use(): BarsState {
    return this.store.use();
  }
  /**
   * Merges one level deep, so accessoryBars has to be passed whole.
   */
  private set(change: Partial<BarsState>): void {
    this.store.set({ ...this.state, ...change });
  }

  // What the page reports

  contextChanged(record = this.currentContext, isContentInFocus = this.editor.state.isBodyFocused): void {
    // Called without arguments, the method repeats the last report. The second argument decides
    // only whether the bars are chosen again; the events below go out in either case.
    if (!record) return;
    // Compares with the previous report, so it has to come before currentContext is replaced.
    // Moving from one file straight to another doesn't count as new.
    const isFileNew = record.context.resource && !this.currentContext?.context.resource;
    this.currentContext = record;
    // A tap on a photo should show its tools, which have no room while a panel is open.
    if (isFileNew && this.state.panels.length) this.dismissAllPanels({ enableToolbar: true });
    const { context, enabled } = record;
    const { paragraph, codeblock, table, resource, foreigncontent, link, richlink, contact, task } = context;
    // Paragraph and code block share one place, because they share one bar. A paragraph with a
    // link and a task gives three objects, and more than one means that there are tabs.
    const objects = [paragraph ?? codeblock, table, resource, foreigncontent, link, richlink, contact, task];
    if (paragraph || codeblock) {
      const { owners } = this;
      // For code, the context is empty rather than missing. The formatting bar keeps its old state
      // when the context is missing, so Bold could stay lit inside the code.
      emitItem(NoteEditorParagraphContextChangeOwner, {
        panels: [
          owners.colorPanel,
          owners.fontFamilyPanel,
          owners.formattingBar,
          owners.formattingPanel,
          owners.highlightPanel,
          owners.insertPanel,
          owners.listPanel,
          owners.semanticStylePanel,
          owners.semanticStylePanelOptions,
        ],
        context: codeblock ? { state: {}, value: {} } : paragraph,
        enabled,
        isTabBarVisible: objects.filter(Boolean).length > 1,
        isCodeBlock: codeblock !== undefined,
        highlight: paragraph?.value.highlight,
        fontColor: paragraph?.value.forecolor,
        linkContext: link,
      } satisfies ParagraphContextRecord);
    }
    if (table) {
      const { tableObjectBar, tableCellColorPanel, tableAlignmentPanel } = this.owners;
      const panels = [tableObjectBar, tableCellColorPanel, tableAlignmentPanel];
      emitItem(NoteEditorTableContextChangeOwner, {
        panels,
        context: table,
        enabled,
      } satisfies TableContextRecord);
    } else this.dismissTablePanels();
    // Without the focus in the text, open tools still get their events, but the row of bars stays
    // as it is.
    if (isContentInFocus) this.applyInputBarsContext(record);
  }

  /** Call it when nothing can be written now, or only the title. */
  leave(): void {
    // A reveal that is still waiting could otherwise draw the bars again after they have been
    // removed.
    clearTimeout(this.revealTimer);
    // Has to come before the next call: enableToolbar clears isFormattingPanelVisible, and while
    // that is set, applyInputBarsContext returns without removing the bars.
    this.dismissAllPanels({ enableToolbar: true });
    this.applyInputBarsContext();
  }

  emptinessChanged(isEmpty: boolean): void {
    // The templates belong to the formatting bar, so nothing changes when another bar comes first,
    // or none.
    if (this.state.accessoryBars.barInfo[0]?.barName !== 'FormattingBar') return;
    emitItem(MicrotemplateBarOpenChanged, { isMicrotemplateBarOpen: isEmpty });
    this.applyInputBarsContext(this.currentContext);
  }

  /** The page's colours, which differ with the theme. */
  async loadPalettes(): Promise<void> {
    // Both questions go to the page that was there at the start, even if the editor gets another
    // one during the wait.
    const { page } = this.editor;
    if (!page) return;
    const read = async (name: 'forecolorpalette' | 'tablecellcolorpalette') =>
      JSON.parse(await page.ask('queryCommandValue', name)) as string[];
    try {
      // The two are assigned together once both answers are in. If one fails, both palettes keep
      // their earlier values.
      [this.foreColorPalette, this.tableCellColorPalette] = await Promise.all([
        read('forecolorpalette'),
        read('tablecellcolorpalette'),
      ]);
    } catch (error) {
      logger.warn('The page has no palettes', error as Error);
    }
  }

  // Bars

  applyInputBarsContext(record?: ContextRecord): void {
    // Reports that come while a panel replaces the keyboard are not lost: contextChanged has
    // stored the last one, and the reveal applies it.
    if (!this.editor.page || this.state.isFormattingPanelVisible) return;
    // No record means no bars, which is how leave() empties the row.
    const barInfo = record ? chooseBars(record, this.choice(record)) : [];
    this.applyInputBars(barInfo, record?.context.codeblock !== undefined);
  }

  private choice({ context: { resource } }: ContextRecord) {
    const { isNoteEmpty } = this.editor.state;
    return {
      owners: this.owners,
      isNoteEmpty,
      isMicrotemplateToolbarEnabled: true,
      isShownAsAttachment: resource?.viewAs === 'attachment',
      areTasksOn: featuresEnabled.tasks,
      canBeDrawnOn: canAnnotate(resource?.mime),
    };
  }

  applyInputBars(barInfo: readonly BarInfo[], insertDisabled: boolean): void {
    if (!this.editor.page) return;
    const before = this.state.accessoryBars.barInfo;
    // Compares names and order only, not the props.
    const isSame =
      before.length === barInfo.length && barInfo.every(({ barName }, i) => barName === before[i]!.barName);
    // The chosen tab survives as long as the row stays the same. When a second bar joins the
    // first, the second one is chosen, since the last bar is taken. An empty row gives an empty
    // name.
    if (!isSame) this.currentObjectBarTabName = barInfo.at(-1)?.barName ?? '';
    // No bars give 0 and one bar the single height. From two on, the lookup finds nothing and the
    // double height applies, which leaves room for the tabs. The fallback needs ??, because ||
    // would also replace the 0.
    const heights = [0, singleObjectBarHeight];
    this.set({
      accessoryBars: {
        barInfo,
        insertDisabled,
        height: heights[barInfo.length] ?? doubleObjectBarHeight,
      },
    });
  }

  // Panels

  showPanelOrPopover(panel: EditorPanel, isRootPanel: boolean): void {
    // EditorBarArea sets this while it renders, from the current size of the window.
    if (this.shouldShowPopupModals) this.showPopover(panel, isRootPanel);
    else this.showPanel(panel, isRootPanel);
  }

  private showPanel(panel: EditorPanel, isRootPanel: boolean): void {
    setTimeout(() => {
      // Read inside the timer, because the focus and the phase may change during the delay.
      const { page, state, isTitleFocused } = this.editor;
      // Here the text has lost the focus. The retry starts the whole method again once withCaret
      // runs its callback, with the delay and this check.
      if (!state.isBodyFocused) {
        // The press itself may have taken the focus from the text. Otherwise the user has gone on to the title, or has ended
        // the writing, and wants no panel any more.
        if (state.phase === 'writing' && !isTitleFocused)
          this.editor.withCaret(() => this.showPanel(panel, isRootPanel));
        return;
      }
      clearTimeout(this.revealTimer);
      animateNextLayout();
      // A panel is never in the stack twice. If Formatting is opened again from Color, the stack
      // [Formatting, Color] becomes [Color, Formatting]. A root panel replaces the whole stack.
      const below = isRootPanel ? [] : this.state.panels.filter((up) => up !== panel);
      // Both are set together here, but dismissAllPanels may empty the stack and leave the flag
      // set until the keyboard is back.
      this.set({ panels: [...below, panel], isFormattingPanelVisible: true });
      // Keep the caret, and only close the keyboard. If the panel was opened by a key, it has the focus now.
      if (!isFocusInBars()) page?.send('focus', 'restore', false);
    }, showDelayMs);
  }

  /**
   * The stack in the store is not touched, so the popover has to be steered by further events.
   * Title and props are those of this moment.
   */
  private showPopover(panel: EditorPanel, isRootPanel: boolean): void {
    emitItem(FormattingPanelModalOwner, {
      kind: 'show-panel',
      panel,
      panelTitle: this.titleOf(panel),
      isRootPanel,
      panelProps: this.propsOf(panel),
    } satisfies PanelModalPayload);
  }

  /** Back to the panel from which this one was opened. */
  previousPanel(): void {
    // Sent whatever the stack holds, because a popover isn't in it. The stack itself keeps its
    // last panel; that one goes through dismissAllPanels.
    emitItem(FormattingPanelModalOwner, { kind: 'previous-panel' } satisfies PanelModalPayload);
    if (this.state.panels.length < 2) return;
    this.set({ panels: this.state.panels.slice(0, -1) });
  }

  private dismissTablePanels(): void {
    const panels = this.state.panels.filter((panel) => !tablePanels.includes(panel));
    // This runs for every report from outside a table, and mostly there is nothing to close.
    // Returning here avoids a needless change of the store.
    if (panels.length === this.state.panels.length) return;
    this.set({ panels });
    if (!panels.length) this.revealKeyboardAfterPanelDismissal();
  }

  dismissAllPanels({ enableToolbar, revealKeyboardAfterPanelDismissal }: DismissOptions = {}): void {
    // Has to be read before the stack is emptied, because the default for the reveal depends on
    // it. An explicit true or false from the caller overrides that default.
    const hadPanels = this.state.panels.length > 0;
    if (hadPanels) animateNextLayout();
    // Without enableToolbar, the flag stays set and the bars stay hidden until the reveal clears
    // it, so they come back together with the keyboard.
    this.set({ panels: [], ...(enableToolbar && { isFormattingPanelVisible: false }) });
    emitItem(FormattingPanelModalOwner, { kind: 'dismiss-panel' } satisfies PanelModalPayload);
    // After a panel was closed, the user goes on writing and needs the keyboard.
    if (revealKeyboardAfterPanelDismissal ?? (hadPanels && this.editor.state.isBodyFocused))
      this.revealKeyboardAfterPanelDismissal();
  }

  revealKeyboardAfterPanelDismissal(): void {
    // A panel may have been opened before the window became wide.
    if (this.shouldShowPopupModals && !this.state.isFormattingPanelVisible) return;
    clearTimeout(this.revealTimer);
    this.revealTimer = setTimeout(() => {
      const { page, state } = this.editor;
      // A panel opened during the delay keeps the keyboard away.
      if (!page || this.state.panels.length) return;
      const isWriting = state.phase === 'writing';
      // The last argument is the counterpart to showPanel, which passes false to keep the keyboard
      // closed.
      if (isWriting) page.send('focus', 'restore', true);
      // Has to be cleared before contextChanged, which would otherwise leave the bars as they
      // were.
      this.set({ isFormattingPanelVisible: false });
      // The phase is passed instead of the known focus, because the focus was requested only just
      // now and may not have been reported yet.
      this.contextChanged(this.currentContext, isWriting);
    }, revealDelayMs);
  }

  /** Prepares the next panel, which shows the options of one kind of heading. */
  setHeadingOptions(semanticStyle: CommonEditorHeading, title = ''): void {
    // 'h2' stays 'h2', while 'h4' or an empty string is looked up as 'p'. The options below still
    // carry the original value.
    const kind = (/^h[123]$/.test(semanticStyle) ? semanticStyle : 'p') as Heading;
    // Without a known style, or with one that is marked as the default, there is nothing to reset.
    const known = this.currentHeadingStyles?.[kind];
    this.headingOptions = {
      owner: this.owners.semanticStylePanelOptions,
      title,
      currentSemanticStyle: semanticStyle,
      canResetStyle: known !== undefined && known.default !== true,
    };
  }

  titleOf(panel: EditorPanel): string | undefined {
    if (panel === EditorPanel.SemanticStyleOptions) return this.headingOptions?.title ?? '';
    const title = panelTitles[panel];
    return title && text(title);
  }

  propsOf(panel: EditorPanel): AnyPanelProps {
    const { owners, currentContext, foreColorPalette = [], tableCellColorPalette = [] } = this;
    const { paragraph, table } = currentContext?.context ?? {};
    const { heading, fontfamily, highlight, forecolor, insertunorderedlist } = paragraph?.value ?? {};
    // The mapped type makes a missing panel a compile error. The entries are functions, so just
    // the requested one is worked out.
    const props: { [P in EditorPanel]: () => PanelProps[P] } = {
      Insert: () => ({ owner: owners.insertPanel, insertAudioDisabled: this.editor.state.isRecording }),
      Microtemplate: () => ({ owner: owners.microtemplatePanel }),
      Formatting: () => ({
        owner: owners.formattingPanel,
        enabled: currentContext?.enabled ?? {},
        currentContext: paragraph ?? { state: {}, value: {} },
      }),
      SemanticStyle: () => ({ owner: owners.semanticStylePanel, currentSemanticStyle: heading ?? '' }),
      SemanticStyleOptions: () =>
        this.headingOptions ?? {
          owner: owners.semanticStylePanelOptions,
          title: '',
          currentSemanticStyle: '',
          canResetStyle: false,
        },
      // 'mixed' stands in when the page has reported no single value, or the caret isn't in a
      // paragraph.
      FontFamily: () => ({ owner: owners.fontFamilyPanel, currentFontFamily: fontfamily ?? 'mixed' }),
      Highlight: () => ({ owner: owners.highlightPanel, currentHighlight: highlight ?? 'mixed' }),
      Color: () => ({
        owner: owners.colorPanel,
        fontColors: foreColorPalette,
        currentFontColor: forecolor ?? null,
      }),
      // Despite its name, this value tells the kind of list, numbered and to-do lists included.
      List: () => ({ owner: owners.listPanel, currentList: insertunorderedlist ?? 'none' }),
      TableInsert: () => ({ owner: owners.tableInsertPanel }),
      TableDelete: () => ({ owner: owners.tableDeletePanel }),
      TableCellColor: () => ({
        owner: owners.tableCellColorPanel,
        cellColors: tableCellColorPalette,
        currentCellColor: table?.value.tablecellcolor ?? null,
      }),
      TableAlignment: () => ({
        owner: owners.tableAlignmentPanel,
        currentAlignment: table?.value.tableverticalalign,
      }),
    };
    // A copy, so the caller never holds the stored headingOptions object itself.
    return { ...props[panel]() };
  }
}
