import { ScrollView, StyleSheet, TouchableOpacity, View } from 'react-native';
import { gql, NoteListQuery, NoteListQueryType, useSubscription } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  fonts,
  HalcyonText,
  type IconComponent,
  NoteIcon,
  ProfileImage,
  TrashIcon,
  useSafeAreaInsets,
  useTheme,
} from '../kit';
import { useCloseDrawer, useShowNoteList } from './accessors';

const me = gql<{ id: string; name: string | null; email: string | null; username: string | null } | null>(
  'query DrawerHead { me { id name email username } }',
);
const trash = new NoteListQuery(NoteListQueryType.Trash);

/** What the drawer offers: the account, and the collections that have a screen. */
export function SideNavigation() {
  const { collectionList: colors } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { data: user } = useSubscription(me);
  const showNoteList = useShowNoteList();
  const closeDrawer = useCloseDrawer();
  const rows: [string, IconComponent, NoteListQuery][] = [
    ['allNotes', NoteIcon, NoteListQuery.allNotesQuery()],
    ['trash', TrashIcon, trash],
  ];
  return (
    <View style={[styles.panel, { paddingTop: top, backgroundColor: colors.backgroundColor }]}>
      <View style={[styles.head, { borderBottomColor: colors.dividerColor }]}>
        <ProfileImage circleSize={30} />
        <View style={{ flex: 1 }}>
          <HalcyonText numberOfLines={1} style={[fonts.main.semiBold, { color: colors.headerTitleColor }]}>
            {user?.name || user?.username}
          </HalcyonText>
          <HalcyonText numberOfLines={1} style={{ fontSize: fonts.sm, color: colors.subtitleColor }}>
            {user?.email}
          </HalcyonText>
        </View>
      </View>
      <ScrollView contentContainerStyle={{ paddingVertical: 8, paddingBottom: bottom + 8 }}>
        {rows.map(([key, Icon, query]) => (
          <TouchableOpacity
            key={key}
            role="link"
            style={styles.row}
            onPress={() => {
              closeDrawer();
              showNoteList(query);
            }}
          >
            <Icon color={colors.iconTintColor} />
            <HalcyonText style={{ color: colors.titleColor }}>
              {translate(I18NTable.Collections, key)}
            </HalcyonText>
          </TouchableOpacity>
        ))}
      </ScrollView>
    </View>
  );
}

const styles = StyleSheet.create({
  panel: { flex: 1 },
  head: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: 16,
    minHeight: 72,
    borderBottomWidth: 1,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: 16, minHeight: 48, paddingHorizontal: 19 },
});
