/** Makes copies of texts that only this device had when others took their place. See `convert/heldAlone.ts`. */
import { toError } from '../../core/errors';
import type { Trace } from '../../core/trace';
import { CoreEntityTypes } from '../contracts/constants';
import { hasAllOf, type LostText } from '../convert/heldAlone';
import { fetchAndCacheNoteContentData } from '../convert/noteContent';
import { isRefusal } from '../convert/shared';
import { LOST_TEXT_TABLE } from '../engine/graph/keyValue';
import { contentOf, dataOf } from '../model/blobs';
import { decodeAuthData } from '../service/auth/authData';
import type { SyncEngine } from './syncEngine';

export async function keepLostTexts(trc: Trace, syncEngine: SyncEngine): Promise<void> {
  const { keyValues } = syncEngine.graphStorage;
  const keys = await keyValues.transact(trc, 'lostTexts', (tx) => tx.getKeys(trc, null, LOST_TEXT_TABLE));
  for (const key of keys) {
    const lost = await keyValues.getValue<LostText>(trc, null, LOST_TEXT_TABLE, key);
    // What is being sent may end in another note, or only tick a line of this one.
    if (lost && hasUnsentText(syncEngine, lost)) continue;
    if (lost)
      if (await isIncluded(trc, syncEngine, lost)) await sendLostFiles(trc, syncEngine, lost);
      else await syncEngine.di.keepCopy(trc, lost.copy);
    await keyValues.transact(trc, 'keptText', (tx) => tx.removeValue(trc, LOST_TEXT_TABLE, key));
  }
}
/** The text that goes on from the lost one may show files that the service has lost, too. */
async function sendLostFiles(
  trc: Trace,
  { graphStorage, di }: SyncEngine,
  { copy: { note, noteFiles } }: LostText,
): Promise<void> {
  const node = await graphStorage.getNode(trc, null, { id: note, type: CoreEntityTypes.Note });
  const { attachments, inactiveAttachments } = node?.outputs ?? {};
  const present = Object.values({ ...attachments, ...inactiveAttachments }).map(({ dstID, dstType }) =>
    graphStorage.getNode(trc, null, { id: dstID, type: dstType }),
  );
  const hashes = (await Promise.all(present)).map((one) => dataOf(one).hash);
  const missing = noteFiles.filter(({ hash }) => !hashes.includes(hash));
  if (node && missing.length) await di.sendFiles(trc, { note, noteFiles: missing });
}
function hasUnsentText({ graphStorage: { combined, confirmed } }: SyncEngine, { copy }: LostText): boolean {
  const ref = { id: copy.note, type: CoreEntityTypes.Note };
  return contentOf(combined.read(null, ref)).hash !== contentOf(confirmed.read(null, ref)).hash;
}
/** Whether somebody has gone on writing from the lost text, here or on another device that had it. */
async function isIncluded(
  trc: Trace,
  { graphStorage, thriftComm, localSettings, offlineContentStrategy }: SyncEngine,
  { syncContext, copy: { note, noteContent } }: LostText,
): Promise<boolean> {
  const metadata = await graphStorage.getSyncContextMetadata(trc, null, syncContext);
  if (!metadata?.authToken) return false;
  const text = await fetchAndCacheNoteContentData(
    trc,
    thriftComm,
    decodeAuthData(metadata.authToken),
    note,
    syncContext,
    graphStorage,
    localSettings,
    offlineContentStrategy,
  ).catch((error) => (isRefusal(toError(error)) ? null : Promise.reject(error)));
  return text !== null && hasAllOf(text, noteContent);
}
