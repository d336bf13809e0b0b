/*
 * Loads the text of the editor page after the delay, if the preference allows it, and hands it to
 * a warm frame. The frame's first message is passed on as a boolean, and the frame is stopped on
 * unmount or when the preference is withdrawn.
 */
import { useContext, useEffect } from 'react';
import { createLogger } from '../../core/logger';
import { keepFrameWarm } from '../../host/web/WarmFrame';
import { GlobalPreferenceKeys, GlobalPreferencesContext, useDelay } from '../data';
import { loadPageText } from '../editor/page/pageText';
import { useLatest } from '../kit';

const logger = createLogger('editor');

interface Props {
  withDelayMs?: number;
  onPreloaded?(fromThePool: boolean): void;
}
/** Keeps one page of the editor loaded out of sight, which the next note takes. */
export function PreloadingCeWebView({ withDelayMs = 0, onPreloaded }: Props) {
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const isDue = useDelay(withDelayMs);
  const latest = useLatest(onPreloaded);
  const isWanted = isDue && globalPrefs.safeBooleanFor(GlobalPreferenceKeys.NoteEditorPreloadEnabled);
  useEffect(() => {
    if (!isWanted) return;
    let stop: (() => void) | undefined;
    // Cleanup may come while the text is still loading, when there is no `stop` to call yet.
    // Without this flag a frame would then be made that nothing removes.
    let isOver = false;
    loadPageText().then(
      (html) => {
        if (isOver) return;
        stop = keepFrameWarm(html, (port) => {
          port.onmessage = ({ data }: MessageEvent<{ name: string }>) => {
            port.close();
            latest.current?.(data.name === 'preloadedWebView');
          };
        });
      },
      (error) => logger.warn('The editor page could not be loaded ahead', error),
    );
    return () => {
      isOver = true;
      stop?.();
    };
  }, [isWanted, latest]);
  return null;
}
