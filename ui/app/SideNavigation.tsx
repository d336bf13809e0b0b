import { ScrollView, StyleSheet, TouchableOpacity, View } from 'react-native';
import { useSignOut } from '../account/useSignOut';
import { gql, NoteListQuery, useSubscription } from '../data';
import { I18NTable, type TextKey, textsOf, translate } from '../i18n';
import {
  ActivityIndicatorOverlayBox,
  fonts,
  HalcyonText,
  type IconComponent,
  NoteIcon,
  ProfileImage,
  SignOutIcon,
  showAlert,
  TrashIcon,
  useSafeAreaInsets,
  useTheme,
} from '../kit';
import { useCloseDrawer, useShowNoteList } from './shell/accessors';

const me = gql('query DrawerHead { me { id name email username } }');

const settings = textsOf('Settings');
function askToSignOut(signOut: () => Promise<void>): void {
  const buttons = [
    { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
    { text: settings('signOut'), style: 'destructive', onPress: () => void signOut() },
  ] as const;
  const [title, message] = [settings('signOutDialogTitle'), settings('signOutDialogDescription')];
  showAlert(title, message, buttons, { cancelable: true });
}

/** What the drawer offers: the account, and the collections that have a screen. */
export function SideNavigation() {
  const { collectionList: colors } = useTheme();
  const { top, bottom } = useSafeAreaInsets();
  const { data: user } = useSubscription(me);
  const name = user?.name || user?.username;
  const showNoteList = useShowNoteList();
  const closeDrawer = useCloseDrawer();
  const { isSigningOut, signOut } = useSignOut();
  const rows: [TextKey<'Collections'>, IconComponent, NoteListQuery][] = [
    ['allNotes', NoteIcon, NoteListQuery.allNotesQuery()],
    ['trash', TrashIcon, NoteListQuery.notesInTrashQuery()],
  ];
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
        <TouchableOpacity role="button" style={styles.row} onPress={() => askToSignOut(signOut)}>
          <SignOutIcon color={colors.iconTintColor} />
          <HalcyonText style={{ color: colors.titleColor }}>{settings('signOut')}</HalcyonText>
        </TouchableOpacity>
      </ScrollView>
      <ActivityIndicatorOverlayBox visible={isSigningOut} text={settings('signingOut')} />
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
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 16,
    minHeight: 48,
    paddingVertical: 8,
    paddingHorizontal: 19,
  },
});
