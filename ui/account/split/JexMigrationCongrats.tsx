/*
 * Closes the separation of a business account: it names the resulting accounts and moves the
 * onboarding flow on. Addresses and the SSO flag come from `JexContext`, which `LoginJeXSplitFlow`
 * fills once the service's page has answered. The flag decides the wording, the button's text, the
 * event's label and whether the business address is listed. `LightPage` supplies the frame, the
 * button and the light colours.
 */
import { type ReactNode, useContext } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { next } from '../../base/onboardingFlow';
import { HELP_LINK, recordClientEvent } from '../../data';
import { textsOf } from '../../i18n';
import {
  BusinessIcon,
  balanced,
  fonts,
  GrowingIcons,
  HalcyonText,
  PersonIcon,
  space,
  useResponsiveStylesheet,
  useTheme,
} from '../../kit';
import { Drawing } from '../../onboarding/drawings/Drawing';
import { JexContext } from './JexContext';
import { LightPage } from './LightPage';

const text = textsOf('JexMigration');

/**
 * The constant and the type share a name: one is for comparing values, the other for the props.
 * Since the type is derived from the constant, a new kind is added in one place.
 */
const AccountType = { BUSINESS: 'BUSINESS', PERSONAL: 'PERSONAL' } as const;
type AccountType = (typeof AccountType)[keyof typeof AccountType];

/** Tells that there are two accounts now, and which address belongs to which. */
export function JexMigrationCongrats() {
  // Both addresses start as empty strings and the flag as true until a result has been stored.
  const { jexEmails, isSSO } = useContext(JexContext);
  // The event is recorded before the flow moves on, while this page is still the current step.
  const finish = () => {
    recordClientEvent({
      category: 'account',
      action: 'jex-separation-complete',
      label: isSSO ? 'sso-business' : '',
    });
    next();
  };
  return (
    <LightPage
      buttonText={text(isSSO ? 'continueToNextModal' : 'continueToQuilldex')}
      onPress={finish}
      helpLink={HELP_LINK.JEX_MIGRATION_CONGRATS}
    >
      <Words isSSO={isSSO}>
        {/* Into the business account its company signs people in. */}
        {isSSO ? null : <AccountItem type="BUSINESS" email={jexEmails.businessEmail} />}
        <AccountItem type="PERSONAL" email={jexEmails.personalEmail} />
      </Words>
    </LightPage>
  );
}

/**
 * The heading is 28 on a line of 36 where both directions are regular, otherwise 24 on 30. The
 * body text goes by the width alone: 16 on 22, or 18 on 24.
 */
const sheet = {
  heading: {
    fontSize: { regularXRegularY: 28, compactAny: 24 },
    lineHeight: { regularXRegularY: 36, compactAny: 30 },
  },
  body: { fontSize: { compactX: 16, regularX: 18 }, lineHeight: { compactX: 22, regularX: 24 } },
} as const;

/**
 * A component of its own because of the theme: `useTheme` finds the light theme only below the
 * provider in `LightPage`. Called in `JexMigrationCongrats` itself, it would give the theme of the
 * app, whose colours may not suit the light background.
 */
function Words({ isSSO, children }: { isSSO: boolean; children: ReactNode }) {
  const { modal, list } = useTheme();
  // The drawing is 320 wide at most. In a window narrower than 320 plus twice `space.lg` it
  // shrinks, so that the side margins stay.
  const { width } = useWindowDimensions();
  const sized = useResponsiveStylesheet(sheet);
  return (
    <>
      <Drawing name="split" width={Math.min(320, width - 2 * space.lg)} style={styles.drawing} />
      <HalcyonText
        role="heading"
        // Its first word is long.
        maxFontSizeMultiplier={1.5}
        style={[fonts.main.semiBold, balanced, sized.heading, { color: modal.titleColor }]}
      >
        {text('congratsYoureDone')}
      </HalcyonText>
      <HalcyonText style={[balanced, styles.words, sized.body, { color: modal.titleColor }]}>
        {text(isSSO ? 'yourAccountsHaveSeparatedSSO' : 'yourAccountsHaveSeparated')}
      </HalcyonText>
      {children}
      <HalcyonText style={[balanced, styles.confirm, sized.body, { color: list.subtitleColor }]}>
        {text('checkEmailConfirmation')}
      </HalcyonText>
    </>
  );
}

/**
 * Drawn as a child of `LightPage`, so these colours are the light ones, too.
 */
function AccountItem({ type, email }: { type: AccountType; email: string }) {
  const { modal, list, iconTintColor } = useTheme();
  const isBusiness = type === AccountType.BUSINESS;
  const Icon = isBusiness ? BusinessIcon : PersonIcon;
  return (
    <View style={styles.account}>
      <View style={styles.kind}>
        <GrowingIcons>
          <Icon size={28} color={iconTintColor} />
        </GrowingIcons>
        <HalcyonText look="body" style={{ color: list.subtitleColor }}>
          {text(isBusiness ? 'businessAccount' : 'personalAccount')}
        </HalcyonText>
      </View>
      <HalcyonText look="body" style={[fonts.main.semiBold, balanced, { color: modal.titleColor }]}>
        {email}
      </HalcyonText>
    </View>
  );
}

const styles = StyleSheet.create({
  drawing: { marginTop: space.xxxl, marginBottom: space.xl },
  words: { marginTop: space.sm, paddingHorizontal: space.lg },
  account: { marginTop: space.xl, gap: space.xs, alignItems: 'center' },
  kind: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  confirm: { marginTop: space.xxl, paddingHorizontal: space.lg },
});
