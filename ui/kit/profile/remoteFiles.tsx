import type { StyleProp, ViewStyle } from 'react-native';
import { createLogger } from '../../../core/logger';
import { host } from '../../base/host';
import { CachedImage } from './CachedImage';

const log = createLogger('ui');

/** A vector picture of the service, from the device's own copy. */
export const CachedSVG = ({ file, style }: { file: string; style?: StyleProp<ViewStyle> }) => (
  <CachedImage source={file} style={style} />
);

/** Fetches pictures that a screen will soon show; nobody waits for them. */
export function downloadRemoteFileArray(files: readonly string[]): void {
  for (const file of files)
    host()
      .resourceCache.getCachedResourceForUrl(file)
      .then((copy) => copy.release())
      .catch((error) => log.warn(`Could not fetch ${file} in advance`, error));
}
