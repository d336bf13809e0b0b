/** Answers one question about the selection or the note, in the form that belongs to it. */
export type Query = (argument: Record<string, unknown>) => string;

/** The one value of the selection, or "null" for none and several. */
export const single = (value: string | undefined): string => (value && value !== 'mixed' ? value : 'null');

export const memberOf = (members: Record<string, string>, value: string | undefined) =>
  Object.keys(members).find((name) => members[name] === value) ?? 'Mixed';
