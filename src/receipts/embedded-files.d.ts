/*
 * Imported styles, pictures and fonts become part of the app's code, as text or as data URLs. So a receipt can contain
 * them, and nothing has to be loaded to print it.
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
