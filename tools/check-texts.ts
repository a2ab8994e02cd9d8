import { globSync, readFileSync } from 'node:fs';
import ts from 'typescript';

const TEXTS = 'src/assets/i18n';

/** These texts need no translation, because they are shown before the user has chosen a language. */
const shownAsWritten = ['Welcome to Velmo POS', 'Select your language'];

/** The names of functions that translate their first argument. */
const translators = ['text', 'say', 'instant', 'injectText'];

/**
 * Throws an error if a text has no Arabic translation. Arabic users would otherwise see the English text. Only texts
 * that are written in the code can be checked, not texts from the back end.
 */
export function checkTexts(): void {
  const [arabic, english] = [textsOf('ar'), textsOf('en')];
  const sources = globSync('src/**/*.{ts,html}', { exclude: (path) => path.endsWith('.spec.ts') }).map(
    (file) => ({ file, source: readFileSync(file, 'utf8') }),
  );
  const code = sources.flatMap(({ file, source }) =>
    file.endsWith('.ts') ? ts.createSourceFile(file, source, ts.ScriptTarget.Latest) : [],
  );
  const constants = constantsIn(code);
  const shown = [
    ...sources.map(({ file, source }) => ({ file, texts: textsInPipes(source) })),
    ...code.map((file) => ({ file: file.fileName, texts: textsInCalls(file, constants) })),
  ];
  const missing = shown.flatMap(({ file, texts }) =>
    texts
      .filter((text) => /[a-z]/i.test(text) && !hasText(arabic, text) && !shownAsWritten.includes(text))
      .map((text) => `${file}: ${text}`),
  );
  if (missing.length > 0)
    throw new Error(`Texts without an entry in ${TEXTS}/ar.json:\n  ${[...new Set(missing)].join('\n  ')}`);

  // Texts with a placeholder need an entry in en.json, too. Without an entry, the app shows the text as it is written
  // in the code, so English users would see "{{amount}}" instead of the amount.
  const unfilled = Object.keys(arabic).filter((text) => text.includes('{{') && !(text in english));
  if (unfilled.length > 0)
    throw new Error(`Texts without an entry in ${TEXTS}/en.json:\n  ${unfilled.join('\n  ')}`);
}

function textsOf(language: string): Record<string, unknown> {
  return JSON.parse(readFileSync(`${TEXTS}/${language}.json`, 'utf8')) as Record<string, unknown>;
}

/**
 * Finds the texts that a template translates, as in `'Text' | translate` or in
 * `count | counted: 'Singular' : 'Plural'`.
 */
function textsInPipes(source: string): string[] {
  const pipes = source.matchAll(
    /\{\{([^}]*\| *translate[^}]*)\}\}|="([^"]*\| *translate[^"]*)"|='([^']*\| *translate[^']*)'/g,
  );
  const nouns = source.matchAll(/\| *counted: *'([^']*)'\s*: *'([^']*)'/g);
  const translated = [...pipes].flatMap(([, shown, bound, single]) =>
    (shown ?? bound ?? single ?? '')
      .split(/\| *translate/)
      .slice(0, -1)
      // Ignore the arguments of pipes other than `translate`, because they aren't texts for the user. For example,
      // 'short' in `day | date: 'short' | translate` needs no translation.
      .flatMap((before) => quoted(before.replace(/\| *\w+ *:.*/s, ''))),
  );
  return [
    ...translated,
    ...[...nouns].flatMap(([, singular = '', plural = '']) => [singular, ...pluralAndDual(plural)]),
  ];
}

/** Returns the plural of a noun and the key of its Arabic dual, which `counted` uses for the number 2. */
function pluralAndDual(plural: string): string[] {
  return [plural, `2 ${plural}`];
}

