import { Pressable, StyleSheet } from 'react-native';
import { textsOf } from '../../i18n';
import {
  barFontScale,
  HalcyonText,
  looks,
  space,
  textAlignEnd,
  textAlignStart,
  useFontScale,
  useTheme,
} from '../../kit';
import { UnsentFlag } from '../../notes/UnsentFlag';
import { PersonRow } from '../contacts';

const text = textsOf('ShareScreen');

interface RightProps {
  /** Whose right it is. */
  name: string;
  label: string;
  /** Without it the right is told, and can't be changed here. */
  onPress?: () => void;
}
/** What somebody may do, at the end of the row. */
export function RightButton({ name, label, onPress }: RightProps) {
  const { primaryColor, list } = useTheme();
  // Large type may fill a line of its own, below the name.
  const isLarge = useFontScale() > barFontScale;
  return (
    <Pressable
      role={onPress && 'button'}
      disabled={!onPress}
      accessibilityLabel={onPress && `${name}: ${label}`}
      onPress={onPress}
      style={[styles.right, isLarge && styles.large]}
    >
      <HalcyonText
        numberOfLines={2}
        style={[
          looks.body,
          { textAlign: isLarge ? textAlignStart : textAlignEnd },
          { color: onPress ? primaryColor : list.subtitleColor },
        ]}
      >
        {label}
      </HalcyonText>
    </Pressable>
  );
}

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
  const { label, email, photoUrl, profileIsMe, rightButtonLabel, onPressPrivilege, membershipID } = recipient;
  const name = profileIsMe
    ? text('whoHasAccessYou', { PROFILE_NAME: label || email || '' })
    : label || email || text('unknownUser');
  return (
    <PersonRow photoUrl={photoUrl} name={name} email={email || text('unknownEmail')} hasDivider={hasDivider}>
      {!profileIsMe && rightButtonLabel ? (
        <RightButton name={name} label={rightButtonLabel} onPress={onPressPrivilege} />
      ) : null}
      {membershipID ? <UnsentFlag id={membershipID} /> : null}
    </PersonRow>
  );
}

const styles = StyleSheet.create({
  right: {
    minHeight: 44,
    maxWidth: '60%',
    justifyContent: 'center',
    flexShrink: 0,
    marginStart: 'auto',
    marginEnd: -space.sm,
    paddingHorizontal: space.sm,
  },
  large: { maxWidth: '100%', marginStart: -space.sm },
});
