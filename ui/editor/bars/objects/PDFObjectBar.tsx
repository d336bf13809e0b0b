/*
 * Offers annotate, download and overflow buttons for a PDF and sends the tapped kind to the owner
 * through useSend.
 */
import { textsOf } from '../../../i18n';
import { DownloadIcon, OverflowIcon } from '../../../kit';
import { canAnnotate } from '../../attachments/fileActions';
import { AnnotateIcon } from '../icons';
import { PDFObjectBarItemKind as Kind } from '../kinds';
import { ObjectBarView } from './ObjectBarView';
import { useSend } from './useSend';

const text = textsOf('NoteEditor');

export function PDFObjectBar({ owner }: { owner: string }) {
  const onPress = useSend(owner);
  // The bar gets no resource, so canAnnotate is asked about the PDF type in general. When it says
  // no, the empty array adds nothing and two buttons remain.
  return (
    <ObjectBarView
      barItems={[
        ...(canAnnotate('application/pdf')
          ? [{ identifier: Kind.Annotate, onPress, image: AnnotateIcon, label: text('objectBarAnnotatePDF') }]
          : []),
        { identifier: Kind.Download, onPress, image: DownloadIcon, label: text('objectBarDownloadPDF') },
        { identifier: Kind.Overflow, onPress, image: OverflowIcon, label: text('objectBarMore') },
      ]}
    />
  );
}
