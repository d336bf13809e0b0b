/*
 * Fills the editor's place while a note has no text to show, and offers to fetch it. A press on
 * the button or the return of the network runs the same refresh, which asks for updates and
 * reports success through onRefreshed. It doesn't hide itself: the parent decides by its props
 * whether it stays and what it says. While a refresh runs, a status text replaces the button.
 */
import { CircleAlert, CloudDownload } from 'lucide-react-native';
import { type ReactNode, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { sleep } from '../../../../core/promises';
import { textsOf } from '../../../i18n';
import { fonts, HalcyonText, host, icon, space, useLatest, useTheme } from '../../../kit';
import { LONGEST_WAIT_FOR_TEXT_MS } from '../../documents';
import { checkForUpdates } from '../../session/checkForUpdates';

const FailedIcon = icon(CircleAlert);
const WaitingIcon = icon(CloudDownload);

/**
 * The shortest time for which the refreshing label stays, in milliseconds.
 */
const LEAST_REFRESH_MS = 600;

const logger = createLogger('editor');
const text = textsOf('NoteEditor');
const sharing = textsOf('SharedWithMe');

interface NoteUnavailableProps {
  noteID: string;
  /** Whether the service has refused the note, or doesn't have it either. */
  isGone: boolean;
  /** Whether it is still being loaded. */
  isSlow: boolean;
  /**
   * Called after a check that succeeded, not after one that failed.
   */
  onRefreshed(): void;
}

/** Shown if the text of a note isn't on the device. It vanishes by itself when the text has arrived. */
export function NoteUnavailable({ noteID, isGone, isSlow, onRefreshed }: NoteUnavailableProps) {
  const { noteEditor, primaryColor } = useTheme();
  // The icon and the title go by isSlow alone; isGone changes just the description, where it takes
  // precedence.
  const Icon = isSlow ? WaitingIcon : FailedIcon;
  const [isRefreshing, setIsRefreshing] = useState(false);
  const refresh = async () => {
    // Drops a second request while one is running, such as the network returning just after a
    // press.
    if (isRefreshing) return;
    setIsRefreshing(true);
    // Offline, the answer comes at once, and the button would seem to do nothing.
    const seen = sleep(LEAST_REFRESH_MS);
    // A failed check is logged here and counts as finished, so it doesn't keep the button from
    // coming back.
    const check = checkForUpdates(noteID).then(onRefreshed, (error) =>
      logger.error(`Failed to refresh note id: ${noteID} - `, error),
    );
    // Limits how long the label stays, but doesn't cancel the check: a late success still calls
    // onRefreshed.
    await Promise.race([check, sleep(LONGEST_WAIT_FOR_TEXT_MS)]);
    // This wait began together with the check, so the times don't add up: a check of 50 ms shows
    // the label for 600 ms, one of 900 ms for 900.
    await seen;
    setIsRefreshing(false);
  };
  const latest = useLatest(refresh);
  // Subscribes once and calls the newest refresh through the ref. A refresh captured here directly
  // would keep the isRefreshing and noteID of its first drawing. What onChange returns serves as
  // the effect's cleanup.
  useEffect(() => host().network.onChange((isReachable) => isReachable && void latest.current()), [latest]);
  return (
    <OfflineEmptyStateContainer>
      <View style={{ alignSelf: 'center', marginBottom: space.xl }}>
        <Icon size={48} color={noteEditor.offlineImageTintColor} />
      </View>
      <OfflineTitle title={text(isSlow ? 'noteEditorSlowTitle' : 'noteEditorOfflineTitle')} />
      <OfflineDescription>
        {isGone
          ? sharing('noAccessAlertMessageNote')
          : text(isSlow ? 'noteEditorSlowDescription' : 'noteEditorDownloadErrorDescription')}
      </OfflineDescription>
      {isRefreshing ? (
        <HalcyonText role="status" look="body" style={[styles.action, { color: noteEditor.headerTextColor }]}>
          {text('noteEditorRefreshingLabel')}
        </HalcyonText>
      ) : (
        <HalcyonText
          role="button"
          look="body"
          onPress={() => void refresh()}
          style={[fonts.main.semiBold, styles.action, { color: primaryColor }]}
        >
          {text('noteEditorRefreshButton')}
        </HalcyonText>
      )}
    </OfflineEmptyStateContainer>
  );
}

function OfflineEmptyStateContainer({ children }: { children: ReactNode }) {
  const { noteEditor } = useTheme();
  return (
    <View
      style={[StyleSheet.absoluteFill, styles.container, { backgroundColor: noteEditor.backgroundColor }]}
    >
      <View style={styles.column}>{children}</View>
    </View>
  );
}
function OfflineTitle({ title }: { title: string }) {
  const { textColor } = useTheme();
  return (
    <HalcyonText
      role="heading"
      look="name"
      style={[fonts.main.semiBold, styles.centred, { color: textColor, marginBottom: space.sm }]}
    >
      {title}
    </HalcyonText>
  );
}
function OfflineDescription({ children }: { children: ReactNode }) {
  const { noteEditor } = useTheme();
  return (
    <HalcyonText
      look="body"
      style={[styles.centred, { color: noteEditor.headerTextColor, marginBottom: space.xl }]}
    >
      {children}
    </HalcyonText>
  );
}

/**
 * The column takes 80% of the height from the top and centres its content in that, which puts the
 * message somewhat above the middle.
 */
const styles = StyleSheet.create({
  container: { padding: space.md },
  column: { height: '80%', justifyContent: 'center', marginHorizontal: space.xl },
  centred: { textAlign: 'center' },
  action: { textAlign: 'center', paddingVertical: space.md },
});
