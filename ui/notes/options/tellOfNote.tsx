import { showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../../kit';

/** A toast that names a note in bold, whatever its title holds. The text puts the mark that it is given where the name goes. */
export function tellOfNote(textWith: (NOTE_TITLE: string) => string, title: string): void {
  showToast({
    data: (
      <VariableLengthToastContent
        toastTextWithPlaceholders={textWith(VariableLengthToastPlaceholder.PrimaryLabel)}
        entityLabelPrimary={title.trim()}
      />
    ),
    position: 'bottom',
  });
}
