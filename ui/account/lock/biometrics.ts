/*
 * Asks the host about biometrics and puts its answers into the app's own terms. `isSupported`
 * resolves or rejects with a `BiometricOption`, and `authenticate` makes a yes or no of the host's
 * number and passes failures on. A caller that catches such a failure hands it to
 * `localizedBiometricError`, which finds the error's name in one table for both platforms and adds
 * the text and whether to show it.
 */
import { logger } from '../../../core/logger';
import { I18NTable, type TextKey, translate } from '../../i18n';
import { host, isAndroid } from '../../kit';

/** What the device answers when asked for biometrics. */
export const BiometricOption = {
  FACE_ID: 'FaceID',
  TOUCH_ID: 'TouchID',
  ALL: 'AllBiometrics',
  NONE: 'NoEnrolled',
  UNAVAILABLE: 'Unavailable',
  NO_HARDWARE: 'NoHardware',
  ERROR_HARDWARE: 'ErrorHardware',
} as const;
/**
 * The union of the values above, so a new entry there widens this type by itself.
 */
export type BiometricOption = (typeof BiometricOption)[keyof typeof BiometricOption];

/** The prompt's own error numbers, as text. */
const AndroidBiometricErrorCodes = {
  ERROR_HW_UNAVAILABLE: '1',
  ERROR_UNABLE_TO_PROCESS: '2',
  ERROR_TIMEOUT: '3',
  ERROR_NO_SPACE: '4',
  ERROR_CANCELED: '5',
  ERROR_UNABLE_TO_REMOVE: '6',
  ERROR_LOCKOUT: '7',
  ERROR_VENDOR: '8',
  ERROR_LOCKOUT_PERMANENT: '9',
  ERROR_USER_CANCELED: '10',
  ERROR_NO_BIOMETRICS: '11',
  ERROR_HW_NOT_PRESENT: '12',
  ERROR_NEGATIVE_BUTTON: '13',
  ERROR_NO_DEVICE_CREDENTIAL: '14',
} as const;
/**
 * These are names where Android has numbers, so both sets can be keys of the one table `texts`
 * without clashing.
 */
const IOSBiometricErrorCodes = {
  ERROR_AUTH_DENIED: 'LAErrorAuthenticationFailed',
  ERROR_USER_CANCELED: 'LAErrorUserCancel',
  ERROR_SYSTEM_CANCEL: 'LAErrorSystemCancel',
  ERROR_USER_FALLBACK: 'LAErrorUserFallback',
  ERROR_NO_DEVICE_CREDENTIAL: 'LAErrorPasscodeNotSet',
  ERROR_HW_NOT_PRESENT: 'LAErrorTouchIDNotAvailable',
  ERROR_NO_BIOMETRICS: 'LAErrorTouchIDNotEnrolled',
  ERROR_LOCKOUT_PERMANENT: 'LAErrorBiometryLockout',
} as const;

interface PromptOptions {
  /** Also when empty it takes the place of the usual one. */
  title?: string;
  /**
   * Unlike the title, an empty one is replaced by the usual text.
   */
  cancelText?: string;
}

/**
 * Keyed by the message of the host's error. A message that isn't listed counts as `NONE`.
 */
const unsupported: Readonly<Record<string, BiometricOption>> = {
  hardware_unavailable: BiometricOption.UNAVAILABLE,
  no_hardware: BiometricOption.NO_HARDWARE,
  authentication_impossible: BiometricOption.NONE,
};

