import { existsSync, readFileSync } from 'node:fs';
import { createApp } from '../back-end/back-end';

const README = 'back-end/README.md';

/**
 * Throws an error if the table of calls in the README of the local back end lacks a route, or if a route isn't in the
 * file that the table names. Developers of another back end rely on this table.
 */
export function checkCalls(): void {
  const described = callsInReadme();
  const routes = createApp('http://localhost', { port: 0, appFolder: '.' })
    .routes.filter(({ method, path }) => method !== 'ALL' && /^\/(api(?!\/dev)|files|terminals)\//.test(path))
    .map(({ method, path }) => `${method} ${path.replaceAll(/:(\w+)/g, '<$1>')}`);
  const missing = routes.filter((route) => !described.some(({ call }) => call === route));
  const wrong = described.filter(({ call, path, file }) => !routes.includes(call) || !answers(file, path));
  const problems = [
    ...missing.map((route) => `${route} is missing.`),
    ...wrong.map(({ call, file }) => `${call} is not in ${file}.`),
  ];
  if (problems.length > 0)
    throw new Error(`The table of calls in ${README} is wrong:\n  ${problems.join('\n  ')}`);
}

/** Reads the rows `| subject | method | paths | purpose | file |` of the table. A row can have several paths. */
function callsInReadme() {
  return readFileSync(README, 'utf8')
    .split('\n')
    .map((line) => line.split('|').map((cell) => cell.trim()))
    .filter(([, , method = '']) => /^(GET|POST|PUT|DELETE)$/.test(method))
    .flatMap(([, , method, paths = '', , file = '']) =>
      [...paths.matchAll(/`([^`]+)`/g)].map(([, path = '']) => ({
        call: `${method} ${path}`,
        path,
        file: `back-end/${file.replaceAll('`', '')}`,
      })),
    );
}

/** Whether the file contains the route. The file has the path without its first part, such as "/api". */
function answers(file: string, path: string): boolean {
  const inFile = path.replace(/^\/\w+/, '').replaceAll(/<(\w+)>/g, ':$1');
  return existsSync(file) && readFileSync(file, 'utf8').includes(`'${inFile}'`);
}
