import type { UtilityStore } from '../../protocol/service';
import { missing } from '../failures';
import { associate } from '../identities';
import type { NoteRecord } from '../library';
import type { Handlers } from './types';

export const utilityStore: Handlers<typeof UtilityStore> = {
  updateNoteIfUsnMatches({ note, options }, { library }) {
    const old = library().note(note.guid);
    if (old.usn !== note.updateSequenceNum) return { updated: false, note: library().toService(old, true) };
    const next = library().updateNote(note, {
      activate: options?.activateResourcesWithBodyHashes ?? [],
      deactivate: options?.deactivateResourcesWithBodyHashes ?? [],
    });
    return { updated: true, note: library().toService(next) };
  },
  findNotesMetadataForKib({ filter, offset, maxNotes }, { library }) {
    const all = [...library().table<NoteRecord>('note').values()].filter(
      (note) => Boolean(note.deleted) === (filter?.inactive === true),
    );
    const totals = { totalNotes: all.length, updateCount: library().meta.usn };
    if (maxNotes === 0) return { ...totals, notes: [] };
    all.sort((a, b) => a.created - b.created || (a.guid < b.guid ? -1 : 1));
    return {
      ...totals,
      notes: all.slice(offset, offset + maxNotes).map((note) => library().toService(note)),
    };
  },
  registerSession({ request }, { service }) {
    service.accounts.userOf(request.authenticationToken ?? '');
    return undefined;
  },
  /** What the device got from the authentication platform ends with it. */
  revokeSession({ request }, { service }) {
    const token = request.authenticationToken ?? '';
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
    const kept = service.credentials.get(user().id)?.get(scope);
    if (!kept) throw missing('OAuthCredential.scope', scope);
    return kept;
  },
  setOAuthCredential({ credential }, { service, user }) {
    const own = service.credentials.get(user().id) ?? new Map();
    service.credentials.set(user().id, own.set(credential.scope ?? '', credential));
    return undefined;
  },
  sendMarketingEmail({ parameters }, { service, user }) {
    service.mail.push({ to: user().email, marketingEmailType: parameters.marketingEmailType });
    return undefined;
  },
  sendVerificationEmail(_args, { service, user }) {
    service.mail.push({ to: user().email, isVerification: true });
    return undefined;
  },
  checkUserFeatures: ({ features }) =>
    features.map(({ featureKey }) => ({ featureKey: featureKey ?? 0, isAvailable: false })),
  getPromotionStatus: ({ promotionIds }, { service, user }) =>
    promotionIds.map((id) => service.promotion(user().id, id)),
  promotionsShown({ promotionIds }, { service, user }) {
    for (const id of promotionIds) {
      const old = service.promotion(user().id, id);
      service.setPromotion(user().id, {
        ...old,
        shownCount: (old.shownCount ?? 0) + 1,
        timeLastShown: service.now(),
      });
    }
    return undefined;
  },
  promotionOptedOut({ promotionId }, { service, user }) {
    service.setPromotion(user().id, { ...service.promotion(user().id, promotionId), optedOut: true });
    return undefined;
  },
  listPinnedContent: () => [],
  listWorkspacesWithResultSpec: () => [],
};
