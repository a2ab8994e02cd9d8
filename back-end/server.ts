/*
 * Starts the back end on `PORT`, or 4300, and prints its address.
 */
import { startBackEnd } from './back-end';

const { address } = await startBackEnd({
  port: Number(process.env.PORT ?? 4300),
  appFolder: process.env.APP ?? 'dist/local',
});
console.log(`The app and the local back end run at ${address}`);
