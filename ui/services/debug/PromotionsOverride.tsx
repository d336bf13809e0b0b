/*
 * Lists the promotions, narrowed by a search, and shows for each the recorded count beside an
 * override that can stand in for it. The buttons change only the overrides, which are one record
 * keyed by promotion id; the recorded count is just read.
 */
import { useState } from 'react';
import { ScrollView, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import {
  getAllPromotionIDs,
  promotionShownCountQuery,
  usePromotionOverride,
  useSubscription,
} from '../../data';
import { getNodeID } from '../../data/promotions';
import {
  BasicButtonClear,
  DropdownItemBox,
  HalcyonText,
  HalcyonTextInput,
  looks,
  space,
  useAnyNavigation,
  useTheme,
} from '../../kit';

const BACK = 'Back';

function Counts({ id }: { id: string }) {
  // The count is looked up by node id, while the overrides use the plain id. Until there is a
  // result, 0 is shown.
  const { data = 0 } = useSubscription(promotionShownCountQuery, { id: getNodeID(id) });
  const [overrides = {}, setOverrides] = usePromotionOverride();
  // Undefined means no override, and 0 is a real one, so the checks compare with undefined and
  // don't test for truth.
  const override = overrides[id];
  const shown = `Promotion Count: ${data}`;
  const believed = override === undefined ? 'No promotion override' : `Promotion Override Count: ${override}`;
  // Returns a handler for a button. The other promotions' overrides are copied along: with { a: 1
  // }, setting b to 0 stores { a: 1, b: 0 }. For an override of 2, the increment button stores 3.
  const set = (count: number) => () => setOverrides({ ...overrides, [id]: count });
  // Leaves the key out altogether, since a stored 0 would still count as an override. Afterwards
  // the button for adding one returns.
  const remove = () => {
    const { [id]: _, ...others } = overrides;
    setOverrides(others);
  };
  const button = (label: string, onPress: () => void) => (
    <BasicButtonClear onPress={onPress}>{label}</BasicButtonClear>
  );
  return (
    <View style={{ gap: space.sm, padding: space.md }}>
      <HalcyonText>{shown}</HalcyonText>
      <HalcyonText>{believed}</HalcyonText>
      {override === undefined ? (
        button('Add Promotion override', set(0))
      ) : (
        <>
          {button('Remove Promotion override', remove)}
          {button('Reset promotion override', set(0))}
          {button('Increment promotion override', set(override + 1))}
        </>
      )}
    </View>
  );
}

/** How often each promotion was shown, and what the app is to believe instead. */
export function PromotionsOverride({ dismissModal }: { dismissModal(): void }) {
  const { bgPrimaryColor, textColor } = useTheme();
  const [search, setSearch] = useState('');
  const wanted = search.toLowerCase();
  // Upper and lower case don't matter, and an empty search keeps every id, as each text includes
  // the empty one.
  const ids = getAllPromotionIDs().filter((id) => id.toLowerCase().includes(wanted));
  return (
    <ScrollView style={{ backgroundColor: bgPrimaryColor }} keyboardShouldPersistTaps="handled">
      <BasicButtonClear onPress={dismissModal}>{BACK}</BasicButtonClear>
      <HalcyonTextInput
        accessibilityLabel="Search"
        placeholder="Search"
        clearButtonMode="while-editing"
        value={search}
        onChangeText={setSearch}
        style={{ ...looks.body, padding: space.lg, color: textColor }}
      />
      {ids.map((id) => (
        <DropdownItemBox key={id} title={id} description={<Counts id={id} />} />
      ))}
    </ScrollView>
  );
}
/**
 * Leaving the list pops this screen off the navigation, so the list itself needn't know how it was
 * opened.
 */
export const PromotionsOverrideScreen: Screen = () => {
  useBar({ title: 'Promotions' });
  const { pop } = useAnyNavigation();
  return <PromotionsOverride dismissModal={pop} />;
};
