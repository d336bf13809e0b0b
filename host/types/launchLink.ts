/** By which a page, an app or a shortcut has opened this one. */
export interface LaunchLink {
  /**
   * The address as the app knows it, to the first who asks; then null. Until then it waits, also through a
   * sign-in and a reload. A stranger may have written it: it may lead somewhere, but begins nothing without a question.
   */
  take(): string | null;
}
