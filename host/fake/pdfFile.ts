/**
 * A PDF with the given objects, the first of which is the catalogue. It has no table of objects, so readers have to build
 * one.
 */
export function pdfFile(objects: readonly string[]): Uint8Array<ArrayBuffer> {
  const numbered = objects.map((object, i) => `${i + 1} 0 obj\n${object}\nendobj\n`);
  const file = `%PDF-1.4\n${numbered.join('')}trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\n%%EOF\n`;
  return Uint8Array.from(file, (letter) => letter.charCodeAt(0));
}
export const pdfStream = (content: string) =>
  `<< /Length ${content.length} >>\nstream\n${content}\nendstream`;

/** A page for each text, which stands in its middle. */
export function pdfOfPages(texts: readonly string[]): Uint8Array<ArrayBuffer> {
  const firstPage = 4;
  const pages = texts.flatMap((text, i) => [
    `<< /Type /Page /Parent 2 0 R /MediaBox [0 0 400 600] /Contents ${firstPage + 2 * i + 1} 0 R /Resources << /Font << /F1 3 0 R >> >> >>`,
    pdfStream(`BT /F1 40 Tf 50 300 Td (${text}) Tj ET`),
  ]);
  return pdfFile([
    '<< /Type /Catalog /Pages 2 0 R >>',
    `<< /Type /Pages /Kids [${texts.map((_, i) => `${firstPage + 2 * i} 0 R`).join(' ')}] /Count ${texts.length} >>`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    ...pages,
  ]);
}
