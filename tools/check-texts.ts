import { globSync, readFileSync } from 'node:fs';

/** The language page speaks before a language is chosen. */
const shownAsWritten = ['Welcome to Velmo POS', 'Select your language'];

/**
 * Fails when a text of the app has no Arabic translation: a missing one shows up in English in the
 * middle of an Arabic screen. Texts that a variable holds are beyond its sight.
 */
export function checkTexts(): void {
  const [arabic, english] = [textsOf('ar'), textsOf('en')];
  const missing = globSync('src/**/*.{ts,html}', { exclude: (path) => path.endsWith('.spec.ts') }).flatMap(
    (file) =>
      textsIn(readFileSync(file, 'utf8'))
        .filter((text) => !has(arabic, text) && !shownAsWritten.includes(text))
        .map((text) => `${file}: ${text}`),
  );
  if (missing.length > 0) throw new Error(`No Arabic for\n  ${[...new Set(missing)].join('\n  ')}`);

  // A text that stands in no file is shown as it is, with "{{amount}}" in it.
  const unfilled = Object.keys(arabic).filter((text) => text.includes('{{') && !(text in english));
  if (unfilled.length > 0) throw new Error(`No English for\n  ${unfilled.join('\n  ')}`);
}

function textsOf(language: string): Record<string, unknown> {
  return JSON.parse(readFileSync(`src/assets/i18n/${language}.json`, 'utf8')) as Record<string, unknown>;
}

/** 'Text' | translate, also where there is a choice of several, and what the code translates itself. */
function textsIn(source: string): string[] {
  const piped = [...source.matchAll(/\{\{([^}]*\| *translate[^}]*)\}\}|="([^"]*\| *translate[^"]*)"/g)];
  const inPipes = piped.flatMap(([, shown, bound]) =>
    (shown ?? bound ?? '')
      .split(/\| *translate/)
      .slice(0, -1)
      // What stands behind another pipe is its argument.
      .flatMap((before) => quoted(before.replace(/\| *\w+ *:.*/s, ''))),
  );
  const inCode = [...source.matchAll(/(?<!remoteConfig\.)\b(?:instant|text|say)\(([^()]*)\)/g)].flatMap(
    ([, args]) => quoted(args ?? ''),
  );
  return [...inPipes, ...inCode].filter((text) => /[a-z]/i.test(text));
}

function quoted(code: string): string[] {
  return [...code.replace(/=== '[^']*'/g, '').matchAll(/'((?:[^'\\]|\\.)*)'/g)].map(([, text]) =>
    (text ?? '').replaceAll("\\'", "'"),
  );
}

/** Groups of texts are read with dotted keys. */
function has(texts: Record<string, unknown>, key: string): boolean {
  const [group = '', ...rest] = key.split('.');
  const inner = texts[group];
  return (
    key in texts ||
    (rest.length > 0 && typeof inner === 'object' && inner !== null && rest.join('.') in inner)
  );
}
