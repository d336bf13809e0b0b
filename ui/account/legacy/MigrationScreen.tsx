/*
 * Shows a centred picture, a status line and a spinner, and ties two device settings to its time
 * on screen: mounting hides the splash and keeps the display awake, unmounting lets it sleep
 * again. It takes no props and does no migrating itself, so its two log lines mark when the screen
 * came and went, not how the sign-ins ended.
 */
import { useEffect } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { logger } from '../../../core/logger';
import { useLogLifecycleEffect } from '../../data';
import { I18NTable, translate } from '../../i18n';
import { HalcyonText, host, space, useTheme } from '../../kit';

/** Shown while the accounts of an earlier app are signed in here; the device doesn't go to sleep meanwhile. */
export function MigrationScreen() {
  useLogLifecycleEffect('MigrationScreen');
  const { bgPrimaryColor, textColor, spinnerColor, onboarding } = useTheme();
  useEffect(() => {
    host().splash.hide();
    host().keepScreenOn(true);
    logger.info('Legacy migration starting');
    // Without this cleanup the request to stay awake would outlive the screen.
    return () => {
      host().keepScreenOn(false);
      logger.info('Legacy migration finished');
    };
  }, []);
  return (
    <View style={[styles.screen, { backgroundColor: bgPrimaryColor }]}>
      <onboarding.welcomeSrc width={200} />
      <HalcyonText role="status" look="name" style={{ textAlign: 'center', color: textColor }}>
        {translate(I18NTable.LoadingScreen, 'legacyMigrationText')}
      </HalcyonText>
      <ActivityIndicator size="large" color={spinnerColor} />
    </View>
  );
}

const styles = StyleSheet.create({
  screen: { flex: 1, alignItems: 'center', justifyContent: 'center', gap: space.xl, padding: space.xl },
});
