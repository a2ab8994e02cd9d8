/* These files are imported as text or as data URLs, so that each receipt can contain its styles, pictures and fonts. */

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
