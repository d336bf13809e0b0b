import { type CSSProperties, useEffect, useState } from 'react';
import type { Files, PDFViewComponent, PDFViewProps } from '../types';

/** Null for a browser that only saves such files, as phones do. */
export function pdfView(files: Files): PDFViewComponent | null {
  return navigator.pdfViewerEnabled ? (props) => <PDFView files={files} {...props} /> : null;
}

function PDFView({ files, path, title, onError }: PDFViewProps & { files: Files }) {
  const [address, setAddress] = useState<string>();
  useEffect(() => {
    let shown: string | undefined;
    let isOver = false;
    files.getFile(path).then((file) => {
      if (isOver) return;
      // The file is from strangers, its address from this app: whatever it is, it is never read as a page.
      shown = URL.createObjectURL(new Blob([file], { type: 'application/pdf' }));
      setAddress(shown);
    }, onError);
    return () => {
      isOver = true;
      if (shown) URL.revokeObjectURL(shown);
    };
  }, [files, path, onError]);
  return address ? <iframe title={title} src={address} style={fill} /> : null;
}
const fill: CSSProperties = { flex: 1, width: '100%', border: 0, display: 'block' };
