const units = ['B', 'kB', 'MB', 'GB', 'TB'];

/** In steps of 1,000 and with three digits that count: 1.23 kB. */
export function decimalSize(bytes: number): string {
  let size = bytes;
  let unit = 0;
  while (Number(size.toPrecision(3)) >= 1000 && unit < units.length - 1) {
    size /= 1000;
    unit++;
  }
  return `${Number(size.toPrecision(3))} ${units[unit]}`;
}
