import type { GoogleDriveData } from '../../protocol';
import type { Questions } from '../questions/Questions';

/** What Google Drive says of one file, or why it says nothing. */
interface DriveEntry {
  fileId?: string | null;
  data?: { label?: string | null } | null;
}

export function driveIDOf(href: string): string | undefined {
  const [, inPath, inQuery] =
    /^https:\/\/(?:drive|docs)\.google\.com\/(?:[^?#]*\/(?:d|folders)\/([\w-]+)|[^#]*[?&]id=([\w-]+))/.exec(
      href,
    ) ?? [];
  return inPath ?? inQuery;
}

/** Names of the files that cards of the note lead to. The note's own text stays as it is. */
export class DriveFiles {
  private readonly names = new Map<string, string>();
  private readonly waiting = new Map<string, ((name: string) => void)[]>();
  private readonly questions: Questions;
  private readonly ask: (correlationId: string, resourceIds: string[]) => void;

  constructor(questions: Questions, ask: (correlationId: string, resourceIds: string[]) => void) {
    this.questions = questions;
    this.ask = ask;
  }

  /** Calls back with the name, if the person may see the file. */
  name(id: string, show: (name: string) => void): void {
    const name = this.names.get(id);
    if (name) return show(name);
    // All cards that are drawn together are asked for together.
    if (!this.waiting.size) queueMicrotask(() => this.askForAll());
    this.waiting.set(id, [...(this.waiting.get(id) ?? []), show]);
  }

  private askForAll(): void {
    const asked = new Map(this.waiting);
    this.waiting.clear();
    const correlationId = this.questions.ask('drive', (answer) => {
      for (const { fileId, data } of (answer as GoogleDriveData).metadata as DriveEntry[]) {
        if (!fileId || !data?.label) continue;
        this.names.set(fileId, data.label);
        for (const show of asked.get(fileId) ?? []) show(data.label);
      }
    });
    this.ask(correlationId, [...asked.keys()]);
  }
}