export const BiometricApi = {
  /** Rejects with a `BiometricOption` that says what is missing. */
  async isSupported(): Promise<BiometricOption> {
    try {
      // The `await` keeps a rejection inside this `try`; returned without it, the raw error would
      // reach the caller.
      await host().biometrics.isSupported();
    } catch (error) {
      // Throws the bare option, not an `Error`, so who catches it compares the value itself.
      throw unsupported[(error as Error | undefined)?.message ?? ''] ?? BiometricOption.NONE;
    }
    return BiometricOption.ALL;
  },
  // Resolves to false when the host answers without recognising anybody, and rejects when the
  // prompt itself fails.
  async authenticate(reason: string, { title, cancelText }: PromptOptions = {}): Promise<boolean> {
    const prompt = {
      title: title ?? translate(I18NTable.Pinlock, 'pinlockUnlockQuilldex'),
      subtitle: '',
      negativeButtonText: cancelText || translate(I18NTable.Pinlock, 'pinlockCancelBiometrics'),
      // The screen lock of the device is known to more people than the passcode of the notes.
      deviceCredentialAllowed: false,
    } as const;
    try {
      // A reason that equals the title is blanked, or the prompt would say the same thing twice.
      // The lock screen meets this case: its reason is also the default title. Of the host's
      // answers just 1 is a pass; 0 and 2 both give false.
      return (await host().biometrics.authenticate(prompt.title === reason ? '' : reason, prompt)) === 1;
    } catch (error) {
      // Logged and thrown again, because the caller decides what the person gets to read.
      logger.info('Biometrics failure: ', (error as Error | undefined)?.message);
      throw error;
    }
  },
  // Does nothing on other platforms.
  allowBackButton(isAllowed: boolean): void {
    if (isAndroid()) host().biometrics.allowBackButton(isAllowed);
  },
};
/** The same on every platform: each host answers through the one interface. */
export const BioApi: Pick<typeof BiometricApi, 'isSupported' | 'authenticate'> = BiometricApi;

/**
 * `name` carries the platform's error code, and the text is looked up by it.
 */
export interface BiometricError {
  name: string;
  message: string;
  /** The message is meant for the person. */
  displayable?: boolean;
}
const A = AndroidBiometricErrorCodes;
const I = IOSBiometricErrorCodes;
/**
 * The flag is false for what needs no telling, such as "10", the person's own cancelling. "7"
 * gives the lockout text and true. Codes that mean the same on both platforms share a text, as "9"
 * and `LAErrorBiometryLockout` do.
 */
const texts: Readonly<Record<string, [TextKey<'Biometrics'>, isDisplayable: boolean]>> = {
  [A.ERROR_HW_UNAVAILABLE]: ['errorSensorsAreNotWorking', true],
  [A.ERROR_UNABLE_TO_PROCESS]: ['errorSensorUnableToProcess', true],
  [A.ERROR_TIMEOUT]: ['errorRequestTimeOut', true],
  [A.ERROR_NO_SPACE]: ['errorStorageRunOut', true],
  [A.ERROR_CANCELED]: ['errorSensorsUnavailable', true],
  [A.ERROR_UNABLE_TO_REMOVE]: ['errorSensorsAreNotWorking', true],
  [A.ERROR_LOCKOUT]: ['errorLockout', true],
  [A.ERROR_VENDOR]: ['errorVendor', false],
  [A.ERROR_LOCKOUT_PERMANENT]: ['errorLockoutPermanent', true],
  [A.ERROR_USER_CANCELED]: ['errorUserCanceled', false],
  [A.ERROR_NO_BIOMETRICS]: ['errorNoBiometric', false],
  [A.ERROR_HW_NOT_PRESENT]: ['errorHardwareAbsent', false],
  [A.ERROR_NEGATIVE_BUTTON]: ['errorNegativeButton', false],
  [A.ERROR_NO_DEVICE_CREDENTIAL]: ['errorNoDeviceCredential', false],
  [I.ERROR_LOCKOUT_PERMANENT]: ['errorLockoutPermanent', true],
  [I.ERROR_USER_CANCELED]: ['errorUserCanceled', false],
  [I.ERROR_NO_BIOMETRICS]: ['errorNoBiometric', false],
  [I.ERROR_HW_NOT_PRESENT]: ['errorHardwareAbsent', false],
  [I.ERROR_NO_DEVICE_CREDENTIAL]: ['errorNoDeviceCredential', false],
  [I.ERROR_AUTH_DENIED]: ['errorUnauthorized', false],
  [I.ERROR_USER_FALLBACK]: ['errorUserFallback', false],
  [I.ERROR_SYSTEM_CANCEL]: ['errorSystemCancel', false],
  TouchIDError: ['errorIOSFallback', false],
  TouchIDUnsupported: ['errorNoTouchId', true],
};
/** Says in the person's language what went wrong, and whether that is worth showing. An unknown error stays as it came. */
export function localizedBiometricError<E extends BiometricError>(error: E): E {
  // A plain lookup would also find what every object inherits: the name "toString" would yield a
  // function.
  const known = Object.hasOwn(texts, error.name) ? texts[error.name] : undefined;
  if (known) {
    // Changes the caught error itself and returns it, so the raw message is gone afterwards;
    // `name` stays.
    error.message = translate(I18NTable.Biometrics, known[0]);
    error.displayable = known[1];
  }
  return error;
}
