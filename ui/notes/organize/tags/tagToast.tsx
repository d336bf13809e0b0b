import { type TextKey, textsOf } from '../../../i18n';
import { showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../../../kit';

/** Says what became of a tag, with its name in bold. */
export function showTagToast(key: TextKey<'Tags'>, label: string): void {
  const toastText = textsOf('Tags')(key, { tag_name: VariableLengthToastPlaceholder.PrimaryLabel });
  showToast({
    data: (
      <VariableLengthToastContent toastTextWithPlaceholders={toastText} entityLabelPrimary={label.trim()} />
    ),
    position: 'bottom',
  });
}
