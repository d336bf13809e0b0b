/** Keeps secrets that can be compared, but not read back. */
export interface SecretsManager {
  saveSecret(secret: string, service: string): Promise<void>;
  /** False as well when there is none for the service. */
  compareSecret(secret: string, service: string): Promise<boolean>;
}

interface BiometricPrompt {
  title: string;
  subtitle: string;
  negativeButtonText: string;
  deviceCredentialAllowed: false;
}
export interface Biometrics {
  /** Rejects with "hardware_unavailable", "no_hardware" or "authentication_impossible" as the error's message. */
  isSupported(): Promise<unknown>;
  /** 1 when it is the person. */
  authenticate(reason: string, prompt: BiometricPrompt): Promise<number>;
  /** While it isn't, the device's step back does nothing. */
  allowBackButton(isAllowed: boolean): void;
}
