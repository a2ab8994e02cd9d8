/*
 * Imported styles, pictures and fonts become part of the app's code, as text or as data URLs. The app inserts them into
 * each receipt, so that a receipt can be printed without loading other files.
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
