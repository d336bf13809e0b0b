/*
 * Draws choices as a virtual list, with one of two icons by whether a choice is selected. It keeps
 * no selection itself: a press only reports the key, and the marks change when the caller passes
 * new choices.
 */
import { type IconComponent, PlaceRow, usePlaceRowHeight, useTheme, VirtualList } from '../../../kit';

interface Choice {
  /**
   * Has to be unique, as it identifies the row to the list and the choice to onPress.
   */
  key: string;
  label: string;
  isSelected: boolean;
}
interface Props {
  choices: readonly Choice[];
  SelectedIcon: IconComponent;
  OtherIcon: IconComponent;
  isOneOfSeveral?: boolean;
  onPress(key: string): void;
}
/** Things to choose from, with a mark before each. */
export function ChoiceList({ choices, SelectedIcon, OtherIcon, isOneOfSeveral, onPress }: Props) {
  const { list, selectionColor } = useTheme();
  return (
    <VirtualList
      data={choices}
      keyOf={({ key }) => key}
      rowHeight={usePlaceRowHeight()}
      style={{ backgroundColor: list.backgroundColor }}
      renderItem={({ key, label, isSelected }, index) => (
        <PlaceRow
          Icon={isSelected ? SelectedIcon : OtherIcon}
          label={label}
          tint={isSelected ? selectionColor : undefined}
          isSelected={isSelected}
          isOneOfSeveral={isOneOfSeveral}
          divider={index < choices.length - 1 ? 'label' : 'none'}
          onPress={() => onPress(key)}
        />
      )}
    />
  );
}
