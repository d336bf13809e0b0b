/** By which a page, an app or a shortcut has opened this one. */
export interface LaunchLink {
  /**
   * The address as the app knows it, for the first caller; then null. It waits until it is taken, also through a
   * sign-in and a reload. It may come from anywhere: it may lead somewhere, but begins nothing without a question.
   */
  take(): string | null;
}
