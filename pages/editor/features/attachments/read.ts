import type { InlineReader } from '../../core/markup';
import { N } from '../../core/schema';

export const readMedia: InlineReader = (reader, element, { style, other }, marks) => {
  if (element.name !== 'qd-media') return null;
  const attribute = (key: string) => other.find(([name]) => name === key)?.[1] ?? '';
  const kept = reader.keep({ style, other: other.filter(([key]) => key !== 'hash' && key !== 'type') });
  return N.media.create({ hash: attribute('hash'), type: attribute('type'), ...kept }, null, marks);
};
