/*
 * Shows one task in the editor and keeps its due date and next reminder up to date. The
 * constructor builds a fixed frame, and each new data object then redraws the state and the
 * details, while the words themselves are left to the editor. Because the details depend on the
 * present time, they are also redrawn at midnight and when the page becomes visible again. The
 * view must be destroyed to stop that timer and listener.
 */
import type { Node as PMNode } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { isLate, writeDueDate } from '../../../../core/dueDates';
import { spanBetween } from '../../../../core/time';
import { el } from '../../core/dom';
import { icon } from '../../core/icons';
import type { NoteTask } from '../../protocol';
import { N } from '../../schema';
import type { Resources } from '../attachments/Resources';
import { englishDueWords } from './dueWords';
import type { TaskData } from './groups';

/**
 * Shared by all views, so that each gets an id of its own. The box refers to its label and details
 * by these ids.
 */
let last = 0;

/** One task: its box, its words, and below them when it is due and when it rings. */
export class TaskView implements NodeView {
  readonly dom: HTMLElement;
  readonly contentDOM: HTMLElement;
  private readonly box: HTMLElement;
  private readonly details = el('div', { className: 'due', contentEditable: 'false' });
  private readonly resources: Resources;
  /**
   * Compared by identity in `update`, so changed data must come as a new object. An edit of the
   * words alone doesn't redraw the details.
   */
  private drawn: TaskData | undefined;
  private midnight: number | undefined;

  constructor(node: PMNode, resources: Resources) {
    this.resources = resources;
    const id = `task-${++last}`;
    this.box = el('span', { className: 'box', contentEditable: 'false', tabIndex: 0 });
    this.box.setAttribute('role', 'checkbox');
    this.box.setAttribute('aria-labelledby', id);
    this.box.setAttribute('aria-describedby', `${id}-details`);
    this.details.id = `${id}-details`;
    this.contentDOM = el('div', { id, dir: 'auto' });
    this.dom = el('div', {}, this.box, this.contentDOM, this.details);
    this.update(node);
    document.addEventListener('visibilitychange', this.refresh);
  }
  destroy(): void {
    clearTimeout(this.midnight);
    document.removeEventListener('visibilitychange', this.refresh);
  }
  /** The words for due dates, such as "today", depend on the present day. */
  private readonly refresh = () => {
    // A hidden page skips the midnight redraw and so sets no new timer. The visibility listener
    // makes up for both when the page is shown again.
    if (!document.hidden && this.drawn && !this.details.hidden) this.draw(this.drawn);
  };

  update(node: PMNode): boolean {
    // False tells ProseMirror that this view can't show the node, so it makes another.
    if (node.type !== N.task) return false;
    if (node.attrs.data !== this.drawn) this.draw(node.attrs.data);
    // Must come after `draw`, which overwrites the class names and decides whether there are
    // details.
    this.dom.classList.toggle('blank', !node.content.size && !this.details.childElementCount);
    return true;
  }

  private draw(data: TaskData): void {
    this.drawn = data;
    clearTimeout(this.midnight);
    // Hour 24 is the next local midnight, so at 22:30 the timer normally waits 90 minutes. The old
    // timer is cleared first, which leaves one per view.
    this.midnight = window.setTimeout(this.refresh, new Date().setHours(24, 0, 0, 0) - Date.now());
    const isDone = data.status !== 'open';
    this.dom.className = `task${isDone ? ' done' : ''}${data.flag ? ' flagged' : ''}`;
    this.box.setAttribute('aria-checked', String(isDone));
    this.details.replaceChildren(...this.detailsOf(data, isDone));
    this.details.hidden = !this.details.childElementCount;
  }
  private detailsOf({ dueDate, dueDateUIOption, timeZone, reminders = [], flag }: TaskData, isDone: boolean) {
    const { locale, texts } = this.resources;
    const words = texts.due ?? englishDueWords;
    const parts: HTMLElement[] = [];
    if (dueDate != null) {
      const due = { dueDate, dueDateUIOption, timeZone };
      const className = !isDone && isLate(due) ? 'detail late' : 'detail';
      parts.push(el('span', { className }, icon('calendar'), writeDueDate(due, words, { locale })));
    }
    // A finished task shows no reminder, even if one is still ahead.
    const ring = isDone ? undefined : nextOf(reminders);
    if (ring) {
      // The distance from the due date selects a ready-made text. NaN finds none, so other
      // reminders show their date instead.
      const distance = ring.isRelative && dueDate ? spanBetween(dueDate, ring.time) : Number.NaN;
      const text = texts.taskReminders?.[distance] ?? writeDueDate({ dueDate: ring.time }, words, { locale });
      parts.push(el('span', { className: 'detail' }, icon('bell'), text));
    }
    if (flag) {
      const sign = el('span', { className: 'flag', role: 'img', ariaLabel: texts.flagged ?? 'Flagged' });
      sign.append(icon('flag'));
      parts.push(sign);
    }
    return parts;
  }

  /** The editor only reads changes of the text, not of the rest. */
  ignoreMutation({ target }: { target: Node }): boolean {
    // Without this, ProseMirror would take redrawn details or changed class names for edits of the
    // document.
    return !this.contentDOM.contains(target);
  }
}

/**
 * The earliest reminder still ahead, undefined if there is none. Of reminders an hour ago, in two
 * hours and in 30 minutes, it is the last. Sorting doesn't touch the node's data, since `flatMap`
 * makes a new array.
 */
function nextOf(reminders: NonNullable<NoteTask['reminders']>) {
  const ahead = reminders.flatMap(({ reminderDate: time, reminderDateUIOption }) =>
    time && time > Date.now() ? { time, isRelative: reminderDateUIOption === 'relative_to_due' } : [],
  );
  return ahead.sort((a, b) => a.time - b.time)[0];
}
