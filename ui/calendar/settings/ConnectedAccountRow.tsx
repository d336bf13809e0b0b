import { Pressable, StyleSheet, View } from 'react-native';
import { ArrowRightIcon, fonts, HalcyonText, ProfileImage, space, useTheme } from '../../kit';

interface Props {
  email: string;
  provider: string;
  /** Without it the row leads nowhere. */
  onPress?: (() => void) | undefined;
}
export function CalendarConnectedAccountSettingsRow({ email, provider, onPress }: Props) {
  const { list } = useTheme();
  return (
    <Pressable role={onPress && 'button'} disabled={!onPress} onPress={onPress} style={styles.row}>
      <ProfileImage circleSize={32} style={{ margin: 0 }} />
      <View style={styles.texts}>
        <HalcyonText look="body" numberOfLines={1} style={[fonts.main.semiBold, { color: list.titleColor }]}>
          {email}
        </HalcyonText>
        <HalcyonText look="detail" numberOfLines={3} style={[styles.provider, { color: list.subtitleColor }]}>
          {provider.toLowerCase()}
        </HalcyonText>
      </View>
      {onPress && <ArrowRightIcon color={list.subtitleColor} />}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
  },
  texts: { flex: 1 },
  provider: { textTransform: 'capitalize' },
});
