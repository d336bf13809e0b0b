import { fileKind } from '../../../../qdml';
import { N } from '../../core/schema';
import type { Selected } from '../../core/selected';

export function attachmentContext({ node, edit, annotate, ink, resourceOf }: Selected) {
  const resource = node?.type === N.media ? resourceOf(node) : undefined;
  const { mime, isInk = false } = resource ?? {};
  const kind = fileKind(mime);
  const type = kind === 'image' || kind === 'pdf' ? kind : 'attachment';
  return {
    context: resource ? { resource: { ...resource, type } as const } : {},
    enabled: {
      ink: edit && ink && isInk,
      annotate: edit && annotate && !!resource?.hash && !!resource.url && !isInk,
    },
  };
}
