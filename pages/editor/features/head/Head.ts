/*
 * Builds and runs the head of a note: breadcrumbs, an editable title, and labels for reminder,
 * tags and source. Typing passes through the title's `input` listener, which cleans the text,
 * records it for undo and reports it after a short delay. Changes made by code go through `write`,
 * which does the same without the delay. Titles that come from outside enter by `begin` or
 * `setTitle` and aren't reported back. `draw` rebuilds everything around the title but leaves its
 * text alone.
 */
import { dateFormat } from '../../../../core/dateFormat';
import type { TitlePlace } from '../../core/bookmarks';
import { el } from '../../core/dom';
import { type IconName, icon } from '../../core/icons';
import type { Notify } from '../../core/reports';
import { type EditorBreadcrumb, letterOf, type NoteHeader, type PageTexts } from '../../protocol';
import { now } from '../typing/now';
import { TitleSteps } from './TitleSteps';

const crumbIcons: Record<EditorBreadcrumb['type'], IconName> = {
  workspace: 'space',
  notebook: 'notebook',
  trash: 'trash',
};

/**
 * Each input restarts this delay, so quick changes are reported together.
 */
const titleDelayMs = 16;

/** Line ends and invisible characters, which a title can't contain. */
const unfit = /[\p{Cc}\u2028\u2029]+/gu;

/** If there are more tags, the rest is behind a button. */
const maxTags = 6;

/** "Dec 28, 9:00 AM", with the year unless it is this one. */
const dateAndTime = (date: Date, locale?: string): string =>
  dateFormat(locale, {
    month: 'short',
    day: 'numeric',
    ...(date.getFullYear() !== new Date().getFullYear() && { year: 'numeric' }),
    hour: 'numeric',
    minute: '2-digit',
  }).format(date);

/** Everything above the text: notebook, title, tags, reminder and source. */
export class Head {
  readonly title = el('textarea', {
    id: 'title',
    dir: 'auto',
    rows: 1,
    autocomplete: 'off',
  });
  /** Unseen, it gives the title its height where fields don't grow by themselves: in Safari before version 26.2. */
  private readonly copy = el('div', { className: 'copy' });
  readonly dom: HTMLElement;
  private readonly crumbs = el('nav', { className: 'crumbs' });
  private readonly labels = el('div', { className: 'labels' });
  private readonly notify: Notify;
  isComposing = false;
  /**
   * The length limit of the current note's title. Infinity means none.
   */
  private longest = Number.POSITIVE_INFINITY;
  /**
   * The title that the other side knows already. `flush` compares with it, so the same title isn't
   * reported twice.
   */
  private sent = '';
  private timer = 0;
  private readonly steps = new TitleSteps();
  private readonly onSteps: () => void;

