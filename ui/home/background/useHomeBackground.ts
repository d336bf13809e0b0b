import { useContext, useMemo } from 'react';
import { getHeaderBackgroundMediaQuery, useSubscription } from '../../data';
import { HomeContext } from '../HomeContext';
import type { PictureAddress } from './HomePicture';
import { defaultBackground } from './presets';

/** The address of the board's background at the service. Null if it has none, and undefined until that is known. */
export function useBoardBackgroundUrl(): string | null | undefined {
  const [, { boardID }] = useContext(HomeContext);
  const { data, loading } = useSubscription(
    getHeaderBackgroundMediaQuery,
    { id: boardID ?? '' },
    { skip: !boardID },
  );
  return loading || !boardID ? undefined : data?.url || null;
}

/** What lies behind the greeting. Null until it is known. */
export function useHomeBackground(): PictureAddress | null {
  const [{ tempBgImage, savedBgImage }] = useContext(HomeContext);
  const url = useBoardBackgroundUrl();
  const ofBoard = useMemo(() => (url ? { file: url } : null), [url]);
  if (tempBgImage) return tempBgImage;
  if (savedBgImage && savedBgImage.insteadOf === url) return savedBgImage.picture;
  return url === null ? defaultBackground : ofBoard;
}
