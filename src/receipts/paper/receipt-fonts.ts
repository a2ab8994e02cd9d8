import cairoArabic from '../../../node_modules/@fontsource-variable/cairo/files/cairo-arabic-wght-normal.woff2' with {
  loader: 'dataurl',
};
import cairoLatin from '../../../node_modules/@fontsource-variable/cairo/files/cairo-latin-wght-normal.woff2' with {
  loader: 'dataurl',
};
import montserrat from '../../../node_modules/@fontsource-variable/montserrat/files/montserrat-latin-wght-normal.woff2' with {
  loader: 'dataurl',
};
import openSans from '../../../node_modules/@fontsource-variable/open-sans/files/open-sans-latin-wght-normal.woff2' with {
  loader: 'dataurl',
};

const files = {
  Cairo: cairoArabic,
  'Cairo Latin': cairoLatin,
  Montserrat: montserrat,
  'Open Sans': openSans,
};

export type LatinFont = 'Montserrat' | 'Open Sans';

/**
 * Returns the CSS that embeds the fonts of a receipt. There is always a font for Latin letters and a font for Arabic
 * letters, because names on a receipt can be in either script.
 */
export function fontStyles(language: string, latin: LatinFont): string {
  const families = language === 'en' ? ([latin, 'Cairo'] as const) : (['Cairo', 'Cairo Latin'] as const);
  const faces = families.map(
    (name) => `@font-face { font-family: '${name}'; font-weight: 200 1000; src: url('${files[name]}'); }`,
  );
  const names = families.map((name) => `'${name}'`).join(', ');
  return `${faces.join('\n')}\nbody { font-family: ${names}, sans-serif; }`;
}
