/** Shortcuts, by the names that keys have in the page. */
const shortcuts = [
  'Mod-b',
  'Mod-i',
  'Mod-u',
  'Shift-Mod-x',
  'Shift-Mod-7',
  'Shift-Mod-8',
  'Shift-Mod-9',
  'Shift-Mod-l',
  'Shift-Mod-e',
  'Shift-Mod-r',
  'Shift-Alt-d',
  'Shift-Alt-t',
  'Mod-]',
  'Mod-[',
  'Mod-z',
  'Shift-Mod-z',
  'Mod-y',
] as const;
export type Shortcut = (typeof shortcuts)[number];

/** In other alphabets, only the code tells which letter was pressed. */
export const letterOf = ({ key, code }: KeyboardEvent): string =>
  (/^[a-z]$/i.test(key) ? key : code.replace('Key', '')).toLowerCase();

/** The letter that is pressed together with the key for commands. With Control, a Mac moves the caret. */
export function commandOf(event: KeyboardEvent): string | null {
  const { shiftKey, ctrlKey, metaKey, altKey } = event;
  const isCommand = metaKey || (ctrlKey && !navigator.platform.startsWith('Mac'));
  // Control and Alt write letters such as “ś”.
  return isCommand && !shiftKey && !altKey ? letterOf(event) : null;
}

/** Whether the key is a shortcut. `key` depends on Shift and on the alphabet, so `code` counts, too. */
export function isShortcut({ key, code, shiftKey, ctrlKey, metaKey, altKey }: KeyboardEvent): boolean {
  const modifiers = `${shiftKey ? 'Shift-' : ''}${ctrlKey || metaKey ? 'Mod-' : ''}${altKey ? 'Alt-' : ''}`;
  const names: readonly string[] = shortcuts;
  const isNamed = [key, code.replace(/^(Key|Digit)/, '')].some((name) =>
    names.includes(modifiers + name.toLowerCase()),
  );
  return isNamed || key === 'Backspace';
}
