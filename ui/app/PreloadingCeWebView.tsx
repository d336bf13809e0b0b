import { useContext, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../core/logger';
import { PageFrame } from '../../host/web/PageFrame';
import { GlobalPreferenceKeys, GlobalPreferencesContext, useDelay } from '../data';

const logger = createLogger('editor');

interface Props {
  withDelayMs?: number;
  onPreloaded?(fromThePool: boolean): void;
}
/** Loads the editor's page once out of sight: the first note then opens as fast as the others. */
export function PreloadingCeWebView({ withDelayMs = 0, onPreloaded }: Props) {
  const { globalPrefs } = useContext(GlobalPreferencesContext);
  const isDue = useDelay(withDelayMs);
  const [isLoaded, setIsLoaded] = useState(false);
  const [html, setHtml] = useState<string>();
  const isWanted =
    isDue && !isLoaded && globalPrefs.safeBooleanFor(GlobalPreferenceKeys.NoteEditorPreloadEnabled, true);
  useEffect(() => {
    if (!isWanted) return;
    import('virtual:editor-page').then(
      (page) => setHtml(page.default),
      (error) => logger.warn('The editor page could not be loaded ahead', error),
    );
  }, [isWanted]);
  if (!isWanted || !html) return null;
  const connect = (port: MessagePort) => {
    port.onmessage = ({ data }: MessageEvent<{ name: string }>) => {
      port.close();
      setIsLoaded(true);
      onPreloaded?.(data.name === 'preloadedWebView');
    };
  };
  return (
    <View style={styles.hidden}>
      <PageFrame html={html} onPort={connect} />
    </View>
  );
}
const styles = StyleSheet.create({
  hidden: { ...StyleSheet.absoluteFill, opacity: 0, pointerEvents: 'none' },
});
