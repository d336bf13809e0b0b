/** Runs the background work of plugins as activities. */
import { again, type SyncActivity } from './activity';
import { type StepClass, step } from './step';
import { type SyncActivityContext, SyncActivityPriority, type SyncEngineDI } from './types';

/**
 * Keeps one class per plugin name, so repeated calls reuse the same activity type.
 */
const classes = new Map<string, StepClass>();

function classFor(name: string): StepClass {
  let known = classes.get(name);
  if (!known) {
    const { BACKGROUND } = SyncActivityPriority;
    known = step({ type: `Plugin:${name}`, steady: BACKGROUND, table: null }, async (activity, trc) => {
      // Looked up at run time, so the cached class holds no function of its own. A name without
      // work simply finishes.
      const work = activity.di.backgroundWork?.[name];
      const delay = await work?.(trc, activity.initParams('best', null, 0));
      // Any number repeats the work, 0 included; any other result ends it.
      if (typeof delay === 'number') throw again(delay);
    });
    classes.set(name, known);
  }
  return known;
}

export const pluginActivities = (di: SyncEngineDI, context: SyncActivityContext): SyncActivity[] =>
  Object.keys(di.backgroundWork ?? {}).map((name) => new (classFor(name))(di, context));
