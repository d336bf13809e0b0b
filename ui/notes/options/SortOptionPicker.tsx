import { useState } from 'react';
import { defaultFor, IndexOrderType, useUserPreferences } from '../../data';
import { ActionSheetSublist, AscendingIcon, DescendingIcon } from '../../kit';
import { getSortObject, type SortedScreen } from './sortObject';
import { useStored, useStoredEvent } from './useStored';

const { Asc, Desc } = IndexOrderType;

/** By what reminders, spaces or shared things are sorted; a second press on the chosen row turns the order round. */
export function SortOptionPicker({ screenName }: { screenName: SortedScreen }) {
  const userPrefs = useUserPreferences();
  const { sortKey, orderOption, rowTitles, sortOptions, defaultOrder } = getSortObject(screenName);
  const readOption = () => userPrefs.numberFor(sortKey);
  const [selected, setSelected] = useState(readOption);
  // With the same default as in the list.
  const readOrder = () => (userPrefs.valueFor(orderOption) ?? defaultFor(orderOption)) as IndexOrderType;
  const order = useStored({ userPrefs, key: orderOption }, readOrder);

  // A press only stores the chosen row. If the stored value hasn't changed, that row was pressed a second time.
  useStoredEvent(userPrefs, [sortKey], () => {
    const option = readOption();
    const turned = readOrder() === Asc ? Desc : Asc;
    userPrefs.setValue(option === selected ? turned : defaultOrder(option), orderOption);
    setSelected(option);
  });
  return (
    <ActionSheetSublist
      items={sortOptions}
      titleForRow={(_, option) => rowTitles(option)}
      selectedOptions={[selected]}
      selectedRowIcon={order === Asc ? AscendingIcon : DescendingIcon}
      onPressRow={(_, option) => userPrefs.setValue(option, sortKey)}
    />
  );
}
