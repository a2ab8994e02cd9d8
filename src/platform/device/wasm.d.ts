/** The URL of a WebAssembly file, which the build copies next to the app. */
declare module '*.wasm' {
  const url: string;
  export default url;
}
