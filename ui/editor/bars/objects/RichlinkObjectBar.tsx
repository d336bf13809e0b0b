/*
 * Offers open, show as link and delete buttons for a link preview, and sends the tapped kind
 * through useSend; handleRichlinkObjectBarEvent in objectEvents acts on these three kinds.
 */
import { textsOf } from '../../../i18n';
import { ExternalLinkIcon, LinkIcon, TrashIcon } from '../../../kit';
import { RichlinkObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';
import { useSend } from './useSend';

const text = textsOf('NoteEditor');

export function RichlinkObjectBar({ owner }: { owner: string }) {
  // None of the items sets disabled, so the buttons don't depend on the state of the link.
  const onPress = useSend(owner);
  return (
    <ObjectBarView
      barItems={[
        { identifier: Kind.Open, onPress, image: ExternalLinkIcon, label: text('objectBarLinkOpen') },
        { identifier: Kind.Convert, onPress, image: LinkIcon, label: text('objectBarShowAsLink') },
        { identifier: Kind.Delete, onPress, image: TrashIcon, label: text('objectBarLinkUnlink') },
      ]}
    />
  );
}
