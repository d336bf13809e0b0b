import { SHARED_IN } from '../host/types/sharedIn.ts';

/**
 * The part of the service worker that takes what other apps share: it keeps the posted form among the origin's private
 * files, where `host/web/sharedIn.ts` finds it, and opens the app. The address and the fields are those of `share_target` in
 * `public/manifest.webmanifest`.
 */
export const sharedInWorker = `
const { folder, about, longestText } = ${JSON.stringify(SHARED_IN)};
async function sharedFolder() {
  let directory = await navigator.storage.getDirectory();
  for (const name of folder.split('/')) directory = await directory.getDirectoryHandle(name, { create: true });
  return directory;
}
async function keepShared(request, id) {
  const form = await request.formData();
  const directory = await (await sharedFolder()).getDirectoryHandle(id, { create: true });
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
  const kept = keepShared(request, id).catch(async (error) => {
    console.error('What was shared can’t be kept', error);
    // Some of its files may have found room, which is needed for what people write now.
    await (await sharedFolder()).removeEntry(id, { recursive: true });
  });
  const open = () => Response.redirect('/#shared=' + id, 303);
  event.respondWith(kept.then(open, open));
});
`;
