import { Pressable, StyleSheet } from 'react-native';
import { textsOf } from '../../i18n';
import { HalcyonText, looks, textAlignEnd, useTheme } from '../../kit';
import { UnsentFlag } from '../../notes/UnsentFlag';
import { PersonRow } from '../contacts';

const text = textsOf('ShareScreen');

interface ProfileRow {
  profileID: string;
  photoUrl?: string | null;
  label?: string | null;
  email?: string | null;
  profileIsMe: boolean;
  rightButtonLabel: string;
  /** Without it the right is told, and can't be changed here. */
  onPressPrivilege?: () => void;
  membershipID?: string;
}

/** A person with access, and what they may do. */
export function ProfileListItem({ recipient, hasDivider }: { recipient: ProfileRow; hasDivider: boolean }) {
  const { primaryColor, list } = useTheme();
  const { label, email, photoUrl, profileIsMe, rightButtonLabel, onPressPrivilege, membershipID } = recipient;
  const name = profileIsMe
    ? text('whoHasAccessYou', { PROFILE_NAME: label || email || '' })
    : label || email || text('unknownUser');
  return (
    <PersonRow photoUrl={photoUrl} name={name} email={email || text('unknownEmail')} hasDivider={hasDivider}>
      {!profileIsMe && rightButtonLabel ? (
        <Pressable
          role={onPressPrivilege ? 'button' : undefined}
          disabled={!onPressPrivilege}
          accessibilityLabel={onPressPrivilege && `${name}: ${rightButtonLabel}`}
          onPress={onPressPrivilege}
          style={styles.right}
        >
          <HalcyonText
            numberOfLines={2}
            style={[styles.label, { color: onPressPrivilege ? primaryColor : list.subtitleColor }]}
          >
            {rightButtonLabel}
          </HalcyonText>
        </Pressable>
      ) : null}
      {membershipID ? <UnsentFlag id={membershipID} /> : null}
    </PersonRow>
  );
}

const styles = StyleSheet.create({
  right: {
    minHeight: 44,
    maxWidth: '50%',
    justifyContent: 'center',
    flexShrink: 0,
    marginStart: 'auto',
  },
  label: { ...looks.body, textAlign: textAlignEnd },
});
