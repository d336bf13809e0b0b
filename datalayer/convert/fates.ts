/** How a new node at the service differs from what was asked for. */
interface Fate {
  /** It was never sent: a file that the note has already, or that no longer exists. */
  isNeedless?: boolean;
  /** An earlier try has created it, and it was deleted since. The rest of the change leaves it out. */
  isGone?: boolean;
  /** A file that synchronization has brought already, with its place in the note. */
  isKnown?: boolean;
  /** A note that the service has with the text of this change. Others may have changed the text since. */
  hasText?: boolean;
  /** A note that is in another place, or has other tags, than was asked for. It stays like that. */
  isDiverted?: boolean;
}

/** The fates of the new nodes of one change. */
export class Fates {
  private readonly fates = new Map<string, Fate>();

  of(id: string): Fate {
    let fate = this.fates.get(id);
    if (!fate) this.fates.set(id, (fate = {}));
    return fate;
  }
  /** Whether the rest of the change must leave this node out. */
  readonly isLeftOut = (id: string): boolean => {
    const fate = this.fates.get(id);
    return Boolean(fate?.isNeedless || fate?.isGone || fate?.isKnown);
  };
  /** Call it before the change runs again. Files that were uploaded stay as they are. */
  beginAgain(): void {
    for (const [id, { isNeedless }] of this.fates) this.fates.set(id, { isNeedless: Boolean(isNeedless) });
  }
}
