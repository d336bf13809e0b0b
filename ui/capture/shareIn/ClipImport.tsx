import { useRef, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { sleep } from '../../../core/promises';
import { useOwner } from '../../app/shell/LoggedInContext';
import { TimeInterval } from '../../data';
import { host, useLatest } from '../../kit';
import { type ClipResult, SnarferView } from '../clipper/SnarferView';
import { downloadForClip } from '../clipper/webFiles';
import { finishClip, type PendingClip } from './takeIn';

const logger = createLogger('share-in');

const NEWS_MS = 200;
const isOffline = () => host().network.isInternetReachable === false;

interface Props {
  pending: PendingClip;
  /** The note has it, or it waits for the next time. */
  onDone(isImported: boolean): void;
}
/** Makes a note of a page that was shared, out of sight. */
export function ClipImport({ pending, onDone }: Props) {
  const [{ id, addition, clip }] = useState(pending);
  const latest = useLatest(onDone);
  const owner = useOwner();
  const [time] = useState(() => new TimeInterval());
  const pageTitle = useRef('');
  /** Not because its site hasn’t got it. */
  const isPictureCutOff = useRef(false);
  const finish = async (result: ClipResult) => {
    if (result.error) logger.warn('A shared page can’t be clipped', result.error);
    // Without a network it isn’t known whether the page and its pictures are there.
    const isLacking = result.error || isPictureCutOff.current;
    if (isLacking && clip.type === 'url' && isOffline()) return latest.current(false);
    try {
      await finishClip({ ...pending, time }, result, pageTitle.current, owner);
      latest.current(true);
    } catch (error) {
      logger.error('A shared page waits for the next time', id, error);
      latest.current(false);
    }
  };
  return (
    <SnarferView
      src={clip.src}
      type={clip.type}
      title={typeof addition.note === 'object' ? (addition.note.label ?? '') : ''}
      clipSuccess={finish}
      clipError={finish}
      cors={async (request) => {
        const file = await downloadForClip(request);
        // The news of the network comes by another way than the answer, and may be a little later.
        if (!file) await sleep(NEWS_MS);
        isPictureCutOff.current ||= !file && isOffline();
        return file;
      }}
      updatePageTitle={(title) => {
        pageTitle.current = title;
      }}
    />
  );
}
