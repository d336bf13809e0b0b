import { MILLIS_IN_ONE_HOUR as HOUR } from '../../core/time';
import { TKsvcTokenType, type UtilityStore } from '../../protocol/service';
import { keepTicket } from '../accounts/support';
import { Level } from '../desk';
import { badData, missing, overLimit } from '../failures';
import { disconnectGoogle, googleCredential } from '../features/google/grants';
import type { NoteRecord } from '../library';
import { mailLink } from '../mail/letters';
import { moveNotebook } from '../sharing/moves';
import { changePins, listSpaces, markViewed, movePin, pinsOf, requestAccess } from '../sharing/spaces';
import { associate } from '../signIn/identities';
import { type Handlers, MOST_LISTED } from './types';

/** One for each kind of access to a calendar or drive, of which there are a few. */
const MOST_CREDENTIALS = 20;

export const utilityStore: Handlers<typeof UtilityStore> = {
  updateNoteIfUsnMatches({ note, options }, { desk }) {
    const old = desk().note(note.guid, 'canUpdateMetadata');
    if (old.usn !== note.updateSequenceNum) return { updated: false, note: desk().showNote(old, true) };
    const next = desk().updateNote(note, {
      activate: options?.activateResourcesWithBodyHashes ?? [],
      deactivate: options?.deactivateResourcesWithBodyHashes ?? [],
    });
    return { updated: true, note: desk().showNote(next) };
  },
  findNotesMetadataForKib({ filter, offset, maxNotes }, { desk }) {
    const { library } = desk();
    const all = [...library.table<NoteRecord>('note').values()].filter(
      (note) =>
        Boolean(note.deleted) === (filter?.inactive === true) && desk().levelOfNote(note) > Level.NONE,
    );
    const totals = { totalNotes: all.length, updateCount: library.meta.usn };
    if (maxNotes === 0) return { ...totals, notes: [] };
    all.sort((a, b) => a.created - b.created || (a.guid < b.guid ? -1 : 1));
    return {
      ...totals,
      notes: all.slice(offset, offset + Math.min(MOST_LISTED, maxNotes)).map((note) => desk().showNote(note)),
    };
  },
  registerSession({ request }, { service }) {
    service.accounts.userOfAccountToken(request.authenticationToken ?? '');
    return undefined;
  },
  /** This also ends what the device got from the authentication platform. */
  revokeSession({ request }, { service }) {
    const token = service.accounts.tokenForCalls(request.authenticationToken ?? '');
    const { grant } = service.accounts.session(token);
    if (grant) service.platform.end(grant);
    else service.accounts.revoke(token);
    return undefined;
  },
  hasActiveSessions({ request }, { service }) {
    try {
      service.accounts.session(request.authenticationToken ?? '');
      return true;
    } catch {
      return false;
    }
  },
  sendOneTimeCode(_args, { service, token }) {
    service.accounts.session(token);
    return 'sent';
  },
  getMasked2FAMobileNumbers(_args, { service, token }) {
    const phone = service.accounts.byID(service.accounts.session(token).userID)?.secondFactor?.phone;
    const numbers: Record<string, string> = {};
    if (phone) numbers.AUTH_TWOFACTOR_MOBILE = phone.replace(/.(?=..)/g, '*');
    return numbers;
  },
  getUserRestrictions: () => ({}),
  associateOpenIDWithUser({ credential }, { service, user }) {
    associate(service, user(), credential);
    return undefined;
  },
  getScopedGoogleOAuthCredential({ scope }, { service, user }) {
    const { id } = user();
    const kept = service.credentials.get(id)?.get(scope) ?? googleCredential(service, id, scope);
    if (!kept) throw missing('OAuthCredential.scope', scope);
    return kept;
  },
  /** A credential without a token ends the access. */
  setOAuthCredential({ credential }, { service, user }) {
    const { id } = user();
    const { scope, accessToken } = credential;
    if (!scope) throw badData('OAuthCredential.scope');
    const own = service.credentials.get(id) ?? new Map();
    service.credentials.set(id, own);
    if (accessToken) {
      if (own.size >= MOST_CREDENTIALS && !own.has(scope)) throw overLimit('OAuthCredential');
      own.set(scope, credential);
    } else {
      own.delete(scope);
      disconnectGoogle(service, id, scope);
    }
    return undefined;
  },
  sendMarketingEmail({ parameters }, { service, user }) {
    service.post({ to: user().email, marketingEmailType: parameters.marketingEmailType });
    return undefined;
  },
  /** This service knows no other apps. */
  getCrossPromotionInfo: () => ({ usesQuilldexWeb: true }),
  fileSupportTicket({ ticket }, { service, user }) {
    if (!ticket.subject?.trim() || !ticket.issueDescription?.trim()) throw badData('SupportTicket');
    keepTicket(service, user(), ticket);
    return undefined;
  },
  getKsvcThirdPartyAuthorizationTokenByType({ tokenType }, { service, user }) {
    if (!Object.values<number>(TKsvcTokenType).includes(tokenType)) throw badData('tokenType');
    const claims = { sub: String(user().id), for: tokenType };
    return { token: service.signer.sign('neighbour', claims, HOUR), expiresAt: service.now() + HOUR };
  },
  sendVerificationEmail(_args, { service, user }) {
    if (user().isUnconfirmed) mailLink(service, 'address', user());
    return undefined;
  },
  checkUserFeatures: ({ features }) =>
    features.map(({ featureKey }) => ({ featureKey: featureKey ?? 0, isAvailable: false })),
  getPromotionStatus: ({ promotionIds }, { service, user }) =>
    promotionIds.map((id) => service.promotion(user().id, id)),
  promotionsShown({ promotionIds }, { service, user }) {
    service.journal.commit(() => {
      for (const id of promotionIds) {
        const old = service.promotion(user().id, id);
        const shownCount = (old.shownCount ?? 0) + 1;
        service.setPromotion(user().id, { ...old, shownCount, timeLastShown: service.now() });
      }
    });
    return undefined;
  },
  promotionOptedOut({ promotionId }, { service, user }) {
    service.setPromotion(user().id, { ...service.promotion(user().id, promotionId), optedOut: true });
    return undefined;
  },
  listPinnedContent: ({ workspaceGuid }, { desk }) => pinsOf(desk(), workspaceGuid),
  updateContentOfPinnedWidget({ workspaceGuid, toBePinnedContentList, toBeUnpinnedContentList }, { desk }) {
    changePins(desk(), workspaceGuid, toBePinnedContentList, toBeUnpinnedContentList);
    return undefined;
  },
  changePinnedContentPosition({ workspaceGuid, request }, { desk }) {
    movePin(desk(), workspaceGuid, request.guid ?? '', request.sortIndex ?? 0);
    return undefined;
  },
  listWorkspacesWithResultSpec: ({ filter }, { desk }) =>
    listSpaces(desk(), filter?.workspaceTypes, filter?.memberOnly === true),
  sendWorkspaceViewedEvent({ workspaceGuid }, { desk }) {
    markViewed(desk(), workspaceGuid);
    return undefined;
  },
  requestAccessToWorkspace({ workspaceGuid }, { desk }) {
    requestAccess(desk(), workspaceGuid);
    return undefined;
  },
  moveNotebookToAccount({ notebookGuid }, { desk }) {
    const notebook = desk().notebook(notebookGuid, 'canMove');
    if (notebook.workspaceGuid) moveNotebook(desk(), notebook, null);
    return undefined;
  },
};
