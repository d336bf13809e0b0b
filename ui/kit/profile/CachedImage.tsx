import { type ReactElement, type ReactNode, useEffect, useRef, useState } from 'react';
import {
  Image,
  type ImageSourcePropType,
  type ImageStyle,
  type StyleProp,
  StyleSheet,
  View,
  type ViewStyle,
} from 'react-native';
import { createLogger } from '../../../core/logger';
import { FileRefusal } from '../../../host/types';
import { host } from '../../base/host';
import { useLatest } from '../../base/timing';
import { isDrawable, Picture } from './Picture';

const log = createLogger('ui');

/** Small pictures that are shown again and again, by their addresses. */
const kept = new Map<string, { uri: string; release(): void }>();
/** For signing out: the account's files are deleted, so these can't be shown any more. */
export function forgetKeptImages(): void {
  for (const { release } of kept.values()) release();
  kept.clear();
}

interface CachedImageProps {
  /** For small pictures of which there are few: shown at once the next time. */
  isKept?: boolean;
  /** The picture's address at the service. */
  source: string;
  /** Shown until the copy is there: an image of the app, or something drawn. */
  defaultSource?: ImageSourcePropType | ReactElement;
  style?: StyleProp<ViewStyle>;
  /** Without one it only adorns, and is passed over by screen readers. */
  accessibilityLabel?: string;
  /** It can be drawn, and is on the screen with the next frame. */
  onLoad?: () => void;
  /** There is no copy, or it can't be drawn. */
  onError?: () => void;
  /** They lie over the picture. */
  children?: ReactNode;
}

/** A picture from the service, shown from its copy on the device. The previous one stays until the next is there. */
export function CachedImage({
  source,
  defaultSource,
  style,
  accessibilityLabel,
  onLoad,
  onError,
  children,
  isKept = false,
}: CachedImageProps) {
  const [uri, setUri] = useState(() => (isKept ? kept.get(source)?.uri : undefined));
  const release = useRef<() => void>(undefined);
  const latestOnError = useLatest(onError);

  useEffect(() => {
    if (isKept && kept.has(source)) return setUri(kept.get(source)!.uri);
    let isWanted = true;
    host()
      .resourceCache.getCachedResourceForUrl(source)
      .then(async (copy) => {
        if (!(await isDrawable(copy.uri))) {
          copy.release();
          if (isWanted) latestOnError.current?.();
          return;
        }
        if (isKept && !kept.has(source)) {
          kept.set(source, copy);
          if (isWanted) setUri(copy.uri);
          return;
        }
        if (!isWanted) return copy.release();
        release.current?.();
        release.current = copy.release;
        setUri(copy.uri);
      })
      .catch((error) => {
        if (!isWanted) return;
        // Only the service knows of which files it has made a picture.
        const isAbsent = error instanceof FileRefusal && error.status === 404;
        if (!isAbsent) log.error('Failed to load image; error: ', error);
        latestOnError.current?.();
      });
    return () => {
      isWanted = false;
    };
  }, [source, latestOnError, isKept]);
  useEffect(() => () => release.current?.(), []);
  const latestOnLoad = useLatest(onLoad);
  useEffect(() => {
    if (uri) latestOnLoad.current?.();
  }, [uri, latestOnLoad]);

  if (uri && !children) return <Picture uri={uri} style={style} accessibilityLabel={accessibilityLabel} />;
  const isDrawn = typeof defaultSource === 'object' && 'props' in defaultSource;
  const image = uri ? { uri } : isDrawn ? undefined : defaultSource;
  if (!image && !defaultSource) return null;
  const look = accessibilityLabel
    ? ({ role: 'img', accessibilityLabel } as const)
    : ({ 'aria-hidden': true } as const);
  if (image && !children) return <Image {...look} source={image} style={style as StyleProp<ImageStyle>} />;
  return (
    <View {...look} style={style}>
      {image ? (
        <Image source={image} style={StyleSheet.absoluteFill as ImageStyle} />
      ) : (
        (defaultSource as ReactElement)
      )}
      {children}
    </View>
  );
}
