/*
 * Writes facts about the browser, screen, network and storage as text for a log, one `name: fact`
 * to a line.
 */
import type { LogHelper, Network } from '../types';

export const logHelper = (network: Network): LogHelper => ({
  async nativeLogInfo(_includeOutsideAddress, remoteHost) {
    // The browser may leave out either number, which then counts as 0.
    const { usage = 0, quota = 0 } = await navigator.storage.estimate();
    // Decimal megabytes, rounded: 1,600,000 bytes give 2.
    const megabytes = (bytes: number) => Math.round(bytes / 1_000_000);
    const facts = {
      Browser: navigator.userAgent,
      Screen: `${screen.width} x ${screen.height} at ${devicePixelRatio}`,
      Network: `${network.type}, internet reachable: ${network.isInternetReachable ?? 'not known'}`,
      Storage: `${megabytes(usage)} of ${megabytes(quota)} MB`,
      'Remote Host': remoteHost,
    };
    return Object.entries(facts)
      .map(([name, fact]) => `${name}: ${fact}\n`)
      .join('');
  },
});
