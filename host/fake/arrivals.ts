import type { Contact, Contacts, LaunchLink, OpenedFiles, SharedIn, SharedThing } from '../types';

/** What comes into the app from outside. Tests set what has come, and see what the app has taken. */
export function fakeArrivals() {
  const arrivals = {
    /** What the user picks when asked for contacts. */
    picked: [] as Contact[],
    link: null as string | null,
    shared: [] as SharedThing[],
    /** The id of what has opened the app. */
    opened: null as string | null,
  };
  const take = (what: 'link' | 'opened') => {
    const taken = arrivals[what];
    arrivals[what] = null;
    return taken;
  };
  const contacts: Contacts = { pick: async () => arrivals.picked };
  const launchLink: LaunchLink = { take: () => take('link') };
  const openedFiles: OpenedFiles = { onOpen: () => () => {} };
  const sharedIn: SharedIn = {
    takeOpened: () => take('opened'),
    list: async () => arrivals.shared.map(({ id }) => id),
    read: async (id) => arrivals.shared.find((thing) => thing.id === id) ?? null,
    async mark(id, marks) {
      arrivals.shared = arrivals.shared.map((thing) => (thing.id === id ? { ...thing, ...marks } : thing));
    },
    async remove(id) {
      arrivals.shared = arrivals.shared.filter((thing) => thing.id !== id);
    },
  };
  return { arrivals, contacts, launchLink, openedFiles, sharedIn };
}
