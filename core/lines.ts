/** Breaks the text into lines, at spaces where possible. */
function broken(words: string, isTooWide: (line: string) => boolean): string[] {
  const lines: string[] = [];
  let line = '';
  for (const letter of words) {
    if (line && isTooWide(line + letter)) {
      // At a space the whole line goes out. Otherwise the cut falls after the last space, so "ab
      // cd" gives "ab" and carries "cd" on; without a space, the word itself is split.
      const end = letter === ' ' ? line.length : line.lastIndexOf(' ') + 1 || line.length;
      lines.push(line.slice(0, end).trimEnd());
      line = line.slice(end);
    }
    if (line || letter !== ' ') line += letter;
  }
  return line || !lines.length ? [...lines, line] : lines;
}
export const linesOf = (text: string, isTooWide: (line: string) => boolean): string[] =>
  text.split('\n').flatMap((line) => broken(line, isTooWide));
