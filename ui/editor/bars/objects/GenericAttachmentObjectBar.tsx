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
  // There is no file yet.
  const disabled = resourceState === 'capturing';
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
          disabled,
        },
        { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore'), disabled },
      ]}
    />
  );
}
