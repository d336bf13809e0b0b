/** By which a page, an app or a shortcut has opened this one. */
export interface LaunchLink {
  /**
   * The address as the app knows it, to whoever asks first; then null. It waits for as long as nobody asks, also through a
   * sign-in and a reload. Anybody may have written it: it may lead somewhere, but begins nothing without a question.
   */
  take(): string | null;
}
