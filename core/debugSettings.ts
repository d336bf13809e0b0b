/** Values that a developer may change while the program runs. */
type Listener = (value: unknown) => void;
const settings = new Map<string, { value: unknown; listeners: Set<Listener> }>();

const settingOf = (name: string, otherwise?: unknown) => {
  let setting = settings.get(name);
  if (!setting) {
    setting = { value: otherwise, listeners: new Set() };
    settings.set(name, setting);
  }
  return setting;
};
export function registerDebugSetting<T>(name: string, otherwise: T, onChange?: (value: T) => void): void {
  const setting = settingOf(name, otherwise);
  setting.value ??= otherwise;
  if (onChange) setting.listeners.add(onChange as Listener);
}
export const getDebugSetting = <T>(name: string, otherwise: T): T =>
  (settings.get(name)?.value as T | undefined) ?? otherwise;
export function setDebugSetting(name: string, value: unknown): void {
  const setting = settingOf(name);
  setting.value = value;
  for (const listener of setting.listeners) listener(value);
}
