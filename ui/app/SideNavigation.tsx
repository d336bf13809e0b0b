/*
 * Draws the drawer: a head with the user's picture, name and email, and below it a scrolling list
 * of rows contributed by the features. A row either brings its own component or names a route,
 * which `OpeningRow` turns into something to press.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { gql, useSubscription } from '../data';
import { fonts, HalcyonText, ProfileImage, useSafeAreaInsets, useTheme } from '../kit';
import { features } from './features';
import { useNavigator } from './navigation/controller';
import type { DrawerRow } from './shell/defineFeature';
import { isHere } from './shell/NotHereYet';
import { SideNavigationRow } from './shell/SideNavigationRow';

const me = gql('query DrawerHead { me { id name email username } }');

/**
 * Features without a drawer entry add nothing. Rows with their own component stay in any case,
 * those with a route only if `isHere` accepts it. Sorting works in place, but on the new array
 * from `filter`, so the features' lists keep their order.
 */
const drawerRows = () =>
  features
    .flatMap(({ drawer = [] }) => drawer)
    .filter((row) => 'Row' in row || isHere(row.route))
    .sort((a, b) => a.order - b.order);

function OpeningRow({ row }: { row: Extract<DrawerRow, { route: unknown }> }) {
  const { root } = useNavigator();
  const navigate = root.navigate as (name: string, params: unknown) => void;
  // `useOpen` is called as a hook, so it has to run on each render of the row and not in the press
  // handler. Rows without it navigate to their route.
  const open = row.useOpen?.() ?? (() => navigate(row.route, row.params));
  return <SideNavigationRow icon={row.icon} text={row.title()} onPress={open} />;
}

/** What the drawer offers: the account, and the collections that have a screen. */
export function SideNavigation() {
  const { collectionList: colors } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { data: user } = useSubscription(me);
  // `||` also passes over an empty name. If the result equals the email, the second line is left
  // out.
  const name = user?.name || user?.username;
  // The function itself is passed, so the rows are gathered on the first render and then stay the
  // same until the next mount.
  const [rows] = useState(drawerRows);
  return (
    <View style={[styles.panel, { paddingTop: top, backgroundColor: colors.backgroundColor }]}>
      <View style={[styles.head, { borderBottomColor: colors.dividerColor }]}>
        <ProfileImage circleSize={30} style={styles.picture} />
        <View style={{ flex: 1 }}>
          <HalcyonText numberOfLines={1} style={[fonts.main.semiBold, { color: colors.headerTitleColor }]}>
            {name}
          </HalcyonText>
          {user?.email !== name && (
            <HalcyonText numberOfLines={1} style={{ fontSize: fonts.sm, color: colors.subtitleColor }}>
              {user?.email}
            </HalcyonText>
          )}
        </View>
      </View>
      <ScrollView contentContainerStyle={{ paddingVertical: 8, paddingBottom: bottom + 8 }}>
        {rows.map((row) =>
          'Row' in row ? <row.Row key={row.order} /> : <OpeningRow key={row.order} row={row} />,
        )}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flex: 1 },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 13,
    paddingHorizontal: 16,
    minHeight: 72,
    paddingVertical: 12,
    borderBottomWidth: 1,
  },
  picture: { margin: 0 },
});
