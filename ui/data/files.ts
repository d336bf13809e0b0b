import { getSystemLocale } from '../i18n';

const extensions: Record<string, string> = {
  'application/pdf': '.pdf',
  'image/jpeg': '.jpg',
  'image/png': '.png',
};
export const filetypeExtension = (mimeType?: string | null): string => extensions[mimeType ?? ''] ?? '.bin';

const FILE = 'file://';
/** The plain path of a file's address. A name like "100%.pdf" may have come without being encoded. */
export function sanitizedFilePath(path: string): string {
  if (!path.startsWith(FILE)) return path;
  const plain = path.slice(FILE.length);
  try {
    return decodeURIComponent(plain);
  } catch {
    return plain;
  }
}

const units = ['byte', 'kilobyte', 'megabyte', 'gigabyte', 'terabyte'];
/** A size as people say it, with steps of 1,024. */
export function prettyLiarBytes(bytes: number, locale = getSystemLocale()): string {
  const step = Math.min(units.length - 1, Math.floor(Math.log2(Math.max(1, bytes)) / 10));
  return new Intl.NumberFormat(locale, {
    style: 'unit',
    unit: units[step]!,
    // The short form has no plural: “900 byte”.
    unitDisplay: step ? 'short' : 'long',
    maximumFractionDigits: step > 1 ? 1 : 0,
  }).format(bytes / 1024 ** step);
}
