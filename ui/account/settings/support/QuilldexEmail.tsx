/*
 * Shows the address to which the person can send mail that becomes notes, and copies it on
 * request. The address comes from a subscription and passes through mailInAddress, which swaps the
 * general mail domain for the one that takes in notes. Copying ends in a toast, shown by the
 * ToastPresenter around the page.
 */
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { deployment } from '../../../../protocol/deployment';
import type { Screen } from '../../../app/navigation/routes';
import { useBar } from '../../../app/shell/useBar';
import { incomingEmailAddressQuery, useSubscription } from '../../../data';
import {
  BreakableAddress,
  HalcyonText,
  host,
  looks,
  showToast,
  space,
  ToastPresenter,
  useKeptPress,
  useTheme,
} from '../../../kit';
import { text } from '../texts';
import { useToastsHere } from '../useToastsHere';

/**
 * mailInAddress gives replace a function, so a dollar sign in the new domain would be taken
 * literally. An address without the general domain comes back unchanged.
 */
const { mailDomain, mailInDomain } = deployment;
/** Mail for notes has a domain of its own. */
export const mailInAddress = (address: string): string =>
  address.replace(`@${mailDomain}`, () => `@${mailInDomain}`);

/** The address whose mail becomes notes. */
export const QuilldexEmail: Screen = () => {
  useBar({ title: text('quilldexEmail') });
  const { bgPrimaryColor, iconTintColor, iconTintColorLight, list, primaryColor } = useTheme();
  const hasToasts = useToastsHere();
  const { data, loading } = useSubscription(incomingEmailAddressQuery);
  // Before the data arrives there is no address, and copy then does nothing.
  const address = mailInAddress(data ?? '');
  const copy = async () => {
    // The toast waits for the clipboard and appears only if that reports success.
    if (address && (await host().clipboard.setText(address)))
      showToast({ data: text('copied'), position: 'bottom' });
  };
  // The button stays enabled during loading, so a press can come before the address does; that is
  // why the hook is told whether loading is over. Once it is over without an address, the button
  // is disabled.
  const [press] = useKeptPress(!loading, copy);
  return (
    <ToastPresenter enabled={hasToasts} isAtBottom>
      <ScrollView style={{ backgroundColor: bgPrimaryColor }} contentContainerStyle={styles.page}>
        <HalcyonText selectable style={{ ...looks.name, color: iconTintColor }}>
          <BreakableAddress>{address}</BreakableAddress>
        </HalcyonText>
        <HalcyonText style={{ ...looks.detail, color: iconTintColorLight }}>
          {text('youCanEmail')}
        </HalcyonText>
        <View style={[styles.divider, { backgroundColor: list.dividerColor }]} />
        <Pressable role="button" disabled={!loading && !address} onPress={press} style={styles.button}>
          <HalcyonText style={{ ...looks.name, color: primaryColor }}>{text('copyToClipboard')}</HalcyonText>
        </Pressable>
      </ScrollView>
    </ToastPresenter>
  );
};

const styles = StyleSheet.create({
  page: { padding: space.lg, gap: space.sm },
  divider: { height: 1, marginVertical: space.sm },
  button: { minHeight: 44, justifyContent: 'center' },
});
