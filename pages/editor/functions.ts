import { deleteSelection } from 'prosemirror-commands';
import { redo, undo } from 'prosemirror-history';
import type { Node as PMNode } from 'prosemirror-model';
import { type Command, NodeSelection, TextSelection } from 'prosemirror-state';
import {
  addColumnAfter,
  addColumnBefore,
  addRowAfter,
  addRowBefore,
  deleteColumn,
  deleteRow,
  deleteTable,
  mergeCells,
  selectedRect,
  setCellAttr,
  splitCell,
} from 'prosemirror-tables';
import { escapeText, QDMLUtil, qdmlToPlainText } from '../../qdml';
import { blocksOfHtml, blocksOfQdml, blocksOfText, insertFirst, paste } from './clipboard';
import { normalColor } from './colors';
import {
  clearFormat,
  createLink,
  indent,
  insertBlocks,
  isSpare,
  linkAt,
  newTable,
  onWholeTable,
  outdent,
  setMark,
  setParagraphs,
  simplifyClip,
  stepFontSize,
  tab,
  toggle,
  toggleCode,
  toggleList,
  unlink,
} from './commands';
import { contactCard } from './contact';
import type { Editor } from './editor';
import { isEmptyDoc, referenceOf } from './editor';
import { findKey, replaceMatches, setFind } from './find';
import type { CommonEditorContentFormat, CommonEditorHeading, PageFunctions, ResourceItem } from './protocol';
import { CommonEditorListStyle, CommonEditorStyleJustify } from './protocol';
import { fontFamilies, M, N } from './schema';

export const pageVersion = '1';

const textColors = [
  '#000000', '#5f6368', '#a6a6a6', '#c62f35', '#d9730d', '#b58a00',
  '#0e7c4a', '#0f7b8a', '#026fac', '#3f51b5', '#7c5cd6', '#c2366f',
]; // biome-ignore format: a palette
const cellColors = [
  '#ffffff', '#f2f2f2', '#d9d9d9', '#fde2e1', '#fdebd3', '#fff3c4',
  '#dcf3e4', '#d5f0f2', '#dbeefa', '#e0e4fa', '#ebe2fb', '#fbe0ec',
]; // biome-ignore format: a palette

const memberOf = (members: Record<string, string>, value: string | undefined) =>
  Object.keys(members).find((name) => members[name] === value) ?? 'Mixed';

const headingStyle = '--qd-heading:custom;';

