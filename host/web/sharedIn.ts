import { safeParse } from '../../core/json';
import { Turns } from '../../core/promises';
import { MILLIS_IN_ONE_DAY } from '../../core/time';
import { type Files, SHARED_IN, type SharedIn, type SharedMarks, type SharedThing } from '../types';
import { takeFromHash } from './addresses';

const OPENED = '#shared=';
const { folder, about, marks } = SHARED_IN;

/** The service worker (`host/serviceWorker/sharedIn.ts`) keeps what is shared, and leads to `/#shared=` and its id. */
export function sharedIn(files: Files): SharedIn {
  let opened = takeFromHash(OPENED);
  /**
   * Marks are saved one after another, since each adds to the earlier ones. Browsers also can't delete a folder while
   * something is written into it.
   */
  const marking = new Turns();
  /** A description that was broken off is empty. */
  const isWhole = (id: string) => files.size(`${folder}/${id}/${about}`).then(Boolean, () => false);
  const marksOf = async (id: string): Promise<SharedMarks> =>
    safeParse(await files.readText(`${folder}/${id}/${marks}`).catch(() => '')) ?? {};
  const remove = (id: string) => marking.take(() => files.unlink(`${folder}/${id}`));
  return {
    takeOpened() {
      const id = opened;
      opened = null;
      return id;
    },
    async list() {
      // The folder doesn't exist before anything was shared.
      const names = await files.list(folder).catch(() => []);
      const whole: string[] = [];
      // Ids begin with the time, so sorting puts the oldest first.
      for (const id of names.sort())
        if (await isWhole(id)) whole.push(id);
        else if (Date.now() - Number.parseInt(id, 10) > MILLIS_IN_ONE_DAY) await remove(id);
      return whole;
    },
    async read(id) {
      if (!(await isWhole(id))) return null;
      const kept = safeParse<Omit<SharedThing, 'id'>>(await files.readText(`${folder}/${id}/${about}`));
      return kept && { ...kept, ...(await marksOf(id)), id };
    },
    mark: (id, more) =>
      marking.take(async () => {
        if (await isWhole(id))
          await files.write(`${folder}/${id}/${marks}`, JSON.stringify({ ...(await marksOf(id)), ...more }));
      }),
    remove,
  };
}
