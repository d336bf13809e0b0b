/** True, false, or null while nobody knows. */
export interface Network {
  readonly isInternetReachable: boolean | null;
  onChange(listener: (reachable: boolean | null) => void): () => void;
  /** The outcome of a service call, unless the browser itself says that there is no network. */
  report(reachable: boolean): void;
}
