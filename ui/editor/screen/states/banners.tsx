import { GitFork } from 'lucide-react-native';
import { useContext, useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { AppNavigationContext } from '../../../app/shell/AppNavigation';
import { useComingSoonMoreWidgetsShownG, useSubscription } from '../../../data';
import { textsOf } from '../../../i18n';
import { CloseIcon, fonts, HalcyonText, type IconComponent, icon, space, useTheme } from '../../../kit';
import { keepsFocus } from '../../bars/keepsFocus';
import { noteConflictQuery, noteUnlinkConflictMutation } from '../../documents';
import type { UnsavedNews } from '../../session/failures';

const VersionsIcon = icon(GitFork);

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

interface MessageBannerProps {
  Icon?: IconComponent;
  title?: string;
  message: string;
  action?: { title: string; onPress(): void };
  onClose?(): void;
}

/** A message above the note that tells what has happened to it. */
function MessageBanner({ Icon, title, message, action, onClose }: MessageBannerProps) {
  const { noteEditor, textColor: color } = useTheme();
  return (
    <View
      {...keepsFocus}
      role="alert"
      style={[styles.banner, { backgroundColor: noteEditor.bannerBackgroundColor }]}
    >
      {Icon ? (
        <View style={styles.icon}>
          <Icon color={noteEditor.linkColor} />
        </View>
      ) : null}
      <View style={styles.words}>
        {title ? (
          <HalcyonText look="detail" style={[fonts.main.semiBold, { color }]}>
            {title}
          </HalcyonText>
        ) : null}
        <HalcyonText look="detail" style={{ color }}>
          {message}
        </HalcyonText>
        {action ? (
          <HalcyonText
            role="button"
            look="detail"
            onPress={action.onPress}
            style={[fonts.main.semiBold, styles.action, { color: noteEditor.linkColor }]}
          >
            {action.title}
          </HalcyonText>
        ) : null}
      </View>
      {onClose ? (
        <Pressable
          role="button"
          accessibilityLabel={text('noteBannerClose')}
          onPress={onClose}
          style={styles.close}
        >
          <CloseIcon color={noteEditor.headerIconColor} />
        </Pressable>
      ) : null}
    </View>
  );
}

/** A message instead of an alert, which would take the focus while the user is typing. */
export const UnsavedBanner = ({
  news: { title, message },
  onClose,
}: {
  news: UnsavedNews;
  onClose(): void;
}) => <MessageBanner title={title} message={message} onClose={onClose} />;

export const NoteNotFoundErrorBanner = () => <MessageBanner message={text('noteNotFoundBannerMessage')} />;

/** Told once on each device, over the first note that was begun from the home screen. */
export function NoteEditorWidgetBanner() {
  const [isShown, setShown] = useComingSoonMoreWidgetsShownG();
  const [isVisible, setVisible] = useState(false);
  useEffect(() => {
    if (isShown) return;
    setVisible(true);
    setShown(true);
  }, [isShown, setShown]);
  return isVisible ? (
    <MessageBanner
      title={text('comingSoonMessage')}
      message={text('comingSoonSecondaryMessage')}
      onClose={() => setVisible(false)}
    />
  ) : null;
}

/** Tells the user that another version was kept, since the note was changed at two places. */
export function NoteConflictBanner({ noteID }: { noteID: string }) {
  const { showNoteEditor } = useContext(AppNavigationContext);
  // The other version may arrive while the note is open, and the text may then lose words that the user sees.
  const { data: versions = [], error } = useSubscription(noteConflictQuery, { id: noteID });
  const [closed, setClosed] = useState<readonly string[]>([]);
  useEffect(() => {
    if (error) logger.error('Could not get note conflicts: ', error);
  }, [error]);
  const conflict = versions.find(({ id }) => !closed.includes(id))?.id;
  if (!conflict) return null;
  const close = () => {
    setClosed(versions.map(({ id }) => id));
    noteUnlinkConflictMutation
      .execute({ note: noteID, conflictNote: conflict })
      .catch((failure) => logger.error('Could not clear conflict:', failure));
  };
  return (
    <MessageBanner
      Icon={VersionsIcon}
      message={text('noteConflictDetected')}
      action={{ title: text('noteConflictViewNote'), onPress: () => void showNoteEditor(conflict) }}
      onClose={close}
    />
  );
}

const styles = StyleSheet.create({
  banner: { flexDirection: 'row', gap: space.md, paddingStart: space.lg, minHeight: 44 },
  icon: { paddingTop: space.md },
  words: { flex: 1, paddingVertical: space.md },
  /** High enough for a finger, without needing more room than its text. */
  action: {
    paddingVertical: space.md,
    marginTop: -space.sm,
    marginBottom: -space.md,
    alignSelf: 'flex-start',
  },
  close: { width: 48, height: 48, alignItems: 'center', justifyContent: 'center' },
});
