/*
 * Shows the buttons to edit or delete a contact in the note. Both share the one handler that
 * useSend makes for the owner, and are told apart by their identifier.
 */
import { textsOf } from '../../../i18n';
import { EditIcon, TrashIcon } from '../../../kit';
import { ContactObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';
import { useSend } from './useSend';

const text = textsOf('NoteEditor');

export function ContactObjectBar({ owner }: { owner: string }) {
  const onPress = useSend(owner);
  return (
    <ObjectBarView
      barItems={[
        { identifier: Kind.Edit, onPress, image: EditIcon, label: text('objectBarEditContact') },
        { identifier: Kind.Trash, onPress, image: TrashIcon, label: text('objectBarDeleteContact') },
      ]}
    />
  );
}
