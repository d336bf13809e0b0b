import { showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../../kit';

/** A toast with a name in bold, whatever that holds. The text puts the mark that it is given where the name goes. */
export function tellOf(name: string, textWith: (mark: string) => string): void {
  showToast({
    data: (
      <VariableLengthToastContent
        toastTextWithPlaceholders={textWith(VariableLengthToastPlaceholder.PrimaryLabel)}
        entityLabelPrimary={name.trim()}
      />
    ),
    position: 'bottom',
  });
}
