/* These files are bundled as text or as data URLs, so that a printed document can include them. */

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
