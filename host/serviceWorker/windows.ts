/** A page asks in vain for the store, since the one that has it sleeps. What was typed there is on the device. */
export async function wakeOwner(clients: Clients, askingId: string): Promise<void> {
  const maySleep = ({ id, url, visibilityState }: WindowClient) =>
    id !== askingId && visibilityState === 'hidden' && new URL(url).pathname === '/';
  const pages = await clients.matchAll({ type: 'window' });
  await Promise.all(pages.filter(maySleep).map((page) => page.navigate('/')));
}

/** The app looks up by its id what was tapped. */
export async function openNotification(clients: Clients, id: string): Promise<void> {
  const pages = await clients.matchAll({ type: 'window', includeUncontrolled: true });
  const page = pages.find(({ url }) => new URL(url).pathname === '/');
  if (!page) {
    await clients.openWindow(`/#notification=${encodeURIComponent(id)}`);
    return;
  }
  page.postMessage({ notification: id });
  await page.focus();
}
