import {
  type CapturedPage,
  type PageCameraResultType,
  pageCamResultToPageCameraMode,
} from '../../../app/shell/pageCamera';
import { host } from '../../../kit';
import { filesOf } from '../files';

/** The page as another kind of content, made anew from the camera's own picture. */
export async function convertPage<T extends CapturedPage>(page: T, type: PageCameraResultType): Promise<T> {
  const { uriProcessed, processedWidth, processedHeight, mime } = await host().pageCamera.convertImage(
    page.originalUrl,
    pageCamResultToPageCameraMode(type),
  );
  return {
    ...page,
    type,
    mime,
    url: uriProcessed,
    width: processedWidth,
    height: processedHeight,
    files: filesOf(page),
  };
}
