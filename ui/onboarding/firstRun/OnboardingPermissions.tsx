/*
 * Records that the notification step was viewed, then shows the question, or on Android draws
 * nothing and continues by itself.
 */
import { useEffect } from 'react';
import { recordEvent } from '../../../core/telemetry';
import { isAndroid, useLatest } from '../../kit';
import { NotificationsQuestion } from '../permissions/NotificationsQuestion';

const label = 'notification-permissions-modal';

/** Android lets apps notify people without asking first. */
export function OnboardingPermissions({ onContinue }: { onContinue(): void }) {
  // Keeps `onContinue` out of the effect's dependencies. Otherwise a parent that passes a new
  // function on each render would record the view again and, on Android, continue more than once.
  const latest = useLatest(onContinue);
  useEffect(() => {
    recordEvent({ category: 'account', action: 'view', label });
    if (isAndroid()) latest.current();
  }, [latest]);
  if (isAndroid()) return null;
  return (
    <NotificationsQuestion
      label={label}
      turnOnAction="turn-on-notifications-clicked"
      onAnswered={onContinue}
    />
  );
}
