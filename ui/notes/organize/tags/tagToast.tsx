import { type TextKey, textsOf } from '../../../i18n';
import { showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../../../kit';

const { PrimaryLabel, SecondaryLabel } = VariableLengthToastPlaceholder;

/** Says what became of a tag, or of one that went under another, with their names in bold. */
export function showTagToast(key: TextKey<'Tags'>, label: string, child?: string): void {
  const toastText = textsOf('Tags')(key, {
    tag_name: PrimaryLabel,
    tag_parent: PrimaryLabel,
    tag_child: SecondaryLabel,
  });
  showToast({
    data: (
      <VariableLengthToastContent
        toastTextWithPlaceholders={toastText}
        entityLabelPrimary={label.trim()}
        entityLabelSecondary={child?.trim()}
      />
    ),
    position: 'bottom',
  });
}
