import { uuid } from '../../../core/ids';
import type { NotePlace } from '../../app/shell/AppNavigation';
import type { WrittenCard } from '../../app/shell/pageCamera';
import { BUSINESS_CARD_CLASS, filetypeExtension, noteImportMutation } from '../../data';
import { textsOf } from '../../i18n';
import { withoutEmptyRows } from '../contact/ContactForm';
import { cardContactOf, generateQDMLFromContactInfo } from './cardNote';

const text = textsOf('BusinessCardScreen');
const editor = textsOf('NoteEditor');

/** Makes the note with the card's picture, and the portrait if there is one. The files stay where they are. */
export async function saveCardNote(
  { contact, image, photo }: WrittenCard,
  { container, tags }: Partial<NotePlace> = {},
): Promise<void> {
  const title = text('businessCardNoteTitle');
  /** Stand in the text until the data layer knows the hashes. */
  const [cardHash, photoHash] = [uuid(), uuid()];
  await noteImportMutation.execute({
    label: title,
    untitledNoteLabel: editor('untitledNoteLabel'),
    // A second try makes no second note.
    noteSeed: image.path,
    noteContent: generateQDMLFromContactInfo({
      ...cardContactOf(withoutEmptyRows(contact)),
      resourceHash: cardHash,
      resourceMime: image.mime,
      ...(photo && { avatarImageHash: photoHash, avatarMime: photo.mime }),
    }),
    ...(container && { container: container.id }),
    ...(tags && { tags }),
    contentClass: BUSINESS_CARD_CLASS,
    attachments: [
      {
        path: image.path,
        mime: image.mime,
        filename: `${title}${filetypeExtension(image.mime)}`,
        placeholderHash: cardHash,
      },
      ...(photo
        ? [{ path: photo.path, mime: photo.mime, filename: photo.filename, placeholderHash: photoHash }]
        : []),
    ],
  });
}
