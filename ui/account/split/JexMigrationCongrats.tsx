import { useContext } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import { CtaButton, HalcyonText, KitModal, space, useSafeAreaInsets, useTheme } from '../../kit';
import { JexContext } from './JexContext';

const text = textsOf('JexMigration');

/** Tells that there are two accounts now, and which address belongs to which. */
export function JexMigrationCongrats({ next }: { next(): void }) {
  const { jexEmails, isSSO, setJexVisible } = useContext(JexContext);
  const { modal, list } = useTheme();
  const insets = useSafeAreaInsets();
  const close = () => setJexVisible(false);
  const account = (label: string, email: string) => (
    <View style={styles.account}>
      <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
        {label}
      </HalcyonText>
      <HalcyonText look="name" style={{ color: modal.titleColor }}>
        {email}
      </HalcyonText>
    </View>
  );
  return (
    <KitModal animationType="slide" accessibilityLabel={text('congratsYoureDone')} onRequestClose={close}>
      <ScrollView
        style={{ backgroundColor: modal.backgroundColor }}
        contentContainerStyle={[
          styles.page,
          { paddingTop: insets.top + space.xxl, paddingBottom: insets.bottom + space.xl },
        ]}
      >
        <View style={styles.column}>
          <HalcyonText role="heading" look="title" style={{ color: modal.titleColor }}>
            {text('congratsYoureDone')}
          </HalcyonText>
          <HalcyonText look="body" style={{ color: modal.titleColor }}>
            {text(isSSO ? 'yourAccountsHaveSeparatedSSO' : 'yourAccountsHaveSeparated')}
          </HalcyonText>
          {account(text('businessAccount'), jexEmails.businessEmail)}
          {account(text('personalAccount'), jexEmails.personalEmail)}
          <HalcyonText look="body" style={{ color: modal.titleColor }}>
            {text('checkEmailConfirmation')}
          </HalcyonText>
          <CtaButton
            text={text('continueToNextModal')}
            onPress={() => {
              recordClientEvent({
                category: 'account',
                action: 'jex-separation-complete',
                label: isSSO ? 'sso-business' : '',
              });
              next();
            }}
          />
        </View>
      </ScrollView>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, alignItems: 'center', paddingHorizontal: space.xl },
  column: { width: '100%', maxWidth: 420, gap: space.xl },
  account: { gap: space.xs },
});
