import { type ReactNode, useLayoutEffect, useState } from 'react';
import { createPortal } from 'react-dom';
import { lock } from '../../kit';

/** Everything else in the page is neither drawn nor read, whatever it says of itself or opens meanwhile. */
const hiding = `
  body > :not([data-lock]), body > :not([data-lock]) * { visibility: hidden !important; }
`;
const look =
  'position:fixed;inset:0;width:100%;height:100%;max-width:none;max-height:none;margin:0;padding:0;border:0;outline:0;display:flex;overflow:hidden;background:none';

/**
 * Lies over all that the app has open: alerts, sheets, modals and the pages in frames. Those keep their state, and can't
 * be seen, reached by keys or heard until it goes.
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
      // Else the first key would have the focus.
      dialog.focus();
    };
    open();
    lock.set(true);
    const stay = (event: Event) => event.preventDefault();
    // A new note takes what is typed before its page is there: that must not be the passcode.
    const keepKeys = (event: Event) => event.stopPropagation();
    dialog.addEventListener('keydown', keepKeys);
    // A page in a frame can still give itself the focus, as a note does once it has been loaded.
    const keepFocus = () =>
      setTimeout(() => {
        if (!dialog.contains(document.activeElement)) dialog.focus();
      });
    addEventListener('blur', keepFocus);
    dialog.addEventListener('cancel', stay);
    // Browsers close a dialog at the second try, even if the page prevents it.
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
