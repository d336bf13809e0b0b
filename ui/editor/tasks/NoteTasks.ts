import { isDiskError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import type { NoteTaskGroup } from '../../../pages/editor/protocol';
import { taskGroupsIn } from '../../../qdml';
import { observe } from '../../data/client';
import { setNoteTaskGroupsMutation } from '../../data/documents';
import type { EditorPage } from '../page/EditorPage';
import { checkForUpdates } from '../session/checkForUpdates';
import { isPermissionError } from '../session/failureKinds';
import {
  getTaskGroupInputFromTaskGroups,
  keyOf,
  normalizeTaskGroups,
  noteTaskGroupsQuery,
} from './taskGroups';

const logger = createLogger('editor');
/** After a failure; each further one doubles it. */
const RETRY_MS = 2000;
const MOST_DOUBLINGS = 5;
/** For how long tasks that are gone stay on the page while the service doesn't answer. */
const LONGEST_CHECK_MS = 3000;

const idsOf = (groups: readonly NoteTaskGroup[]): ReadonlySet<string> =>
  new Set(groups.flatMap(({ children }) => children.map((task) => task.noteLevelID)));

interface Listeners {
  /** The disk has no room for what was written. */
  onDiskFailure(error: Error): void;
  /** The data layer has all that was written. */
  onSaved(): void;
}
interface Report {
  revision: number;
  taskGroups: readonly NoteTaskGroup[];
}

/**
 * The tasks of one open note. What is written on the page reaches the disk within moments, as the text does; what changes
 * elsewhere comes into the page once the page has nothing of its own to say.
 */
export class NoteTasks {
  /** Tells this editor's changes from those of others. */
  readonly sourceOfChange = uuid();
  private readonly page: EditorPage;
  private readonly make: () => Promise<string>;
  private readonly listeners: Listeners;
  /** What the page and the data layer had in common last. */
  private agreed: readonly NoteTaskGroup[];
  /** The groups in the text: others may have come to the note before their text has. */
  private shown: ReadonlySet<string>;
  private news: Report | undefined;
  private revision = 0;
  private writing: Promise<void> | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private failures = 0;
  private comparison = 0;
  private stop: (() => void) | undefined;
  private isEnded = false;
  /** The disk doesn't take what was written last: it is on the page alone. */
  isAtRisk = false;
  private noteID: string | undefined;

  constructor(
    page: EditorPage,
    text: string,
    groups: readonly NoteTaskGroup[],
    make: () => Promise<string>,
    listeners: Listeners,
  ) {
    this.page = page;
    this.agreed = groups;
    this.shown = new Set(taskGroupsIn(text));
    this.make = make;
    this.listeners = listeners;
  }

  get hasUnsettledChanges(): boolean {
    return this.news !== undefined || this.writing !== null;
  }

  follow(noteID: string): void {
    this.noteID = noteID;
    // A new note may be made as its editor goes.
    if (!this.isEnded) this.stop ??= observe(noteTaskGroupsQuery, { id: noteID })(() => this.compare());
  }
  /** Another text was put into the page. */
  replaced(text: string): void {
    this.shown = new Set(taskGroupsIn(text));
  }

  changed(report: Report): void {
    this.revision = report.revision;
    this.news = report;
    void this.save();
  }
  /** Resolves when the data layer has everything, or can't take it now. */
  save(): Promise<void> {
    clearTimeout(this.timer);
    const hadNews = this.news !== undefined;
    this.writing ??= this.write().finally(() => {
      this.writing = null;
      if (hadNews && !this.news) this.listeners.onSaved();
      this.compare();
    });
    return this.writing;
  }
  private async write(): Promise<void> {
    while (this.news) {
      const { news } = this;
      this.news = undefined;
      try {
        await this.send(news.taskGroups);
        this.failures = 0;
        this.isAtRisk = false;
      } catch (error) {
        logger.error(`Unable to save tasks: [${this.noteID ?? 'new'}]: ->`, error as Error);
        this.isAtRisk = isDiskError(error as Error);
        if (this.isAtRisk && !this.isEnded) this.listeners.onDiskFailure(error as Error);
        this.news ??= news;
        // Also when the note is closed meanwhile: these words are nowhere else.
        const wait = RETRY_MS * 2 ** Math.min(this.failures++, MOST_DOUBLINGS);
        const isHopeless = this.isEnded && this.failures > MOST_DOUBLINGS;
        if (!isHopeless) this.timer = setTimeout(() => void this.save(), wait);
        return;
      }
    }
  }
  private async send(groups: readonly NoteTaskGroup[]): Promise<void> {
    const noteID = await this.make();
    const known = idsOf(this.agreed);
    // An empty line is no task yet.
    const written = groups.map((group) => ({
      ...group,
      children: group.children.filter(({ label, noteLevelID }) => label.trim() || known.has(noteLevelID)),
    }));
    const now = new Set(groups.map(({ noteLevelID }) => noteLevelID));
    const loaded = this.agreed.filter(
      ({ noteLevelID }) => now.has(noteLevelID) || this.shown.has(noteLevelID),
    );
    const change = {
      noteID,
      taskGroups: getTaskGroupInputFromTaskGroups(written),
      loadedTaskGroups: getTaskGroupInputFromTaskGroups(loaded),
      sourceOfChange: this.sourceOfChange,
    };
    await setNoteTaskGroupsMutation.execute(change).catch((error) => {
      // The note may only be read by now. The words have gone first, and would only go again with another try.
      if (!isPermissionError(error)) throw error;
      logger.warn(`Only the words go on from the tasks of [${noteID}]:`, error);
    });
    this.agreed = written;
    this.shown = now;
  }

  /** While this editor writes, the data layer has its changes in part only. */
  compare(): void {
    const { noteID } = this;
    if (!noteID || this.isEnded || this.hasUnsettledChanges) return;
    const turn = ++this.comparison;
    const read = async () => normalizeTaskGroups(await noteTaskGroupsQuery.execute({ id: noteID }));
    const isNews = (groups: readonly NoteTaskGroup[]) =>
      turn === this.comparison &&
      !this.page.isClosed &&
      !this.hasUnsettledChanges &&
      keyOf(groups) !== keyOf(this.agreed);
    const look = async () => {
      let groups = await read();
      if (!isNews(groups)) return;
      const present = idsOf(groups);
      if ([...idsOf(this.agreed)].some((id) => !present.has(id))) {
        // Those of a note that was taken away go before the note does. What stands on the page stays then.
        await Promise.race([checkForUpdates(noteID).catch(() => {}), sleep(LONGEST_CHECK_MS)]);
        groups = await read();
        if (!isNews(groups)) return;
      }
      // What the page hasn't taken in would count as deleted there with its next report.
      if (await this.page.ask('updateAllTasks', groups, this.revision)) this.agreed = groups;
    };
    look().catch((error) => logger.warn(`Could not read the tasks of [${noteID}]:`, error));
  }

  async end(): Promise<void> {
    this.isEnded = true;
    this.stop?.();
    this.stop = undefined;
    await this.save();
  }
}
