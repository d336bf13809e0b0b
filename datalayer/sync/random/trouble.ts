/** What goes wrong in a storm: at the service, on the way to it, on the devices' disks and with their clocks. */

import type { Chance } from '../../../core/chance';
import type { HttpResponse } from '../../../host/types';
import { QDRSErrorCode, QDRSSystemException, QDRSUserException } from '../../../protocol/service';

export interface Misfortune {
  drop?: 'before' | 'after';
  status?: number;
  delay?: number;
  exception?: Error;
}

/** How often each kind of trouble has really happened. */
export const emptyTally = () => ({
  edits: 0,
  files: 0,
  imports: 0,
  conflicts: 0,
  lostAnswers: 0,
  brokenConnections: 0,
  unavailable: 0,
  internalErrors: 0,
  refusedRights: 0,
  fullQuotas: 0,
  /** Pages that somebody between the device and the service has sent. */
  strangers: 0,
  cutAnswers: 0,
  expiredSessions: 0,
  newPasswords: 0,
  signOuts: 0,
  /** Texts that the service had no room for. */
  refusedTexts: 0,
  kills: 0,
  fullDisks: 0,
  failingDisks: 0,
  damagedDisks: 0,
  setClocks: 0,
  /** Events that got lost, or whose connection did. */
  brokenStreams: 0,
  boards: 0,
  tasks: 0,
  reminders: 0,
  widgets: 0,
  /** How often the app was killed before it had saved what was typed. */
  lostSaves: 0,
  /** Changes by somebody with whom a notebook is shared, and those of them that the service refused. */
  neighbours: 0,
  refusedNeighbours: 0,
  largeAccounts: 0,
  guests: 0,
  /** Notes that a guest has moved into a notebook of their own. */
  takenHome: 0,
  additions: 0,
  deletedNotebooks: 0,
});
export type Tally = ReturnType<typeof emptyTally>;

/** Methods whose answers are worth losing: they have changed something. */
export const CHANGES = /^(create|update|expunge|copy|rename|set|unset|upload)/;

/** Commands that change what only the stream brings, and events of that stream. */
export const COMMANDS = /^(board|widget|task|reminder|notePin|event)/;

const refusal = (errorCode: number, parameter: string) => new QDRSUserException({ errorCode, parameter });

/** Picks a problem of the service itself. */
export function misfortuneOf(
  method: string,
  { next, below }: Chance,
  tally: Tally,
  /** Whether somebody reconnects the devices at the end: nothing else would bring back a single lost event. */
  isHelped: boolean,
): Misfortune | undefined {
  const roll = next();
  if (method === 'event') {
    if (roll < 0.3) tally.brokenStreams++;
    // The event gets lost, the connection breaks before or after it, or others overtake it.
    if (roll < 0.1 && isHelped) return { status: 1 };
    if (roll < 0.3) return { drop: roll < 0.2 ? 'before' : 'after' };
    return roll < 0.6 ? { delay: below(20) } : undefined;
  }
  const isChange = CHANGES.test(method);
  if (roll < 0.06 && isChange) {
    tally.lostAnswers++;
    return { drop: 'after' };
  }
  if (roll < 0.09) {
    tally.brokenConnections++;
    return { drop: 'before' };
  }
  if (roll < 0.11) {
    tally.unavailable++;
    return { status: 503 };
  }
  if (roll < 0.13) {
    tally.internalErrors++;
    return { exception: new QDRSSystemException({ errorCode: QDRSErrorCode.INTERNAL_ERROR }) };
  }
  if (roll < 0.14 && isChange) {
    tally.refusedRights++;
    return { exception: refusal(QDRSErrorCode.PERMISSION_DENIED, 'Note') };
  }
  if (roll < 0.15 && isChange) {
    tally.fullQuotas++;
    return { exception: refusal(QDRSErrorCode.QUOTA_REACHED, 'Accounting.uploadLimit') };
  }
  return roll < 0.3 ? { delay: below(6) } : undefined;
}

const PAGE = '<html><title>Welcome</title>Please sign in to use this network</html>';

/** Problems on the way: somebody else answers, or only a part of the answer arrives. */
export async function carry(
  ask: () => Promise<HttpResponse>,
  { next, below, of }: Chance,
  tally: Tally,
): Promise<HttpResponse> {
  const roll = next();
  if (roll < 0.02) {
    tally.strangers++;
    const headers = { 'content-type': 'text/html' };
    const body = new TextEncoder().encode(PAGE);
    return { status: of([200, 200, 403, 404, 511])!, statusText: '', headers, body, text: () => PAGE };
  }
  const answer = await ask();
  if (roll > 0.04 || answer.body.length === 0) return answer;
  tally.cutAnswers++;
  const body = answer.body.slice(0, below(answer.body.length));
  return { ...answer, body, text: () => new TextDecoder().decode(body) };
}
