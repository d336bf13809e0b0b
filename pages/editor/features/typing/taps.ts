import { completeAddress, isSafeAddress } from '../../../../core/urls';
import type { Editor } from '../../editor';
import { commandOf, type Point } from '../../protocol';
import { N } from '../../schema';
import { taskAt, tickTask } from '../tasks/commands';

let isTapped = false;
/**
 * A tap ticks a check box; in view mode it also opens links and attachments, and anywhere else starts editing there.
 * In edit mode everything else is the browser's.
 */
export function answerTap(editor: Editor, event: MouseEvent): void {
  const target = event.target as Element;
  const link = target.closest('a');
  // The frame itself never goes anywhere.
  if (link) event.preventDefault();
  // The first half of the double click has opened the note.
  const isRest = event.detail > 1 && !isTapped;
  isTapped = true;
  if (isRest) return;
  const box = target.closest('.box[tabindex]');
  if (box) toggleBox(editor, box);
  else if (target.closest('button')) return;
  else if (!editor.editing) answerInViewMode(editor, event, target, link);
  else if (!target.closest('header')) {
    if (editor.focus.isBelowText(event.clientY)) editor.focus.giveAtEnd();
    // With something selected, the panel is about that.
    if (getSelection()?.isCollapsed) editor.focus.takeKeyboardBack();
  }
}

/** A tap that didn't come as one. */
export function tapAt(editor: Editor, point: Point, isSeen: boolean): void {
  const { head, view } = editor;
  if (editor.editing) {
    // While a new note slides in, a tap for the title may come beside it.
    const { top, bottom } = head.title.getBoundingClientRect();
    if (point.y >= top && point.y < bottom) editor.focus.give('title');
    else editor.focus.give('notebody', true, point);
    return;
  }
  const target = document.elementFromPoint(point.x, point.y);
  const at = { clientX: point.x, clientY: point.y, bubbles: true, cancelable: true };
  ((isSeen && target) || view.dom).dispatchEvent(new MouseEvent('click', at));
}

/** A key that the page wasn't there for. */
export function pressKey({ focus, head, view }: Editor, key: KeyboardEventInit): void {
  const target = focus.lastArea === 'title' ? head.title : view.dom;
  const event = new KeyboardEvent('keydown', { ...key, bubbles: true, cancelable: true });
  // A letter is deleted by the browser, which does it for real keys alone.
  if (target.dispatchEvent(event) && key.key === 'Backspace') document.execCommand('delete');
}

/** What a finger does, for a keyboard. The tab key writes, so it needs another way out of the text, too. */
export function answerKey(editor: Editor, event: KeyboardEvent): void {
  const { key, isComposing, keyCode, repeat } = event;
  // In Safari, the key that ends a composition comes after it, and only the old `keyCode` shows it.
  if (isComposing || keyCode === 229) return;
  if (key === 'Escape' && !repeat && editor.editing && !editor.focus.takeKeyboardBack())
    editor.notify('wayOutWanted');
  if (key === 'F10' && event.altKey && editor.view.hasFocus()) {
    event.preventDefault();
    editor.notify('barsWanted');
  }
  const command = commandOf(event);
  // Browsers have a use of their own for these, and everything is saved already.
  if (command && /^[kps]$/.test(command)) event.preventDefault();
  const canLink = () => editor.view.hasFocus() && editor.context().enabled.createlink;
  if (command === 'k' && canLink()) editor.notify('linkWanted');
  if (command === 'p') editor.notify('printWanted');
  const box = event.target as Element;
  if (key !== ' ' && key !== 'Enter') return;
  if (box.matches('.media[role=button]')) {
    event.preventDefault();
    openAttachment(editor, box, box.closest('a')?.getAttribute('href') ?? undefined);
    return;
  }
  if (box.matches('.richlink')) {
    event.preventDefault();
    (box as HTMLElement).click();
    return;
  }
  if (!box.matches('.box[tabindex]')) return;
  event.preventDefault();
  const boxes = () => [...editor.view.dom.querySelectorAll<HTMLElement>('.box[tabindex]')];
  const at = boxes().indexOf(box as HTMLElement);
  toggleBox(editor, box);
  // The line was drawn anew.
  boxes()[at]?.focus();
}

/** Not every browser counts the taps of a finger. */
const DOUBLE_TAP_MS = 500;
const DOUBLE_TAP_DISTANCE = 40;
let lastTap: MouseEvent | undefined;
function isSecondTap(event: MouseEvent): boolean {
  const before = lastTap;
  lastTap = event;
  const isSecond =
    before !== undefined &&
    event.timeStamp - before.timeStamp < DOUBLE_TAP_MS &&
    Math.hypot(event.clientX - before.clientX, event.clientY - before.clientY) < DOUBLE_TAP_DISTANCE;
  if (isSecond) lastTap = undefined;
  return isSecond;
}

function answerInViewMode(editor: Editor, event: MouseEvent, target: Element, link: Element | null): void {
  const media = target.closest('.media');
  if (media) {
    openAttachment(editor, media, link?.getAttribute('href') ?? undefined);
    return;
  }
  const href = link?.getAttribute('href') ?? target.closest<HTMLElement>('.richlink')?.dataset.href;
  if (href) {
    const url = completeAddress(href);
    if (isSafeAddress(url)) editor.notify('openLink', { kind: 'link', url, info: {} });
    return;
  }
  if (!editor.canEdit) return;
  if (editor.config.doubleClickToEnterEditMode) {
    if (!isSecondTap(event)) return;
    // A double click marks the word under it, which isn't wanted here.
    getSelection()?.removeAllRanges();
  } else if (!getSelection()?.isCollapsed) return;
  if (target === editor.head.title) {
    editor.focus.lastArea = 'title';
    editor.setViewMode(false, true);
  } else editor.setViewMode(false, true, { x: event.clientX, y: event.clientY });
}

function openAttachment({ resources, notify }: Editor, media: Element, anchorHref?: string): void {
  const drawing = resources.drawingAt(media);
  if (!drawing) return;
  const { hash, reference = hash, url = '' } = resources.find(drawing.media);
  if (drawing.isImage && !anchorHref)
    notify(
      'imagegallery',
      resources.gallery((one) => one === drawing),
    );
  else notify('openLink', { kind: 'resource', url, info: { reference, anchorHref } });
}

/** Works in view mode too: ticking something off is reading, not writing. */
function toggleBox({ canEdit, view }: Editor, box: Element): void {
  if (!canEdit) return;
  const { doc, tr } = view.state;
  const words = box.closest('.task')?.querySelector(':scope > [dir]');
  if (words) {
    const task = taskAt(doc.resolve(view.posAtDOM(words, 0)));
    if (task) tickTask(task.node.attrs.id)(view.state, view.dispatch);
    return;
  }
  let at = view.posAtDOM(box, 0);
  const $pos = doc.resolve(at);
  if ($pos.nodeAfter?.type !== N.todo) {
    let depth = $pos.depth;
    while (depth > 0 && $pos.node(depth).type !== N.item) depth--;
    if (!depth) return;
    at = $pos.before(depth);
  }
  const node = doc.nodeAt(at)!;
  view.dispatch(tr.setNodeMarkup(at, null, { ...node.attrs, checked: !node.attrs.checked }, node.marks));
}
