/** Lets everybody have only so many things at a time. Whatever else they ask for waits. */
export class Turns {
  private readonly most: number;
  private readonly people = new Map<number, { running: number; waiting: (() => void)[] }>();
  constructor(most: number) {
    this.most = most;
  }
  async take<T>(person: number, work: () => Promise<T>): Promise<T> {
    const own = this.people.get(person) ?? { running: 0, waiting: [] };
    this.people.set(person, own);
    // Whose turn ends hands its place on.
    if (own.running === this.most) await new Promise<void>((begin) => own.waiting.push(begin));
    else own.running++;
    try {
      return await work();
    } finally {
      const next = own.waiting.shift();
      if (next) next();
      else if (--own.running === 0) this.people.delete(person);
    }
  }
}
