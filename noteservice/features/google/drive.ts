/*
 * Answers page requests by path and makes the files that fill a demo drive. The picker reads the
 * same journal table, `drive:` and the user's id, from which the batch address in index.ts
 * answers, so a stored file shows up in both. Agreements to share data aren't kept here but handed
 * to connectGoogle, one call for each kind of access.
 */
import { HttpFailure } from '../../failures';
import { isFromElsewhere } from '../../frontDoor';
import { html } from '../../pages/html';
import { sendAppPage, sendPage } from '../../pages/pages';
import { identityOf } from '../../signIn/identities';
import { tokenOf } from '../../signIn/tokens';
import type { FeatureRequest } from '../defineFeature';
import { connectGoogle } from './grants';

/**
 * The batch address sends these records out as JSON just as they are stored, so the field names
 * are part of the answer.
 */
interface DriveFileRecord {
  id: string;
  name: string;
  mimeType: string;
  modifiedTime: string;
  webViewLink: string;
}
const filesOf = ({ service }: FeatureRequest, user: number) =>
  service.journal.table<DriveFileRecord>(`drive:${user}`);

/** The pages on which people connect their drive or calendar, choose a file and see an event. */
export const googlePages: Record<string, (request: FeatureRequest) => void> = {
  '/GoogleData.action'(request) {
    const { service, req, res, url } = request;
    // This comes before the account is looked up, because the request changes what is granted and
    // another origin must not set that off.
    if (isFromElsewhere(req)) throw new HttpFailure(403, {}, 'Not from a page of another origin');
    const user = service.accounts.userOfAccountToken(tokenOf(req));
    const isKnown = identityOf(service, url.searchParams.get('code') ?? '') !== null;
    // With `calendarOnly=true` the drive is skipped, with `driveOnly=true` the calendar. Without
    // either, both get connected.
    const isOnly = (kind: string) => url.searchParams.get(`${kind}Only`) === 'true';
    if (isKnown && !isOnly('calendar')) connectGoogle(service, user.id, 'drive');
    if (isKnown && !isOnly('drive')) connectGoogle(service, user.id, 'calendar');
    // With an unknown code neither access was stored above, and the status is the whole answer, as
    // the body stays empty.
    res.writeHead(isKnown ? 200 : 400, { 'content-type': 'text/plain' });
    res.end();
  },
  '/GooglePickerEndpoint.action'(request) {
    const user = request.service.accounts.userOfAccountToken(tokenOf(request.req));
    const rows = [...filesOf(request, user.id).values()].map(({ name, webViewLink }) => {
      // URLSearchParams encodes the link, so that its own colons and slashes stay within the one
      // parameter.
      const address = `quilldex://picker/insert?${new URLSearchParams({ url: webViewLink })}`;
      return html`<p><a href="${address}">${name}</a></p>`;
    });
    const none = html`<p>There is nothing in your drive.</p>`;
    const leave = html`<p><a href="quilldex://picker/cancel">Cancel</a></p>`;
    sendPage(request.res, 'Choose a file', html`${rows.length ? rows : none}${leave}`);
  },
  '/calendar/event'({ res }) {
    sendAppPage(res, 'Calendar', html`<p>This page stands for the one on which Google shows an event.</p>`);
  },
};

/** The drive of the first demo account, which isn't connected yet. */
export const demoFiles = (written: number): DriveFileRecord[] =>
  [
    ['harbour-budget', 'Harbour festival: budget', 'application/vnd.google-apps.spreadsheet'],
    ['floor-plan', 'Floor plan, second try', 'application/pdf'],
    ['choir-songs', 'Songs for the choir', 'application/vnd.google-apps.document'],
  ].map(([id = '', name = '', mimeType = '']) => ({
    id,
    name,
    mimeType,
    modifiedTime: new Date(written).toISOString(),
    webViewLink: `https://drive.google.com/file/d/${id}/view`,
  }));
