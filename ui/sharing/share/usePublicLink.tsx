import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../../../core/logger';
import {
  failureText,
  noteLabelQuery,
  noteSetSharePublicMutation,
  noteShareUrlQuery,
  useSubscription,
} from '../../data';
import { textsOf } from '../../i18n';
import { askToShare, host, SimpleToastContent, showAlert, showToast, useWork } from '../../kit';
import { checkConnection, showError } from '../network';

const logger = createLogger('sharing');
const text = textsOf('ShareScreen');

const contentOf = (url: string) => ({ title: 'Note', url, message: url });

/** Opens the device's own choice of apps; call it while a press is handled. Never fails. */
export async function showShareSheet(uri: string | Promise<string>): Promise<void> {
  try {
    const outcome = await host().shareSheet.open(
      typeof uri === 'string' ? contentOf(uri) : uri.then(contentOf),
    );
    logger.info(`Share sheet: ${outcome}`);
    if (outcome !== 'needsPress') return;
    const link = await uri;
    askToShare(text('sendOptionText'), host().resolveAddress(link), () => void showShareSheet(link));
  } catch (error) {
    logger.error('Failed to share:', error);
    // If there is no link, that has already been reported.
    const hasLink = await Promise.resolve(uri).then(Boolean, () => false);
    if (!hasLink) return;
    showAlert(`Failed To Share ${failureText(error)}`);
  }
}

/** If the browser asks for another press, nothing happens: the user can press the button beside the link. */
export async function copyLink(uri: string | Promise<string>): Promise<void> {
  try {
    const isCopied = await host().clipboard.setText(uri);
    if (isCopied)
      showToast({ data: <SimpleToastContent text={text('copyLinkToast')} />, position: 'bottom' });
  } catch (error) {
    logger.warn('The link was not copied:', error);
  }
}

/**
 * The address at which everybody can read the note. Until the service answers, the switch shows what the user asked for, and
 * after that what is true.
 */
export function usePublicLink(id: string, isNote: boolean) {
  const { data, loading: isUnknown, error } = useSubscription(noteShareUrlQuery, { id }, { skip: !isNote });
  const [wanted, setWanted] = useState<boolean | null>(null);
  const publicUri = data ?? '';
  const isPublic = publicUri !== '';
  /** The link that is being made. */
  const coming = useRef<Promise<string>>(undefined);
  /** Passes on the link while it is still being made, since some things can only be done with it during a press. */
  const [change, isLoading] = useWork(
    async (enable: boolean, use?: (uri: Promise<string>) => Promise<void>) => {
      setWanted(enable);
      const answer = noteSetSharePublicMutation.execute({ note: id, enable });
      const link = answer.then((uri) => {
        if (!uri) throw new Error('The service gave no address');
        return uri;
      });
      // The failure is reported below, so ignore it here.
      link.catch(() => {});
      coming.current = enable ? link : undefined;
      void use?.(link);
      try {
        await answer;
        noteLabelQuery.execute({ id }).then(
          (label) => logger.info(`${enable ? 'Shared' : 'Unshared'} public note: [${id}]:`, label),
          () => {},
        );
      } catch (failure) {
        setWanted(null);
        logger.error('Failed to create public url for note', failure);
        showError(failureText(failure));
      }
      coming.current = undefined;
    },
  );
  // The answer may arrive before the note has changed on this device.
  useEffect(() => {
    if (!isLoading && wanted === isPublic) setWanted(null);
  }, [isLoading, wanted, isPublic]);

  /** Calls back with the link, which may still be on its way. */
  const withLink = (use: (uri: string | Promise<string>) => Promise<void>) => {
    const link = coming.current ?? publicUri;
    if ((isLoading && !coming.current) || !checkConnection()) return;
    if (link) void use(link);
    else change(true, use);
  };
  const toggle = (isOn: boolean) => {
    if (isOn) withLink(copyLink);
    else if (!isLoading && checkConnection()) change(false);
  };
  const hasFailed = !!error && isUnknown;
  useEffect(() => {
    if (hasFailed) logger.error(`Failed to fetch note share url for id: ${id}, errors:`, error);
  }, [hasFailed, id, error]);
  return {
    publicUri,
    isOn: wanted ?? isPublic,
    isLoading,
    /** Nothing can be said about the note. */
    hasFailed,
    toggle,
    withLink,
  };
}
