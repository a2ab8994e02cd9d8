/** Unpacks gzip bytes to UTF-8 text, off the main thread. Rejects when they aren't gzip. */
export function unzipText(bytes: ArrayBuffer | Blob): Promise<string> {
  const unzipped = new Blob([bytes]).stream().pipeThrough(new DecompressionStream('gzip'));
  return new Response(unzipped).text();
}
