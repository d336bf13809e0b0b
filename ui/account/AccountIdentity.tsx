/*
 * Draws the portrait and, beside it, up to two texts about an account. It returns a fragment
 * without a container, so the parent has to lay its children out in a row, as `KnownAccounts`
 * does. The portrait is hidden from screen readers, which leaves the name and the detail to
 * identify the account.
 */
import { StyleSheet, View } from 'react-native';
import type { KnownAccount } from '../data';
import { BreakableAddress, HalcyonText, ProfileImage, space, useTheme } from '../kit';
import { PORTRAIT } from './settings/AddAccountRow';
import { detailOf, shownNameOf } from './settings/accounts';

/** An account of this device, as its rows show it: the portrait, the name and what tells it from others. */
export function AccountIdentity({ account }: { account: Omit<KnownAccount, 'userID'> }) {
  const { accountSettings } = useTheme();
  const name = shownNameOf(account);
  // When this is empty, the second text is left out altogether and the name stands alone.
  const detail = detailOf(account);
  return (
    <>
      <View aria-hidden>
        <ProfileImage source={account.photoUrl} circleSize={PORTRAIT} style={styles.photo} />
      </View>
      <View style={styles.names}>
        <HalcyonText
          look="name"
          numberOfLines={2}
          accessibilityLabel={name}
          style={{ color: accountSettings.titleColor }}
        >
          <BreakableAddress>{name}</BreakableAddress>
        </HalcyonText>
        {detail ? (
          <HalcyonText
            look="detail"
            numberOfLines={2}
            accessibilityLabel={detail}
            style={{ color: accountSettings.detailColor }}
          >
            <BreakableAddress>{detail}</BreakableAddress>
          </HalcyonText>
        ) : null}
      </View>
    </>
  );
}

/**
 * `flex: 1` gives the texts the width that the portrait leaves, so a long name wraps within the
 * row, to two lines at most.
 */
const styles = StyleSheet.create({
  names: { flex: 1, marginEnd: space.md },
  photo: { marginStart: 0, marginEnd: space.lg },
});
