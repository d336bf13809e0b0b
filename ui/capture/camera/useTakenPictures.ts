import { useContext, useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { LoggedInContext } from '../../app/shell/LoggedInContext';
import { type Addition, endAddition, latestAddition, unfinishedAdditions } from '../../data/additions';
import { host, useLatest } from '../../kit';
import type { CapturedPage } from './pageCamera';

const logger = createLogger('camera');

const MAKER = 'camera';
interface Taken {
  pictures: readonly CapturedPage[];
  /** The start of the run that has handed them over: while it lasts, they are on their way into a note. */
  savedIn?: number;
}
const additionOf = ({ pictures, ...more }: Taken): Addition => ({
  note: '',
  maker: MAKER,
  files: pictures.map(({ url: path, mime }) => ({ path, mime, filename: '' })),
  work: { pictures, ...more },
});
/** Those of an earlier visit which no note has got. */
async function findTaken(): Promise<{ ids: string[]; pictures: readonly CapturedPage[] }> {
  const left = (await unfinishedAdditions(MAKER)).filter(
    ({ addition }) => (addition.work as Taken).savedIn !== performance.timeOrigin,
  );
  const pictures = left.flatMap(({ addition }) => (addition.work as Taken).pictures);
  // The files of those that have come into a note are gone.
  const isThere = await Promise.all(pictures.map(({ url }) => host().files.exists(url)));
  return { ids: left.map(({ id }) => id), pictures: pictures.filter((_, i) => isThere[i]) };
}

/**
 * The pictures of this visit, after those with which an earlier run of the app has ended.
 */
export function useTakenPictures() {
  const { userID } = useContext(LoggedInContext);
  const [{ keep, forget }] = useState(() => latestAddition(Number(userID) || undefined));
  const [pictures, setPictures] = useState<readonly CapturedPage[]>([]);
  /** Nothing is written before that, or it would take the place of what is there. */
  const [hasLooked, setLooked] = useState(false);

  useEffect(() => {
    const look = async () => {
      const found = await findTaken().catch((error) => {
        logger.error('Nobody knows which pictures were taken before', error);
        return { ids: [], pictures: [] };
      });
      if (found.pictures.length) await keep(() => additionOf({ pictures: found.pictures }));
      for (const id of found.ids) await endAddition(id).catch(() => {});
      setPictures((taken) => [...found.pictures, ...taken]);
      setLooked(true);
    };
    void look();
  }, [keep]);
  useEffect(() => {
    if (!hasLooked) return;
    if (pictures.length) void keep(() => additionOf({ pictures }));
    else void forget();
  }, [hasLooked, pictures, keep, forget]);

  const latest = useLatest(pictures);
  /** Done when the app's end can't take it any more; only then is it shown among the others. */
  const secure = (taken: CapturedPage) => keep(() => additionOf({ pictures: [...latest.current, taken] }));

  /** A note gets them now, or nobody wants any. */
  const handOver = (saved: readonly CapturedPage[]) => {
    const { timeOrigin: savedIn } = performance;
    if (saved.length) void keep(() => additionOf({ pictures: saved, savedIn }));
    else void forget();
  };
  return { isReady: hasLooked, pictures, setPictures, secure, handOver };
}
