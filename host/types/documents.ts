export interface PickedDocument {
  /** An address for `resourceCache`. It is valid until the page is closed. */
  uri: string;
  fileCopyUri: string;
  type: string;
  name: string;
  size: number;
}
