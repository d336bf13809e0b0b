import { LogLevel, logger } from '../../core/logger';

interface NoteEvent {
  time: number;
  name: string;
  data: Record<string, unknown>;
}
const NOTES_KEPT = 100;
const EVENTS_KEPT = 50;

/** Remembers the last events of a note's text, and logs them when there is a conflict. Contains no text. */
class ConflictLog {
  private readonly notes = new Map<string, NoteEvent[]>();

  logEvent(noteID: string, name: string, data: Record<string, unknown>): void {
    const events = this.notes.get(noteID) ?? [];
    // The most recently changed notes are kept longest.
    this.notes.delete(noteID);
    this.notes.set(noteID, events);
    events.push({ time: Date.now(), name, data });
    if (events.length > EVENTS_KEPT) events.shift();
    if (this.notes.size > NOTES_KEPT) this.notes.delete(this.notes.keys().next().value!);
  }
  dumpEventsForKey(level: LogLevel, noteID: string): void {
    const write =
      level >= LogLevel.ERROR ? logger.error : level === LogLevel.WARN ? logger.warn : logger.info;
    for (const event of this.notes.get(noteID) ?? []) write(`Note ${noteID}: ${event.name}`, event);
  }
}
export const NoteConflictLogger = new ConflictLog();
