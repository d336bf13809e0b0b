import { useEffect } from 'react';
import { onIncomingLink } from '../app/shell/incomingLink';

/** Takes some of the addresses that lead into the app. */
interface RouteHandler {
  canRoute(url: string): boolean;
  routeNeedsAccount(url: string): boolean;
  route(url: string): Promise<void>;
}

/** For links that do nothing but open the app, which has happened by then. */
const openAppHandler: RouteHandler = {
  canRoute(url) {
    if (!URL.canParse(url)) return false;
    const { pathname, search } = new URL(url);
    const parts = (pathname + search).split('/');
    return parts.includes('i') && parts.includes('openapp');
  },
  routeNeedsAccount: () => false,
  route: async () => {},
};
export const useOpenAppRouter = (): RouteHandler => openAppHandler;

/** Without a signed-in account, all other links are ignored. */
export function useUnauthenticatedAppRouter(): void {
  const handler = useOpenAppRouter();
  useEffect(
    () =>
      onIncomingLink((url) => {
        if (handler.canRoute(url)) void handler.route(url);
      }),
    [handler],
  );
}
