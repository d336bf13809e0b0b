import { createLogger } from '../../core/logger';
import { host } from './host';

const logger = createLogger('ui');

/** A file with the latest state of what somebody is making, for the app may end at any moment. */
export function latestFile(path: string) {
  const { files } = host();
  let latest: (() => string) | undefined;
  let writing: Promise<void> | undefined;
  const write = async () => {
    while (latest) {
      const content = latest;
      latest = undefined;
      await files
        .write(path, content())
        .catch((error) => logger.error(`The latest of ${path} isn’t on the disk yet`, error));
    }
    writing = undefined;
  };
  return {
    /** States that come while one is written go together. */
    keep(content: () => string): void {
      latest = content;
      writing ??= write();
    },
    async forget(): Promise<void> {
      latest = undefined;
      await writing;
      const remove = async () => (await files.exists(path)) && files.unlink(path);
      await remove().catch((error) => logger.warn(`${path} will be found again`, error));
    },
  };
}
