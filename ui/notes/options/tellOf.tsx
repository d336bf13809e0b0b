import { showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../../kit';

/**
 * Shows a toast with a name in bold. `textWith` gets a mark and returns the text with that mark where the name goes, so the
 * name may contain anything.
 */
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
