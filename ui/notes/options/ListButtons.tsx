import { useTransitionSafeNavigate } from '../../data';
import { type ActionSheetOption, HeaderImageButton, OverflowButton, PlusIcon } from '../../kit';

interface Props {
  createLabel: string;
  onCreate(): void;
  optionsLabel: string;
  /** Asked for when the sheet opens. */
  options(): ActionSheetOption[];
}
/** In the bar of a list: makes a new one of its things, and opens a sheet with all that can be done. */
export function ListButtons({ createLabel, onCreate, optionsLabel, options }: Props) {
  const navigate = useTransitionSafeNavigate();
  const showOptions = () =>
    navigate({
      routeName: 'ActionSheet',
      params: { sections: [{ key: 'main-options', title: null, data: options() }] },
    });
  return (
    <>
      <HeaderImageButton image={PlusIcon} accessibilityLabel={createLabel} onPress={onCreate} />
      <OverflowButton accessibilityLabel={optionsLabel} onPress={showOptions} />
    </>
  );
}
