/** Makes activities that consist of a single function. */
import { steadyNow } from '../../core/time';
import type { Trace } from '../../core/trace';
import { registerSyncActivityType, SyncActivity, type SyncActivityOptions } from './activity';
import { INITIAL_DOWNSYNC_PROGRESS_TABLE } from './state';
import {
  type SyncActivityContext,
  SyncActivityPriority,
  type SyncActivityType,
  type SyncEngineDI,
} from './types';

interface Step {
  type: SyncActivityType;
  /** The priority of runs outside a first download. */
  steady?: SyncActivityPriority;
  /** The progress table, by default that of the first download. */
  table?: string | null | ((subpriority: number) => string | null);
  size?: number | ((subpriority: number) => number);
  /** A fixed delay before each run. It overrides any other. */
  wait?: number;
}

/** The progress table of steps that go on in the background after the first download. */
export const whilePlanned = (subpriority: number): string | null =>
  subpriority > 0 ? INITIAL_DOWNSYNC_PROGRESS_TABLE : null;

export type StepClass = new (
  di: SyncEngineDI,
  context: SyncActivityContext,
  subpriority?: number,
  delay?: number,
  options?: Partial<SyncActivityOptions>,
) => SyncActivity;

/**
 * Returns the class and, as a side effect, registers how to make its activities again from their
 * stored form. All behaviour comes from `run`, which gets the activity itself for its parameters
 * and progress.
 */
export function step(
  { type, steady = SyncActivityPriority.INITIAL_DOWNSYNC, table, size, wait }: Step,
  run: (activity: SyncActivity, trc: Trace) => Promise<void>,
  initialProgress?: (activity: SyncActivity, trc: Trace) => Promise<number>,
): StepClass {
  // Leaving `table` out selects the default, while an explicit null means no progress table. The
  // two must stay distinct.
  const tableOf =
    typeof table === 'function'
      ? table
      : () => (table === undefined ? INITIAL_DOWNSYNC_PROGRESS_TABLE : table);
  class StepActivity extends SyncActivity {
    constructor(
      di: SyncEngineDI,
      context: SyncActivityContext,
      subpriority = 0,
      delay = 0,
      options: Partial<SyncActivityOptions> = {},
    ) {
      // A `subpriority` above 0 marks a run within the first download. With `steady` at
      // BACKGROUND, 3 gives INITIAL_DOWNSYNC and 0 gives BACKGROUND.
      const priority = subpriority > 0 ? SyncActivityPriority.INITIAL_DOWNSYNC : steady;
      // With a `wait` of 500 and a `delay` of 2000, the activity runs after 500 ms. A `wait` of 0
      // overrides, too.
      const params = { activityType: type, priority, subpriority, runAfter: steadyNow() + (wait ?? delay) };
      super(di, context, params, { syncProgressTableName: tableOf(subpriority), ...options });
    }
    override get progressBucketSize(): number {
      const { subpriority } = this.params;
      return (typeof size === 'function' ? size(subpriority) : size) ?? super.progressBucketSize;
    }
    override getInitialProgressPercent(trc: Trace): Promise<number> {
      return initialProgress ? initialProgress(this, trc) : super.getInitialProgressPercent(trc);
    }
    protected runSyncImpl(trc: Trace): Promise<void> {
      return run(this, trc);
    }
  }
  registerSyncActivityType(type, (di, context, { subpriority, options }, delay) => {
    // The stored table name is dropped because `options` would override the one that the
    // constructor derives from `subpriority`.
    const { syncProgressTableName: _, ...own } = options;
    return new StepActivity(di, context, subpriority, delay, own);
  });
  return StepActivity;
}
