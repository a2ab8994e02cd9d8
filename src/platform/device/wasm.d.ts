/** Importing a WebAssembly file returns its URL. The build copies the file into the output folder. */
declare module '*.wasm' {
  const url: string;
  export default url;
}
