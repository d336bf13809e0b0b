/** Where a change is on its way to the service. Each has one state, and only these steps lead to another one. */
import type { PendingMutation } from '../../contracts/graph';
import { TRIES_IN_ORDER } from './outcomes';

export type ChangeState = PendingMutation['state'];
export type Step =
  /** The app has been started again. */
  | 'restart'
  | 'send'
  /** It wasn't sent after all, because one before it has to be tried again. */
  | 'skip'
  /** There was no answer, or none that says anything about the change. */
  | 'lose'
  /** The service has done it, and the stream will bring the outcome. */
  | 'answer'
  /** The outcome is in the confirmed state, or what it was for has been deleted here. */
  | 'settle'
  | 'refuse'
  /** The user wants it to be tried once more. */
  | 'retry';

export const STEPS: Readonly<Record<ChangeState, Readonly<Partial<Record<Step, ChangeState>>>>> = {
  /** It is only on this device. */
  waiting: { send: 'sending', settle: 'done', restart: 'unsure' },
  /** It may have reached the service. It is sent again as it is, so nothing may be added to it. */
  unsure: { send: 'sending', settle: 'done', restart: 'unsure' },
  sending: {
    skip: 'waiting',
    lose: 'unsure',
    answer: 'awaitingStream',
    settle: 'done',
    refuse: 'refused',
    restart: 'unsure',
  },
  awaitingStream: { settle: 'done', restart: 'awaitingStream' },
  /** It is never sent by itself again. Its contents stay on the device. */
  refused: { retry: 'unsure', settle: 'done', restart: 'refused' },
  /** Only the disk may still have it. */
  done: { restart: 'unsure' },
};

export function take(mutation: PendingMutation, step: Step): void {
  const next = STEPS[mutation.state][step];
  if (!next) throw new Error(`${mutation.name} is ${mutation.state}, and can't ${step}`);
  if (step === 'send') mutation.isRepeated = mutation.state === 'unsure';
  mutation.state = next;
}

/** Whether it has still to be sent. */
export const isUnsent = ({ state }: PendingMutation): boolean => state === 'waiting' || state === 'unsure';
/** It has failed so often that others go before it. */
export const isSetAside = ({ failures = 0 }: PendingMutation): boolean => failures >= TRIES_IN_ORDER;