  /**
   * `toBody` moves the caret to the text, on a new line if wanted. `onSteps` is called when Undo or Redo would do something
   * else.
   */
  constructor(notify: Notify, toBody: (newLine: boolean) => void, onSteps: () => void) {
    this.notify = notify;
    this.onSteps = onSteps;
    const heading = el('div', { role: 'heading', ariaLevel: '1' }, this.title);
    if (!CSS.supports('field-sizing', 'content')) heading.append(this.copy);
    this.dom = el('header', {}, this.crumbs, heading, this.labels);
    // A tap beside the title must not take the caret out of the text.
    this.dom.addEventListener('mousedown', (event) => {
      if (!(event.target as Element).closest('textarea, button')) event.preventDefault();
    });
    const { title } = this;
    title.enterKeyHint = 'next';
    title.addEventListener('keydown', (event) => {
      // At the end of the title, Arrow Down leads on to the text. Anywhere before that, or while a
      // composition is going on, the key keeps its usual effect.
      if (event.key !== 'ArrowDown' || event.isComposing || title.selectionStart < title.value.length) return;
      event.preventDefault();
      toBody(false);
    });
    // Enter arrives here as a line break, which a title can't have, so it moves on to the text.
    // Undo and Redo from the browser's menu are led to the title's own history.
    title.addEventListener('beforeinput', (event) => {
      const way = { historyUndo: 'undo', historyRedo: 'redo' } as const;
      const step = way[event.inputType as keyof typeof way];
      if (!step && event.inputType !== 'insertLineBreak') return;
      event.preventDefault();
      if (step) this.step(step);
      else toBody(true);
    });
    // The shortcuts are stopped at the key, so the browser doesn't also start an undo of its own.
    // With Shift, the key is a capital Z, which is why case is ignored.
    title.addEventListener('keydown', (event) => {
      const { key, ctrlKey, metaKey, shiftKey } = event;
      if (!(ctrlKey || metaKey) || !/^[zy]$/i.test(key)) return;
      event.preventDefault();
      this.step(shiftKey || /y/i.test(key) ? 'redo' : 'undo');
    });
    // Shift+Alt+D and Shift+Alt+T insert what `now` returns for the letter.
    title.addEventListener('keydown', (event) => {
      const { shiftKey, altKey, ctrlKey, metaKey } = event;
      const letter = letterOf(event);
      if (!shiftKey || !altKey || ctrlKey || metaKey || (letter !== 'd' && letter !== 't')) return;
      event.preventDefault();
      this.insert(now[letter]());
    });
    title.addEventListener('input', () => {
      const fit = title.value.replace(unfit, ' ');
      if (fit !== title.value) {
        // Setting the value moves the caret to the end, so its place is worked out first, by
        // cleaning the text before it in the same way. In "ab", two line ends and "cd", a caret at
        // 4 gets to 3, because both line ends become one blank.
        const caret = title.value.slice(0, title.selectionEnd).replace(unfit, ' ').length;
        title.value = fit;
        title.setSelectionRange(caret, caret);
      }
      this.copy.textContent = title.value;
      this.steps.write(title.value);
      onSteps();
      clearTimeout(this.timer);
      this.timer = window.setTimeout(() => this.flush(), titleDelayMs);
    });
    title.addEventListener('compositionstart', () => {
      this.isComposing = true;
    });
    title.addEventListener('compositionend', () => {
      this.isComposing = false;
    });
    title.addEventListener('focus', () => {
      onSteps();
      notify('titleFocused', true);
    });
    title.addEventListener('blur', () => {
      // The last change is sent before the loss of focus is reported, without waiting for the
      // timer.
      this.flush();
      onSteps();
      notify('titleFocused', false);
    });
    // Starts as false, so nothing is reported at first unless the title is already above the
    // visible part. After that, only changes are.
    let isPassed = false;
    // While the page is hidden, the title has no height.
    new IntersectionObserver(([entry]) => {
      const { height, bottom } = entry!.boundingClientRect;
      const isAbove = height > 0 && bottom <= 0;
      if (isAbove !== isPassed) notify('titlePassed', isAbove);
      isPassed = isAbove;
    }).observe(title);
  }

  get hasFocus(): boolean {
    return document.activeElement === this.title;
  }

  get stepState() {
    return this.steps.state;
  }
  /**
   * The history has moved to the returned title already, so recording it again in `write` does
   * nothing. If there is no step to take, the title stays and nothing is sent.
   */
  step(way: 'undo' | 'redo'): void {
    this.write(this.steps.step(way));
  }
  /**
   * The copy must change together with the field, since it gives the title its height where fields
   * don't grow.
   */
  private show(title: string): void {
    this.title.value = title;
    this.copy.textContent = title;
  }
  /** Changes the title as if it had been typed. */
  write(title: string): void {
    this.show(title);
    this.steps.write(title);
    this.onSteps();
    this.flush();
  }

  get selectedText(): string {
    return this.title.value.slice(this.title.selectionStart, this.title.selectionEnd);
  }

  get place(): TitlePlace {
    const { value, selectionStart, selectionEnd } = this.title;
    return { title: value, start: selectionStart, end: selectionEnd };
  }

  /**
   * True if neither the text nor the selection has changed since `place` was taken, and the title
   * still has the focus.
   */
  isAt({ title, start, end }: TitlePlace): boolean {
    const now = this.place;
    return this.hasFocus && now.title === title && now.start === start && now.end === end;
  }

