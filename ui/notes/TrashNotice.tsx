import { StyleSheet, View } from 'react-native';
import { createLogger } from '../../core/logger';
import { gql, useSubscription } from '../data/client';
import { textsOf } from '../i18n';
import { fonts, HalcyonText, showToast, space, TrashIcon, useTheme } from '../kit';

const isInTrashQuery = gql('query IsInTrash($id: String!) { Note(id: $id) { inTrash } }');
const restoreMutation = gql('mutation RestoreNote($note: String!) { noteRestore(note: $note) { success } }');

const logger = createLogger('ui');
const text = textsOf('NoteEditor');

export async function restoreNoteFromTrash(noteID: string): Promise<void> {
  try {
    await restoreMutation.execute({ note: noteID });
    logger.info('Note restored from trash:', `[${noteID}]`);
    showToast({ data: text('noteEditorRestoreNoteToastMsg'), position: 'bottom' });
  } catch (error) {
    logger.error('Restoring from trash failed:', `[${noteID}]`, error);
  }
}

/** Tells over an opened note that it is in the trash, and brings it back. */
export function TrashNotice({ noteID }: { noteID: string }) {
  const { notelist, textColor, primaryColor, iconTintColor } = useTheme();
  const { data: isInTrash } = useSubscription(isInTrashQuery, { id: noteID });
  if (!isInTrash) return null;
  return (
    <View style={[styles.notice, { backgroundColor: notelist.tagBackgroundColor }]}>
      <TrashIcon size={20} color={iconTintColor} />
      <HalcyonText look="detail" role="status" style={{ flexShrink: 1, color: textColor }}>
        {text('noteIsInTrash')}
      </HalcyonText>
      <View style={{ flex: 1 }} />
      <HalcyonText
        look="detail"
        role="button"
        onPress={() => void restoreNoteFromTrash(noteID)}
        style={[fonts.main.semiBold, styles.action, { color: primaryColor }]}
      >
        {text('noteEditorRestoreNote')}
      </HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  notice: { flexDirection: 'row', alignItems: 'center', gap: space.sm, paddingHorizontal: space.lg },
  action: { paddingVertical: space.md },
});
