import type { StartFollowing } from './follower';
import { World } from './world';

export type { Following, StartFollowing } from './follower';

const STEPS = 40;

/**
 * Lives through one course of events. The error of a failure names the seed: `npm run soak -- graph --seeds 1 --from <seed>` brings it
 * back and writes down what happened.
 */
export async function runSeed(
  seed: number,
  tell: (text: string) => void = () => {},
  follow?: StartFollowing,
): Promise<void> {
  try {
    await new World(seed, tell, follow).run(STEPS);
  } catch (error) {
    throw new Error(`Seed ${seed}: ${(error as Error).message}`, { cause: error });
  }
}
