/** The address of a file that the build takes along. */
declare module '*?url' {
  const address: string;
  export default address;
}
