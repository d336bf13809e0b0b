/*
 * Turns the selected node into what is told of an attachment: its resource with a `type` for
 * display, and the flags for ink and annotation. Without a selected media node, the context is
 * empty and neither flag is set.
 */
import { mimeClassification, ResourceClassification } from '../../../../qdml';
import type { Selected } from '../../core/selected';
import { N } from '../../schema';

const shownTypes: Partial<Record<ResourceClassification, 'image' | 'pdf'>> = {
  [ResourceClassification.Image]: 'image',
  [ResourceClassification.PDF]: 'pdf',
};

export function attachmentContext({ node, edit, annotate, ink, resourceOf }: Selected) {
  const resource = node?.type === N.media ? resourceOf(node) : undefined;
  const { mime, isInk = false } = resource ?? {};
  const type = shownTypes[mimeClassification(mime)] ?? 'attachment';
  // `isInk` decides between the two flags, so they are never both on.
  return {
    context: resource ? { resource: { ...resource, type } as const } : {},
    enabled: {
      ink: edit && ink && isInk,
      annotate: edit && annotate && !!resource?.hash && !!resource.url && !isInk,
    },
  };
}
