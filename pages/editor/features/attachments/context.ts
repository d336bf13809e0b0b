import { N } from '../../core/schema';
import type { Selected } from '../../core/selected';

export function attachmentContext({ node, edit, annotate, ink, resourceOf }: Selected) {
  const resource = node?.type === N.media ? resourceOf(node) : undefined;
  const { mime = '', isInk = false } = resource ?? {};
  const type = mime.startsWith('image/') ? 'image' : mime === 'application/pdf' ? 'pdf' : 'attachment';
  return {
    context: resource ? { resource: { ...resource, type } as const } : {},
    enabled: {
      ink: edit && ink && isInk,
      annotate: edit && annotate && !!resource?.hash && !!resource.url && !isInk,
    },
  };
}
