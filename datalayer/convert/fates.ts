/** What the service has made of a new node, as far as it isn't what was asked for. */
interface Fate {
  /** It was never sent: a file that the note has already, or that no longer exists. */
  isNeedless?: boolean;
  /** An earlier try has created it, and it was deleted since. The rest of the change leaves it out. */
  isGone?: boolean;
  /** A file that synchronization has brought already, with its place in the note. */
  isKnown?: boolean;
  /** A note that the service has with the text of this change. Others may have gone on writing there since. */
  hasText?: boolean;
  /** A note that is in another place, or has other tags, than was asked for. Nothing moves it back. */
  isDiverted?: boolean;
}

/** What has become of the new nodes of one change. */
export class Fates {
  private readonly fates = new Map<string, Fate>();

  of(id: string): Fate {
    let fate = this.fates.get(id);
    if (!fate) this.fates.set(id, (fate = {}));
    return fate;
  }
  /** Whether the rest of the change must not touch it. */
  readonly isLeftOut = (id: string): boolean => {
    const fate = this.fates.get(id);
    return Boolean(fate?.isNeedless || fate?.isGone || fate?.isKnown);
  };
  /** For another run in the graph. What was uploaded before that stays as it is. */
  beginAgain(): void {
    for (const [id, { isNeedless }] of this.fates) this.fates.set(id, { isNeedless: Boolean(isNeedless) });
  }
}
