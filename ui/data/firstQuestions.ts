/**
 * A start asks for much the same as the last one did: settings, the first page of the list, what its rows show. All of it
 * is asked for at once, so that the screens find the answers when their turn comes. Those are as fresh as any other.
 */
import { safeParse } from '../../core/json';
import { isFirstScreenShown } from '../base/firstScreen';
import { host } from '../base/host';
import { type Doc, type Followed, followed, gqlFromParts, observe } from './client';

const KEY = 'FirstQuestions';
/** Where the first screen is long in coming, nothing is followed in vain for ever. */
const ASK_AHEAD_FOR_MS = 10_000;

/** The given documents come first; they are all that is known before the first start has ended. */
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

/** They name what the user has looked at. */
export const forgetFirstQuestions = (): void =>
  void host()
    .keyValue.removeItem(KEY)
    .catch(() => {});
