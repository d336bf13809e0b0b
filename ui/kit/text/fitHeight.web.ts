import type { TextInput } from 'react-native';

/** Gives a field of several lines the height of its text where it doesn't grow by itself: in Safari before version 26.2. */
export function fitHeight(input: TextInput | null): void {
  const field = input as unknown as HTMLTextAreaElement | null;
  // Without a width it isn't shown yet.
  if (CSS.supports('field-sizing', 'content') || !field?.offsetWidth) return;
  // If the field itself became low for a moment, what is around it would scroll.
  const copy = field.cloneNode() as HTMLTextAreaElement;
  copy.value = field.value;
  const unseen = { position: 'absolute', visibility: 'hidden', height: '0', minHeight: '0' };
  Object.assign(copy.style, unseen, { width: `${field.offsetWidth}px` });
  field.after(copy);
  field.style.height = `${copy.scrollHeight + field.offsetHeight - field.clientHeight}px`;
  copy.remove();
}
