/** The URL of a WebAssembly file. The build copies the file into the folder of the app. */
declare module '*.wasm' {
  const url: string;
  export default url;
}
