/*
 * Shows the buttons for a clip from elsewhere: simplify it, visit its source, or see more. They
 * share one handler made for the owner, and differ by identifier.
 */
import { textsOf } from '../../../i18n';
import { ExternalLinkIcon, OverflowIcon } from '../../../kit';
import { SimplifyIcon } from '../icons';
import { ForeignContentObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';
import { useSend } from './useSend';

const text = textsOf('NoteEditor');

interface Props {
  owner: string;
  /** The clip says where it comes from. */
  hasSource?: boolean;
}
/**
 * Unless hasSource is given as true, the source button is shown but disabled, so the bar keeps its
 * layout.
 */
export function ForeignContentObjectBar({ owner, hasSource = false }: Props) {
  const onPress = useSend(owner);
  return (
    <ObjectBarView
      barItems={[
        { identifier: Kind.Simplify, onPress, image: SimplifyIcon, label: text('objectBarSimplifyContent') },
        {
          identifier: Kind.VisitSource,
          onPress,
          image: ExternalLinkIcon,
          label: text('objectBarVisitSource'),
          disabled: !hasSource,
        },
        { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore') },
      ]}
    />
  );
}
