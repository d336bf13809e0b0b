/** "other" if there is a network of an unknown type, "unknown" if even that isn't known. */
export type NetworkType = 'wifi' | 'cellular' | 'ethernet' | 'other' | 'none' | 'unknown';

/** Whether the service can be reached, which is null while it isn't known, and by which type of network. */
export interface Network {
  readonly isInternetReachable: boolean | null;
  readonly type: NetworkType;
  onChange(listener: (reachable: boolean | null) => void): () => void;
  /** Reports the outcome of a call to the service. It is ignored if the browser says that there is no network. */
  report(reachable: boolean): void;
}
