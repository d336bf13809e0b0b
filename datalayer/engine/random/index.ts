import { World } from './world';

const STEPS = 40;

/** Lives through one course of events; the error of a failure names the seed, which brings it back. */
export async function runSeed(seed: number, steps = STEPS): Promise<void> {
  try {
    await new World(seed).run(steps);
  } catch (error) {
    throw new Error(`Seed ${seed}: ${(error as Error).message}`, { cause: error });
  }
}
