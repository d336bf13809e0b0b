import { useContext, useEffect, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { createLogger } from '../../../../core/logger';
import { AppNavigationContext } from '../../../app/shell/AppNavigation';
import { textsOf } from '../../../i18n';
import { CloseIcon, fonts, HalcyonText, type IconComponent, MergeIcon, space, useTheme } from '../../../kit';
import { noteConflictQuery, noteUnlinkConflictMutation } from '../../documents';

const logger = createLogger('editor');
const text = textsOf('NoteEditor');

interface MessageBannerProps {
  Icon?: IconComponent;
  message: string;
  action?: { title: string; onPress(): void };
  onClose?(): void;
}

/** A line over the note that says what became of it. */
function MessageBanner({ Icon, message, action, onClose }: MessageBannerProps) {
  const { notelist, textColor: color, primaryColor } = useTheme();
  return (
    <View role="alert" style={[styles.banner, { backgroundColor: notelist.tagBackgroundColor }]}>
      {Icon ? <Icon size={20} color={color} /> : null}
      <View style={styles.words}>
        <HalcyonText look="detail" numberOfLines={2} style={{ color }}>
          {message}
        </HalcyonText>
        {action ? (
          <HalcyonText
            role="button"
            look="detail"
            onPress={action.onPress}
            style={[fonts.main.semiBold, styles.action, { color: primaryColor }]}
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
          <CloseIcon size={20} color={color} />
        </Pressable>
      ) : null}
    </View>
  );
}

export const NoteNotFoundErrorBanner = () => <MessageBanner message={text('noteNotFoundBannerMessage')} />;

/** Tells of the other version that was kept when the note was changed in two places. */
export function NoteConflictBanner({ noteID }: { noteID: string }) {
  const { showNoteEditor } = useContext(AppNavigationContext);
  const [conflict, setConflict] = useState<string>();
  useEffect(() => {
    let isCurrent = true;
    noteConflictQuery.execute({ id: noteID }).then(
      (backups) => isCurrent && setConflict(backups[0]?.id),
      (error) => logger.error('Could not get note conflicts: ', error),
    );
    return () => {
      isCurrent = false;
    };
  }, [noteID]);
  if (!conflict) return null;
  const close = () => {
    setConflict(undefined);
    noteUnlinkConflictMutation
      .execute({ note: noteID, conflictNote: conflict })
      .catch((error) => logger.error('Could not clear conflict:', error));
  };
  return (
    <MessageBanner
      Icon={MergeIcon}
      message={text('noteConflictDetected')}
      action={{ title: text('noteConflictViewNote'), onPress: () => void showNoteEditor(conflict) }}
      onClose={close}
    />
  );
}

const styles = StyleSheet.create({
  banner: { flexDirection: 'row', alignItems: 'center', gap: space.md, paddingLeft: space.lg, minHeight: 44 },
  words: { flex: 1, paddingVertical: space.sm },
  action: { paddingTop: space.xs, alignSelf: 'flex-start' },
  close: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center' },
});
