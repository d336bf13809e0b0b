/** A printed sheet and a recording among the demo's files. */

/** One page of text as PDF: a title, then lines with a few columns each. */
export function pdf(title: string, rows: readonly (readonly string[])[]): Uint8Array {
  // Brackets delimit a PDF string and the backslash escapes, so each of them gets a backslash in
  // front: "a(b" is written as "a\(b".
  const text = (x: number, y: number, size: number, value: string, font = 'F1') =>
    `BT /${font} ${size} Tf ${x} ${y} Td (${value.replace(/[\\()]/g, '\\$&')}) Tj ET\n`;
  let content = text(60, 760, 20, title, 'F2');
  rows.forEach((cells, row) => {
    // PDF measures y from the bottom edge, so later rows get smaller values: row 0 sits at 715,
    // row 5 at 595. All rows go on one page, and row 30 would already fall below it.
    const y = 715 - row * 24;
    cells.forEach((cell, column) => {
      content += text(60 + column * 165, y, 11, cell, cells.length > 1 && row === 0 ? 'F2' : 'F1');
    });
    if (cells.length > 1) content += `0.8 G 60 ${y - 8} m 535 ${y - 8} l S\n`;
  });
  // An object's number is its index plus one, and references such as "4 0 R" depend on this order.
  const objects = [
    '<< /Type /Catalog /Pages 2 0 R >>',
    '<< /Type /Pages /Kids [3 0 R] /Count 1 >>',
    '<< /Type /Page /Parent 2 0 R /MediaBox [0 0 595 842] /Contents 4 0 R /Resources << /Font << /F1 5 0 R /F2 6 0 R >> >> >>',
    `<< /Length ${content.length} >>\nstream\n${content}endstream`,
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica /Encoding /WinAnsiEncoding >>',
    '<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica-Bold /Encoding /WinAnsiEncoding >>',
  ];
  let file = '%PDF-1.4\n';
  const places = objects.map((object, i) => {
    // The xref table needs the offset at which each object begins, so the length is read before
    // the object is appended.
    const place = file.length;
    file += `${i + 1} 0 obj\n${object}\nendobj\n`;
    return place;
  });
  const table = file.length;
  file += `xref\n0 ${objects.length + 1}\n0000000000 65535 f \n`;
  for (const place of places) file += `${String(place).padStart(10, '0')} 00000 n \n`;
  file += `trailer\n<< /Size ${objects.length + 1} /Root 1 0 R >>\nstartxref\n${table}\n%%EOF\n`;
  // One byte per character makes the stream length and the offsets, which were counted in
  // characters, hold in bytes too.
  return Buffer.from(file, 'latin1');
}

/** A low string instrument playing the given notes: half tones above its lowest string, and beats. */
export function recording(notes: readonly (readonly [tone: number, beats: number])[]): Uint8Array {
  const rate = 11_025;
  const beat = rate * 0.62;
  // The sum starts at 0.6 beats to leave room for the last note to die away.
  const samples = new Int16Array(Math.ceil(notes.reduce((sum, [, beats]) => sum + beats, 0.6) * beat));
  let start = 0;
  for (const [tone, beats] of notes) {
    const length = beats * beat;
    const pitch = 65.41 * 2 ** (tone / 12);
    let phase = 0;
    for (let i = 0; i < length * 1.12 && start + i < samples.length; i++) {
      const time = i / rate;
      // The phase is summed sample by sample, so the wavering pitch bends the wave without jumps.
      phase += ((pitch * (1 + 0.004 * Math.sin(time * 33) * Math.min(1, time * 3))) / rate) * 2 * Math.PI;
      let wave = 0;
      for (let part = 1; part < 9; part++) wave += Math.sin(phase * part) / part ** 1.35;
      const shape = Math.min(1, i / 900) * Math.min(1, (length * 1.12 - i) / 1800);
      // Adding mixes a note with the tail of the one before, which runs 12 percent past its
      // length. A single note peaks below 15,200, so two together still fit into 16 bits.
      samples[start + i]! += wave * shape * 7200;
    }
    // A typed array ignores writes to fractional indexes, so the start has to stay a whole number.
    start += Math.round(length);
  }
  const head = Buffer.alloc(44);
  head.write('RIFF', 0);
  head.writeUInt32LE(36 + samples.byteLength, 4);
  head.write('WAVEfmt ', 8);
  head.writeUInt32LE(16, 16);
  head.writeUInt16LE(1, 20);
  head.writeUInt16LE(1, 22);
  head.writeUInt32LE(rate, 24);
  head.writeUInt32LE(rate * 2, 28);
  head.writeUInt16LE(2, 32);
  head.writeUInt16LE(16, 34);
  head.write('data', 36);
  head.writeUInt32LE(samples.byteLength, 40);
  return Buffer.concat([head, Buffer.from(samples.buffer)]);
}
