/** The clients of the service's stores. */
export interface ThriftComm {
  getNoteStore(url: string): unknown;
}
