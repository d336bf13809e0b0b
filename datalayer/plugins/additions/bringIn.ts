/**
 * Brings an addition into its note. Each step can be repeated. The last one also removes the addition, in the same
 * transaction.
 */
import { causesOf, RetryError, ServiceError, toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import {
  type AddedFile,
  type AddedNote,
  type Addition,
  type AdditionResult,
  type TakenFile,
  withAddition,
} from '../../../protocol/additions';
import { heirSeed } from '../../../protocol/ids';
import { DEFAULT_NOTE_CONTENT, extractResourceHashes } from '../../../qdml';
import { CoreEntityTypes } from '../../contracts/constants';
import type { NodeRecord } from '../../contracts/graph';
import type { GraphDatabase, ResolverContext } from '../../contracts/plugins';
import type { GraphStore } from '../../engine/graph/store';
import { storeOf, validateDB } from '../../engine/surface/requestContext';
import {
  commandPolicyOfNote,
  commandPolicyOfNotebook,
  commandPolicyOfSpace,
  GraphQLPermissionContext,
} from '../../model/policies';
import { hashOf, madeFrom, noteOf, noteRef } from '../draftJournal';
import { recoveryOf } from '../draftRecovery';
import { resolveContent } from '../fields/blobs';
import type { Records } from './records';

const logger = createLogger('vellora:additions');
const TEXT_RETRY_MS = 10_000;
const TEXT_PATH = 'content.content';

export class BringIn {
  private readonly context: ResolverContext;
  private readonly records: Records;
  private readonly id: string;
  private readonly db: GraphDatabase;
  private readonly store: GraphStore;

  constructor(context: ResolverContext, records: Records, id: string) {
    this.context = context;
    this.records = records;
    this.id = id;
    this.db = validateDB(context);
    this.store = storeOf(context);
  }

  /** Throws if the addition has to wait. */
  async run(addition: Addition): Promise<AdditionResult> {
    const note = await this.findNote(addition);
    const { taken, refused, limit } = await this.takeFiles(note, addition.files ?? []);
    while (!(await this.write(note, addition, taken)));
    return { note, attachments: taken.flatMap((file) => file?.id ?? []), refused, limit };
  }

  private readNote(id: string): NodeRecord | null {
    return this.store.combined.read(null, noteRef(id));
  }
  /** Finds the note for the addition: the wanted one, the one that has replaced it, or a new one. */
  private async findNote(addition: Addition): Promise<string> {
    const { trc } = this.context;
    if (typeof addition.note !== 'string') return this.createNote(addition.note);
    const wanted = addition.note;
    // While that is still being downloaded, what is to be sent for it shows as an heir that nothing may build on.
    if (!this.readNote(wanted)) await recoveryOf(this.store).checkComplete(trc);
    const found = await noteOf(trc, this.store, { session: this.id, place: { note: wanted, label: '' } });
    if (!found) {
      // Use the same seed as for unsaved text of the deleted note, so that both end up in the same new note.
      return this.createNote({ untitledNoteLabel: addition.title ?? '', noteSeed: heirSeed(wanted) });
    }
    const policy = () => commandPolicyOfNote(found, new GraphQLPermissionContext(this.context));
    let allowed = await policy();
    // Like text, an addition brings its note back from the trash.
    if (this.readNote(found)!.NodeFields.deleted && allowed.canRestoreFromTrash) {
      await this.db.runMutator(trc, 'noteRestore', { note: found, isForWords: true });
      allowed = await policy();
    }
    if (allowed.canEditContent) return found;
    const { label } = this.readNote(found)!;
    // Unsaved text that was written here goes into the same new note.
    return this.createNote({ untitledNoteLabel: label, label, noteSeed: heirSeed(found) });
  }
  private async createNote({ noteSeed = this.id, container, ...note }: AddedNote): Promise<string> {
    const { trc } = this.context;
    const made = await madeFrom(trc, this.store, noteSeed);
    // It may be in the trash by now, or have left a business.
    if (made) return this.findNote({ note: made });
    // What was meant for a notebook that is closed to the user by now isn't for the readers of the default one either.
    const place = container && (await this.isClosed(container)) ? { isPrivate: true } : { container };
    const given = { noteContent: DEFAULT_NOTE_CONTENT, ...note, ...place, noteSeed };
    return (await this.db.runMutator(trc, 'noteCreate', given)).results.result as string;
  }
  /** Whether the user may write no new note there, so that the words for it would be refused. */
  private async isClosed(id: string): Promise<boolean> {
    const context = new GraphQLPermissionContext(this.context);
    const { Notebook, Workspace } = CoreEntityTypes;
    if (this.store.combined.read(null, { id, type: Notebook }))
      return !(await commandPolicyOfNotebook(id, context)).canCreateNote;
    const isSpace = this.store.combined.read(null, { id, type: Workspace }) !== null;
    return isSpace && !(await commandPolicyOfSpace(id, context)).canCreateNote;
  }

  /** Takes in the files one after the other. If one is refused, the others still follow. */
  private async takeFiles(noteID: string, files: readonly AddedFile[]) {
    const taken: (TakenFile | null)[] = [];
    const refused: AddedFile[] = [];
    let limit: string | null = null;
    for (const file of files)
      try {
        taken.push(await this.takeFile(noteID, file));
      } catch (error) {
        if (error instanceof RetryError) throw error;
        logger.error('A file isn’t taken in', toError(error));
        const full = causesOf(toError(error)).find(
          (cause) => cause instanceof ServiceError && cause.errorType === 'LIMIT_REACHED',
        ) as ServiceError | undefined;
        limit ??= full?.errorKey ?? null;
        taken.push(null);
        refused.push(file);
      }
    return { taken, refused, limit };
  }
  private async takeFile(parentID: string, { placeholder: _, ...added }: AddedFile): Promise<TakenFile> {
    const { trc } = this.context;
    const file = { ...added, parentID, parentType: CoreEntityTypes.Note };
    const uploader = this.db.getFileUploader(CoreEntityTypes.Note);
    const { hash, size } = await uploader.getHashAndSize(trc, file);
    // An open page may already have shown the file before the app ended.
    const text = this.store.combined.readCached(null, noteRef(parentID), TEXT_PATH)?.values[TEXT_PATH];
    const isShown = typeof text === 'string' && extractResourceHashes(text).has(hash);
    const id = isShown ? '' : (await uploader.doFileUpload!(trc, this.db, file, hash, size)).uploadedNodeID;
    return { id, hash, mime: added.mime };
  }

  /** Returns false if the text has changed meanwhile, which makes another try necessary. */
  private async write(
    note: string,
    addition: Addition,
    taken: readonly (TakenFile | null)[],
  ): Promise<boolean> {
    const { trc } = this.context;
    const node = this.readNote(note);
    if (!node) throw new RetryError('The note has just gone', TEXT_RETRY_MS);
    await resolveContent({ ...this.context, watcher: null }, undefined, node, 'content');
    const stored = this.store.combined.readCached(null, noteRef(note), TEXT_PATH);
    const text = stored?.values[TEXT_PATH];
    if (typeof text !== 'string' || stored!.isStale)
      throw new RetryError('The text isn’t on the device', TEXT_RETRY_MS);
    const noteContent = withAddition(text, addition, taken);
    if (noteContent === text) {
      await this.records.end(this.id);
      return true;
    }
    try {
      await this.db.runMutator(trc, 'noteSetContent', {
        note,
        noteContent,
        prevNoteHash: hashOf(this.store.combined, note),
        textBefore: text,
        nextActiveAttachments: [...extractResourceHashes(noteContent)],
        additions: [this.id],
        onlyIfUnchanged: true,
      });
      return true;
    } catch (error) {
      if (error instanceof RetryError && error.timeout === 0) return false;
      throw error;
    }
  }
}
