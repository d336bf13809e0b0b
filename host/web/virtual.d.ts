/** The editor page as one text with script, styles and typeface inside, for the `srcdoc` of a sandboxed frame. */
declare module 'virtual:editor-page' {
  const html: string;
  export default html;
  /** Its script in the form of a content policy, "sha256-…": a frame without an address follows its parent's policy. */
  export const scriptHash: string;
}
/** The same for the page in which foreign pages are read and clipped. */
declare module 'virtual:clipper-page' {
  const html: string;
  export default html;
}
