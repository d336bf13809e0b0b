import { connector } from '../../data';
import { host } from '../../kit';
import type { PictureAddress } from './HomePicture';
import type { Preset } from './presets';

interface NamedFile {
  mime: string;
  filename: string;
}
/** A new background: one of the app's, a picture of the device, or the user's own one that the service still has. */
export type BackgroundChoice = Preset | (NamedFile & { path: string }) | (NamedFile & { url: string });

/** In pixels; wide enough for a tablet. */
export const BACKGROUND_SIZE = { width: 2000, height: 1280 };

/** What the event of a finished arranging says of the background. */
const HomeHeaderChangeAnalytic = { None: '', Preset: 'Preset', CustomImage: 'Custom-Image' } as const;
export const kindOfChange = (choice: BackgroundChoice | undefined): string =>
  HomeHeaderChangeAnalytic[!choice ? 'None' : 'drawing' in choice ? 'Preset' : 'CustomImage'];

export const addressOf = (choice: BackgroundChoice): PictureAddress =>
  'drawing' in choice ? choice : { file: 'path' in choice ? choice.path : choice.url };

async function fileOf(choice: BackgroundChoice): Promise<NamedFile & { path: string }> {
  if ('path' in choice) return choice;
  const { imageEditor, resourceCache } = host();
  if ('drawing' in choice) {
    const path = await imageEditor.writeDrawing(choice.drawing, BACKGROUND_SIZE);
    return { path, mime: 'image/jpeg', filename: `${choice.key}.jpeg` };
  }
  const { url, mime, filename } = choice;
  // The picture may not have been shown yet.
  await resourceCache.getBlob(url);
  return { path: await resourceCache.resolvedPathForURL(url), mime, filename };
}

/** Stores a picture for the board: its background, or the user's own one that can be chosen again later. */
export async function uploadToBoard(
  board: string,
  blobRef: 'headerBG' | 'headerBGPreviousUpload',
  choice: BackgroundChoice,
): Promise<void> {
  const { path, mime, filename } = await fileOf(choice);
  await connector.uploadFile({ path, mime, filename, parentID: board, parentType: 'Board', blobRef });
}
