/*
 * Puts the notifications question into a modal with the theme's onboarding background, kept inside
 * the safe area and scrollable when the window is low. A view event is recorded on mount, and the
 * question gets the same label as the default for its own events. An answer closes the modal and
 * moves the flow on, whereas a close request dismisses it without calling next here.
 */
import { useEffect } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { recordEvent } from '../../../core/telemetry';
import { tellFirstRun } from '../../base/firstRunAhead';
import { next } from '../../base/onboardingFlow';
import { KitModal, space, useSafeAreaInsets, useTheme } from '../../kit';
import { Header } from '../firstRun/headers';
import { NotificationsQuestion } from './NotificationsQuestion';

const label = 'permissions-modal';

/** On tablets people are asked for notifications alone. */
export function UpFrontPermissionsTabletModal({ dismissModal }: { dismissModal(): void }) {
  const { backgroundColor } = useTheme().personalizedOnboarding;
  const { top, bottom } = useSafeAreaInsets();
  useEffect(() => recordEvent({ category: 'account', label, action: 'view' }), []);
  return (
    <KitModal animationType="fade" onShow={tellFirstRun} onRequestClose={dismissModal}>
      <View style={{ flex: 1, backgroundColor, paddingTop: top, paddingBottom: bottom }}>
        <ScrollView contentContainerStyle={styles.page}>
          <View style={styles.header}>
            <Header name="notifications" />
          </View>
          <NotificationsQuestion
            label={label}
            turnOnAction="continue-clicked"
            onAnswered={() => {
              // The modal is told to close before the flow moves on, and primers.test.tsx expects
              // that order.
              dismissModal();
              next();
            }}
          />
        </ScrollView>
      </View>
    </KitModal>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, width: '100%', maxWidth: 560, alignSelf: 'center' },
  header: { paddingTop: space.xxxl, paddingHorizontal: space.xxl, alignItems: 'center' },
});
