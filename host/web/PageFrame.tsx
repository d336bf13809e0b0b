import { type CSSProperties, useRef } from 'react';

interface Props {
  /** The whole page as one text. It runs apart from the app, without an address or storage of its own. */
  html: string;
  /** Absent for a hidden page. */
  title?: string;
  /** Called once for each page that was loaded. Everything else goes over the port. */
  onPort(port: MessagePort): void;
  /** Lets the page open the print dialog. */
  canPrint?: boolean;
}

/** A web page within the app, in place of a phone's web view. */
export function PageFrame({ html, title, onPort, canPrint }: Props) {
  const frame = useRef<HTMLIFrameElement>(null);
  return (
    <iframe
      ref={frame}
      {...(title === undefined ? { 'aria-hidden': true, tabIndex: -1 } : { title })}
      sandbox={canPrint ? 'allow-scripts allow-modals' : 'allow-scripts'}
      srcDoc={html}
      style={fill}
      onLoad={() => {
        const { port1, port2 } = new MessageChannel();
        frame.current?.contentWindow?.postMessage(null, '*', [port2]);
        onPort(port1);
      }}
    />
  );
}
const fill: CSSProperties = {
  flex: 1,
  width: '100%',
  border: 0,
  display: 'block',
  background: 'transparent',
};
