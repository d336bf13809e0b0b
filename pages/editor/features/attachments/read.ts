import { written } from '../../core/markup';
import type { InlineReader } from '../../core/reader';
import { N } from '../../schema';

export const readMedia: InlineReader = (reader, element, { style, other }, marks) => {
  if (element.name !== 'qd-media') return null;
  const attribute = (key: string) => other.find(([name]) => name === key)?.[1] ?? '';
  // Pages show large files as small icons. Other looks of theirs don't come along.
  const kept = reader.foreign
    ? { rest: written(other.filter(([key]) => key === 'width' || key === 'height')) }
    : reader.keep({ style, other: other.filter(([key]) => key !== 'hash' && key !== 'type') });
  return N.media.create({ hash: attribute('hash'), type: attribute('type'), ...kept }, null, marks);
};
