import { useCallback, useEffect, useRef, useState } from 'react';
import { logger } from '../../../core/logger';
import { MILLIS_IN_ONE_HOUR, MILLIS_IN_ONE_MINUTE } from '../../../core/time';
import { ksvcAuthzTokenQuery, useInterval } from '../../data';

interface Authorization {
  token: string;
  expiresAt: number;
}
const CHECK_MS = 5 * MILLIS_IN_ONE_MINUTE;
const REST_MS = 12 * MILLIS_IN_ONE_HOUR;

/** With it this device is registered for the messages that go to that address; "" while there is none. */
export function useAuthorizationToken(email: string | undefined): string {
  const [authorization, setAuthorization] = useState<Authorization | null>(null);
  /** A late answer belongs to an account that has been signed out since. */
  const current = useRef(email);
  current.current = email;
  const fetch = useCallback(async (failure: string, expiresAt: number) => {
    const whose = current.current;
    const next = await ksvcAuthzTokenQuery.execute().catch((error: unknown) => {
      logger.error(`[RemoteNotifications] Error occurred when attempting to ${failure} authz token`, error);
      return { token: '', expiresAt };
    });
    if (current.current === whose)
      setAuthorization({ token: next?.token ?? '', expiresAt: next?.expiresAt ?? 0 });
  }, []);
  useEffect(() => {
    setAuthorization(null);
    if (email) void fetch('initially fetch', -1);
  }, [email, fetch]);
  useInterval(() => {
    const now = Date.now();
    if (email && now > (authorization?.expiresAt || now + REST_MS)) void fetch('refresh', now + REST_MS);
  }, CHECK_MS);
  return authorization?.token ?? '';
}
