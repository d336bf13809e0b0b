import { ArrowDown, ArrowUp } from 'lucide-react-native';
import { useLayoutEffect, useRef } from 'react';
import { animateNextLayout } from '../animation';
import { icon } from '../icons';
import { ActionSheetSublist } from './rows';

const AscendingIcon = icon(ArrowUp);
const DescendingIcon = icon(ArrowDown);

interface Props<K extends string | number> {
  items: readonly { key: K }[];
  titleForRow: (index: number, key: K) => string;
  selectedOption: K;
  isAscending: boolean;
  onSelect(key: K): void;
  /** The selected row was pressed: the other way round. */
  onTurn(isAscending: boolean): void;
}
/** What a list is sorted by. The arrow tells which way, and a second press turns it. */
export function SortSublist<K extends string | number>({
  selectedOption,
  isAscending,
  onSelect,
  onTurn,
  ...list
}: Props<K>) {
  const shown = `${selectedOption} ${isAscending}`;
  const last = useRef(shown);
  useLayoutEffect(() => {
    if (last.current !== shown) animateNextLayout(200);
    last.current = shown;
  }, [shown]);
  return (
    <ActionSheetSublist
      {...list}
      selectedOptions={[selectedOption]}
      selectedRowIcon={isAscending ? AscendingIcon : DescendingIcon}
      onPressRow={(_, key) => (key === selectedOption ? onTurn(!isAscending) : onSelect(key))}
    />
  );
}
