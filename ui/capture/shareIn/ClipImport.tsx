import { useRef, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { useOwner } from '../../app/shell/LoggedInContext';
import { host, useLatest } from '../../kit';
import { type ClipResult, SnarferView } from '../clipper/SnarferView';
import { downloadForClip } from '../clipper/webFiles';
import { finishClip, type PendingClip } from './takeIn';

const logger = createLogger('share-in');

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
  const pageTitle = useRef('');
  const finish = async (result: ClipResult) => {
    const isOffline = host().network.isInternetReachable === false;
    if (result.error) logger.warn('A shared page can’t be clipped', result.error);
    // Without a network it isn’t known whether the page is there.
    if (result.error && clip.type === 'url' && isOffline) return latest.current(false);
    try {
      await finishClip(pending, result, pageTitle.current, owner);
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
      cors={downloadForClip}
      updatePageTitle={(title) => {
        pageTitle.current = title;
      }}
    />
  );
}
