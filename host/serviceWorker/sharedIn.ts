import { SHARED_IN, type SharedThing } from '../types';

const { folder, about, longestText } = SHARED_IN;

async function sharedFolder(): Promise<FileSystemDirectoryHandle> {
  let directory = await navigator.storage.getDirectory();
  for (const name of folder.split('/'))
    directory = await directory.getDirectoryHandle(name, { create: true });
  return directory;
}

async function keepShared(request: Request, id: string): Promise<void> {
  const form = await request.formData();
  const directory = await (await sharedFolder()).getDirectoryHandle(id, { create: true });
  const write = async (name: string, data: File | string) => {
    const stream = await (await directory.getFileHandle(name, { create: true })).createWritable();
    await stream.write(data);
    await stream.close();
  };
  const files: SharedThing['files'][number][] = [];
  for (const file of form.getAll('files')) {
    if (!(file instanceof File)) continue;
    const name = String(files.length);
    await write(name, file);
    files.push({ path: `${folder}/${id}/${name}`, name: file.name, mime: file.type, size: file.size });
  }
  const text = (name: string) => String(form.get(name) ?? '').slice(0, longestText);
  const thing: Omit<SharedThing, 'id'> = {
    time: Date.now(),
    title: text('title'),
    text: text('text'),
    url: text('url'),
    files,
  };
  await write(about, JSON.stringify(thing));
}

/**
 * Takes what other apps share: keeps the posted form among the origin's private files, where `host/web/sharedIn.ts` finds it,
 * and opens the app. The address and the fields are those of `share_target` in `public/manifest.webmanifest`.
 */
export function takeShared(request: Request): Promise<Response> {
  const id = `${Date.now()}-${crypto.randomUUID()}`;
  // The app tells the user when it finds nothing under the id.
  const kept = keepShared(request, id).catch(async (error) => {
    console.error('What was shared can’t be kept', error);
    // Some of its files may have found room, which is needed for what people write now.
    await (await sharedFolder()).removeEntry(id, { recursive: true });
  });
  const open = () => Response.redirect(`/#shared=${id}`, 303);
  return kept.then(open, open);
}
