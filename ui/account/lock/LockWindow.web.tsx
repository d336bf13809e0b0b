import { type ReactNode, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { lock } from '../../kit';

/** Hides everything else in the page from eyes and screen readers, even what opens later. */
const hiding = `
  body > :not([data-lock]), body > :not([data-lock]) * { visibility: hidden !important; }
`;
const look =
  'position:fixed;inset:0;width:100%;height:100%;max-width:none;max-height:none;margin:0;padding:0;border:0;outline:0;display:flex;overflow:hidden;background:none';

/**
 * Covers everything that is open in the app: alerts, sheets, modals and frames. They keep their state, but can't be seen,
 * heard or reached by keys until the lock is passed.
 */
export function LockWindow({ children }: { children: ReactNode }) {
  const [dialog] = useState(() => {
    const element = document.createElement('dialog');
    element.dataset.lock = '';
    element.setAttribute('closedby', 'none');
    element.tabIndex = -1;
    element.style.cssText = look;
    return element;
  });
  useLayoutEffect(() => {
    const sheet = new CSSStyleSheet();
    sheet.replaceSync(hiding);
    document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
    document.body.append(dialog);
    const open = () => {
      dialog.showModal();
      // Otherwise the first key of the keypad would get the focus.
      dialog.focus();
    };
    open();
    lock.set(true);
    const stay = (event: Event) => event.preventDefault();
    // Typed letters are kept for a new note until its page is loaded. The passcode must not be among them.
    const keepKeys = (event: Event) => event.stopPropagation();
    dialog.addEventListener('keydown', keepKeys);
    // A page in a frame can still take the focus, as a note does once it is loaded.
    const keepFocus = () =>
      setTimeout(() => {
        if (!dialog.contains(document.activeElement)) dialog.focus();
      });
    addEventListener('blur', keepFocus);
    dialog.addEventListener('cancel', stay);
    // Browsers close a dialog at the second Escape, even if the page prevents it.
    dialog.addEventListener('close', open);
    return () => {
      removeEventListener('blur', keepFocus);
      dialog.removeEventListener('keydown', keepKeys);
      dialog.removeEventListener('cancel', stay);
      dialog.removeEventListener('close', open);
      document.adoptedStyleSheets = document.adoptedStyleSheets.filter((other) => other !== sheet);
      dialog.close();
      dialog.remove();
      lock.set(false);
    };
  }, [dialog]);
  return createPortal(children, dialog);
}
