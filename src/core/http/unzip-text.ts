/** Decompresses gzip data to a string without blocking the main thread. Rejects if the data isn't in gzip format. */
export function unzipText(bytes: ArrayBuffer | Blob): Promise<string> {
  const unzipped = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  return new Response(unzipped).text();
}
