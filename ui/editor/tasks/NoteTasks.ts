import { uuid } from '../../../core/ids';
import { createLogger } from '../../../core/logger';
import type { NoteTaskGroup } from '../../../pages/editor/protocol';
import { observe } from '../../data/client';
import { setNoteTaskGroupsMutation } from '../../data/documents';
import type { EditorPage } from '../page/EditorPage';
import {
  getTaskGroupInputFromTaskGroups,
  keyOf,
  normalizeTaskGroups,
  noteTaskGroupsQuery,
  taskGroupsInText,
} from './taskGroups';

const logger = createLogger('editor');
const RETRY_MS = 2000;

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
  /** What the page and the data layer had in common last. */
  private agreed: readonly NoteTaskGroup[];
  /** The groups in the text: others may have come to the note before their text has. */
  private shown: ReadonlySet<string>;
  private news: Report | undefined;
  private revision = 0;
  private writing: Promise<void> | null = null;
  private timer: ReturnType<typeof setTimeout> | undefined;
  private stop: (() => void) | undefined;
  private noteID: string | undefined;

  constructor(page: EditorPage, text: string, groups: readonly NoteTaskGroup[], make: () => Promise<string>) {
    this.page = page;
    this.agreed = groups;
    this.shown = new Set(taskGroupsInText(text));
    this.make = make;
  }

  get hasUnsettledChanges(): boolean {
    return this.news !== undefined || this.writing !== null;
  }

  follow(noteID: string): void {
    this.noteID = noteID;
    this.stop ??= observe(noteTaskGroupsQuery, { id: noteID })(() => this.compare());
  }
  /** Another text was put into the page. */
  replaced(text: string): void {
    this.shown = new Set(taskGroupsInText(text));
  }

  changed(report: Report): void {
    this.revision = report.revision;
    this.news = report;
    void this.save();
  }
  /** Resolves when the data layer has everything, or can't take it now. */
  save(): Promise<void> {
    clearTimeout(this.timer);
    this.writing ??= this.write().finally(() => {
      this.writing = null;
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
      } catch (error) {
        logger.error(`Unable to save tasks: [${this.noteID ?? 'new'}]: ->`, error as Error);
        this.news ??= news;
        if (this.stop || !this.noteID) this.timer = setTimeout(() => void this.save(), RETRY_MS);
        return;
      }
    }
  }
  private async send(groups: readonly NoteTaskGroup[]): Promise<void> {
    const noteID = await this.make();
    const known = new Set(this.agreed.flatMap(({ children }) => children.map((task) => task.noteLevelID)));
    // A line that nobody has written in yet is no task.
    const written = groups.map((group) => ({
      ...group,
      children: group.children.filter(({ label, noteLevelID }) => label.trim() || known.has(noteLevelID)),
    }));
    const now = new Set(groups.map(({ noteLevelID }) => noteLevelID));
    const loaded = this.agreed.filter(
      ({ noteLevelID }) => now.has(noteLevelID) || this.shown.has(noteLevelID),
    );
    await setNoteTaskGroupsMutation.execute({
      noteID,
      taskGroups: getTaskGroupInputFromTaskGroups(written),
      loadedTaskGroups: getTaskGroupInputFromTaskGroups(loaded),
      sourceOfChange: this.sourceOfChange,
    });
    this.agreed = written;
    this.shown = now;
  }

  /** While this editor writes, the data layer has its changes in part only. */
  private compare(): void {
    const { noteID } = this;
    if (!noteID || this.hasUnsettledChanges) return;
    const look = async () => {
      const groups = normalizeTaskGroups(await noteTaskGroupsQuery.execute({ id: noteID }));
      if (this.hasUnsettledChanges || keyOf(groups) === keyOf(this.agreed)) return;
      this.agreed = groups;
      this.page.send('updateAllTasks', groups, this.revision);
    };
    look().catch((error) => logger.warn(`Could not read the tasks of [${noteID}]:`, error));
  }

  async end(): Promise<void> {
    await this.save();
    this.stop?.();
    this.stop = undefined;
    clearTimeout(this.timer);
  }
}
