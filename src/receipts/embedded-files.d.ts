/* Files that are bundled as text or as data addresses: a document takes them along. */

declare module '*.css' {
  const text: string;
  export default text;
}

declare module '*.svg' {
  const address: string;
  export default address;
}

declare module '*.woff2' {
  const address: string;
  export default address;
}
