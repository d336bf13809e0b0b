import { SHARED_IN } from '../host/types/sharedIn.ts';

/**
 * The part of the service worker that takes what other apps share: it keeps the posted form among the origin's private
 * files, where `host/web/sharedIn.ts` finds it, and opens the app. The address and the fields are those of `share_target` in
 * `public/manifest.webmanifest`.
 */
export const sharedInWorker = `
async function keepShared(request, id) {
  const { folder, about, longestText } = ${JSON.stringify(SHARED_IN)};
  const form = await request.formData();
  let directory = await navigator.storage.getDirectory();
  for (const name of [...folder.split('/'), id]) directory = await directory.getDirectoryHandle(name, { create: true });
  const write = async (name, data) => {
    const stream = await (await directory.getFileHandle(name, { create: true })).createWritable();
    await stream.write(data);
    await stream.close();
  };
  const files = [];
  for (const file of form.getAll('files')) {
    if (!(file instanceof File)) continue;
    const name = String(files.length);
    await write(name, file);
    files.push({ path: [folder, id, name].join('/'), name: file.name, mime: file.type, size: file.size });
  }
  const [title, text, url] = ['title', 'text', 'url'].map((name) => String(form.get(name) ?? '').slice(0, longestText));
  await write(about, JSON.stringify({ time: Date.now(), title, text, url, files }));
}
self.addEventListener('fetch', (event) => {
  const { request } = event;
  if (request.method !== 'POST' || new URL(request.url).pathname !== '/share') return;
  const id = Date.now() + '-' + crypto.randomUUID();
  // The app tells the user when it finds nothing under the id.
  const kept = keepShared(request, id).catch((error) => console.error('What was shared can’t be kept', error));
  event.respondWith(kept.then(() => Response.redirect('/#shared=' + id, 303)));
});
`;