/** Everything that the host can ask of the page. */
export function pageFunctions(editor: Editor): PageFunctions {
  const { view, resources, notify, head } = editor;
  const questions = new Map<string, (...answer: unknown[]) => void>();
  let asked = 0;

  const run = (command: Command, name: string, from?: string) => editor.run(command, name, from);
  const texts = () => editor.config.global?.texts ?? {};

  /** The host answers by the correlation id, once or never. */
  function askForContact(answer: (contact: unknown) => void) {
    const correlationId = `contact-${++asked}`;
    questions.set(correlationId, answer);
    notify('showContactDialog', { correlationId });
  }

  function answer(correlationId: string, ...values: unknown[]) {
    const question = questions.get(correlationId);
    questions.delete(correlationId);
    question?.(...values);
  }

  const blocksOf = (content: string, format: CommonEditorContentFormat): PMNode[] =>
    format === 'plain' ? blocksOfText(content) : blocksOfQdml(content);

  /** Fills an empty note in one undo step; a note with text keeps it and gets the new one below the caret. */
  function fill(blocks: PMNode[]) {
    const { state } = view;
    if (isEmptyDoc(state.doc))
      view.dispatch(state.tr.replaceWith(0, state.doc.content.size, blocks).scrollIntoView());
    else insertBlocks(blocks)(state, view.dispatch);
  }

  /** Chosen once for the whole app; also drawn before the first set-up. */
  function setDarkMode(on: boolean) {
    document.documentElement.classList.toggle('dark', on);
  }

  function drawHead() {
    const { note, global } = editor.config;
    head.draw({ ...note }, texts(), global?.locale);
  }

  function eachMedia(visit: (node: PMNode, pos: number) => void) {
    view.state.doc.descendants((node, pos) => {
      if (node.type === N.media) visit(node, pos);
    });
  }

  function insertResources(items: readonly ResourceItem[]) {
    resources.update(
      items.map(({ action: _, pos: __, undoable: ___, originalURL: ____, ...resource }) => resource),
    );
    for (const pos of ['top', 'bottom', undefined] as const) {
      const blocks = items
        .filter((item) => item.pos === pos)
        .map(({ hash = '', reference = '', mime = '' }) =>
          N.paragraph.create(null, N.media.create({ hash, reference, type: mime })),
        );
      const { state } = view;
      if (!blocks.length) continue;
      if (pos === 'top') view.dispatch(state.tr.insert(0, blocks));
      else if (pos === 'bottom') {
        const last = state.doc.lastChild!;
        view.dispatch(state.tr.insert(state.doc.content.size - (isSpare(last) ? last.nodeSize : 0), blocks));
      } else insertBlocks(blocks)(state, view.dispatch);
    }
  }

  /** A placeholder that undo took away gets its hash too: the store knows it by its reference. */
  function updateResource(item: ResourceItem): boolean {
    const { action: _, pos: __, undoable, originalURL, ...resource } = item;
    const found: { node: PMNode; pos: number }[] = [];
    eachMedia((node, pos) => {
      const { url } = resources.find(node.attrs as never);
      if (
        (item.reference && referenceOf(node) === item.reference) ||
        (item.hash && node.attrs.hash === item.hash) ||
        (originalURL && url === originalURL)
      )
        found.push({ node, pos });
    });
    const { tr } = view.state;
    for (const { node, pos } of found) {
      if (!resource.reference && node.attrs.reference) resource.reference = node.attrs.reference;
      const attrs = { ...node.attrs, hash: item.hash ?? '', type: item.mime ?? node.attrs.type };
      tr.setNodeMarkup(pos, null, attrs, node.marks);
    }
    resources.update([resource]);
    if (found.length) view.dispatch(undoable ? tr : tr.setMeta('addToHistory', false));
    return found.length > 0;
  }

  function changeHeading(
    heading: CommonEditorHeading,
    style: string | undefined,
    name: string,
    from?: string,
  ) {
    const isOfKind = (node: PMNode) =>
      node.type === N.paragraph &&
      (/^h\d$/.test(node.attrs.tag) ? node.attrs.tag === heading : heading === 'p');
    const done = run(
      (state, dispatch) => {
        const { tr } = state;
        state.doc.descendants((node, pos) => {
          if (isOfKind(node)) {
            const own = node.attrs.style.includes('--qd-heading') ? '' : node.attrs.style;
            tr.setNodeMarkup(pos, null, { ...node.attrs, style: own + (style ?? '') });
            for (const mark of style ? [M.size, M.family, M.color] : [])
              tr.removeMark(pos, pos + node.nodeSize, mark);
          }
          return node.type !== N.paragraph;
        });
        dispatch?.(tr);
        return true;
      },
      name,
      from,
    );
    if (!done) return;
    if (style) editor.headingLooks[heading] = style;
    else delete editor.headingLooks[heading];
    editor.reportHeadings();
  }

  const align = (value: string) => setParagraphs(() => ({ align: value }));

  const selectedLink = () => linkAt(view.state.selection.$from);

  const functions: PageFunctions = {
    setup(config) {
      editor.config = config;
      const { rte = {}, note = {}, noteLayout = {}, global = {}, env = {} } = config;
      const { style } = document.documentElement;
      document.documentElement.lang = global.locale ?? 'en';
      setDarkMode(config.darkmode === true);
      resources.texts = texts();
      resources.locale = global.locale;
      style.setProperty('--left', `${noteLayout.marginLeft ?? 20}px`);
      style.setProperty('--right', `${noteLayout.marginRight ?? 20}px`);
      style.setProperty('--top', `${noteLayout.marginTop ?? 8}px`);
      const scale = (Number(env.defaultNoteFontSize ?? 16) / 16) * (env.fontScale ?? 1);
      style.setProperty('--px', `${scale || 1}px`);
      style.setProperty('--placeholder', JSON.stringify(texts().bodyPlaceholder ?? 'Start writing'));
      const { enabled = false, disablePlaceholderButton = false } = config.templates ?? {};
      document.documentElement.classList.toggle('preview', rte.imageConfig?.preview === true);
      document.documentElement.classList.toggle('offers-templates', enabled && !disablePlaceholderButton);
      document.querySelector('.templates span')!.textContent = texts().templates ?? 'Templates';
      view.dom.setAttribute('aria-label', texts().bodyPlaceholder ?? 'Note');
      head.setTitle(note.title ?? '');
      drawHead();
      resources.reset(rte.resources);
      editor.taskGroups = rte.taskGroups ?? [];
      // An existing note without text isn't empty: its text is still to come, by `setContent`.
      const missing = rte.qdml === undefined && note.guid !== undefined && !note.newNote;
      editor.viewMode = rte.viewMode !== false;
      editor.setActive(rte.active !== false);
      scrollTo(0, 0);
      const isShown = editor.load(missing ? undefined : (rte.qdml ?? QDMLUtil.emptyQdml()));
      notify('setupDone');
      const { isEmpty } = editor;
      notify('contentLoaded', isEmpty);
      notify('viewMode', editor.viewMode);
      const words = config.accentuate?.values ?? [];
      if (words.length) view.dispatch(setFind(view.state.tr, { words, matchCase: false, accent: true }));
      if (isEmpty && rte.autoFocusOnEmpty) editor.focus('notebody');
      return isShown;
    },
    getVersion: () => pageVersion,
    cleanup() {
      editor.flush();
      questions.clear();
      resources.freeFiles();
    },
    setActiveContent: (active) => editor.setActive(active),
    setEditableContent: (editable) => editor.setEditable(editable),
    setViewMode: (viewMode, focus, point) => editor.setViewMode(viewMode, focus, point),
    isInViewMode: () => editor.viewMode,
    focus: (area, keyboard) => editor.focus(area, keyboard),
    blur: () => editor.blur(),
    setKeyboardOffset: (height) => editor.setKeyboardOffset(height),
    keepCaretAbove: (line) => editor.keepCaretAbove(line),
    setDarkMode,
    setInputMeta(inputMeta) {
      editor.config.env = { ...editor.config.env, inputMeta };
    },
    print: () => window.print(),
    dimensions: () => JSON.stringify({ left: 0, top: 0, width: innerWidth, height: innerHeight }),
    focusState: () => editor.focusState(),

    setTitle: (title) => head.setTitle(title),
    title: () => head.title.value,
    setNoteGuid(guid) {
      editor.config.note = { ...editor.config.note, guid };
    },
    setUserInfo(user) {
      editor.config.user = user;
    },
    setNoteHeader(header) {
      // The record is whole: a reminder that it lacks is gone.
      const {
        breadcrumbs = editor.config.note?.breadcrumbs,
        tags = editor.config.note?.tags,
        reminder,
      } = header;
      editor.config.note = { ...editor.config.note, breadcrumbs, tags, reminder };
      drawHead();
    },
    setContent(content, format, list = [], focus = false) {
      const top = scrollY;
      resources.update(list);
      editor.load(format === 'plain' ? QDMLUtil.plainTextQdmlWithLines(escapeText(content)) : content);
      scrollTo(0, top);
      if (focus) editor.focus('notebody');
    },

    snapshot: () => editor.snapshot(),
    resources: () => editor.attachments(),
    taskGroups: () => editor.taskGroups,
    countInfo() {
      const text = qdmlToPlainText(editor.qdml());
      const words = text.match(
        /[\p{Script=Han}\p{Script=Hiragana}\p{Script=Katakana}]|[\p{L}\p{N}][\p{L}\p{N}\p{M}'’-]*/gu,
      );
      return { words: words?.length ?? 0, charsWithSpaces: [...text.replaceAll('\n', '')].length };
    },
    queryCreateTemplateAvailability: () => ({
      featureEnabled: editor.config.templates?.enabled === true,
      hasNoteGuid: !!editor.config.note?.guid,
      hasValidContent: !isEmptyDoc(view.state.doc),
    }),
    queryCommandValue(name, argument = {}) {
      const { paragraph, table } = editor.context().context;
      const value = paragraph?.value ?? {};
      const single = (text: string | undefined) => (text && text !== 'mixed' ? text : 'null');
      switch (name) {
        case 'highlight':
          return single(value.highlight);
        case 'heading':
          return single(value.heading);
        case 'fontfamily':
          return single(value.fontfamily);
        case 'insertorderedlist':
          return memberOf(CommonEditorListStyle, value.insertunorderedlist);
        case 'justifycenter':
          return memberOf(CommonEditorStyleJustify, value.justifycenter);
        case 'tablealign':
          return table ? 'Left' : 'null';
        case 'forecolorpalette':
          return JSON.stringify(textColors.map(normalColor));
        case 'tablecellcolorpalette':
          return JSON.stringify(cellColors.map(normalColor));
        case 'content': {
          const qdml = editor.qdml();
          return JSON.stringify({
            success: true,
            value: argument.type === 'plain' ? qdmlToPlainText(qdml) : qdml,
          });
        }
        case 'resources': {
          const all: unknown[] = [];
          eachMedia((node) => all.push(editor.resourceOf(node)));
          return JSON.stringify(all);
        }
        case 'resourceviewas': {
          const { mime = '', viewAs } = resources.find({
            hash: '',
            reference: String(argument.reference),
            type: '',
            style: '',
            rest: '',
          });
          const isImage = mime.startsWith('image/');
          const options = isImage ? ['image', 'attachment'] : ['attachment'];
          return JSON.stringify({ current: viewAs ?? options[0], options });
        }
        case 'copy':
          return JSON.stringify(
            functions.performCopy(!!argument.plain, !!argument.html, !!argument.resources),
          );
        case 'cut':
          return JSON.stringify(
            functions.performCut(!!argument.plain, !!argument.html, !!argument.resources),
          );
      }
    },
    queryCommandEnabled(name) {
      const enabled = editor.context().enabled as Record<string, boolean>;
      return String(editor.editing && (enabled[name] ?? false));
    },

    toggleBoldface: (from) => void run(toggle(M.bold), 'bold', from),
    toggleItalics: (from) => void run(toggle(M.italic), 'italic', from),
    toggleUnderline: (from) => void run(toggle(M.underline), 'underline', from),
    toggleStrikethrough: (from) => void run(toggle(M.strike), 'strikethrough', from),
    toggleSuperscript: (from) => void run(toggle(M.sup), 'superscript', from),
    toggleSubscript: (from) => void run(toggle(M.sub), 'subscript', from),
    increaseFontSize: (from) => void run(stepFontSize(true), 'fontsizeincrease', from),
    decreaseFontSize: (from) => void run(stepFontSize(false), 'fontsizedecrease', from),
    removeFormat: (from) => void run(clearFormat(false), 'removeformat', from),
    simplifyFormat: (from) => void run(clearFormat(true), 'simplifyformat', from),
    setHighlight: (value, from) => void run(setMark(M.highlight, value && { value }), 'highlight', from),
    setForeColor: (color, from) =>
      void run(setMark(M.color, color ? { value: normalColor(color) } : null), 'forecolor', from),
    setFontFamily(value, from) {
      if (!Object.hasOwn(fontFamilies, value)) return;
      run(setMark(M.family, value === 'sans-serif' ? null : { value }), 'fontfamily', from);
    },
    justifyLeft: (from) => void run(align('left'), 'justifyleft', from),
    justifyCenter: (from) => void run(align('center'), 'justifycenter', from),
    justifyRight: (from) => void run(align('right'), 'justifyright', from),
    indent: (from) => void run(indent, 'indent', from),
    outdent: (from) => void run(outdent, 'outdent', from),
    insertOrderedList: (from) => void run(toggleList('ol'), 'insertorderedlist', from),
    insertUnorderedList: (from) => void run(toggleList('ul'), 'insertunorderedlist', from),
    insertTodoList: (from) => void run(toggleList('todolist'), 'inserttodolist', from),
    insertTodo: (from) => void run(toggleList('todolist'), 'inserttodo', from),
    insertTask: () => notify('actionDenied', { command: 'inserttask' }),
    insertHorizontalRule: (from) => void run(insertBlocks([N.rule.create()]), 'inserthorizontalrule', from),
    toggleCodeBlock: (from) => void run(toggleCode, 'codeblock', from),
    setHeading(heading, from) {
      const looks = editor.headingLooks[heading] ?? '';
      const tag = heading === 'p' || !heading ? 'div' : heading;
      run(
        setParagraphs((attrs) => ({
          tag,
          style: looks || (attrs.style.includes('--qd-heading') ? '' : attrs.style),
        })),
        'heading',
        from,
      );
    },
    updateHeading(heading, from) {
      const { value, state } = editor.context().context.paragraph ?? {};
      const family = value?.fontfamily && fontFamilies[value.fontfamily];
      const looks = [
        value?.fontsize && `font-size:${value.fontsize}px;`,
        family && value.fontfamily !== 'sans-serif' && `font-family:${family};`,
        value?.forecolor && value.forecolor !== 'mixed' && `color:${value.forecolor};`,
        state?.italic && 'font-style:italic;',
      ];
      changeHeading(heading, headingStyle + looks.filter(Boolean).join(''), 'updateheading', from);
    },
    resetHeading: (heading, from) => changeHeading(heading, undefined, 'resetheading', from),

    insertTable(rows, columns, _justify, _unused, from) {
      const size = (count: number) => Math.min(Math.max(Math.floor(count) || 1, 1), 50);
      run(insertBlocks([newTable(size(rows), size(columns))], true), 'inserttable', from);
    },
    insertTableColumn: (left, from) =>
      void run(onWholeTable(left ? addColumnBefore : addColumnAfter), 'insertcolumn', from),
    insertTableRow: (above, from) =>
      void run(onWholeTable(above ? addRowBefore : addRowAfter), 'insertrow', from),
    deleteTableColumns: (from) => void run(onWholeTable(deleteColumn), 'deletecolumns', from),
    deleteTableRows: (from) => void run(onWholeTable(deleteRow), 'deleterows', from),
    deleteTable: (from) => void run(deleteTable, 'deletetable', from),
    mergeCells: (from) => void run(onWholeTable(mergeCells), 'mergecells', from),
    splitCells: (from) => void run(onWholeTable(splitCell), 'splitcells', from),
    setTableFitNoteColumnWidth(from) {
      run(
        (state, dispatch) => {
          const { tableStart, table } = selectedRect(state);
          const { tr } = state;
          const style = 'border-collapse:collapse;width:100%;';
          tr.setNodeMarkup(tableStart - 1, null, { ...table.attrs, columns: '', style });
          table.descendants((node, pos) => {
            if (!node.attrs.colwidth && !/width/.test(node.attrs.style ?? '')) return;
            const kept = (node.attrs.style as string).replace(/(?:min-|max-)?width:[^;]*;/g, '');
            tr.setNodeMarkup(tableStart + pos, null, { ...node.attrs, colwidth: null, style: kept });
          });
          dispatch?.(tr);
          return true;
        },
        'fitwidth',
        from,
      );
    },
    setTableVerticalAlignment: (valign, from) =>
      void run(setCellAttr('valign', valign), 'tableverticalalign', from),
    setTableCellColor: (color, from) =>
      void run(setCellAttr('background', color ? normalColor(color) : ''), 'tablecellcolor', from),

    delete: (_flag, from) => void run(deleteSelection, 'delete', from),
    convertLink(toCard, from) {
      run(
        (state, dispatch) => {
          const { selection, tr } = state;
          if (toCard) {
            const link = selectedLink();
            if (!link) return false;
            tr.replaceWith(link.from, link.to, N.richlink.create({ href: link.href, title: link.text }));
          } else {
            const node = selection instanceof NodeSelection && selection.node;
            if (!node || node.type !== N.richlink) return false;
            const { href, title } = node.attrs;
            const text = state.schema.text(title || href, [M.link.create({ href })]);
            tr.replaceWith(selection.from, selection.to, text);
          }
          dispatch?.(tr);
          return true;
        },
        'convertlink',
        from,
      );
    },
    createLink: (href, title, _isGoogleDrive, from) => void run(createLink(href, title), 'createlink', from),
    unlink: (from) => void run(unlink, 'unlink', from),
    showImageGallery() {
      const { selection } = view.state;
      const hash = selection instanceof NodeSelection ? selection.node.attrs.hash : undefined;
      const items = resources.images;
      const startIndex = Math.max(
        items.findIndex(({ resource }) => resource.hash === hash),
        0,
      );
      notify('imagegallery', { items, startIndex });
    },
    simplifyForeignContent: (from) => void run(simplifyClip, 'simplifyforeigncontent', from),
    showContactDialog() {
      if (!editor.canEdit) return;
      askForContact((contact) => {
        const card = contactCard(contact);
        if (card) insertBlocks([card])(view.state, view.dispatch);
      });
    },
    insertFirst: (text) => insertFirst(view, text),
    insertHtml: (html) => void run(insertBlocks(blocksOfHtml(html)), 'inserthtml'),

    bookmarkSelection: (id) => editor.bookmarks.set(id, view.state.selection),
    restoreSelectionBookmark(id) {
      const selection = editor.bookmarks.find(id, view.state);
      if (selection) view.dispatch(view.state.tr.setSelection(selection));
      return selection !== undefined;
    },
    select({ hash, reference }) {
      let at: number | undefined;
      eachMedia((node, pos) => {
        if ((hash && node.attrs.hash === hash) || (reference && node.attrs.reference === reference))
          at ??= pos;
      });
      if (at !== undefined) editor.selectNodeAt(at);
    },
    clearSelection() {
      const { tr, selection } = view.state;
      view.dispatch(tr.setSelection(TextSelection.near(selection.$to)));
      if (!editor.editing) getSelection()?.removeAllRanges();
    },
    performCopy(plain, html, withResources) {
      if (head.hasFocus) return { plain: head.selectedText };
      const copy = view.state.selection.empty ? { plain: '', html: '' } : editor.copySelection();
      return {
        ...(plain && { plain: copy.plain }),
        ...(html && { html: copy.html }),
        ...(withResources && { resources: editor.selectedMedia() }),
      };
    },
    performCut(plain, html, withResources) {
      const copy = functions.performCopy(plain, html, withResources);
      run(deleteSelection, 'cut');
      return copy;
    },
    performPaste(items, list = []) {
      const plain = items.find((item) => item.type === 'text/plain')?.value;
      if (head.hasFocus) {
        if (plain) head.insert(plain);
        return;
      }
      resources.update(list);
      run(() => {
        paste(view, items, resources.has);
        return true;
      }, 'paste');
    },
    performUndo: () => void (head.hasFocus ? document.execCommand('undo') : run(undo, 'undo')),
    performRedo: () => void (head.hasFocus ? document.execCommand('redo') : run(redo, 'redo')),
    performTab: (backwards) => void run(tab(backwards), 'tab'),

    findText(text, { matchCase = false, forceFind = false } = {}) {
      const { words, matchCase: before, accent } = findKey.getState(view.state)!;
      if (forceFind || accent || text !== (words[0] ?? '') || matchCase !== before)
        view.dispatch(setFind(view.state.tr, { words: [text], matchCase }));
      editor.reportFind();
    },
    findNext: () => step(1),
    findPrev: () => step(-1),
    replace(replacement, all) {
      if (!editor.isEditable) return;
      view.dispatch(replaceMatches(view.state, replacement, all));
      editor.reportFind(!all);
    },
    endFind: () => editor.endFind(),
    getFindResults: () => editor.findResults(),

    execCommand(_name, items) {
      if (!editor.isEditable) return false;
      const inserted = items.filter((item) => item.action === 'insert');
      if (inserted.length) insertResources(inserted);
      return items.filter((item) => item.action === 'update').every((item) => updateResource(item));
    },
    updateExistingResourceInfo(list) {
      resources.update(list);
      editor.sendContext();
    },
    deleteResourcesByReference(references) {
      const { tr } = view.state;
      eachMedia((node, pos) => {
        if (!references.includes(referenceOf(node))) return;
        const from = tr.mapping.map(pos);
        const $pos = tr.doc.resolve(from);
        // A placeholder stands in a line of its own, which goes with it.
        const alone = $pos.parent.childCount === 1 && $pos.depth === 1 && tr.doc.childCount > 1;
        if (alone) tr.delete($pos.before(), $pos.after());
        else tr.delete(from, from + node.nodeSize);
      });
      if (tr.docChanged) view.dispatch(tr);
    },
    setResourceViewAs(reference, viewAs) {
      const known = resources.find({ hash: reference, reference, type: '', style: '', rest: '' });
      resources.update([{ ...known, viewAs }]);
    },

    applyTemplate: () => notify('actionDenied', { command: 'applytemplate' }),
    applyMicrotemplate(content, format) {
      if (editor.isEditable) fill(blocksOf(content, format));
    },
    activatePayload(payload) {
      const { qdml, title } = (payload ?? {}) as { qdml?: unknown; title?: unknown };
      if (!editor.isEditable || typeof qdml !== 'string') return;
      fill(blocksOfQdml(qdml));
      if (typeof title !== 'string' || head.title.value) return;
      head.title.value = title;
      head.flush();
    },
    updateAllTasks(taskGroups) {
      editor.taskGroups = taskGroups;
    },
    taskSetDueDate: () => notify('actionDenied', { command: 'task' }),
    taskSetReminder: () => notify('actionDenied', { command: 'task' }),
    taskSetFlag: () => notify('actionDenied', { command: 'task' }),
    taskDelete: () => notify('actionDenied', { command: 'task' }),

    resolveAlert: answer,
    resolveToast: answer,
    resolveContactDialog: answer,
    resolveForm: answer,
    resolveOptionsPopup: answer,
    resolveDueDatePicker: answer,
    resolveReminderPicker: answer,
    resolveCalendarEventParticipants: () => {},
    resolveCalendarFullView: () => {},
    resolveUseGoogleDriveData: () => {},
  };

  function step(by: number) {
    const { matches, index } = findKey.getState(view.state)!;
    if (!matches.length) return;
    view.dispatch(setFind(view.state.tr, { index: (index + by + matches.length) % matches.length }));
    editor.reportFind();
  }

  return functions;
}