  /** Inserts text where the caret was. If it is still there, the browser inserts it, and can undo it. */
  insert(text: string, place: TitlePlace = this.place): void {
    const { title } = this;
    // Line ends become blanks first, then each run of blanks becomes a single one.
    const words = text.replace(unfit, ' ').replace(/\s+/g, ' ');
    // The browser's insertion fires an `input` event, so the listener does the cleaning, recording
    // and reporting.
    if (this.isAt(place)) {
      document.execCommand('insertText', false, words);
      return;
    }
    const { start } = place;
    // Only replace the selected words if the title hasn't changed since.
    const last = title.value === place.title ? place.end : start;
    // `maxlength` doesn't hold for changes by code, so the text is cut here. With a limit of 10, a
    // title of 8 characters and 3 of them being replaced, there is room for 10 - 8 + 3 = 5.
    const room = this.longest - title.value.length + last - start;
    title.setRangeText(words.slice(0, room), start, last, 'preserve');
    // Unlike typing, `setRangeText` fires no `input` event, so the change has to be recorded and
    // reported here.
    this.write(title.value);
  }

  flush(): void {
    clearTimeout(this.timer);
    if (this.title.value === this.sent) return;
    this.sent = this.title.value;
    this.notify('titleChanged', this.sent);
  }

  /** Shows the title of another note, which may get as long as `longest`. */
  begin(title: string, longest = Number.POSITIVE_INFINITY): void {
    this.longest = longest;
    // What isn't a number is no limit.
    this.title.setAttribute('maxlength', String(longest));
    // `setTitle` returns early if both notes have the same title, so the history is cleared once
    // more below. Otherwise Undo could bring back a title of the note before.
    this.setTitle(title);
    this.steps.begin(title);
  }
  setTitle(title: string): void {
    // A change that was still waiting is dropped, and the new title counts as sent. If it is what
    // the field shows already, the caret and the undo history are kept.
    clearTimeout(this.timer);
    this.sent = title;
    if (this.title.value === title) return;
    this.show(title);
    this.steps.begin(title);
    this.onSteps();
  }

  draw(header: NoteHeader & { sourceURL?: string }, texts: PageTexts, locale?: string): void {
    this.title.placeholder = texts.titlePlaceholder ?? 'Title';
    this.title.setAttribute('aria-label', this.title.placeholder);
    const button = (className: string, name: IconName | null, text: string, press: () => void) =>
      el(
        'button',
        { className, type: 'button', onclick: press },
        ...(name ? [icon(name)] : []),
        el('span', {}, text),
      );

    this.crumbs.ariaLabel = texts.place ?? 'Location';
    this.crumbs.replaceChildren(
      ...(header.breadcrumbs ?? []).map((crumb) =>
        button('crumb', crumbIcons[crumb.type], crumb.label, () => this.notify('breadcrumbPressed', crumb)),
      ),
    );

    const labels: HTMLElement[] = [];
    const { reminder, sourceURL } = header;
    if (reminder && (reminder.time || reminder.order)) {
      // Formatting an invalid date would throw, so it gets the general word, as does a reminder
      // that has no time.
      const when =
        reminder.time && !Number.isNaN(new Date(reminder.time).getTime())
          ? dateAndTime(new Date(reminder.time), locale)
          : (texts.reminder ?? 'Reminder');
      const done = reminder.doneTime ? ' done' : '';
      labels.push(button(`label reminder${done}`, 'alarm', when, () => this.notify('reminderPressed')));
    }
    const { tags = [] } = header;
    for (const tag of tags.slice(0, maxTags))
      labels.push(button('label', null, tag.label, () => this.notify('tagPressed', tag)));
    // With 8 tags, six are shown and the button says "+2".
    if (tags.length > maxTags)
      labels.push(
        button('label', null, `+${tags.length - maxTags}`, () => this.notify('tagOverflowPressed')),
      );
    if (sourceURL) {
      const shown = sourceURL.replace(/^https?:\/\/(www\.)?/i, '').replace(/\/$/, '');
      const show = () =>
        this.notify('showSourceUrlActions', {
          sourceUrl: sourceURL,
          ...(/^https?:/i.test(sourceURL) && { sourceUrlHref: sourceURL }),
        });
      labels.push(button('label source', 'link', shown, show));
    }
    this.labels.replaceChildren(...labels);
  }
}
