/*
 * Shows the buttons to download or delete an attached file, or to see more. The state of the file
 * decides which can be used, and taps go to the owner through one shared handler.
 */
import type { CommonEditorResourceState } from '../../../../pages/editor/protocol';
import { textsOf } from '../../../i18n';
import { DownloadIcon, OverflowIcon, TrashIcon } from '../../../kit';
import { GenericAttachmentObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';
import { useSend } from './useSend';

const text = textsOf('NoteEditor');

interface Props {
  owner: string;
  resourceState?: CommonEditorResourceState;
}
export function GenericAttachmentObjectBar({ owner, resourceState }: Props) {
  const onPress = useSend(owner);
  // There is no file yet, or never will be.
  const disabled = resourceState === 'capturing' || resourceState === 'error';
  // Delete has a test of its own: after 'error' it still works, so the attachment can be removed,
  // while 'capturing' disables all three. Without a state, all are enabled.
  return (
    <ObjectBarView
      barItems={[
        {
          identifier: Kind.Download,
          onPress,
          image: DownloadIcon,
          label: text('objectBarDownloadAttachment'),
          disabled,
        },
        {
          identifier: Kind.Trash,
          onPress,
          image: TrashIcon,
          label: text('objectBarDeleteAttachment'),
          disabled: resourceState === 'capturing',
        },
        { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore'), disabled },
      ]}
    />
  );
}
