/*
 * Imported styles, pictures and fonts become part of the app's code, as text or as data URLs. Receipts contain them, so
 * that they can be printed without loading any files.
 */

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
