/** A drawing as the source of a picture: sharp at any size, on screen and on paper. */
export function svgAddress(svg: string): string {
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
