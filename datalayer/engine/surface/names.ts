import { InvalidOperationError } from '../../../core/errors';

/** Keeps who defines what: of two plugins that define one name, one would silently replace the other. */
export class DefinedNames {
  private readonly owners = new Map<string, string>();

  /** `what` says the kind and the name, "query Board". */
  claim(what: string, owner: string): void {
    const first = this.owners.get(what);
    if (first !== undefined) throw new InvalidOperationError(`${first} and ${owner} both define ${what}`);
    this.owners.set(what, owner);
  }
}
