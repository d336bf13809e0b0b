export interface PickedDocument {
  /** Lives until somebody revokes it: whoever takes the file in. */
  uri: string;
  fileCopyUri: string;
  type: string;
  name: string;
  size: number;
}
