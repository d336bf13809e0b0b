import type { ComponentType } from 'react';

/** Where a screen's own additions go: a strip over the toolbar, or over everything. */
export const AddOnComponentType = { Bottom: 'Bottom', Popup: 'Popup' } as const;
export interface AddOnProps {
  toolbarHeight: number;
  bottomInset: number;
  isKeyboardOpen: boolean;
}
export interface AddOn {
  type: (typeof AddOnComponentType)[keyof typeof AddOnComponentType];
  // biome-ignore lint/suspicious/noExplicitAny: an addition brings its own properties
  component: ComponentType<any>;
  props?: Record<string, unknown>;
}