function quoted(code: string): string[] {
  const compared = /=== (?:'[^']*'|"[^"]*")/g;
  const texts = /'((?:[^'\\]|\\.)*)'|"((?:[^"\\]|\\.)*)"/g;
  return [...code.replace(compared, '').matchAll(texts)].map(([, single, double]) =>
    (single ?? double ?? '').replace(/\\(['"])/g, '$1'),
  );
}

/**
 * Collects all string constants, so that the check also finds translation keys that the code passes as a constant. The
 * keys of the returned map are the names of the constants, such as `OFFLINE` or `errors.offline`.
 */
function constantsIn(files: readonly ts.SourceFile[]): Map<string, string> {
  const constants = new Map<string, string>();
  const note = (name: string, value: ts.Expression | undefined) => {
    const plain = value && unwrapped(value);
    if (!plain) return;
    const text = stringValueOf(plain);
    if (text !== undefined) constants.set(name, text);
    if (!ts.isObjectLiteralExpression(plain)) return;
    for (const property of plain.properties)
      if (ts.isPropertyAssignment(property) && ts.isIdentifier(property.name))
        note(`${name}.${property.name.text}`, property.initializer);
  };
  for (const file of files) {
    each(file, (node) => {
      if (ts.isVariableDeclaration(node) && ts.isIdentifier(node.name))
        note(node.name.text, node.initializer);
    });
  }
  return constants;
}

/** Finds the texts that a TypeScript file passes to functions that translate. */
function textsInCalls(file: ts.SourceFile, constants: ReadonlyMap<string, string>): string[] {
  const texts: string[] = [];
  const collect = (value: ts.Expression): void => {
    const plain = unwrapped(value);
    const text = stringValueOf(plain) ?? constants.get(nameOf(plain));
    if (text !== undefined) texts.push(text);
    else if (ts.isConditionalExpression(plain)) [plain.whenTrue, plain.whenFalse].forEach(collect);
    else if (ts.isBinaryExpression(plain) && isFallback(plain)) [plain.left, plain.right].forEach(collect);
  };
  each(file, (node) => {
    if (!ts.isCallExpression(node) || !node.arguments[0]) return;
    const called = nameOf(node.expression);
    const isRemote = called.includes('remoteConfig');
    const name = called.split('.').at(-1) ?? '';
    if (!isRemote && translators.includes(name)) collect(node.arguments[0]);
    if (name === 'counted') {
      const [, singular = '', plural = ''] = node.arguments.map(stringValueOf);
      texts.push(singular, ...pluralAndDual(plural));
    }
  });
  return texts;
}

function isFallback({ operatorToken: { kind } }: ts.BinaryExpression): boolean {
  return kind === ts.SyntaxKind.QuestionQuestionToken || kind === ts.SyntaxKind.BarBarToken;
}

/**
 * Returns the name of a variable or property as it is written in the code, such as `errors.offline`. Returns an empty
 * string for other expressions, such as calls.
 */
function nameOf(node: ts.Expression): string {
  if (ts.isIdentifier(node)) return node.text;
  if (node.kind === ts.SyntaxKind.ThisKeyword) return 'this';
  return ts.isPropertyAccessExpression(node) ? `${nameOf(node.expression)}.${node.name.text}` : '';
}

/**
 * Returns the value of a string, even if the string is split into parts that are joined with "+". Returns `undefined`
 * for any other expression.
 */
function stringValueOf(node: ts.Expression): string | undefined {
  if (ts.isStringLiteralLike(node)) return node.text;
  if (!ts.isBinaryExpression(node) || node.operatorToken.kind !== ts.SyntaxKind.PlusToken) return undefined;
  const [left, right] = [stringValueOf(node.left), stringValueOf(node.right)];
  return left === undefined || right === undefined ? undefined : left + right;
}

function unwrapped(node: ts.Expression): ts.Expression {
  const isWrapper =
    ts.isAsExpression(node) || ts.isParenthesizedExpression(node) || ts.isSatisfiesExpression(node);
  return isWrapper ? unwrapped(node.expression) : node;
}

function each(node: ts.Node, visit: (node: ts.Node) => void): void {
  visit(node);
  ts.forEachChild(node, (child) => each(child, visit));
}

/**
 * Checks whether a translation file contains a text. The text for the key `errors.offline` may also be stored as
 * `offline` in the object `errors`.
 */
function hasText(texts: Record<string, unknown>, key: string): boolean {
  const [group = '', ...rest] = key.split('.');
  const inner = texts[group];
  return (
    key in texts ||
    (rest.length > 0 && typeof inner === 'object' && inner !== null && rest.join('.') in inner)
  );
}
