/*
 * Checks a device permission, asks for it if that is still possible, and reports the outcome
 * through callbacks. `checkAndRequestPermission` reads the status first and requests only when the
 * answer is `denied`; a blocked permission leads to an alert instead, because asking would be of
 * no use. Both steps go through `statusOf`, which logs failures and doesn't pass them on.
 */
import { toError } from '../../../core/errors';
import { createLogger } from '../../../core/logger';
import type { DevicePermission, PermissionStatus } from '../../../host/types';
import { textsOf } from '../../i18n';
import { type AlertButton, host, isAndroid, showAlert } from '../../kit';

const logger = createLogger('permissions');
const text = textsOf('HalcyonPermission');

type PermissionName = Extract<DevicePermission, 'microphone' | 'camera' | 'photos' | 'faceID'>;
type Callback = () => void;

/**
 * The middle part of the text keys in `alertPermissionBlocked`: the camera on iOS gives
 * `quilldexDoesNotHaveAccessIOSCameraFeatureTitle`. A permission added to `PermissionName` doesn't
 * compile until it has an entry here.
 */
const features = {
  microphone: { ios: 'IOSMicrophone', android: 'AndroidMicrophone' },
  camera: { ios: 'IOSCamera', android: 'AndroidCamera' },
  photos: { ios: 'IOSPhotos', android: 'AndroidStorage' },
  faceID: { ios: 'IOSFaceID', android: 'IOSFaceID' },
} as const satisfies Record<PermissionName, object>;

/**
 * Serves the log only. Note that `denied` doesn't mean a final no: the person can still be asked.
 */
const meanings: Record<PermissionStatus, string> = {
  unavailable: 'not available (on this device / in this context)',
  denied: 'not requested yet, or denied but requestable',
  granted: 'granted',
  blocked: 'denied and not requestable anymore',
};

/** Undefined when the device didn't answer: then nothing more happens. */
async function statusOf(
  name: PermissionName,
  way: 'check' | 'request',
): Promise<PermissionStatus | undefined> {
  try {
    const status = await host().permissions[way](name);
    logger.info(`The permission for "${name}" is ${meanings[status]}`);
    return status;
  } catch (error) {
    logger.error(`Error ${way}ing ${name} permission.`, toError(error));
    return undefined;
  }
}

/** People who have refused for good can only change it in the device's settings. */
export function alertPermissionBlocked(name: PermissionName): void {
  const feature = features[name][isAndroid() ? 'android' : 'ios'];
  const { openSettings } = host().permissions;
  // Without a way to open the settings the list is empty, and the alert merely informs.
  const lead: AlertButton[] = openSettings
    ? [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Settings', onPress: () => void openSettings() },
      ]
    : [];
  showAlert(
    text(`quilldexDoesNotHaveAccess${feature}FeatureTitle`),
    text(`quilldexDoesNotHaveAccess${feature}FeatureMessage`),
    lead,
  );
}

/**
 * Calls back `granted` at once or after asking, `denied` when the person has just said no. Call it while a press is
 * handled.
 */
export async function checkAndRequestPermission(
  name: PermissionName,
  granted?: Callback,
  denied?: Callback,
  unavailable?: Callback,
): Promise<void> {
  // If this is undefined, no branch below fits and none of the callbacks runs.
  const status = await statusOf(name, 'check');
  if (status === 'granted') granted?.();
  else if (status === 'unavailable') unavailable?.();
  else if (status === 'blocked') alertPermissionBlocked(name);
  else if (status === 'denied') {
    // After a request `denied` and `blocked` both mean that the person has just refused, so the
    // alert about the settings would be out of place. With `unavailable` or no answer, nothing is
    // called.
    const answer = await statusOf(name, 'request');
    if (answer === 'granted') granted?.();
    else if (answer === 'denied' || answer === 'blocked') denied?.();
  }
}
