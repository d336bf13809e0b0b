type Answer = (...values: unknown[]) => void;

/** Questions from the page to the host. The host answers each of them once or never, by its id. */
export class Questions {
  private readonly open = new Map<string, Answer>();
  private count = 0;

  get areOpen(): boolean {
    return this.open.size > 0;
  }
  ask(kind: string, answer: Answer): string {
    const id = `${kind}-${++this.count}`;
    this.open.set(id, answer);
    return id;
  }

  readonly answer = (id: string, ...values: unknown[]): void => {
    const question = this.open.get(id);
    this.open.delete(id);
    question?.(...values);
  };

  clear(): void {
    this.open.clear();
  }
}
