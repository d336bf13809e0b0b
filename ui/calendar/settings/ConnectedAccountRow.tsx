/*
 * Draws an account as a row with a portrait, its address and its provider. The settings screen
 * uses it as a button that leads to the account, and the account screen uses it as plain
 * information; `onPress` makes the difference.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import { PORTRAIT } from '../../account/settings/AddAccountRow';
import {
  ArrowRightIcon,
  BreakableAddress,
  fonts,
  GrowingIcons,
  HalcyonText,
  ProfileImage,
  space,
  useIsTypeLarge,
  useTheme,
} from '../../kit';

interface Props {
  /**
   * Shown as it comes, so it can also be a plain name when no address is known.
   */
  email: string;
  /**
   * Lower-cased and then capitalized by the style, so GOOGLE is shown as Google.
   */
  provider: string;
  /** Without it the row leads nowhere. */
  onPress?: (() => void) | undefined;
}
export function CalendarConnectedAccountSettingsRow({ email, provider, onPress }: Props) {
  const { list } = useTheme();
  // Role, press handling and arrow all depend on onPress, so a row that leads nowhere isn't
  // announced as a button.
  return (
    <Pressable role={onPress && 'button'} disabled={!onPress} onPress={onPress} style={styles.row}>
      <GrowingIcons>
        <ProfileImage circleSize={PORTRAIT} style={{ margin: 0 }} />
        <View style={styles.texts}>
          <HalcyonText
            look="body"
            numberOfLines={useIsTypeLarge() ? 2 : 1}
            style={[fonts.main.semiBold, { color: list.titleColor }]}
          >
            <BreakableAddress>{email}</BreakableAddress>
          </HalcyonText>
          {provider !== '' && (
            <HalcyonText
              look="detail"
              numberOfLines={3}
              style={[styles.provider, { color: list.subtitleColor }]}
            >
              {provider.toLowerCase()}
            </HalcyonText>
          )}
        </View>
        {onPress && <ArrowRightIcon color={list.subtitleColor} />}
      </GrowingIcons>
    </Pressable>
  );
}

/**
 * A minimum height lets the row grow when large type needs two lines for the address.
 */
const styles = StyleSheet.create({
  row: {
    minHeight: 60,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.lg,
    paddingVertical: space.sm,
    paddingHorizontal: space.lg,
  },
  texts: { flex: 1 },
  provider: { textTransform: 'capitalize' },
});
