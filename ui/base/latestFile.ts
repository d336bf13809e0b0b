import { createLogger } from '../../core/logger';
import { host } from './host';

const logger = createLogger('ui');

/** A file with the latest state of what somebody is making, for the app may end at any moment. */
export function latestFile(path: string) {
  const { files } = host();
  const remove = async () => void ((await files.exists(path)) && (await files.unlink(path)));
  /** `null` once nobody wants it any more. */
  let latest: (() => string) | null | undefined;
  let writing: Promise<void> | undefined;
  const write = async () => {
    while (latest !== undefined) {
      const content = latest;
      latest = undefined;
      await (content ? files.write(path, content()) : remove()).catch((error) =>
        logger.error(`The latest of ${path} isn’t on the disk yet`, error),
      );
    }
    writing = undefined;
  };
  const follow = (content: typeof latest) => {
    latest = content;
    writing ??= write();
    return writing;
  };
  return {
    /** Done when it is on the disk. States that come while one is written go together. */
    keep: (content: () => string): Promise<void> => follow(content),
    forget: (): Promise<void> => follow(null),
  };
}
