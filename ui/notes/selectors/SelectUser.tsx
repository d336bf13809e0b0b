/*
 * Shows the people that a query from the opener returns and lets one of them be chosen. A single
 * state, `chosen`, drives the pill above the list, the mark in the rows and, through
 * `useDoneButton`, whether Done can be pressed. The choice reaches the opener's `onSubmit` only
 * with Done; leaving in another way reports nothing.
 */
import { useMemo, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useSubscription } from '../../data/client';
import {
  BlankIcon,
  BreakableAddress,
  CheckIcon,
  HalcyonText,
  ProfileImage,
  SelectorPill,
  space,
  useFontScale,
  useIsTypeLarge,
  useNavigation,
  useTheme,
  VirtualList,
} from '../../kit';
import { FailedList } from '../lists/RowsToCome';
import { useDoneButton } from './doneButton';
import { SelectorLoadingItems } from './LoadingItems';

export interface SelectedUser {
  id: string;
  label: string;
  name?: string | null;
  email?: string | null;
  photoUrl?: string | null;
}
/**
 * An empty string counts as missing too: name '' without an email gives the label.
 */
const nameOf = ({ name, email, label }: SelectedUser): string => name || email || label;

interface ItemProps {
  user: SelectedUser;
  isSelected: boolean;
  onPress(): void;
}
function SelectUserItem({ user, isSelected, onPress }: ItemProps) {
  const { selectors, selectionColor, list } = useTheme();
  // Large names need room, so the check mark then takes the place of the portrait.
  const isLarge = useIsTypeLarge();
  // Used in one of two spots, never both in a row: before the portrait at normal type sizes,
  // instead of it at large ones. At normal sizes `BlankIcon` takes its spot in rows that are not
  // chosen.
  const mark = <CheckIcon color={selectionColor} />;
  return (
    <Pressable role="radio" aria-checked={isSelected} onPress={onPress} style={styles.item}>
      {!isLarge && <View style={styles.mark}>{isSelected ? mark : <BlankIcon />}</View>}
      <View style={[styles.person, { borderBottomColor: selectors.dividerColor }]}>
        {isLarge && isSelected ? (
          mark
        ) : (
          <ProfileImage source={user.photoUrl} circleSize={24} style={styles.photo} />
        )}
        <View style={{ flex: 1 }}>
          <HalcyonText
            look="name"
            numberOfLines={1}
            style={{ color: isSelected ? selectionColor : selectors.titleColor }}
          >
            {nameOf(user)}
          </HalcyonText>
          {user.email ? (
            <HalcyonText look="detail" numberOfLines={2} style={{ color: list.subtitleColor }}>
              <BreakableAddress>{user.email}</BreakableAddress>
            </HalcyonText>
          ) : null}
        </View>
      </View>
    </Pressable>
  );
}

/** One person out of those that the opening screen asks for. */
export const SelectUser: Screen = () => {
  const { getParam } = useNavigation<'SelectUser'>();
  const initial = getParam('initialUser');
  // The opener's user is only the starting value; removing the pill sets undefined.
  const [chosen, setChosen] = useState(initial);
  // Ids are compared, so removing the initial user enables Done and submits undefined, while
  // choosing that user again disables it.
  useDoneButton(chosen, initial, getParam('onSubmit'));
  const { data, error } = useSubscription(getParam('userProfilesQuery'));
  const users = useMemo(() => {
    // The query may name a person more than once. The first entry wins and the order of the query
    // is kept: ids 1, 2, 1 give 1, 2. Entries without a user or with an empty label are left out.
    const byId = new Map<string, SelectedUser>();
    for (const { user } of data ?? []) if (user?.label && !byId.has(user.id)) byId.set(user.id, user);
    // Stays undefined until there is data, which keeps "not loaded" apart from "nobody": an empty
    // array is truthy and shows an empty list, not the placeholders.
    return data && [...byId.values()];
  }, [data]);
  // There, addresses take two lines.
  const height = (useIsTypeLarge() ? 68 : 60) * Math.max(1, useFontScale());
  const { bgPrimaryColor } = useTheme();
  // Rows have one fixed height, which grows with the font scale but never shrinks: at normal type
  // 0.8 leaves 60 and 1.5 gives 90, at large type 1.5 gives 102. Users are tested before the
  // error, so a failure that comes with data leaves the list in view.
  return (
    <View style={{ flex: 1, backgroundColor: bgPrimaryColor }}>
      {chosen && (
        <View style={styles.chosen}>
          <SelectorPill
            label={nameOf(chosen)}
            photoUrl={chosen.photoUrl}
            onRemove={() => setChosen(undefined)}
          />
        </View>
      )}
      {users ? (
        <VirtualList
          data={users}
          keyOf={({ id }) => id}
          rowHeight={height}
          renderItem={(user) => (
            <SelectUserItem user={user} isSelected={user.id === chosen?.id} onPress={() => setChosen(user)} />
          )}
        />
      ) : error ? (
        <FailedList />
      ) : (
        <SelectorLoadingItems items={7} />
      )}
    </View>
  );
};

/**
 * `person` takes the full height of the row, so its border runs along the lower edge, beginning
 * after the mark.
 */
const styles = StyleSheet.create({
  chosen: { flexDirection: 'row', paddingHorizontal: space.lg, paddingTop: space.sm },
  item: { flex: 1, flexDirection: 'row', alignItems: 'center', marginHorizontal: space.lg },
  mark: { marginEnd: space.sm },
  person: {
    flex: 1,
    height: '100%',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    borderBottomWidth: 1,
  },
  photo: { margin: 0 },
});
