/*
 * Replays sequences of steps through `take` and checks the state that each one ends in, then walks
 * the whole `STEPS` table. Each case starts from a bare object with only a name and a state, which
 * `take` changes in place. A row without a fourth value leaves `isRepeated` unchecked.
 */
import { expect, test } from 'vitest';
import type { PendingMutation } from '../../contracts/graph';
import { type ChangeState, STEPS, type Step, take } from './states';

const change = (state: ChangeState) => ({ name: 'noteCreate', state }) as PendingMutation;

test.each<[string, Step[], ChangeState, boolean?]>([
  ['arrives', ['send', 'settle'], 'done'],
  ['waits for the stream, also after a restart', ['send', 'answer', 'restart', 'settle'], 'done'],
  ['has no answer, and is sent as one that may have arrived', ['send', 'lose', 'send'], 'sending', true],
  ['was behind one that failed', ['send', 'skip', 'send'], 'sending', false],
  ['is interrupted by the end of the app', ['send', 'restart', 'send'], 'sending', true],
  ['is refused, and needless in the same moment', ['send', 'refuse', 'settle'], 'done'],
  ['is refused and tried again by the user', ['send', 'refuse', 'restart', 'retry', 'send'], 'sending', true],
])('a change that %s', (_name, steps, state, isRepeated) => {
  const mutation = change('waiting');
  for (const step of steps) take(mutation, step);
  expect(mutation.state).toBe(state);
  if (isRepeated !== undefined) expect(mutation.isRepeated).toBe(isRepeated);
});

test('a refused change is never sent by itself', () => {
  expect(() => take(change('refused'), 'send')).toThrow('noteCreate is refused');
});

test('every state survives a restart and leads to an end', () => {
  const next = (state: ChangeState) => Object.values(STEPS[state]);
  for (const state of Object.keys(STEPS) as ChangeState[]) {
    const reached = new Set([state]);
    // A loop over a set also visits what is added meanwhile, so `reached` grows until it holds
    // each state that can follow. From `waiting` it first gains `sending`, `done` and `unsure`,
    // then whatever follows those.
    for (const one of reached) for (const other of next(one)) reached.add(other);
    expect([state, reached.has('done'), 'restart' in STEPS[state]]).toEqual([state, true, true]);
  }
});
