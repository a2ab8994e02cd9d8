import { startBackEnd } from '../back-end/back-end';
import { run } from './run';

/** `npm run dev`: like `npm start`, built anew at every change of the source. Reload the page to see it. */
const { address } = await startBackEnd({
  port: Number(process.env.PORT ?? 4300),
  appFolder: 'dist/development',
});
console.log(`
The till will run at ${address}
Sign in as manager@example.com or cashier@example.com, password Demo-1234.
`);
await run('ng', ['build', '--configuration', 'development', '--watch']);
