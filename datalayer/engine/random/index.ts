import type { StartFollowing } from './follower';
import { World } from './world';

export type { Following, StartFollowing } from './follower';

const STEPS = 40;

/**
 * Runs one random sequence of events. If it fails, the error names the seed: `npm run soak -- graph --seeds 1 --from
 * <seed>` repeats it and logs what happens.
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
