/** Ends an execution, but keeps what it has written so far. `actualErr` is the error to report. */
export class ErrorWithCleanup extends Error {
  readonly actualErr: Error;
  constructor(actualErr: Error) {
    super('Vellora internal error');
    this.name = 'ErrorWithCleanup';
    this.actualErr = actualErr;
  }
}
