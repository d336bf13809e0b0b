import {
  CommonEditorGoogleServicesConnectivityEnum as Connectivity,
  type GoogleDriveData,
} from '../../protocol';
import type { Questions } from '../questions/Questions';

/** What Google Drive knows about a file, or why it can't tell. */
interface DriveEntry {
  fileId?: string | null;
  reason?: string | null;
  data?: { label?: string | null } | null;
}

/** The id of a file in Google Drive. Published documents (`/d/e/`) have none that the drive knows. */
export function driveIDOf(href: string): string | undefined {
  const [, inPath, inQuery] =
    /^https:\/\/(?:drive|docs)\.google\.com\/(?:[^?#]*\/(?:d|folders)\/(?!e\/)([\w-]+)|[^#]*[?&]id=([\w-]+))/.exec(
      href,
    ) ?? [];
  return inPath ?? inQuery;
}

export interface DriveFile {
  name?: string | undefined;
  /** The file was deleted, or isn't shared with this person. */
  isMissing: boolean;
  /** The person's drive isn't connected, so it can't be asked. */
  canConnect: boolean;
}
/** The browser may notice a new network connection earlier than the app. */
const RETRY_MS = 2000;

type Follower = (file: DriveFile) => void;

/** What is known about the files to which link cards in the note lead. */
export class DriveFiles {
  private readonly names = new Map<string, string>();
  /** The cards of files whose name isn't known yet. */
  private readonly followers = new Map<string, Set<Follower>>();
  private isAboutToAsk = false;
  private retry: ReturnType<typeof setTimeout> | undefined;
  private readonly questions: Questions;
  private readonly send: (correlationId: string, resourceIds: string[], makeConnection: boolean) => void;

  constructor(questions: Questions, send: DriveFiles['send']) {
    this.questions = questions;
    this.send = send;
    addEventListener('online', () => this.ask());
  }

  /** Calls back with each answer until the name is known. Returns a function that stops this. */
  follow(id: string, follower: Follower): () => void {
    const name = this.names.get(id);
    if (name) {
      follower({ name, isMissing: false, canConnect: false });
      return () => {};
    }
    const followers = this.followers.get(id) ?? new Set();
    this.followers.set(id, followers.add(follower));
    // Ask once for all cards that are drawn together.
    if (!this.isAboutToAsk) queueMicrotask(() => this.ask());
    this.isAboutToAsk = true;
    return () => {
      followers.delete(follower);
      if (!followers.size) this.followers.delete(id);
    };
  }

  /** Asks the app to connect the drive. */
  readonly connect = (): void => this.ask(true);

  private ask(makeConnection = false): void {
    this.isAboutToAsk = false;
    clearTimeout(this.retry);
    const ids = [...this.followers.keys()];
    if (!ids.length) return;
    const correlationId = this.questions.ask('drive', (answer) => this.tell(ids, answer as GoogleDriveData));
    this.send(correlationId, ids, makeConnection);
  }

  private tell(ids: readonly string[], { connectivity, metadata }: GoogleDriveData): void {
    const entries = new Map((metadata as DriveEntry[]).map((entry) => [entry.fileId, entry]));
    const canConnect = connectivity === Connectivity.Disconnected;
    if (connectivity === Connectivity.Offline && navigator.onLine) {
      clearTimeout(this.retry);
      this.retry = setTimeout(() => this.ask(), RETRY_MS);
    }
    for (const id of ids) {
      const { reason, data } = entries.get(id) ?? {};
      const name = data?.label ?? undefined;
      const followers = [...(this.followers.get(id) ?? [])];
      if (name) {
        this.names.set(id, name);
        this.followers.delete(id);
      }
      for (const follower of followers) follower({ name, isMissing: reason === 'notFound', canConnect });
    }
  }
}
