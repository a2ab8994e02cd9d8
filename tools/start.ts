import { startBackEnd } from '../back-end/back-end';
import { freePort } from './free-port';
import { run } from './run';

/** `npm start` builds the app and serves it with the local back end on one port. */
await run('ng', ['build', '--configuration', 'local']);
const { address } = await startBackEnd({ port: await freePort(), appFolder: 'dist/local' });
console.log(`
The app runs at ${address}
Sign in as cashier@example.com or manager@example.com, password Demo-1234.
`);
