type Answer = (...values: unknown[]) => void;

/** What the page has asked the host, which answers by the id, once or never. */
export class Questions {
  private readonly open = new Map<string, Answer>();
  private count = 0;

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
