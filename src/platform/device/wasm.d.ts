/** A WebAssembly file that is copied into the build, as its address. */
declare module '*.wasm' {
  const url: string;
  export default url;
}
