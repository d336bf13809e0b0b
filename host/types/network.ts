/** "other" when there is a network that the device says nothing of, "unknown" when not even that is known. */
export type NetworkType = 'wifi' | 'cellular' | 'ethernet' | 'other' | 'none' | 'unknown';

/** True, false, or null while it is unknown. */
export interface Network {
  readonly isInternetReachable: boolean | null;
  readonly type: NetworkType;
  onChange(listener: (reachable: boolean | null) => void): () => void;
  /** The outcome of a service call, unless the browser itself says that there is no network. */
  report(reachable: boolean): void;
}
