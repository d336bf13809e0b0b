import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { Turns } from '../../../core/promises';
import { useOwner } from '../../app/shell/LoggedInContext';
import { type CapturedPage, PageCameraResultType, type WrittenCard } from '../../app/shell/pageCamera';
import { forgetTaken, MAKER, type Taken } from '../../app/shell/takenPictures';
import { type Addition, endAddition, latestAddition, unfinishedAdditions } from '../../data/additions';
import { textsOf } from '../../i18n';
import { host, showToast, useLatest } from '../../kit';
import { deleteFiles, filesOf } from './files';

const logger = createLogger('camera');
const text = textsOf('BusinessCardScreen');

const additionOf = ({ pictures, ...more }: Taken): Addition => ({
  note: '',
  maker: MAKER,
  files: pictures.map(({ url: path, mime }) => ({ path, mime, filename: '' })),
  work: { pictures, keptIn: performance.timeOrigin, ...more },
});

/** A card that didn't become a contact note counts as an ordinary picture. */
export const asPicture = ({ written: _, ...page }: CapturedPage): CapturedPage =>
  page.type === PageCameraResultType.BusinessCard ? { ...page, type: PageCameraResultType.Document } : page;

/** Adds the card to the pages. If it was opened from the gallery, it is still among them. */
export const withCard = (
  pages: readonly CapturedPage[],
  card: CapturedPage | null,
): readonly CapturedPage[] => {
  const index = pages.findIndex(({ originalUrl }) => originalUrl === card?.originalUrl);
  if (!card) return pages;
  if (index < 0) return [...pages, card];
  return card.written ? pages.with(index, { ...pages[index]!, written: card.written }) : pages;
};

/** Creates the note of a card whose screen was open when the app ended. */
async function finishCard({ photo, ...card }: WrittenCard): Promise<void> {
  const { saveCardNote } = await import('../card/saveCardNote');
  const hasPhoto = photo && (await host().files.exists(photo.path));
  await saveCardNote({ ...card, ...(hasPhoto && { photo }) });
  if (hasPhoto) await deleteFiles([photo.path]);
  showToast({ data: text('saveNoteAlertTitle') });
}

/** Finds the pictures of an earlier visit that aren't in a note yet, and creates the notes of cards. */
async function findTaken(isWanted: (taken: Taken) => boolean) {
  const { files } = host();
  const left = (await unfinishedAdditions(MAKER)).filter(({ addition }) => isWanted(addition.work as Taken));
  const pictures: CapturedPage[] = [];
  for (const page of left.flatMap(({ addition }) => (addition.work as Taken).pictures)) {
    const there: string[] = [];
    for (const url of filesOf(page)) if (await files.exists(url)) there.push(url);
    const isMade =
      page.written &&
      there.includes(page.written.image.path) &&
      (await finishCard(page.written).then(
        () => true,
        (error) => logger.error('The next start makes a note of the card', error),
      ));
    // If the page's picture is gone, it has come into a note, and its earlier pictures aren't needed any more.
    if (there.includes(page.url) && !isMade) pictures.push(page.written ? page : asPicture(page));
    else await deleteFiles(there);
  }
  return { ids: left.map(({ id }) => id), pictures };
}

/** The start of the app and a visit of the camera must not look at the same pictures at the same time. */
const looks = new Turns();

/** Call it when the app has started. The camera finds the other pictures when it is opened. */
export const finishCards = (): Promise<void> =>
  looks.take(async () => {
    await findTaken(({ keptIn }) => keptIn !== performance.timeOrigin);
    await forgetTaken();
  });

/** The pictures of this visit, and before them those that were left when the app ended. */
export function useTakenPictures() {
  const owner = useOwner();
  const [{ keep, forget }] = useState(() => latestAddition(owner));
  const [pictures, setPictures] = useState<readonly CapturedPage[]>([]);
  /** A card that is being made into a note of its own. */
  const [card, setCard] = useState<CapturedPage | null>(null);
  /** Nothing may be stored before the earlier pictures were read, or it would overwrite them. */
  const [hasLooked, setLooked] = useState(false);

  useEffect(() => {
    const look = async () => {
      const found = await findTaken(({ savedIn }) => savedIn !== performance.timeOrigin).catch((error) => {
        logger.error('Nobody knows which pictures were taken before', error);
        return { ids: [], pictures: [] };
      });
      if (found.pictures.length) await keep(() => additionOf({ pictures: found.pictures }));
      for (const id of found.ids) await endAddition(id).catch(() => {});
      setPictures((taken) => [...found.pictures, ...taken]);
      setLooked(true);
    };
    void looks.take(look);
  }, [keep]);
  useEffect(() => {
    if (!hasLooked) return;
    const all = withCard(pictures, card);
    if (all.length) void keep(() => additionOf({ pictures: all }));
    else void forget();
  }, [hasLooked, pictures, card, keep, forget]);

  const latest = useLatest(pictures);
  /** Resolves once the pictures are stored. Only then are they shown among the others. */
  const secure = (taken: CapturedPage) => keep(() => additionOf({ pictures: [...latest.current, taken] }));

  /** Call it when the pictures have gone into a note, or were discarded. */
  const handOver = (saved: readonly CapturedPage[]): Promise<void> => {
    const { timeOrigin: savedIn } = performance;
    return saved.length ? keep(() => additionOf({ pictures: saved, savedIn })) : forget();
  };
  return { isReady: hasLooked, pictures, setPictures, card, setCard, secure, handOver };
}
