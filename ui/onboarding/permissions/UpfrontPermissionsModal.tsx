/*
 * Holds the state and the logic behind the permissions screen, which is drawn by a separate
 * component. The three switches start on, and the continue button asks the device for whatever is
 * still on, one permission after the other. If everything is off, an alert offers to go on anyway
 * or to turn the switches back on. Both ways forward end in finish, which closes the modal and
 * moves the flow on.
 */
import { useEffect, useRef, useState } from 'react';
import { createLogger } from '../../../core/logger';
import { recordEvent } from '../../../core/telemetry';
import type { DevicePermission, PermissionStatus } from '../../../host/types';
import { next } from '../../base/onboardingFlow';
import { PromotionID, updatePromotionStatus } from '../../data';
import { textsOf } from '../../i18n';
import { host, showAlert } from '../../kit';
import { UpfrontPermissionsPresentationalComponent } from './UpfrontPermissionsPresentationalComponent';

const logger = createLogger('onboarding');
const text = textsOf('UpfrontPermissions');
const record = (action: string) => recordEvent({ category: 'account', label: 'permissions-modal', action });

/** If the device fails to ask, the first run goes on. */
async function request(permission: DevicePermission): Promise<PermissionStatus | undefined> {
  try {
    // The await matters: a bare return would let a rejected promise leave the function without
    // passing through the catch.
    return await host().permissions.request(permission);
  } catch (error) {
    logger.error(`Error requesting ${permission}`, error);
    return undefined;
  }
}

/** Asks for all that notes may need, before the device does so one by one. */
export function UpfrontPermissionsModal({ dismissModal }: { dismissModal(): void }) {
  const [isNotificationsEnabled, setNotifications] = useState(true);
  const [isPhotosEnabled, setPhotos] = useState(true);
  const [isCameraEnabled, setCamera] = useState(true);
  /** The device may take its time, and the tour must go on only once, also while this closes. */
  const isAsking = useRef(false);
  useEffect(() => record('view'), []);
  // Reached with isAsking still true and never resets it, so further presses while the modal
  // closes do nothing.
  const finish = () => {
    void updatePromotionStatus(PromotionID.OBENewUserTriggerSeen);
    dismissModal();
    record('continue-clicked');
    next();
  };
  // Releases the lock taken in goOn, since without that the continue button would stay dead after
  // the alert.
  const askAgain = () => {
    isAsking.current = false;
    setNotifications(true);
    setPhotos(true);
    setCamera(true);
  };
  const goOn = async () => {
    if (isAsking.current) return;
    isAsking.current = true;
    // The three values are those of the render in which the button was pressed, so a switch moved
    // during a request doesn't change what this run asks for.
    if (isNotificationsEnabled && (await request('notifications')) === 'granted')
      record('enabled-notifications');
    if (isPhotosEnabled) await request('photos');
    if (isCameraEnabled) await request('camera');
    // The choice rests on the switches and not on the answers: with one switch on and its
    // permission refused, the flow still goes on.
    if (isNotificationsEnabled || isPhotosEnabled || isCameraEnabled) return finish();
    showAlert(
      text('continueWithoutSettings'),
      text('severalQuilldexFeatures'),
      [
        { text: text('continue'), onPress: finish },
        { text: text('turnOnSettings'), style: 'cancel', onPress: askAgain },
      ],
      { cancelable: false },
    );
  };
  return (
    <UpfrontPermissionsPresentationalComponent
      visible
      {...{ isNotificationsEnabled, isPhotosEnabled, isCameraEnabled }}
      toggleNotifications={() => setNotifications(!isNotificationsEnabled)}
      togglePhotos={() => setPhotos(!isPhotosEnabled)}
      toggleCamera={() => setCamera(!isCameraEnabled)}
      onCtaTap={() => void goOn()}
      onRequestClose={dismissModal}
    />
  );
}
