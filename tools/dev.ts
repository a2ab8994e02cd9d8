import { startBackEnd } from '../back-end/back-end';
import { freePort } from './free-port';
import { run } from './run';

const port = String(await freePort());

/** `npm run dev` works like `npm start`, but also rebuilds the app and reloads the page after every change. */
const { address } = await startBackEnd({ port: 0, appFolder: 'src' });
console.log(`
The app will run at http://localhost:${port}
Sign in as manager@example.com or cashier@example.com, password Demo-1234.
`);
await run('ng', ['serve', '--port', port], { BACK_END: address });
