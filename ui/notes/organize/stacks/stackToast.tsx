import { I18NTable, type TextKey, translate } from '../../../i18n';
import { showToast, VariableLengthToastContent, VariableLengthToastPlaceholder } from '../../../kit';

/** Says what became of a stack, with its name in bold. */
export function showStackToast(key: TextKey<'Actions'>, name: string): void {
  const text = translate(I18NTable.Actions, key, { stack_name: VariableLengthToastPlaceholder.PrimaryLabel });
  showToast({
    data: <VariableLengthToastContent toastTextWithPlaceholders={text} entityLabelPrimary={name.trim()} />,
    position: 'bottom',
  });
}
