/*
 * A settings row with a title, an optional explanation and a switch at the end. It keeps no state:
 * the switch reports the wanted value, and the row changes once the owner passes that back as
 * `isOn`.
 */
import { StyleSheet, View } from 'react-native';
import { HalcyonText } from '../text';
import { fonts, space } from '../theme';
import { useTheme } from '../theme/ThemeProvider';
import { HalcyonSwitch } from './HalcyonSwitch';

interface LabeledSwitchProps {
  titleText: string;
  /**
   * Undefined and an empty string both leave the second text out.
   */
  bodyText?: string;
  isOn: boolean;
  disabled?: boolean;
  /**
   * Gets the new state, not the current one.
   */
  onToggle: (isOn: boolean) => void;
}

/**
 * The switch is labelled with the title, as it has no text of its own. Only the switch reacts to
 * presses, not the texts.
 */
export function LabeledSwitch({ titleText, bodyText, isOn, disabled, onToggle }: LabeledSwitchProps) {
  const { titleColor, bodyColor } = useTheme().labeledSwitch;
  return (
    <View style={styles.row}>
      <View style={styles.texts}>
        <HalcyonText look="name" style={[fonts.main.semiBold, { color: titleColor }]}>
          {titleText}
        </HalcyonText>
        {bodyText ? (
          <HalcyonText look="body" style={{ color: bodyColor }}>
            {bodyText}
          </HalcyonText>
        ) : null}
      </View>
      <HalcyonSwitch
        value={isOn}
        disabled={disabled}
        onValueChange={onToggle}
        accessibilityLabel={titleText}
      />
    </View>
  );
}

/**
 * The texts take at most three quarters of the row and may shrink further, which leaves room for
 * the switch.
 */
const styles = StyleSheet.create({
  row: {
    width: '100%',
    minHeight: 44,
    marginVertical: 5,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'space-between',
    gap: space.sm,
  },
  texts: { maxWidth: '75%', flexShrink: 1, gap: 2 },
});
