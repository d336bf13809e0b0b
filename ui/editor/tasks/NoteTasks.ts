import { isDiskError, isPermissionError } from '../../../core/errors';
import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import type { NoteTaskGroup } from '../../../pages/editor/protocol';
import { taskGroupsIn } from '../../../qdml';
import { observe } from '../../data/client';
import { setNoteTaskGroupsMutation } from '../../data/documents';
import type { EditorPage } from '../page/EditorPage';
import { checkForUpdates } from '../session/checkForUpdates';
import {
  getTaskGroupInputFromTaskGroups,
  keyOf,
  normalizeTaskGroups,
  noteTaskGroupsQuery,
} from './taskGroups';

const logger = createLogger('editor');
/** The pause after a failure. It doubles with each further one. */
const RETRY_MS = 2000;
const MOST_DOUBLINGS = 5;
/** Tasks that have vanished stay on the page for this long, while the service is asked about the note. */
const LONGEST_CHECK_MS = 3000;
/** Tasks that a moved note hasn't got by then were deleted. */
const LONGEST_MOVE_MS = 30_000;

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
 * The tasks of an open note. Changes on the page are stored on the disk at once, like those of the text. Changes from
 * elsewhere are brought into the page when it has nothing to report.
 */
export class NoteTasks {
  /** Distinguishes changes by this editor from all others. */
  readonly sourceOfChange = uuid();
  private readonly page: EditorPage;
  private readonly make: () => Promise<string>;
  private readonly listeners: Listeners;
  /** The last state that was equal on the page and in the data layer. */
  private agreed: readonly NoteTaskGroup[];
  /** The groups that the text shows. The note may have new groups whose text hasn't arrived yet. */
  private shown: ReadonlySet<string>;
  private news: Report | undefined;
  private revision = 0;
  private writing: Promise<void> | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private failures = 0;
  private comparison = 0;
  private stop: (() => void) | undefined;
  private isEnded = false;
  /** Whether the last changes are only on the page, since the disk is full. */
  isAtRisk = false;
  private noteID: string | undefined;
  private isMoving = false;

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
    if (this.noteID !== undefined) {
      this.isMoving = true;
      setTimeout(() => void this.endMove(), LONGEST_MOVE_MS);
    }
    this.noteID = noteID;
    this.stop?.();
    // A new note may be created while its editor is being closed.
    if (!this.isEnded)
      this.stop = observe(noteTaskGroupsQuery, { id: noteID })(() => {
        // What has waited for the tasks of a moved note is only on the page.
        if (this.isMoving && this.news) void this.save();
        else this.compare();
      });
  }
  /** Call it when the page got another text. */
  replaced(text: string): void {
    this.shown = new Set(taskGroupsIn(text));
  }

  changed(report: Report): void {
    this.revision = report.revision;
    this.news = report;
    void this.save();
  }
  /** Resolves when the data layer has everything, or can't store it now. */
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
        if (this.isMoving && this.areToCome(await this.read())) {
          this.news ??= news;
          this.timer = setTimeout(() => void this.save(), RETRY_MS);
          return;
        }
        await this.send(news.taskGroups);
        this.failures = 0;
        this.isAtRisk = false;
      } catch (error) {
        logger.error(`Unable to save tasks: [${this.noteID ?? 'new'}]: ->`, error as Error);
        this.isAtRisk = isDiskError(error as Error);
        if (this.isAtRisk && !this.isEnded) this.listeners.onDiskFailure(error as Error);
        this.news ??= news;
        // Try again even if the note was closed meanwhile, since these changes aren't stored anywhere else.
        const wait = RETRY_MS * 2 ** Math.min(this.failures++, MOST_DOUBLINGS);
        const isHopeless = this.isEnded && this.failures > MOST_DOUBLINGS;
        if (!isHopeless) this.timer = setTimeout(() => void this.save(), wait);
        return;
      }
    }
  }
  private async read(): Promise<NoteTaskGroup[]> {
    return normalizeTaskGroups(await noteTaskGroupsQuery.execute({ id: this.noteID! }));
  }
  /**
   * A moved note gets its tasks later than its text, and the newest ones last. Until then, it would take changes of them for
   * changes of deleted ones, and the page would add them once more.
   */
  private areToCome(groups: readonly NoteTaskGroup[]): boolean {
    const present = idsOf(groups);
    return this.isMoving && [...idsOf(this.agreed)].some((id) => !present.has(id));
  }
  private async endMove(): Promise<void> {
    const present = await this.read().catch((error) => {
      logger.warn(`Could not read the tasks of [${this.noteID}]:`, error);
      return this.agreed;
    });
    this.isMoving = false;
    // Words for deleted tasks make them anew.
    if (this.news) this.agreed = present;
    await this.save();
  }
  private async send(groups: readonly NoteTaskGroup[]): Promise<void> {
    const noteID = this.noteID ?? (await this.make());
    const known = idsOf(this.agreed);
    // A task without text isn't stored yet.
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
      // The note may be read-only by now. The data layer has already saved the text elsewhere, and would repeat that with
      // each try.
      if (!isPermissionError(error)) throw error;
      logger.warn(`Only the words go on from the tasks of [${noteID}]:`, error);
    });
    this.agreed = written;
    this.shown = now;
  }

  /**
   * Brings changes by others into the page. Not while this editor is saving, since the data layer then has only a part of
   * its changes.
   */
  compare(): void {
    const { noteID } = this;
    if (!noteID || this.isEnded || this.hasUnsettledChanges) return;
    const turn = ++this.comparison;
    const read = async () => {
      const groups = await this.read();
      // The note may no longer name a group whose last task was deleted. The page would keep that task, and add it again.
      const isEmptied = ({ noteLevelID }: NoteTaskGroup) =>
        groups.length > 0 && groups.every((group) => group.noteLevelID !== noteLevelID);
      return [...groups, ...this.agreed.filter(isEmptied).map((group) => ({ ...group, children: [] }))];
    };
    const isNews = (groups: readonly NoteTaskGroup[]) =>
      turn === this.comparison &&
      !this.page.isClosed &&
      !this.hasUnsettledChanges &&
      !this.areToCome(groups) &&
      keyOf(groups) !== keyOf(this.agreed);
    const look = async () => {
      let groups = await read();
      if (!isNews(groups)) return;
      const present = idsOf(groups);
      if ([...idsOf(this.agreed)].some((id) => !present.has(id))) {
        // If the user has lost access to the note, its tasks vanish before the note does. Then the page keeps showing them.
        await Promise.race([checkForUpdates(noteID).catch(() => {}), sleep(LONGEST_CHECK_MS)]);
        groups = await read();
        if (!isNews(groups)) return;
      }
      // Only continue from these groups if the page has taken them. Otherwise its next report would delete them.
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
