import { InvalidOperationError } from '../../../core/errors';

/** Remembers who defines which name: if two plugins defined the same one, one of them would silently win. */
export class DefinedNames {
  private readonly owners = new Map<string, string>();

  /** `what` is a kind and a name, such as "query Board". */
  claim(what: string, owner: string): void {
    const first = this.owners.get(what);
    if (first !== undefined) throw new InvalidOperationError(`${first} and ${owner} both define ${what}`);
    this.owners.set(what, owner);
  }
}
