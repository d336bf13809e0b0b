export interface PickedDocument {
  /** `resourceCache` reads the file and takes it in by this address, which lives as long as the page. */
  uri: string;
  fileCopyUri: string;
  type: string;
  name: string;
  size: number;
}
