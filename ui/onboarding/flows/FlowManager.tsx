import { memo, useCallback, useEffect, useRef } from 'react';
import { createLogger } from '../../../core/logger';
import { useIsStepMeant, watchEscape } from '../../base/back';
import { currentFlow, type FlowId, Flows, onFlowEvent } from '../../base/onboardingFlow';
import { recordClientEvent } from '../../data';
import { host, isAlertOpen, useLatest, useLockToPortrait } from '../../kit';
import { FlowController } from './FlowController';
import type { Candidate, Flow, UseFlow } from './flow';
import { registry } from './registry';
import { Tour, useTourServices } from './tour';

const logger = createLogger('tours');

interface Run {
  id: FlowId;
  flow: Flow;
  tour: Tour;
  controller?: FlowController;
}

type Entry = readonly [FlowId, Flow | UseFlow];

/** Runs one tour at a time: the first of the list that may begin by itself, or one that a screen asks for. */
export function FlowManager({ flows = registry }: { flows?: readonly Entry[] }) {
  const services = useTourServices();
  /** The latest state of the tours that may begin by themselves. */
  const candidates = useRef(new Map<FlowId, Candidate>()).current;
  /** Tours that have run but still ask to begin: they would start again at once. */
  const finished = useRef(new Set<FlowId>()).current;
  const run = useRef<Run>(undefined);
  const activation = useRef<ReturnType<typeof setTimeout>>(undefined);

  const manager = useLatest({
    flowOf(id: FlowId): Flow | undefined {
      const entry = flows.find(([name]) => name === id)?.[1];
      return typeof entry === 'function' ? candidates.get(id) : entry;
    },
    end() {
      const ended = run.current;
      if (!ended) return;
      // Cleared first: a bubble may ask for the next step as it disappears, and that must be ignored.
      run.current = undefined;
      ended.controller?.stop();
      finished.add(ended.id);
      try {
        ended.tour.end();
        (manager.current.flowOf(ended.id) ?? ended.flow).onComplete?.(ended.tour);
      } catch (error) {
        logger.error(`The tour ${ended.id} failed to end`, error);
      }
      currentFlow.set(Flows.None);
      manager.current.activate();
    },
    begin(id: FlowId) {
      const flow = manager.current.flowOf(id);
      if (run.current || !flow) return;
      const tour = new Tour(id, services);
      const begun: Run = { id, flow, tour };
      run.current = begun;
      recordClientEvent({ category: 'help', action: 'view-flow', label: id });
      currentFlow.set(id);
      // Waits until React has finished the current update, and takes the steps as they are then.
      tour.after(0, () => {
        manager.current.attempt(() => {
          const { series } = manager.current.flowOf(id) ?? flow;
          begun.controller = new FlowController(typeof series === 'function' ? series(tour) : series, {
            onStep: () => tour.beginStep(),
            onDone: () => manager.current.end(),
          });
          begun.controller.next();
        });
      });
    },
    /** Ends a tour that fails, since it would otherwise block all others. */
    attempt(action: () => void) {
      try {
        action();
      } catch (error) {
        logger.error(`The tour ${run.current?.id} failed`, error);
        manager.current.end();
      }
    },
    /** Waits until all current changes have been drawn, since they may change which tours want to begin. */
    activate() {
      clearTimeout(activation.current);
      activation.current = setTimeout(() => {
        const ready = flows.find(([id]) => candidates.get(id)?.shouldActivate && !finished.has(id));
        if (ready) manager.current.begin(ready[0]);
      });
    },
  });

  const isStepMeant = useIsStepMeant();
  useEffect(() => {
    const close = () => manager.current.end();
    // Ignores a step back while the tour isn't visible yet, since it would count as seen, and one that answers an alert.
    const leave = () => isStepMeant() && !isAlertOpen() && close();
    const endings = [
      onFlowEvent((event) => {
        if ('force' in event) manager.current.begin(event.force);
        else if ('close' in event) close();
        else manager.current.attempt(() => run.current?.controller?.next(event.next));
      }),
      // The step back also goes to the screen that it was meant for.
      host().back.onStep(leave),
      watchEscape(leave),
    ];
    return () => {
      for (const end of endings) end();
      clearTimeout(activation.current);
      // The next account begins without a tour.
      run.current?.controller?.stop();
      run.current?.tour.end();
      run.current = undefined;
      currentFlow.set(Flows.None);
    };
  }, [manager, isStepMeant]);
  useLockToPortrait(currentFlow.use() !== Flows.None && !host().device.isTablet);

  const report = useCallback(
    (id: FlowId, candidate: Candidate) => {
      candidates.set(id, candidate);
      if (candidate.shouldActivate) manager.current.activate();
      else finished.delete(id);
    },
    [candidates, finished, manager],
  );
  return flows.map(([id, flow]) =>
    typeof flow === 'function' ? <Watched key={id} id={id} useFlow={flow} report={report} /> : null,
  );
}

const Watched = memo(function Watched({
  id,
  useFlow,
  report,
}: {
  id: FlowId;
  useFlow: UseFlow;
  report(id: FlowId, candidate: Candidate): void;
}) {
  const candidate = useFlow();
  useEffect(() => report(id, candidate));
  return null;
});
