import { host } from '../../base/host';

const EVENT = 'incomingLink';

/** For an address that leads into the app, wherever it was found. The signed-in screens' router takes it from there. */
export const emitIncomingLink = (url: string): void => host().events.emit(EVENT, { url });

export const onIncomingLink = (take: (url: string) => void): (() => void) =>
  host().events.on(EVENT, ({ url }: { url: string }) => take(url));
