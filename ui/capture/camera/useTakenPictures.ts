import { useContext, useEffect, useState } from 'react';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { LoggedInContext } from '../../app/shell/LoggedInContext';
import { latestFile } from '../../base/latestFile';
import { host, useLatest } from '../../kit';
import type { CapturedPage } from './pageCamera';

const logger = createLogger('camera');

interface Taken {
  pictures: readonly CapturedPage[];
  /** The start of the run that has handed them over: while it lasts, they are on their way into a note. */
  savedIn?: number;
}
async function findTaken(path: string): Promise<readonly CapturedPage[]> {
  const { files } = host();
  if (!(await files.exists(path))) return [];
  const taken = safeParse<Taken>(await files.readText(path));
  if (!taken || taken.savedIn === performance.timeOrigin) return [];
  // The files of those that have come into a note are gone.
  const isThere = await Promise.all(taken.pictures.map(({ url }) => files.exists(url)));
  return taken.pictures.filter((_, i) => isThere[i]);
}

/**
 * The pictures of this visit, after those with which an earlier run of the app has ended. Each user has a file that names
 * those which no note may have yet.
 */
export function useTakenPictures() {
  const { userID } = useContext(LoggedInContext);
  const path = `${host().files.documentsDir}/camera/${userID}`;
  const [{ keep, forget }] = useState(() => latestFile(path));
  const [pictures, setPictures] = useState<readonly CapturedPage[]>([]);
  /** Nothing is written before that, or it would take the place of what is there. */
  const [hasLooked, setLooked] = useState(false);

  useEffect(() => {
    const look = async () => {
      const found = await findTaken(path).catch((error) => {
        logger.error('Nobody knows which pictures were taken before', error);
        return [];
      });
      setPictures((taken) => [...found, ...taken]);
      setLooked(true);
    };
    void look();
  }, [path]);
  useEffect(() => {
    if (!hasLooked) return;
    if (pictures.length) void keep(() => JSON.stringify({ pictures } satisfies Taken));
    else void forget();
  }, [hasLooked, pictures, keep, forget]);

  const latest = useLatest(pictures);
  /** Done when the app's end can't take it any more; only then is it shown among the others. */
  const secure = (taken: CapturedPage) =>
    keep(() => JSON.stringify({ pictures: [...latest.current, taken] } satisfies Taken));

  /** A note gets them now, or nobody wants any. */
  const handOver = (saved: readonly CapturedPage[]) => {
    const { timeOrigin: savedIn } = performance;
    if (saved.length) void keep(() => JSON.stringify({ pictures: saved, savedIn } satisfies Taken));
    else void forget();
  };
  return { isReady: hasLooked, pictures, setPictures, secure, handOver };
}
