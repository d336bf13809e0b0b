import { useContext, useEffect, useState } from 'react';
import { safeParse } from '../../../core/json';
import { createLogger } from '../../../core/logger';
import { LoggedInContext } from '../../app/shell/LoggedInContext';
import { latestFile } from '../../base/latestFile';
import { host, useLatest } from '../../kit';
import { deleteFiles, filesOf } from './files';
import { type CapturedPage, PageCameraResultType } from './pageCamera';

const logger = createLogger('camera');

interface Taken {
  pictures: readonly CapturedPage[];
  /** The start of the run that has handed them over: while it lasts, they are on their way into a note. */
  savedIn?: number;
}

/** A card that came into no contact note is a picture like others. */
export const asPicture = (page: CapturedPage): CapturedPage =>
  page.type === PageCameraResultType.BusinessCard ? { ...page, type: PageCameraResultType.Document } : page;

/** From the gallery, a card is still among the other pages. */
export const withCard = (
  pages: readonly CapturedPage[],
  card: CapturedPage | null,
): readonly CapturedPage[] =>
  card && !pages.some(({ originalUrl }) => originalUrl === card.originalUrl) ? [...pages, card] : pages;

async function findTaken(path: string): Promise<readonly CapturedPage[]> {
  const { files } = host();
  if (!(await files.exists(path))) return [];
  const taken = safeParse<Taken>(await files.readText(path));
  if (!taken || taken.savedIn === performance.timeOrigin) return [];
  const left: CapturedPage[] = [];
  for (const page of taken.pictures) {
    const there: string[] = [];
    for (const url of filesOf(page)) if (await files.exists(url)) there.push(url);
    // The picture of one that has come into a note is gone, and its earlier ones are of no use any more.
    if (there.includes(page.url)) left.push(asPicture(page));
    else await deleteFiles(there);
  }
  return left;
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
  /** One that is being made into a note of its own. */
  const [card, setCard] = useState<CapturedPage | null>(null);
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
    const all = withCard(pictures, card);
    if (all.length) void keep(() => JSON.stringify({ pictures: all } satisfies Taken));
    else void forget();
  }, [hasLooked, pictures, card, keep, forget]);

  const latest = useLatest(pictures);
  /** Done when the app's end can't take it any more; only then is it shown among the others. */
  const secure = (taken: CapturedPage) =>
    keep(() => JSON.stringify({ pictures: [...latest.current, taken] } satisfies Taken));

  /** A note gets them now, or nobody wants any. */
  const handOver = (saved: readonly CapturedPage[]): Promise<void> => {
    const { timeOrigin: savedIn } = performance;
    return saved.length ? keep(() => JSON.stringify({ pictures: saved, savedIn } satisfies Taken)) : forget();
  };
  return { isReady: hasLooked, pictures, setPictures, card, setCard, secure, handOver };
}
