/** A semaphore for each user: limits how many things they can do at the same time. The rest waits. */
export class Turns {
  private readonly most: number;
  private readonly people = new Map<number, { running: number; waiting: (() => void)[] }>();
  constructor(most: number) {
    this.most = most;
  }
  async take<T>(person: number, work: () => Promise<T>): Promise<T> {
    const own = this.people.get(person) ?? { running: 0, waiting: [] };
    this.people.set(person, own);
    // Whoever finishes passes the place on to the next.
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
