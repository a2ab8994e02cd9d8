/** The URL of a WebAssembly file. The build copies the file next to the app. */
declare module '*.wasm' {
  const url: string;
  export default url;
}
