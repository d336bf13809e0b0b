/**
 * Each start requests nearly the same data as the last one: settings, the first page of the list, and what its rows show.
 * This requests all of it at once, so that the screens find the answers when they need them. They are as fresh as any
 * others.
 */
import { safeParse } from '../../core/json';
import { isFirstScreenShown } from '../base/firstScreen';
import { host } from '../base/host';
import { type Doc, type Followed, followed, gqlFromParts, observe } from './client';

const KEY = 'FirstQuestions';
/** If the first screen takes longer, these documents aren't followed any more. */
const ASK_AHEAD_FOR_MS = 10_000;

/** `first` are requested first. Before the first start has ended, nothing else is known. */
export async function askAhead(first: readonly Doc[]): Promise<void> {
  const stops: (() => void)[] = [];
  const stop = () => {
    for (const end of stops.splice(0)) end();
  };
  const ask = (document: Doc, ...about: [vars?: Followed[1], priority?: Followed[2]]) =>
    stops.push(observe(document, ...about)(() => {}));
  const stopWaiting = isFirstScreenShown.follow(() => {
    stopWaiting();
    stop();
    void host()
      .keyValue.setItem(KEY, JSON.stringify(followed()))
      .catch(() => {});
  });
  setTimeout(stop, ASK_AHEAD_FOR_MS);
  for (const document of first) ask(document);
  const last = safeParse<Followed[]>(
    await host()
      .keyValue.getItem(KEY)
      .catch(() => null),
  );
  if (!isFirstScreenShown.get()) for (const [text, ...about] of last ?? []) ask(gqlFromParts(text), ...about);
}

/** Forgets the list, which shows what the user has looked at. */
export const forgetFirstQuestions = (): void =>
  void host()
    .keyValue.removeItem(KEY)
    .catch(() => {});
