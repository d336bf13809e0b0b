import { useContext, useEffect, useRef, useState } from 'react';
import { logger } from '../../../core/logger';
import { reasonOf } from '../../data';
import { useLatest, useWork } from '../../kit';
import { PasscodeAction, PasscodeContext } from './PasscodeContext';

const NEW_LENGTH = 4;
const { Enter, EnterOld, EnterNew, Reenter, ReenterNew, ShowMismatch, ShowCountdownMismatch, LogIn } =
  PasscodeAction;

/** In these steps, the user enters the stored passcode. In all others, they choose a new one. */
const asksForStored = (step: PasscodeAction) => step === EnterOld || step === LogIn;
const following: Partial<Record<PasscodeAction, PasscodeAction>> = {
  [Enter]: Reenter,
  [EnterOld]: EnterNew,
  [EnterNew]: ReenterNew,
};

const typeKey = (typed: string, key: string) => (key === 'delete' ? typed.slice(0, -1) : typed + key);

/** Takes digits one by one and leads from step to step. */
export function usePasscodeEntry(initialAction: PasscodeAction, onDone: () => void) {
  const context = useContext(PasscodeContext);
  const [step, setStep] = useState(initialAction);
  const [digits, setDigits] = useState('');
  /** Why the last entry couldn't be checked or kept. */
  const [failure, setFailure] = useState<string>();
  const chosen = useRef('');
  /** Digits that were typed while the last entry was still being checked. They belong to the next step, if there is one. */
  const ahead = useRef('');
  /** The step that follows after a message. */
  const next = useRef(initialAction);
  const done = useLatest(onDone);

  /** A message stays until the user goes on typing. */
  const isMessage = step === ShowMismatch || step === ShowCountdownMismatch;
  const length = asksForStored(isMessage ? next.current : step) ? context.passcodeLength : NEW_LENGTH;
  const say = (message: PasscodeAction, then: PasscodeAction) => {
    next.current = then;
    setStep(message);
    return false;
  };
  const goOn = (at: PasscodeAction) => {
    const after = following[at];
    if (after === undefined) done.current();
    else setStep(after);
    return after !== undefined;
  };

  const check = async (entry: string, at: PasscodeAction) => {
    const left = context.remainingTries - 1;
    if (left >= 0) {
      // Count the try before checking the passcode. Otherwise the user could get it back by reloading the page.
      let isRight: boolean;
      try {
        await context.setRemainingTries(left);
        isRight = await context.comparePasscode(entry);
      } catch (error) {
        // The passcode wasn't checked, so the try doesn't count.
        await context.setRemainingTries(left + 1);
        throw error;
      }
      if (isRight) {
        try {
          await context.resetRemainingTries();
        } catch (error) {
          // The passcode was right all the same.
          logger.error('The tries are not given back on the disk', error);
        }
        return goOn(at);
      }
    }
    if (left > 0) return say(ShowCountdownMismatch, at);
    context.whenAttemptLimitReached();
    return false;
  };
  /** Returns whether there is a next step. */
  const take = async (entry: string, at: PasscodeAction) => {
    if (asksForStored(at)) return check(entry, at);
    if (following[at] !== undefined) chosen.current = entry;
    else if (entry !== chosen.current) return say(ShowMismatch, at === Reenter ? Enter : EnterNew);
    else await context.storePasscode(entry);
    return goOn(at);
  };

  const [finish, isBusy] = useWork(async (entry: string, at: PasscodeAction) => {
    const isNextStep = await take(entry, at).catch((error) => {
      // What can't be checked opens nothing.
      logger.error('The passcode could not be checked or kept', error);
      setFailure(reasonOf(error));
      return false;
    });
    // These digits were meant for the next step. In this one, they would count as a wrong try.
    if (!isNextStep) ahead.current = '';
    setDigits('');
  });

  const press = (key: string) => {
    if (isBusy) {
      ahead.current = typeKey(ahead.current, key);
      return;
    }
    const at = isMessage ? next.current : step;
    if (isMessage) setStep(at);
    const entry = typeKey(digits, key);
    setDigits(entry);
    setFailure(undefined);
    if (entry.length >= length) finish(entry, at);
  };
  const latestPress = useLatest(press);
  // biome-ignore lint/correctness/useExhaustiveDependencies: each press counts on what the one before has left
  useEffect(() => {
    const [digit] = ahead.current;
    if (isBusy || !digit) return;
    ahead.current = ahead.current.slice(1);
    latestPress.current(digit);
  }, [isBusy, step, digits]);
  return { step, digits, length, failure, press };
}
