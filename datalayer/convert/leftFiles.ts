/**
 * Files of attachments that have left the graph, for example with a note that was deleted for good. They stay on the device
 * for some time: the attachment may come back, and an unsent text may still take its files along into another note.
 */
import { firstStashEntry } from '../../core/stash';
import { MILLIS_IN_ONE_DAY } from '../../core/time';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import type { GraphTransaction, NodeRecord } from '../contracts/graph';
import { isRescueOpen } from '../engine/graph/rescue';
import type { GraphStore } from '../engine/graph/store';
import { filesOf, type ShownFile } from '../model/belongings';
import { TEMPLATE } from '../model/vantle';

const LEFT_FILES = 'LeftFiles';
const KEPT_FOR_MS = 14 * MILLIS_IN_ONE_DAY;

interface LeftFile {
  source: ShownFile['source'];
  /** When the attachment left. */
  time: number;
}

export async function noteLeftFile(trc: Trace, tx: GraphTransaction, attachment: NodeRecord): Promise<void> {
  const noteID = firstStashEntry(attachment.inputs.parent)?.srcID;
  const [file] = noteID ? filesOf(noteID, [attachment]) : [];
  if (!file) return;
  const left: LeftFile = { source: file.source, time: Date.now() };
  await tx.replaceCustomSyncState(trc, LEFT_FILES, attachment.id, left);
}

/** Deletes those that have stayed long enough and that nobody needs any more. */
export async function deleteLeftFiles(
  trc: Trace,
  store: GraphStore,
  { pause, deleteFile }: { pause(): Promise<void>; deleteFile(file: ShownFile['source']): Promise<void> },
): Promise<void> {
  const ids = await store.getCustomSyncStateKeys(trc, null, LEFT_FILES);
  const all = await store.batchGetCustomSyncState<LeftFile>(trc, null, LEFT_FILES, ids);
  for (const [id, { source, time }] of all) {
    if (time > Date.now() - KEPT_FOR_MS) continue;
    await pause();
    // Within the transaction, the attachment can't come back between the check and the deletion.
    await store.transact(trc, 'deleteLeftFile', async (tx) => {
      if (!(await tx.getNode(trc, null, { id, type: CoreEntityTypes.Attachment }))) {
        if (store.mayNeedFiles || isRescueOpen(store.disk.db) || (await isInTemplate(trc, tx, id))) return;
        await deleteFile(source);
      }
      await tx.deleteCustomSyncState(trc, LEFT_FILES, id);
    });
  }
}
/** Templates share the files of the notes that they were made from. */
async function isInTemplate(trc: Trace, tx: GraphTransaction, id: string): Promise<boolean> {
  const templates = await tx.getGraphNodesByType(trc, null, TEMPLATE);
  const filesIn = ({ NodeFields }: NodeRecord) => (NodeFields.files ?? []) as { id: string }[];
  return templates.some((template) => filesIn(template).some((file) => file.id === id));
}
