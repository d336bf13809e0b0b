/*
 * Shows a strip with an icon, a message and, where permitted, a restore button. It follows the
 * note by subscription: pressing the button only starts restoreNoteFromTrash, and the strip goes
 * away when the query reports that inTrash is false.
 */
import { StyleSheet, View } from 'react-native';
import { useWork } from '../base/useWork';
import { gql, useSubscription } from '../data/client';
import { textsOf } from '../i18n';
import { barFontScale, fonts, HalcyonText, space, TrashIcon, useTheme } from '../kit';
import { restoreNoteFromTrash } from './options/removal';

/**
 * Asks for the permission together with the state, so that the strip and its button can appear at
 * once.
 */
const isInTrashQuery = gql(
  'query IsInTrash($id: String!) { Note(id: $id) { inTrash CommandPolicy { canRestoreFromTrash } } }',
);

const text = textsOf('NoteEditor');

/** Tells over an opened note that it is in the trash, and brings it back if the user may do that. */
export function TrashNotice({ noteID }: { noteID: string }) {
  const { notelist, textColor, primaryColor, iconTintColor } = useTheme();
  const { data: note } = useSubscription(isInTrashQuery, { id: noteID });
  const [restore] = useWork(() => restoreNoteFromTrash(noteID));
  // Also covers the time before the note is loaded. It stands after the hooks, which React needs
  // called in the same order at every render.
  if (!note?.inTrash) return null;
  return (
    <View style={[styles.notice, { backgroundColor: notelist.tagBackgroundColor }]}>
      <TrashIcon size={20} color={iconTintColor} />
      <HalcyonText look="detail" role="status" style={[styles.words, { color: textColor }]}>
        {text('noteIsInTrash')}
      </HalcyonText>
      {note.CommandPolicy.canRestoreFromTrash && (
        <HalcyonText
          look="detail"
          maxFontSizeMultiplier={barFontScale}
          role="button"
          onPress={() => restore()}
          style={[fonts.main.semiBold, styles.action, { color: primaryColor }]}
        >
          {text('noteEditorRestoreNote')}
        </HalcyonText>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  notice: { flexDirection: 'row', alignItems: 'center', gap: space.sm, paddingHorizontal: space.lg },
  words: { flex: 1, paddingVertical: space.sm },
  action: { paddingVertical: space.md },
});
