/** The link with which the app was opened. */
export interface LaunchLink {
  /**
   * Returns the address to the first caller, and null after that. It is kept until then, also during a sign-in or a reload.
   * Anybody may have written it, so it may open something, but do nothing without a question.
   */
  take(): string | null;
}
