import type { DemoNote, DemoTime } from '../account';

const HEAD = /^(?<title>[^\n]+)\n(?<days>[^\n]+)\n(?<text>.+)$/s;
const ENTRY = /^(changed |due |done )?(-?\d+) (\d\d:\d\d)$/;

/**
 * Reads notes from one text. Each begins with "=== " and its title; the next line says when it was written, changed and
 * due, in days before (or until) today, and names its tags: "210 21:40 | changed 12 09:00 | due 3 17:30 | #baking".
 * A reminder that is "done" counts like one that is "due".
 */
export function notesOf(notebook: string, notes: string): DemoNote[] {
  return notes
    .trim()
    .split(/^=== /m)
    .slice(1)
    .map((one) => {
      const { title, days, text } = HEAD.exec(one.trim())!.groups!;
      const times: Record<string, DemoTime> = {};
      const tags: string[] = [];
      for (const entry of days!.split(' | ')) {
        if (entry.startsWith('#')) {
          tags.push(entry.slice(1));
          continue;
        }
        const [, kind = 'written', day, time] = ENTRY.exec(entry) ?? [];
        if (!time) throw new Error(`"${title}" has an odd entry: ${entry}`);
        times[kind.trim()] = [Number(day), time];
      }
      const { written, changed, due, done } = times;
      const reminder = due ?? done;
      return {
        title: title!,
        notebook,
        tags,
        written: written!,
        ...(changed && { touched: changed }),
        ...(reminder && { reminder }),
        ...(done && { reminderDone: true }),
        text: text!,
      };
    });
}
