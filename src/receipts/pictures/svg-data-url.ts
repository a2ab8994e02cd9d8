/**
 * Converts an SVG drawing to a data URL for an image. Such an image is sharp at any size, on the screen and on paper.
 */
export function svgDataUrl(svg: string): string {
  return `data:image/svg+xml,${encodeURIComponent(svg)}`;
}
