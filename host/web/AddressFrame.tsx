import { type CSSProperties, useRef } from 'react';

interface Props {
  /** Of a page of the page's own origin, which runs without scripts. */
  address: string;
  title: string;
  /** Called with each address that the page has come to, with an empty one for a foreign page or when there is none. */
  onAddress(address: string): void;
}

/** A page of the service within the app, in place of a phone's web view. */
export function AddressFrame({ address, title, onAddress }: Props) {
  const frame = useRef<HTMLIFrameElement>(null);
  return (
    <iframe
      ref={frame}
      title={title}
      src={address}
      sandbox="allow-same-origin allow-forms"
      style={fill}
      onLoad={() => {
        // The browser gives no document of a foreign page away.
        onAddress(frame.current?.contentDocument?.location.href ?? '');
      }}
    />
  );
}
const fill: CSSProperties = { flex: 1, width: '100%', border: 0, display: 'block' };
