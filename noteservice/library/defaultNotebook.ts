/**
 * Everybody has one default notebook: one of their business, if they have chosen it there, else one of their own. Their own
 * library always has a home, too, for notes without a notebook; it has the mark of the default only while that is so.
 */
import type { UserRecord } from '../accounts/accounts';
import { Desk } from '../desk';
import type { Service } from '../service';

const deskAtWork = (service: Service, user: UserRecord): Desk | null => {
  const id = user.business?.vaultUserID;
  return id ? new Desk(service.library(id), user, id, service.people, null) : null;
};

/** The chosen notebook of the business takes over from the person's own one. */
export function leaveOwnDefault(service: Service, { id }: UserRecord): void {
  const library = service.library(id);
  library.putNotebook({ ...library.defaultNotebook, defaultNotebook: false });
}

/**
 * Returns to the person's own notebook when the chosen one is gone or closed to them. Where both have the mark, which was
 * chosen last isn't known: their own one counts, so that nothing private goes to colleagues.
 */
export function settleDefault(service: Service, user: UserRecord): void {
  const library = service.library(user.id);
  const home = library.defaultNotebook;
  const atWork = deskAtWork(service, user);
  if (!home.defaultNotebook && atWork?.chosenDefault) return;
  service.journal.commit(() => {
    // Devices that took the other one for the default hear of this one, too.
    if (atWork?.endChosenDefault() || !home.defaultNotebook)
      library.putNotebook({ ...(home.defaultNotebook ? home : library.settleHome()), defaultNotebook: true });
  });
}
