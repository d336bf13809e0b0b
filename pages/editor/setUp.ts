import { QDMLUtil } from '../../qdml';
import { drawNames } from './core/names';
import type { Editor } from './editor';
import { setFind } from './features/find/matches';
import { drawHead } from './features/head/functions';
import type { CeSetupConfig } from './protocol';

/** Longer texts take the browser a while; their first screens never do. */
const LONG = 100_000;
const BEGINNING = 20_000;

/** Of the search that led to the note. */
const wordsOf = ({ accentuate }: CeSetupConfig) => accentuate?.values ?? [];

/** Everything but the text. */
function prepare(editor: Editor, config: CeSetupConfig): void {
  editor.config = config;
  const { rte = {}, note = {}, noteLayout = {}, global = {}, env = {} } = config;
  const { style } = document.documentElement;
  // Browsers refuse names such as zh_CN.
  const locale = global.locale?.replace('_', '-');
  document.documentElement.lang = locale ?? 'en';
  document.documentElement.dir = /^ar\b/.test(locale ?? '') ? 'rtl' : 'ltr';
  setDarkMode(config.darkmode === true);
  editor.resources.texts = editor.texts;
  editor.resources.locale = locale;
  style.setProperty('--left', `${noteLayout.marginLeft ?? 20}px`);
  style.setProperty('--right', `${noteLayout.marginRight ?? 20}px`);
  style.setProperty('--top', `${noteLayout.marginTop ?? 8}px`);
  setFontScale(editor, env.fontScale ?? 1);
  style.setProperty('--placeholder', JSON.stringify(editor.texts.bodyPlaceholder ?? 'Start writing'));
  const { enabled = false, disablePlaceholderButton = false } = config.templates ?? {};
  document.documentElement.classList.toggle('preview', rte.imageConfig?.preview === true);
  document.documentElement.classList.toggle('offers-templates', enabled && !disablePlaceholderButton);
  document.querySelector('.templates span')!.textContent = editor.texts.templates ?? 'Templates';
  editor.view.dom.setAttribute('aria-label', editor.texts.body ?? 'Note');
  drawNames(editor.names, editor.texts);
  editor.head.begin(note.title ?? '', note.longestTitle);
  drawHead(editor);
  editor.resources.reset(rte.resources);
  editor.tasks.setUp(config.task !== undefined, rte.taskGroups);
  editor.resources.searchedWords = wordsOf(config);
  editor.viewMode = rte.viewMode !== false;
  editor.setActive(rte.active !== false);
  scrollTo(0, 0);
}

/** Shows how a long text begins. False for any other; `setUp` must follow in both cases. */
export function showBeginning(editor: Editor, config: CeSetupConfig): boolean {
  const qdml = config.rte?.qdml;
  if (!qdml || qdml.length < LONG) return false;
  // Elements that are open there end there.
  const end = qdml.lastIndexOf('<', BEGINNING);
  if (end < BEGINNING / 2) return false;
  prepare(editor, config);
  return editor.load(qdml.slice(0, end), false, false);
}

/** Takes a note in, or the same one again. False when its text can't be shown. */
export function setUp(editor: Editor, config: CeSetupConfig): boolean {
  // Whoever reads the beginning may have scrolled.
  if (editor.config !== config) prepare(editor, config);
  const { rte = {}, note = {} } = config;
  // An existing note without text isn't empty: its text is still to come, by `setContent`.
  const missing = rte.qdml === undefined && note.guid !== undefined && !note.newNote;
  const isShown = editor.load(missing ? undefined : (rte.qdml ?? QDMLUtil.emptyQdml()));
  editor.notify('setupDone');
  const { isEmpty } = editor;
  editor.notify('contentLoaded', isEmpty);
  editor.notify('viewMode', editor.viewMode);
  const words = wordsOf(config);
  if (words.length) {
    editor.view.dispatch(setFind(editor.view.state.tr, { words, matchCase: false, accent: true }));
    const first = editor.view.dom.querySelector('.found');
    // Whoever reads the beginning of a long text already may have scrolled.
    if (first && !scrollY && first.getBoundingClientRect().bottom > innerHeight)
      first.scrollIntoView({ block: 'center' });
  }
  if (isEmpty && rte.autoFocusOnEmpty) editor.focus.give('notebody');
  return isShown;
}

/** All sizes in the note follow it. */
export function setFontScale({ config }: Editor, fontScale: number): void {
  const scale = (Number(config.env?.defaultNoteFontSize ?? 16) / 16) * fontScale;
  document.documentElement.style.setProperty('--px', `${scale || 1}px`);
}

/** Chosen once for the whole app; also drawn before the first set-up. */
export function setDarkMode(on: boolean): void {
  document.documentElement.classList.toggle('dark', on);
}
