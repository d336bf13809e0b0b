/*
 * Draws an empty white page while a PDF is on its way, with a line and a text that follow the
 * download. Events of the resource cache carry the numbers, and those for other URLs are ignored.
 */
import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { type ResourceCacheEvent, ResourceCacheEventNotification } from '../../../host/types';
import { useIsLate } from '../../data';
import { textsOf } from '../../i18n';
import { ActivityIndicatorOverlayBox, HalcyonText, host, space, useTheme } from '../../kit';
import { pageMargin } from './pageLayout';

const text = textsOf('NoteEditor');
/**
 * Counts a megabyte as a million bytes: 2,340,000 becomes "2.3".
 */
const inMegabytes = (bytes: number) => (bytes / 1_000_000).toFixed(1);

/** Shown in place of the first page, with the progress of the download. */
export function PageOnItsWay({ url }: { url: string | undefined }) {
  const { primaryColor } = useTheme();
  const isLate = useIsLate();
  const [{ downloaded, total }, setProgress] = useState({ downloaded: 0, total: 0 });
  // The effect returns what `on` returns, so React uses it as the cleanup when the URL changes or
  // the page goes away.
  useEffect(
    () =>
      host().events.on(ResourceCacheEventNotification, (event: ResourceCacheEvent) => {
        // Numbers that an event lacks count as 0. A total of 0 hides the progress.
        if (event.url === url) setProgress({ downloaded: event.downloaded ?? 0, total: event.total ?? 0 });
      }),
    [url],
  );
  // Also keeps the width below from being divided by zero. Once everything is downloaded, line and
  // text disappear, though the page may stay until the file is open.
  const isMoving = total > 0 && downloaded < total;
  return (
    <View style={styles.fill}>
      {isMoving ? (
        <View
          style={[styles.line, { width: `${(100 * downloaded) / total}%`, backgroundColor: primaryColor }]}
        />
      ) : null}
      <View style={styles.page} />
      {isMoving ? (
        <HalcyonText look="detail" role="status" style={styles.size}>
          {text('pdfViewerProgress', { HERE: inMegabytes(downloaded), ALL: inMegabytes(total) })}
        </HalcyonText>
      ) : null}
      <ActivityIndicatorOverlayBox visible={isLate} modalBehavior={false} />
    </View>
  );
}

/**
 * The empty page has the proportions of A4, 210 to 297.
 */
const styles = StyleSheet.create({
  fill: { flex: 1 },
  line: { position: 'absolute', start: 0, top: 0, height: 3 },
  page: { margin: pageMargin, aspectRatio: 210 / 297, backgroundColor: 'white' },
  size: { textAlign: 'center', marginTop: space.xxl },
});
