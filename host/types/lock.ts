/** Stores secrets, which can be compared but not read. */
export interface SecretsManager {
  saveSecret(secret: string, service: string): Promise<void>;
  /** Also false if there is no secret for the service. */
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
  /** Resolves with 1 if the person was recognised. */
  authenticate(reason: string, prompt: BiometricPrompt): Promise<number>;
  /** While it isn't allowed, the device's back button does nothing. */
  allowBackButton(isAllowed: boolean): void;
}
